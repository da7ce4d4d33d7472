#include <algorithm>
#include <cmath>
#include <map>

#include "Engine/Cosmetic.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Online/DuelsClient.h"
#include "Runtime/Online/Names.h"
#include "Runtime/Online/OnlinePrefs.h"
#include "Runtime/Online/RunCheck.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

// --- League lists --------------------------------------------------------------------------------------------------

// The two highest leagues share one list.
std::string DuelsClient::ListName(int league) { return Format("{0}_{1}", DuelRec::VERSION, std::clamp(league, 0, 4)); }

Task<std::optional<RunList>> DuelsClient::List(int league) {
    Answer answer = co_await Call("GET", Root() + "/lists/" + ListName(league), "");
    if (answer && answer->status == 404) {
        RunList none;
        none.missing = true;
        co_return none;
    }
    if (!answer || !answer->Ok()) {
        Log::Info("[online] rivals not read: " + Why(answer));
        co_return std::nullopt;
    }
    auto read = [text = std::move(answer->text)] { return RunList::Read(Json::Parse(text)); };
    co_return co_await Tasks::OnWorker(std::move(read));
}

Task<std::optional<RunList>> DuelsClient::ListOf(int league) {
    std::string name = ListName(league);
    DateTime now = cfg.Now();
    auto cached = lists.find(name);
    if (cached != lists.end() && cached->second.read <= now &&
        now - cached->second.read < TimeSpan::Minutes(CACHE_MINUTES))
        co_return cached->second.list;
    std::optional<RunList> list = co_await List(league);
    if (list) lists.insert_or_assign(name, Cached{now, *list});
    co_return list;
}

// --- Choosing ------------------------------------------------------------------------------------------------------

std::vector<RunMeta> DuelsClient::Candidates(const std::vector<RunMeta>& rows, int power, const std::string& me,
                                             const std::vector<std::string>& skip) {
    std::function<float(float)> rank = DuelMatch::Ranker();
    std::vector<RunMeta> kept;
    std::map<std::string, float> keys;
    for (const RunMeta& row : rows) {
        bool fits = RunMeta::ValidId(row.id) && row.uid != me &&
                    std::find(skip.begin(), skip.end(), row.id) == skip.end() && row.version >= 4 &&
                    row.version <= DuelRec::VERSION && std::abs(row.length - Duel::LENGTH) <= 0.01 &&
                    row.mode == Duel::MODE && (row.synthetic || Names::IsValid(row.name));
        if (!fits) continue;
        kept.push_back(row);
        // Bots stand back a little, and equals change places.
        keys[row.id] = rank(static_cast<float>(row.vantorel) - DuelMatch::Offset(row.seed)) +
                       (row.synthetic ? SYNTHETIC_BEHIND : 0) + 0.04f * Cosmetic::Value();
    }
    std::set<int> districts = Duel::RecentDistricts();
    std::vector<RunMeta> ordered;
    for (auto& candidate : DuelMatch::Order(
             kept, power, [](const RunMeta& row) { return row.power; }, [](const RunMeta& row) { return row.seed; },
             [&](const RunMeta& row) { return keys[row.id]; }, &districts))
        ordered.push_back(std::move(candidate.item));
    return ordered;
}

void DuelsClient::Raced(const std::string& id) { OnlinePrefs::Push(K_RECENT, id, KEEP_RECENT); }

// --- Downloading ---------------------------------------------------------------------------------------------------

Task<DuelsClient::Document> DuelsClient::Fetch(RunMeta row, std::vector<std::string> fields) {
    Document document;
    if (!RunMeta::ValidId(row.id)) co_return document;
    std::string url = Root() + "/" + row.Coll() + "/" + row.id;
    for (const std::string& field : fields)
        url += (&field == &fields.front() ? "?mask.fieldPaths=" : "&mask.fieldPaths=") + field;
    Answer answer = co_await Call("GET", std::move(url), "");
    document.gone = answer && answer->status == 404;
    if (answer && answer->Ok()) {
        auto parse = [text = std::move(answer->text)] { return Json::Parse(text); };
        document.value = co_await Tasks::OnWorker(std::move(parse));
    }
    co_return document;
}

// A run that isn't what it says: it is never offered again, and the service hears of it.
Task<void> DuelsClient::Refuse(RunMeta row, std::string reason, bool replay) {
    OnlinePrefs::Push(K_BAD, row.id, KEEP_BAD);
    Telemetry::Params params = {{"reason", reason}};
    if (replay) params.push_back({"part", "replay"});
    Telemetry::Event("online_run_rejected", params);
    if (!row.synthetic) co_await Report(row.id, reason);
}

Task<std::shared_ptr<Rival>> DuelsClient::FindRival(int league, int power) {
    auto keep = shared_from_this();
    std::optional<std::string> token = co_await auth.Token();
    if (!token) co_return nullptr;
    std::optional<RunList> list = co_await ListOf(league);
    if (!list) co_return nullptr;
    std::vector<RunMeta> rows = list->rows;
    if (league >= 1 && DuelMatch::ReachBelow() && ListName(league - 1) != ListName(league)) {
        std::optional<RunList> below = co_await ListOf(league - 1);
        for (const RunMeta& row : below ? below->rows : std::vector<RunMeta>())
            if (std::none_of(rows.begin(), rows.end(), [&](const RunMeta& other) { return other.id == row.id; }))
                rows.push_back(row);
    }

    std::vector<std::string> skip = OnlinePrefs::List(K_RECENT);
    for (std::string& id : OnlinePrefs::List(K_BAD)) skip.push_back(std::move(id));
    std::vector<RunMeta> candidates = Candidates(rows, power, RunMeta::OwnerOf(OnlineAuth::Uid()), skip);
    std::vector<std::string> mask = RunMeta::LISTED();
    mask.insert(mask.end(), {"fmt", "track"});

    for (int i = 0; i < TRIES && i < static_cast<int>(candidates.size()); i++) {
        RunMeta row = candidates[i];
        Document document = co_await Fetch(row, mask);
        if (!document.value && !document.gone) co_return nullptr;
        std::optional<RunMeta> meta = RunMeta::TryRead(document.value);
        std::optional<Bytes> track = Fs::Bytes(Json::Get(document.value, "fields"), "track");
        if (!meta || meta->id != row.id || !track) {
            OnlinePrefs::Push(K_BAD, row.id, KEEP_BAD);
            continue;
        }
        meta->coll = row.coll;
        meta->listed = row.listed;
        auto check = [meta = *meta, track = *track] { return RunCheck::CheckTrack(meta, track); };
        RunCheck::Checked checked = co_await Tasks::OnWorker(std::move(check));
        if (!checked.wrong.empty()) {
            Log::Info("[online] run " + row.id + " skipped: " + checked.wrong);
            co_await Refuse(*meta, checked.wrong, false);
            continue;
        }
        double age = std::max(0.0, (cfg.ServerNow() - meta->created).TotalHours());
        Telemetry::Event("online_rival", {{"league", std::int64_t{league}},
                                          {"power", std::int64_t{power}},
                                          {"rival_power", std::int64_t{meta->power}},
                                          {"age_h", std::nearbyint(age * 10) / 10},
                                          {"tries", std::int64_t{i + 1}},
                                          {"bot", std::int64_t{meta->synthetic}}});
        auto rival = std::make_shared<Rival>();
        rival->meta = *meta;
        rival->rec = checked.run;
        co_return rival;
    }
    co_return nullptr;
}

Task<RunRef> DuelsClient::Replay(std::shared_ptr<Rival> rival) {
    auto keep = shared_from_this();
    if (!rival || !rival->rec || rival->full) co_return rival ? rival->full : nullptr;
    std::optional<std::string> token = co_await auth.Token();
    if (!token) co_return nullptr;
    std::vector<std::string> mask = {"replay"};
    Document document = co_await Fetch(rival->meta, mask);
    std::optional<Bytes> replay = Fs::Bytes(Json::Get(document.value, "fields"), "replay");
    if (!replay) {
        Log::Info("[online] replay not read: " + (document.gone ? "gone" : Why(std::nullopt)));
        co_return nullptr;
    }
    auto check = [meta = rival->meta, raced = rival->rec, bytes = *replay] {
        return RunCheck::CheckReplay(meta, raced.get(), bytes);
    };
    RunCheck::Checked checked = co_await Tasks::OnWorker(std::move(check));
    if (!checked.wrong.empty()) {
        Log::Info("[online] replay of " + rival->meta.id + " refused: " + checked.wrong);
        co_await Refuse(rival->meta, checked.wrong, true);
        co_return nullptr;
    }
    rival->full = checked.run;
    co_return rival->full;
}

}  // namespace vantorel
