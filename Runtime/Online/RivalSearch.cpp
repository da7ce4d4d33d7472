#include <algorithm>
#include <cmath>
#include <map>
#include <random>
#include <set>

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

Task<DuelsClient::ListRef> DuelsClient::List(int league) {
    Answer answer = co_await Call("GET", Root() + "/lists/" + ListName(league), "");
    if (answer && answer->status == 404) {
        RunList none;
        none.missing = true;
        co_return std::make_shared<const RunList>(std::move(none));
    }
    if (!answer || !answer->Ok()) {
        Log::Info("[online] rivals not read: " + Why(answer));
        co_return nullptr;
    }
    auto read = [text = std::move(answer->text)] {
        return std::make_shared<const RunList>(RunList::Read(Json::Parse(text)));
    };
    co_return co_await Tasks::OnWorker(std::move(read));
}

Task<DuelsClient::ListRef> DuelsClient::ListOf(int league) {
    std::string name = ListName(league);
    DateTime now = cfg.Now();
    auto cached = lists.find(name);
    if (cached != lists.end() && cached->second.read <= now &&
        now - cached->second.read < TimeSpan::Minutes(CACHE_MINUTES))
        co_return cached->second.list;
    ListRef list = co_await List(league);
    if (list) lists.insert_or_assign(name, Cached{now, list});
    co_return list;
}

// --- Choosing ------------------------------------------------------------------------------------------------------

// Runs worth a try, the best first. Nobody knows how long a list is, so a worker looks through them.
Task<std::vector<RunMeta>> DuelsClient::Candidates(ListRef list, ListRef below, int power) {
    std::vector<std::string> skip = OnlinePrefs::List(K_RECENT);
    for (std::string& id : OnlinePrefs::List(K_BAD)) skip.push_back(std::move(id));
    auto choose = [list, below, power, skip, me = RunMeta::OwnerOf(OnlineAuth::Uid()), rank = DuelMatch::Ranker(),
                   districts = Duel::RecentDistricts(), seed = Cosmetic::Int(1, 1 << 30)] {
        std::minstd_rand chance(seed);
        std::uniform_real_distribution<float> some(0, 0.04f);
        std::vector<RunMeta> kept;
        std::set<std::string_view> seen;
        std::map<std::string_view, float> keys;
        for (const ListRef& from : {list, below}) {
            if (!from) continue;
            for (const RunMeta& row : from->rows) {
                bool fits = seen.insert(row.id).second && RunMeta::ValidId(row.id) && row.uid != me &&
                            std::find(skip.begin(), skip.end(), row.id) == skip.end() && row.version >= 4 &&
                            row.version <= DuelRec::VERSION && std::abs(row.length - Duel::LENGTH) <= 0.01 &&
                            row.mode == Duel::MODE && (row.synthetic || Names::IsValid(row.name));
                if (!fits) continue;
                kept.push_back(row);
                // Bots stand back a little, and equals change places.
                keys[row.id] = rank(static_cast<float>(row.vantorel) - DuelMatch::Offset(row.seed)) +
                               (row.synthetic ? SYNTHETIC_BEHIND : 0) + some(chance);
            }
        }
        std::vector<RunMeta> first;
        for (auto& candidate : DuelMatch::Order(
                 kept, power, [](const RunMeta& row) { return row.power; }, [](const RunMeta& row) { return row.seed; },
                 [&](const RunMeta& row) { return keys[row.id]; }, &districts))
            if (first.size() < TRIES) first.push_back(std::move(candidate.item));
        return first;
    };
    return Tasks::OnWorker(std::move(choose));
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
    ListRef list = co_await ListOf(league), below;
    if (!list) co_return nullptr;
    if (league >= 1 && DuelMatch::ReachBelow() && ListName(league - 1) != ListName(league))
        below = co_await ListOf(league - 1);
    std::vector<RunMeta> candidates = co_await Candidates(list, below, power);
    std::vector<std::string> mask = RunMeta::LISTED();
    mask.insert(mask.end(), {"fmt", "track"});

    for (size_t i = 0; i < candidates.size(); i++) {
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
                                          {"tries", static_cast<std::int64_t>(i + 1)},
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
