// What a run is played for: the city's goals, and what is paid at its end.
#include <algorithm>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Upgrades.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

bool Goals::Met(const Goal& g) {
    if (g.kind == GoalKind::Leveled) return g.n <= static_cast<float>(sim.G.leveled);
    if (g.kind == GoalKind::Kills) return g.n <= static_cast<float>(sim.G.kills);
    if (g.kind != GoalKind::Landmark) return false;
    if (goalBuildings.empty())
        for (const auto& b : sim.city.buildings)
            if (b->label.ends_with(g.label)) goalBuildings.push_back(&*b);
    return std::any_of(goalBuildings.begin(), goalBuildings.end(), [](const Building* b) { return b->leveled; });
}

void Goals::UpdateGoals() {
    if (ChallengeDone || sim.G.state != GS::Play || sim.city.def.endless || sim.city.def.duel ||
        !Met(sim.city.def.challenge))
        return;
    ChallengeDone = true;
    sim.sound.Sfx("roar", 0.5f);
    sim.kaiju.Roar(0.75f, 1.4f);
    Haptics::Impact(0.5f);
    sim.OnChallenge(sim.city.def.challenge.Text());
}

std::string Goals::ChallengeSoFar() const {
    const Goal& goal = sim.city.def.challenge;
    if (goal.kind != GoalKind::Leveled && goal.kind != GoalKind::Kills) return {};
    const int count = goal.kind == GoalKind::Leveled ? sim.G.leveled : sim.G.kills;
    return L::F("{0} of {1:0}", std::min(count, static_cast<int>(goal.n)), goal.n);
}

int Goals::RunStars() const {
    const Goal& bar = sim.city.def.bar;
    const float time = EscapeAt < 0 ? sim.G.t : EscapeAt;
    const bool met = (bar.kind == GoalKind::Time && time <= bar.n) ||
                     (bar.kind == GoalKind::Vantorel && Sim::Reached(Sim::VantOf(sim.G.damage), bar.n));
    return 1 | (ChallengeDone ? 2 : 0) | (met ? 4 : 0);
}

void Goals::ResetGoals() {
    ChallengeDone = false;
    EscapeAt = -1;
}

// A daily city is the same for everybody.
void Goals::ChooseKit() {
    const bool daily = sim.city.def.day >= 0;
    sim.kit = daily ? Kit::Stock : Upgrades::Current();
    sim.gear.loadout = daily ? Loadout::None : AddOns::Current();
}

// --- Rewards --------------------------------------------------------------------------------------------------------

void Goals::CoinsForWin(int stars, bool firstWin) {
    const auto base = static_cast<float>(COIN_LEVEL[std::clamp(sim.city.def.slot, 0, 4)]);
    CoinsThisRun = M3::RoundEven((firstWin ? 2.0f : 1.0f) * (1 + static_cast<float>(stars) / 4) * base);
    Coins::Add(CoinsThisRun, firstWin ? "level_first" : "level");
}

void Goals::CoinsForDefeat() {
    CoinsThisRun = COIN_LOSS;
    Coins::Add(CoinsThisRun, "level_lost");
}

void Goals::CoinsForDaily(int day) {
    const std::string paid = "vantorel.dailycoins." + std::to_string(day);
    const bool first = Store::Int(paid) == 0;
    if (first) Store::SetInt(paid, 1);
    CoinsThisRun = COIN_DAILY + (first ? COIN_DAILY_FIRST : 0);
    Coins::Add(CoinsThisRun, "daily");
}

void Goals::ResetEconomyRun() {
    runHelis = runTanks = sim.kaiju.runBreaths = sim.kaiju.runStomps = 0;
    notedLeveled = notedHelis = notedTanks = notedBreaths = notedStomps = 0;
    LastCityStreak.reset();
}

bool Goals::CountsForQuests() const { return !sim.duel.duelPlay; }

void Goals::NoteRunQuests() {
    if (!CountsForQuests()) return;
    const auto note = [](QKind kind, int count, int& noted) {
        Quests::Note(kind, count - noted);
        noted = count;
    };
    note(QKind::Flatten, sim.G.leveled, notedLeveled);
    note(QKind::Helis, runHelis, notedHelis);
    note(QKind::Tanks, runTanks, notedTanks);
    note(QKind::Breath, sim.kaiju.runBreaths, notedBreaths);
    note(QKind::Stomps, sim.kaiju.runStomps, notedStomps);
}

void Goals::EconomyDailyEnd() {
    if (!CountsForQuests()) return;
    Quests::Note(QKind::Daily, 1);
    Season::AddXP(Eco::XP_DAILY, "daily");
    LastCityStreak = CityStreak::Note();
}

void Goals::EconomyLevelWon(int stars) {
    NoteRunQuests();
    if (!CountsForQuests()) return;
    Quests::Note(QKind::WinLevel, 1);
    if (stars > 2) Quests::Note(QKind::Stars3, 1);
    Season::AddXP(Eco::XP_LEVEL_WIN, "level");
}

}  // namespace vantorel
