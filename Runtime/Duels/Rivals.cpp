#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"

namespace vantorel {

float Duel::AdjVant(const DuelRec* run) { return run ? Score::VantOf(run->score) - DuelMatch::Offset(run->seed) : 0; }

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
    DuelMatch::Estimate skill = DuelMatch::Skill();
    auto chance = [&](const RunRef& run) { return DuelMatch::WinChance(AdjVant(run.get()), skill.mu, skill.sigma); };
    runs = Prefer(runs, [&](const RunRef& run) { return chance(run) >= DuelMatch::MIN_CHANCE; });

    float aim = DuelMatch::Target();
    std::set<int> districts = RecentDistricts();
    auto ranked = DuelMatch::Order(
        runs, MyPower(League()), [](const RunRef& run) { return run->Power(); },
        [](const RunRef& run) { return run->seed; },
        [&](const RunRef& run) { return std::abs(chance(run) - aim) + (chance(run) < DuelMatch::MIN_CHANCE ? 1 : 0); },
        &districts);

    // One of the best three, so that the same player doesn't always meet the same rival.
    int best = 1;
    while (best < 3 && best < static_cast<int>(ranked.size()) && ranked[best].lead &&
           ranked[best].cost <= ranked[0].cost + 0.05f)
        best++;
    return ranked[Cosmetic::Int(0, best)].item;
}

}  // namespace vantorel
