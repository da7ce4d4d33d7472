// Which runs go online, and how. The league lists stay varied: nobody fills more than a fair share of them.

#include <algorithm>
#include <cmath>
#include <map>

#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Engine/Web.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Online/DuelsClient.h"
#include "Runtime/Online/Names.h"
#include "Runtime/Online/OnlinePrefs.h"
#include "Runtime/Online/RunCheck.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

static std::optional<DateTime> LastUpload() { return DateTime::ParseRfc3339(Store::Text(DuelsClient::K_LAST)); }

static std::string NotSent(const std::string& why) {
    Log::Info("[online] run not sent: " + why);
    return "";
}

// --- Whether -------------------------------------------------------------------------------------------------------

Task<DuelsClient::Wish> DuelsClient::Ask(RunRef run, int league) {
    auto keep = shared_from_this();
    if (!run) co_return Wish();
    if (!OnlinePrefs::Holds(K_FIRST, ListName(league))) co_return Wish{true, true};
    ListRef list = co_await ListOf(league);
    DateTime now = cfg.ServerNow();
    std::optional<DateTime> last = LastUpload();
    bool rested = !last || *last > now || now - *last >= TimeSpan::Hours(REST_HOURS);
    bool wants = list ? Wants(*list, *run, RunMeta::OwnerOf(OnlineAuth::Uid()), rested, now) : rested;
    if (list && !wants) NotSent("its league has enough runs like it, or of this player");
    co_return Wish{wants, false};
}

bool DuelsClient::Wants(const RunList& list, const DuelRec& run, const std::string& me, bool rested, DateTime now) {
    if (!rested && !list.thin) return false;
    // Who holds how much of the band that the run would join.
    struct Share {
        int count = 0;
        DateTime oldest;
    };
    std::map<std::string, Share> shares;
    int band = list.Band(Duel::AdjVant(&run)), inBand = 0, mineInList = 0;
    for (const RunMeta& row : list.rows) {
        if (row.synthetic) continue;
        mineInList += row.uid == me;
        if (list.Band(row.vantorel - DuelMatch::Offset(row.seed)) != band) continue;
        Share& share = shares[row.uid];
        share.oldest = share.count > 0 ? std::min(share.oldest, row.listed) : row.listed;
        share.count++;
        inBand++;
    }
    if (mineInList >= list.cap) return false;

    auto mine = shares.find(me);
    int myCount = mine != shares.end() ? mine->second.count : 0;
    if (inBand < list.S) {
        int owners = static_cast<int>(shares.size()) + (myCount == 0);
        return myCount < (list.S + owners - 1) / owners;
    }
    // The band is full: the run would replace the oldest one of whoever holds most, first of all the player's own.
    int most = 0;
    for (const auto& [owner, share] : shares) most = std::max(most, share.count);
    DateTime replaced = now;
    for (const auto& [owner, share] : shares)
        if (share.count == most) replaced = std::min(replaced, share.oldest);
    if (myCount == most) replaced = mine->second.oldest;
    return (now - replaced).TotalHours() >= list.ra;
}

// --- How -----------------------------------------------------------------------------------------------------------

static void StoreDay(const std::string& day, int count) {
    Store::SetText(DuelsClient::K_DAY, day);
    Store::SetText(DuelsClient::K_DAYN, ToText(count));
    Store::Save();
}

namespace {

// A run as its document holds it. Large, so a worker makes it.
struct Packed {
    RunMeta meta;
    FsFields fields;
    size_t track, replay;  // bytes

    Packed(const DuelRec& run, RunMeta about) : meta(std::move(about)), fields(meta.Fields()) {
        DuelRec named = run;
        named.name = meta.name;
        Bytes trackBytes = RunPack::Track(named), replayBytes = RunPack::Replay(named);
        track = trackBytes.size();
        replay = replayBytes.size();
        fields.Int("fmt", 2).Bytes("track", trackBytes).Bytes("replay", replayBytes);
    }
    bool Ok() const {
        return track >= DuelsClient::MIN_TRACK && track <= DuelsClient::MAX_TRACK &&
               replay >= DuelsClient::MIN_REPLAY && replay <= DuelsClient::MAX_REPLAY;
    }
};

}  // namespace

// The uploads of today, this one included, as the server counts them; by the local count where it doesn't say.
Task<int> DuelsClient::CountToday(int stored) {
    Answer answer = co_await Call("GET", Root() + "/players/" + Web::Escape(OnlineAuth::Uid()), "");
    if (answer && answer->status == 404) co_return 1;
    if (!answer || !answer->Ok()) co_return stored + 1;
    Json::Value player = OnlineConfig::ReadShort(*answer);
    const Json::Value* fields = Json::Get(player, "fields");
    std::optional<int64_t> day = Fs::Int(fields, "day"), count = Fs::Int(fields, "count");
    bool today = day && count && *day == static_cast<int64_t>(cfg.ServerNow().ToUnix() / 86400);
    co_return today ? static_cast<int>(std::clamp<int64_t>(*count, 0, DAILY)) + 1 : 1;
}

Task<std::string> DuelsClient::Submit(RunRef run, int league, bool force) {
    auto keep = shared_from_this();
    if (!run || run->synthetic || run->trackOnly || !Duel::SameRules(run.get()) || run->version != DuelRec::VERSION ||
        run->keys.size() < 2 || !std::isfinite(run->score) || run->score < 0)
        co_return "";
    if (!RunCheck::KnownHurt(run->hurt)) {
        NotSent("one of the first duels (a gentler military)");
        Log::Info(
            Format("[online] it stays on this computer: the military hit only x{0:0.##}. Rivals from City League on "
                   "fight the full one, and duels against them are shared",
                   run->hurt));
        co_return "";
    }
    if (std::string why = RunQuality::Why(*run, RunQuality::MIN_M, RunQuality::MAX_IDLE); !why.empty()) {
        Telemetry::Event("online_run_skipped", {{"reason", why}});
        co_return NotSent(why == "idle" ? Format("idle {0:0.0} s", RunQuality::LongestIdle(*run))
                                        : Format("M {0:0.00}", Score::VantOf(run->score)));
    }

    DateTime now = cfg.ServerNow();
    std::optional<DateTime> last = LastUpload();
    if (last && *last <= now && now - *last < TimeSpan::Seconds(SPACING)) co_return NotSent("one a minute");
    std::string day = now.Text("yyyy-MM-dd");
    int stored = Store::Text(K_DAY) == day ? ParseInt(Store::Text(K_DAYN)).value_or(0) : 0;
    if (stored >= DAILY) co_return NotSent("today's share is up");

    std::optional<std::string> token = co_await auth.Token();
    if (!token) co_return "";
    auto pack = [run, uid = OnlineAuth::Uid(), name = Names::Current(), league] {
        return Packed(*run, RunMeta::Of(*run, uid, name, league));
    };
    Packed packed = co_await Tasks::OnWorker(std::move(pack));
    const RunMeta& meta = packed.meta;
    if (!packed.Ok()) co_return NotSent("its size");

    int count = co_await CountToday(stored);
    if (count > DAILY) {
        StoreDay(day, DAILY);
        co_return NotSent("today's share is up");
    }

    packed.fields.Bool("force", force).Time("expireAt", Expiry());
    FsFields counter;
    counter.Int("day", static_cast<int64_t>(now.ToUnix() / 86400)).Int("count", count);
    std::string writes =
        Create("runs/" + meta.id, packed.fields) +
        ",{\"update\":{\"name\":" + Json::Quote(Name("players/" + meta.uid)) + ",\"fields\":" + counter.Text() +
        "},\"updateTransforms\":[{\"fieldPath\":\"lastRunAt\",\"setToServerValue\":\"REQUEST_TIME\"}]}";
    Answer answer = co_await Commit(std::move(writes));
    if (!answer || !answer->Ok()) co_return NotSent(Why(answer));

    Store::SetText(K_LAST, cfg.ServerNow().Rfc3339());
    StoreDay(day, count);
    OnlinePrefs::Push(K_FIRST, ListName(league), 32);
    Log::Info(Format("[online] run {0} sent ({1} B track, {2} KB replay, M {3:0.00}, {4}{5})", meta.id, packed.track,
                     packed.replay / 1024, meta.vantorel, Duel::LeagueName(meta.league),
                     force ? ", first in its league" : ""));
    Telemetry::Event("online_run_uploaded",
                     {{"league", std::int64_t{meta.league}},
                      {"vantorel", std::nearbyint(meta.vantorel * 100) / 100},
                      {"kb", static_cast<std::int64_t>((packed.track + packed.replay + 512) / 1024)},
                      {"power", std::int64_t{meta.power}},
                      {"first", std::int64_t{force}}});
    co_return meta.id;
}

}  // namespace vantorel
