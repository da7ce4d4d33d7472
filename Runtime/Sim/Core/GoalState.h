// What a run is played for, and how it begins and ends: arrival, goals, rewards, portal, power-ups, revive.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Kit.h"
#include "Runtime/Sim/PU.h"

namespace vantorel {

class Node;
struct Building;
struct Chunk;
struct SkinDef;

struct GoalState {
    // --- The dive into the city, in real seconds
    static constexpr float ARRIVE = 2.7f;       // until the camera follows as always
    static constexpr float ARRIVE_ROAR = 1.9f;  // the kaiju roars
    static constexpr float ARRIVE_WADE = 2.3f;  // until here it walks by itself
    // How far above a city the map's dive ends, in units of the map: told by the map.
    inline static std::function<float(int pick, float aspect)> DiveDistance;
    float arriveT = -1;               // -1 none
    Vec3 arriveCam{0}, arriveTgt{0};  // where the camera comes from, and what it looked at
    bool arriveRoar = false;          // still due

    // --- The fall into a duel, in real seconds
    static constexpr float DROP_OUT = 0.22f;  // out of the vortex
    static constexpr float DROP_LAND = 1;
    static constexpr float DROP_SHUT = 0.6f;        // how long the portal takes to close
    static constexpr float DROP_SPIN = 10.053096f;  // turned in the fall
    float dropT = -1;                               // -1 none
    float dropHeading = 0;
    Vec3 dropAt{0};

    // --- Goals and rewards
    static constexpr std::array<int, 5> COIN_LEVEL = {120, 150, 180, 220, 300};  // by the city's slot in its region
    static constexpr int COIN_LOSS = 30;
    static constexpr int COIN_DAILY = 100;
    static constexpr int COIN_DAILY_FIRST = 150;  // more for the first of a day
    bool ChallengeDone = false;
    float EscapeAt = -1;  // on the run's clock; -1 it hasn't begun
    Kit kit;
    int CoinsThisRun = 0;  // paid when the last run was settled
    int runHelis = 0, runTanks = 0;
    // What the quests have been told already.
    int notedLeveled = 0, notedHelis = 0, notedTanks = 0, notedBreaths = 0, notedStomps = 0;
    std::optional<CityStreak::Prize> LastCityStreak;  // won by this run
    std::vector<Building*> goalBuildings;             // of the landmark goal; found when it is first asked for

    // --- The portal
    static constexpr float VORTEX_H = 112;
    static constexpr float PORTAL_MIN = 70;  // least distance to the kaiju
    bool PortalOpen = false;
    Vec3 PortalPos{0};
    float PortalR = 0;        // of the pool
    float portalT = 0;        // since it opened
    float portalOpenAmt = 0;  // of the vortex, 0 to 1
    float portalHeat = 0;     // threat that the open portal adds

    // --- The escape, in simulated seconds
    static constexpr float ESC_LIFT0 = 0.8f;  // the lift begins
    static constexpr float ESC_LIFT = 2.8f;   // how long it takes
    static constexpr float ESC_SWALLOW = 3.3f;
    static constexpr float ESC_GONE = 4.15f;
    static constexpr float ESC_END = 5.4f;
    float escapeT = 0;
    bool kaijuGone = false;  // swallowed
    float WonT = 0;          // since the victory
    // The last victory.
    int VictoryStars = 0, VictoryPrevStars = 0;  // masks, with this win and before it
    int VictoryOpened = -1;                      // the city that it opened
    bool VictoryBest = false;
    const SkinDef* VictorySkin = nullptr;  // that it unlocked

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

    // --- Power-ups; every table by PU
    static constexpr int POWERS = 6;
    static constexpr std::array<const char*, POWERS> PU_NAME = {"Overcharge", "Adrenaline", "Armour",
                                                                "Fury",       "Frenzy",     "Titan"};
    static constexpr std::array<float, POWERS> PU_TIME = {15, 20, 20, 15, 20, 10};
    static constexpr std::array<float, POWERS> PU_WEIGHT = {1, 1, 1, 1, 0.6f, 0.3f};
    static constexpr std::array<const char*, POWERS> PU_COL = {"#7df0ff", "#8dff7a", "#8ab4ff",
                                                               "#ff6a3c", "#ffd84a", "#ff5ad8"};
    static constexpr int PU_SOURCES = 2;
    static constexpr float PU_BEAM = 150;   // height of the light over a source
    static constexpr float TITAN_S = 2.6f;  // least size under Titan
    std::array<float, POWERS> powerT{};     // seconds left
    float puRespawn = 0;                    // until an endless city gets its next source

    struct PowerSource {
        PU type = PU::Overcharge;
        Chunk* host = nullptr;  // stands on its roof
        Vec3 top{0};
        Ref<Node> root;
    };
    std::vector<std::shared_ptr<PowerSource>> sources;

    struct GoalStage;
    std::shared_ptr<GoalStage> goalStage;  // what is seen of portal and power-ups
};

}  // namespace vantorel
