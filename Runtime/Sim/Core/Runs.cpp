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
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Decos/Decos.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

std::string Sim::Clock(float s) { return Score::Clock(s); }

void Sim::StartGame(bool arrive) {
    SettleDefeat();
    if (city.def.duel) return duel.StartDuel();

    const bool again = G.state != GS::Title;
    goals.ChooseKit();
    if (G.state == GS::Won || G.state == GS::Over) ResetWorld();
    if (kaiju.skin != &Skins::Worn()) kaiju.SetSkin(&Skins::Worn());
    gear.ArmAddOns();
    kaiju.SkinView(false);
    kaiju.skinDemo = 0;

    G.state = GS::Play;
    cam.pitch = 0.5f;
    cam.yaw = M.heading;
    portal.arriveT = -1;
    Tod::Begin(city.def.endless && city.def.day < 0 ? -1 : city.def.hour);
    if (arrive) {
        portal.BeginArrival();
    } else {
        sound.Sfx("roar", 1);
        kaiju.Roar(1, 1.9f);
        pendingBanner = 1.2f;
        // From where the last run ended, the eye would fly through the city.
        if (again) JumpBehind({M.pos.x, M.y + 16 * M.S, M.pos.z}, FollowDistance());
    }

    const int pick = Level::CityIndex;
    run.Begin(Progress::Attempt(pick, city.def.day), Progress::Beaten(pick), Difficulty::Scale(city.def));
    RunNo++;
    Plays++;
    Telemetry::LevelStart(city.def, pick, kaiju.skin->id, run);
}

void Sim::EndGame() {
    if (city.def.duel) return duel.DuelEnd(true);

    G.state = GS::Over;
    G.overAt = static_cast<float>(Clock::Real());
    const float m = VantOf(G.damage);
    if (city.def.day >= 0) {
        SettleDaily(m);
    } else {
        G.best = std::max(G.best, m);
        Progress::Record(Level::CityIndex, m);
    }
    goals.NoteRunQuests();
    defeat = Defeat{.m = m,
                    .t = G.t,
                    .progress = portal.WayOut(),
                    .kills = G.kills,
                    .revived = goals.revived,
                    .offered = goals.ReviveOffer() && Ads::RewardedAvailable()};
    Difficulty::Lost(city.def, defeat->progress);
    OnGameOver();
}

void Sim::SettleDaily(float m) {
    G.best = std::max(G.best, m);
    Daily::Record(city.def.region, city.def.day, m);
    Leaderboards::SubmitDaily(city.def.region, city.def.day, m);
    goals.CoinsForDaily(city.def.day);
    goals.EconomyDailyEnd();
}

void Sim::SettleDefeat() {
    const std::optional<Defeat> lost = std::exchange(defeat, {});
    if (!lost) return;
    Telemetry::LevelEnd(city.def, run, "lost", lost->m, 0, lost->t, lost->kills, lost->revived, -1, lost->progress,
                        lost->offered);
    if (city.def.day < 0 && !city.def.duel) goals.CoinsForDefeat();
}

void Sim::RunAbandoned(const std::string& how) {
    if (G.state != GS::Play && G.state != GS::Dying) return;
    const float m = VantOf(G.damage);
    Telemetry::LevelEnd(city.def, run, how, m, 0, G.t, G.kills, goals.revived, -1, -1, false);
    if (city.def.duel) return;
    goals.NoteRunQuests();
    if (city.def.day < 0 || G.t < DAILY_LEFT_COUNTS) return;

    const float before = Daily::Best(city.def.region);
    SettleDaily(m);
    if (how == "quit") LeftDaily = LeftDailyNote{.m = m, .coins = goals.CoinsThisRun, .best = m > before};
}

// The prize of a run that is left shows on the screen that follows.
void Sim::Abandon(const std::string& how) {
    RunAbandoned(how);
    const std::optional<CityStreak::Prize> prize = goals.LastCityStreak;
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
    // What every topic reads comes first: cars, for example, drive away from where the kaiju begins.
    G = {.best = G.best, .overAt = G.overAt, .state = G.state};
    M = {};
    physAcc = 0;
    wreck.ResetBodies();
    if (city.def.endless) tiles.ResetEndless();
    wreck.ResetFrags();
    wreck.ResetVox();
    decos.ResetLooseDecos();
    fx.ResetBurns();
    fx.ResetShards();
    fx.fireballs.clear();
    portal.ResetPortal();
    fx.ResetScars();
    kaiju.ResetFootprints();
    wreck.ResetRuins();
    fx.ResetSparks();
    goals.ResetGoals();
    powers.ClearPowerups();
    gear.ResetGrowth();
    gear.ResetGrab();
    wreck.ResetChunks();
    props.ResetProps();
    render.ResetTrees();
    army.ResetMilitary();
    bosses.ResetBoss();
    bosses.ResetLion();
    ResetTips();
    tallies.clear();
    goals.ResetRevive();
    goals.ResetEconomyRun();
    gear.ResetAddOns();
    fx.dust->Clear();
    fx.fire->Clear();
    fx.ClearPuffs();
    fx.ClearBits();
    fx.HideBeam(true);

    kaiju.ResetMotion();
    M.y = W::GroundY(M.pos.x, M.pos.z);
    kaiju.BuildMBody();
    PlaceKaiju();
    if (city.def.arena > 0) {
        tiles.LoadArena();
    } else if (city.def.endless) {
        tiles.LoadAround(M.pos);
    }
    powers.PlacePowerups();  // on roofs that stand
}

}  // namespace vantorel
