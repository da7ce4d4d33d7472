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
#include "Runtime/Sim/Effects/Haptics.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

bool Sim::Met(const Goal& g) {
    if (g.kind == GoalKind::Leveled) return g.n <= static_cast<float>(G.leveled);
    if (g.kind == GoalKind::Kills) return g.n <= static_cast<float>(G.kills);
    if (g.kind != GoalKind::Landmark) return false;
    if (goalBuildings.empty())
        for (const auto& b : city.buildings)
            if (b->label.ends_with(g.label)) goalBuildings.push_back(&*b);
    return std::any_of(goalBuildings.begin(), goalBuildings.end(), [](const Building* b) { return b->leveled; });
}

void Sim::UpdateGoals() {
    if (ChallengeDone || G.state != GS::Play || city.def.endless || city.def.duel || !Met(city.def.challenge)) return;
    ChallengeDone = true;
    Sfx("roar", 0.5f);
    Roar(0.75f, 1.4f);
    Haptics::Impact(0.5f);
    OnChallenge(city.def.challenge.Text());
}

std::string Sim::ChallengeSoFar() const {
    const Goal& goal = city.def.challenge;
    if (goal.kind != GoalKind::Leveled && goal.kind != GoalKind::Kills) return {};
    const int count = goal.kind == GoalKind::Leveled ? G.leveled : G.kills;
    return L::F("{0} of {1:0}", std::min(count, static_cast<int>(goal.n)), goal.n);
}

int Sim::RunStars() const {
    const Goal& bar = city.def.bar;
    const float time = EscapeAt < 0 ? G.t : EscapeAt;
    const bool met = (bar.kind == GoalKind::Time && time <= bar.n) ||
                     (bar.kind == GoalKind::Vantorel && Reached(VantOf(G.damage), bar.n));
    return 1 | (ChallengeDone ? 2 : 0) | (met ? 4 : 0);
}

void Sim::ResetGoals() {
    ChallengeDone = false;
    EscapeAt = -1;
}

// A daily city is the same for everybody.
void Sim::ChooseKit() {
    const bool daily = city.def.day >= 0;
    kit = daily ? Kit::Stock : Upgrades::Current();
    loadout = daily ? Loadout::None : AddOns::Current();
}

// --- Rewards --------------------------------------------------------------------------------------------------------

void Sim::CoinsForWin(int stars, bool firstWin) {
    const auto base = static_cast<float>(COIN_LEVEL[std::clamp(city.def.slot, 0, 4)]);
    CoinsThisRun = M3::RoundEven((firstWin ? 2.0f : 1.0f) * (1 + static_cast<float>(stars) / 4) * base);
    Coins::Add(CoinsThisRun, firstWin ? "level_first" : "level");
}

void Sim::CoinsForDefeat() {
    CoinsThisRun = COIN_LOSS;
    Coins::Add(CoinsThisRun, "level_lost");
}

void Sim::CoinsForDaily(int day) {
    const std::string paid = "vantorel.dailycoins." + std::to_string(day);
    const bool first = Store::Int(paid) == 0;
    if (first) Store::SetInt(paid, 1);
    CoinsThisRun = COIN_DAILY + (first ? COIN_DAILY_FIRST : 0);
    Coins::Add(CoinsThisRun, "daily");
}

void Sim::ResetEconomyRun() {
    runHelis = runTanks = runBreaths = runStomps = 0;
    notedLeveled = notedHelis = notedTanks = notedBreaths = notedStomps = 0;
    LastCityStreak.reset();
}

void Sim::NoteRunQuests() {
    if (!CountsForQuests()) return;
    const auto note = [](QKind kind, int count, int& noted) {
        Quests::Note(kind, count - noted);
        noted = count;
    };
    note(QKind::Flatten, G.leveled, notedLeveled);
    note(QKind::Helis, runHelis, notedHelis);
    note(QKind::Tanks, runTanks, notedTanks);
    note(QKind::Breath, runBreaths, notedBreaths);
    note(QKind::Stomps, runStomps, notedStomps);
}

void Sim::EconomyDailyEnd() {
    if (!CountsForQuests()) return;
    Quests::Note(QKind::Daily, 1);
    Season::AddXP(Eco::XP_DAILY, "daily");
    LastCityStreak = CityStreak::Note();
}

void Sim::EconomyLevelWon(int stars) {
    NoteRunQuests();
    if (!CountsForQuests()) return;
    Quests::Note(QKind::WinLevel, 1);
    if (stars > 2) Quests::Note(QKind::Stars3, 1);
    Season::AddXP(Eco::XP_LEVEL_WIN, "level");
}

}  // namespace vantorel
