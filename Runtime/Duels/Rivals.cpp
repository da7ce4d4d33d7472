#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Online/OnlineDuels.h"

namespace vantorel {

float Duel::AdjVant(const DuelRec* run) { return run ? Score::VantOf(run->score) - DuelMatch::Offset(run->seed) : 0; }

// --- Found online --------------------------------------------------------------------------------------------------

bool Duel::TooStrong(const DuelRec* run) {
    const DuelMatch::Estimate skill = DuelMatch::Skill();
    return !skill.Fair(AdjVant(run)) && skill.Fair(BundledMinAdj());
}

// Who keeps losing is spared even a fair one that he would beat much too rarely.
static bool Spared(const DuelRec* run) {
    return DuelMatch::Streak(DuelMatch::Form(), 'L') >= 3 && DuelMatch::ChanceAgainst(run) < DuelMatch::Target() - 0.2f;
}

RunRef Duel::NextRival(const RunRef& raced) {
    const auto& online = OnlineDuels::Ready;
    const RunRef rival = online && !Spared(online->rec.get()) ? online->rec : LocalRival();
    return KeyOf(rival.get()) != KeyOf(raced.get()) ? rival : LocalRival();
}

// --- On this computer ----------------------------------------------------------------------------------------------

int Duel::NextDistrict() { return DistrictFor(static_cast<int>(Own(-1).size() % City::Regions().size())); }

RunRef Duel::LocalRival() {
    if (RunRef run = PickRival(Bundled())) return run;
    for (const auto& path : Own(NextDistrict()))
        if (RunRef run = Load(path); SameRules(run.get())) return LastRunAtStart = run;
    return nullptr;
}

RunRef Duel::RivalForShow() {
    const std::vector<RunRef> pool = Bundled();
    const RunRef picked = PickRival(pool);
    const std::string& worn = Skins::Worn().id;
    if (!picked || picked->skin != worn) return picked;
    const int league = LeagueOfRun(picked.get());
    RunRef best = picked;
    float nearest = 1;
    for (const RunRef& run : pool) {
        if (run->skin == worn || !SameRules(run.get()) || LeagueOfRun(run.get()) != league) continue;
        const float d = AdjVant(run.get()) - AdjVant(picked.get());
        if (std::abs(run->Power() - picked->Power()) > 2 || d < -0.3f || d > 0.05f || std::abs(d) >= nearest) continue;
        best = run;
        nearest = std::abs(d);
    }
    return best;
}

// The runs of a list that pass a test, or all where none does.
template <class Test>
static std::vector<RunRef> Prefer(const std::vector<RunRef>& runs, Test test) {
    std::vector<RunRef> kept;
    std::copy_if(runs.begin(), runs.end(), std::back_inserter(kept), test);
    return kept.empty() ? runs : kept;
}

RunRef Duel::PickRival(const std::vector<RunRef>& pool) {
    std::vector<RunRef> playable;
    std::copy_if(pool.begin(), pool.end(), std::back_inserter(playable),
                 [](const RunRef& run) { return SameRules(run.get()); });
    if (playable.empty()) return nullptr;

    // The nearest league; after losses or a promotion also the one below.
    int want = MatchLeague();
    auto distance = [&](const RunRef& run) { return std::abs(LeagueOfRun(run.get()) - want); };
    int nearest = distance(playable[0]);
    for (const RunRef& run : playable) nearest = std::min(nearest, distance(run));
    std::vector<RunRef> runs = Prefer(playable, [&](const RunRef& run) { return distance(run) == nearest; });
    if (nearest == 0 && want > 0 && DuelMatch::ReachBelow())
        std::copy_if(playable.begin(), playable.end(), std::back_inserter(runs),
                     [&](const RunRef& run) { return LeagueOfRun(run.get()) == want - 1; });
    LastPool = static_cast<int>(runs.size());

    std::vector<std::string> recent = Recent();
    runs = Prefer(runs, [&](const RunRef& run) {
        return std::find(recent.begin(), recent.end(), KeyOf(run.get())) == recent.end();
    });
    runs = Prefer(runs, [skill = DuelMatch::Skill()](const RunRef& run) { return skill.Fair(AdjVant(run.get())); });

    std::set<int> districts = RecentDistricts();
    auto ranked = DuelMatch::Order(
        runs, MyPower(League()), [](const RunRef& run) { return run->Power(); },
        [](const RunRef& run) { return run->seed; },
        [rank = DuelMatch::Ranker()](const RunRef& run) { return rank(AdjVant(run.get())); }, &districts);

    // One of the best three, so that the same player doesn't always meet the same rival.
    int best = 1;
    while (best < 3 && best < static_cast<int>(ranked.size()) && ranked[best].lead &&
           ranked[best].cost <= ranked[0].cost + 0.05f)
        best++;
    return ranked[Cosmetic::Int(0, best)].item;
}

}  // namespace vantorel
