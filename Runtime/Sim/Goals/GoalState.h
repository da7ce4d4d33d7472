// What a run is played for: goals, rewards, and the second life that a good one earns.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "Runtime/Meta/Calendar.h"

namespace vantorel {

struct Building;

struct GoalState {
    // --- Goals and rewards
    static constexpr std::array<int, 5> COIN_LEVEL = {120, 150, 180, 220, 300};  // by the city's slot in its region
    static constexpr int COIN_LOSS = 30;
    static constexpr int COIN_DAILY = 100;
    static constexpr int COIN_DAILY_FIRST = 150;  // more for the first of a day
    bool ChallengeDone = false;
    float EscapeAt = -1;   // on the run's clock; -1 it hasn't begun
    int CoinsThisRun = 0;  // paid when the last run was settled
    int runHelis = 0, runTanks = 0;
    // What the quests have been told already.
    int notedLeveled = 0, notedHelis = 0, notedTanks = 0, notedBreaths = 0, notedStomps = 0;
    std::optional<CityStreak::Prize> LastCityStreak;  // won by this run
    std::vector<Building*> goalBuildings;             // of the landmark goal; found when it is first asked for

    // --- The revive
    static constexpr float REVIVE_NEAR = 0.75f;  // least progress towards the portal that earns the offer
    static constexpr float REVIVE_GETUP = 0.8f;  // seconds
    static constexpr float REVIVE_SAFE = 3.5f;
    static constexpr float REVIVE_HP = 25;
    static constexpr int REVIVE_FROM = 1;  // the first city that offers it
    bool revived = false;                  // in this run
    float invulnT = 0;                     // seconds without harm that are left
    float reviveT = -1;                    // into getting up; -1 none
    float reviveSide = 1;                  // to which the kaiju rolls
};

}  // namespace vantorel
