// The run: its score, its player's input and the camera that follows the kaiju.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Event.h"
#include "Engine/Math.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Kit.h"
#include "Runtime/Sim/CamState.h"
#include "Runtime/Sim/GState.h"
#include "Runtime/Sim/GameInput.h"
#include "Runtime/Sim/MState.h"
#include "Runtime/Sim/Powers/PU.h"

namespace vantorel {

struct RunState {
    GState G;
    MState M;
    CamState cam;
    GameInput input;
    Kit kit;  // what the player has bought for the kaiju

    // The kaiju's size and the experience at which it begins, by tier.
    static constexpr std::array<float, 6> SIZES_S = {0.6f, 0.8f, 1.05f, 1.35f, 1.7f, 2.1f};
    static constexpr std::array<float, 6> SIZES_AT = {0, 4e7f, 2.2e8f, 7e8f, 1.8e9f, 4e9f};
    static constexpr std::array<const char*, 6> ROMAN = {"I", "II", "III", "IV", "V", "VI"};
    static constexpr int NCH = 17;  // channels of a pose

    // What the simulation tells the interface.
    Event<const std::string&, const std::string&> OnBanner{"banner"};                 // two lines
    Event<const std::string&, const Vec3&, const std::string&> OnCallout{"callout"};  // text, place, style class
    Event<> OnGameOver{"game over"};
    Event<const std::string&> OnTip{"tip"};  // its key
    Event<> OnVictory{"victory"};
    Event<> OnPortalOpen{"portal"};
    Event<const std::string&> OnChallenge{"challenge"};  // the goal's text
    Event<PU> OnPower{"power-up"};
    Event<> OnRevive{"revive"};
    Event<> OnLeapDenied{"leap"};
    std::function<void()> MenuGo;  // leaves the title or the end screen; where it is empty, a run starts

    // --- Life cycle
    static constexpr float DAILY_LEFT_COUNTS = 60;  // seconds after which a daily run that is left counts

    int RunNo = 0;                // runs started in this scene
    static inline int Plays = 0;  // and since the process began
    float pendingBanner = -1;     // seconds until the first alert; -1 none
    bool Paused = false;

    // A lost run whose end hasn't been reported yet.
    struct Defeat {
        float m = 0;  // score
        float t = 0;
        float progress = 0;  // towards the portal
        int kills = 0;
        bool revived = false;
        bool offered = false;  // a revive was
    };
    std::optional<Defeat> defeat;

    // What the daily run that was left last scored and paid.
    struct LeftDailyNote {
        float m = 0;
        int coins = 0;
        bool best = false;
    };
    std::optional<LeftDailyNote> LeftDaily;
    std::optional<CityStreak::Prize> LeftPrize;  // of the last run that was left

    // --- Step
    static constexpr float SLOW_T = 1.2f;  // seconds of slow motion
    float physAcc = 0;                     // simulated seconds that the physics still owes
    int warmFrames = 3;                    // the first frames of a scene, which nobody sees

    // --- Tallies and tips
    struct Tally {
        std::string label, cls;
        int n = 0;
        double sum = 0;
        Vec3 p{0};
        float t = 0;
    };
    static constexpr float TALLY_T = 0.9f;
    std::vector<Tally> tallies;

    static constexpr const char* BREATH_LEARNED = "vantorel.tip.breath";
    static constexpr float BREATH_TIP_HP = 80;
    static constexpr float BREATH_TIP_NEAR = 170;
    static constexpr float BREATH_TIP_PULSE = 7;
    float BreathTipT = 0;         // seconds for which the breath button still pulses
    bool breathTipShown = false;  // in this run
    bool breathAirKill = false;   // the breath has downed an aircraft in this run

    // --- Input
    bool uiBlocksPointer = false;  // the pointer is over the interface
    float unitsPerPixel = 0;       // canvas units in a pixel; 0 unknown
    float vignette = 0;            // 0 to 0.9

    // --- Camera
    static constexpr float PORTRAIT_FOV = 55;
    static constexpr float PORTRAIT_PULL_BACK = 1.25f;
    float fovKick = 0;  // degrees, on a spring
    float fovKickV = 0;
    Vec4 partMon{0};       // the kaiju on the screen: its chest's x and y from -1 to 1, depth, half its height
    Vec2 partMonAlong{0};  // from there to its head

    // --- Smoke
    static constexpr std::array<float, 3> SMOKE_OPACITY = {1.0f, 0.6f, 0.4f};
    static inline float PuffOpacity = 0.6f;  // in force
    static inline int Smoke = 1;             // level
};

}  // namespace vantorel
