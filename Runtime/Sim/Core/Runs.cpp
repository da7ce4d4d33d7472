// How runs begin and end, and what is settled then.
#include <utility>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Sound.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Difficulty.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Effects/PSys.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

std::string Sim::Clock(float s) { return Score::Clock(s); }

void Sim::StartGame(bool arrive) {
    SettleDefeat();
    if (city.def.duel) return StartDuel();

    ChooseKit();
    if (G.state == GS::Won || G.state == GS::Over) ResetWorld();
    if (skin != &Skins::Worn()) SetSkin(&Skins::Worn());
    ArmAddOns();
    SkinView(false);
    skinDemo = 0;

    G.state = GS::Play;
    cam.pitch = 0.5f;
    cam.yaw = M.heading;
    arriveT = -1;
    Tod::Begin(city.def.endless && city.def.day < 0 ? -1 : city.def.hour);
    if (arrive) {
        BeginArrival();
    } else {
        Sfx("roar", 1);
        Roar(1, 1.9f);
        pendingBanner = 1.2f;
    }

    const int pick = Level::CityIndex;
    run.Begin(Progress::Attempt(pick, city.def.day), Progress::Beaten(pick), Difficulty::Scale(city.def));
    RunNo++;
    Plays++;
    Telemetry::LevelStart(city.def, pick, skin->id, run);
}

void Sim::EndGame() {
    if (city.def.duel) return DuelEnd(true);

    G.state = GS::Over;
    G.overAt = static_cast<float>(Clock::Real());
    const float m = VantOf(G.damage);
    if (city.def.day >= 0) {
        SettleDaily(m);
    } else {
        G.best = std::max(G.best, m);
        Progress::Record(Level::CityIndex, m);
    }
    NoteRunQuests();
    defeat = Defeat{.m = m,
                    .t = G.t,
                    .progress = WayOut(),
                    .kills = G.kills,
                    .revived = revived,
                    .offered = ReviveOffer() && Ads::RewardedAvailable()};
    Difficulty::Lost(city.def, defeat->progress);
    OnGameOver();
}

void Sim::SettleDaily(float m) {
    G.best = std::max(G.best, m);
    Daily::Record(city.def.region, city.def.day, m);
    Leaderboards::SubmitDaily(city.def.region, city.def.day, m);
    CoinsForDaily(city.def.day);
    EconomyDailyEnd();
}

void Sim::SettleDefeat() {
    const std::optional<Defeat> lost = std::exchange(defeat, {});
    if (!lost) return;
    Telemetry::LevelEnd(city.def, run, "lost", lost->m, 0, lost->t, lost->kills, lost->revived, -1, lost->progress,
                        lost->offered);
    if (city.def.day < 0 && !city.def.duel) CoinsForDefeat();
}

void Sim::RunAbandoned(const std::string& how) {
    if (G.state != GS::Play && G.state != GS::Dying) return;
    const float m = VantOf(G.damage);
    Telemetry::LevelEnd(city.def, run, how, m, 0, G.t, G.kills, revived, -1, -1, false);
    if (city.def.duel) return;
    NoteRunQuests();
    if (city.def.day < 0 || G.t < DAILY_LEFT_COUNTS) return;

    const float before = Daily::Best(city.def.region);
    SettleDaily(m);
    if (how == "quit") LeftDaily = LeftDailyNote{.m = m, .coins = CoinsThisRun, .best = m > before};
}

// The prize of a run that is left shows on the screen that follows.
void Sim::Abandon(const std::string& how) {
    RunAbandoned(how);
    const std::optional<CityStreak::Prize> prize = LastCityStreak;
    SetPaused(false);
    ResetWorld();
    if (prize) LeftPrize = prize;
}

void Sim::Restart() {
    Abandon("restart");
    StartGame(false);
}

void Sim::QuitToTitle() {
    SettleDefeat();
    Abandon("quit");
    G.state = GS::Title;
    cam.t = 0;
}

void Sim::SetPaused(bool on) {
    if (on == Paused || (on && G.state != GS::Play)) return;
    Paused = on;
    Sound::SetPaused(on);
    App::TargetFrameRate = on ? 30 : 60;
}

void Sim::ResetWorld() {
    ResetBodies();
    if (city.def.endless) ResetEndless();
    ResetFrags();
    ResetVox();
    ResetLooseDecos();
    ResetBurns();
    ResetShards();
    fireballs.clear();
    ResetPortal();
    ResetScars();
    ResetFootprints();
    ResetRuins();
    ResetSparks();
    ResetGoals();
    ClearPowerups();
    ResetGrowth();
    ResetGrab();
    ResetChunks();
    ResetProps();
    render.ResetTrees();
    ResetMilitary();
    ResetBoss();
    ResetLion();
    ResetTips();
    tallies.clear();
    ResetRevive();
    ResetEconomyRun();
    ResetAddOns();
    dust->Clear();
    fire->Clear();
    ClearPuffs();
    ClearBits();

    G = {.best = G.best, .overAt = G.overAt, .state = G.state};
    pressureShown = 1;
    M = {.bodyS = M.bodyS, .clock = M.clock};
    ResetMotion();
    M.y = W::GroundY(M.pos.x, M.pos.z);
    BuildMBody();
    PlaceKaiju();
    if (city.def.arena > 0) {
        LoadArena();
    } else if (city.def.endless) {
        LoadAround(M.pos);
    }
    PlacePowerups();  // on roofs that stand
}

}  // namespace vantorel
