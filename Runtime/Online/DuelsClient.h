// Speaks with the database of duels: uploads the player's runs, finds rivals, and carries the news of who beat whom.
// Topics: DuelsClient.cpp (requests), Upload.cpp, RivalSearch.cpp, Beats.cpp.
//
// A failure is a value: nothing, or false, and a line in the log. Operations keep the client alive until they end.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Runtime/Online/Beat.h"
#include "Runtime/Online/OnlineAuth.h"
#include "Runtime/Online/OnlineConfig.h"
#include "Runtime/Online/RunMeta.h"

namespace vantorel {

class DuelsClient : public std::enable_shared_from_this<DuelsClient> {
public:
    static constexpr int TRIES = 3;  // runs looked at in one search
    static constexpr int KEEP_RECENT = 40;
    static constexpr int KEEP_BAD = 40;
    static constexpr int DAILY = 20;  // uploads a day
    static constexpr size_t MIN_TRACK = 32, MAX_TRACK = 16384;
    static constexpr size_t MIN_REPLAY = 512, MAX_REPLAY = 400000;
    static constexpr double SPACING = 47;  // seconds between uploads
    static constexpr double CACHE_MINUTES = 30;
    static constexpr double TTL_DAYS = 8;
    static constexpr double REST_HOURS = 24;
    static constexpr float SYNTHETIC_BEHIND = 0.1f;

    static constexpr const char* K_LAST = "vantorel.online.lastrun";
    static constexpr const char* K_DAY = "vantorel.online.day";
    static constexpr const char* K_DAYN = "vantorel.online.dayn";
    static constexpr const char* K_FIRST = "vantorel.online.first";
    static constexpr const char* K_RECENT = "vantorel.online.recent";
    static constexpr const char* K_BAD = "vantorel.online.bad";
    static constexpr const char* K_BEATEN = "vantorel.online.beaten";

    explicit DuelsClient(OnlineConfig config);
    Task<bool> SignIn();

    // --- Upload -------------------------------------------------------------------------------------------------

    struct Wish {
        bool wants = false;  // the run is worth uploading
        bool first = false;  // it would be this account's first in its league
    };
    Task<Wish> Ask(RunRef run, int league);
    Task<std::string> Submit(RunRef run, int league, bool force);  // the run's new id, or empty

    static bool Wants(const RunList& list, const DuelRec& run, const std::string& me, bool rested, DateTime now);

    // --- Rivals -------------------------------------------------------------------------------------------------

    Task<std::shared_ptr<Rival>> FindRival(int league, int power);
    Task<RunRef> Replay(std::shared_ptr<Rival> rival);
    void Raced(const std::string& id);
    void Forget(int league) { lists.erase(ListName(league)); }

    static std::string ListName(int league);

    // --- News ---------------------------------------------------------------------------------------------------

    Task<bool> ReportBeat(RunMeta beaten, double score, std::string by);
    Task<std::optional<std::vector<Beat>>> BeatsSince(DateTime since, int limit);  // the newest first
    Task<bool> Report(std::string runId, std::string reason);

private:
    OnlineConfig cfg;
    OnlineAuth auth;
    Backoff wait{5, 300};
    using ListRef = std::shared_ptr<const RunList>;  // none: it couldn't be read
    struct Cached {
        DateTime read;
        ListRef list;
    };
    std::map<std::string, Cached> lists;

    // A signed request. Nothing: it wasn't sent, since the client is offline, signed out or waiting.
    using Answer = std::optional<HttpReply>;
    Task<Answer> Call(std::string method, std::string url, std::string json);
    Task<Answer> Commit(std::string writes);
    static std::string Why(const Answer& answer);

    std::string Root() const;
    std::string Name(const std::string& path) const;
    // A write that makes a new document, with the server's time as "created".
    std::string Create(const std::string& path, const FsFields& fields) const;
    DateTime Expiry() const { return cfg.ServerNow() + TimeSpan::Days(TTL_DAYS); }

    Task<int> CountToday(int stored);
    Task<ListRef> List(int league);
    Task<ListRef> ListOf(int league);  // the same, read once in a while
    static Task<std::vector<RunMeta>> Candidates(ListRef list, ListRef below, int power);

    struct Document {
        Json::Value value;  // absent where it couldn't be read
        bool gone = false;  // since it isn't there any more
    };
    Task<Document> Fetch(RunMeta row, std::vector<std::string> fields);
    Task<void> Refuse(RunMeta row, std::string reason, bool replay);
};

}  // namespace vantorel
