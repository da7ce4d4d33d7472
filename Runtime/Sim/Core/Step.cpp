// One frame of the simulation.
#include <algorithm>
#include <cmath>

#include "Engine/Node.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Prof.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Decos/Decos.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/C.h"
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

// The simulated time of a frame: slower while time is slow, almost none while a hit sinks in.
float Sim::SimTime(float rdt, bool& slowmo) {
    float dt = rdt;
    if (duel.duelPlay && (G.state == GS::Play || G.state == GS::Dying) && !duel.replayEnded) {
        dt = duel.ReplayBegin(rdt, slowmo);
    } else if (G.slow > 0) {
        constexpr float DEPTH = 0.62f;
        constexpr float FADE = 0.15f;  // seconds until it is slowest
        G.slow = std::max(0.0f, G.slow - rdt);
        const float left = G.slow / SLOW_T;
        const float ramp = std::min(1.0f, (SLOW_T - G.slow) / FADE);
        dt = rdt * (1 - DEPTH * left * left * (3 - 2 * left) * ramp);
        slowmo = true;
    }
    if (G.stop > 0 && !duel.duelPlay) {
        G.stop -= rdt;
        dt = rdt * 0.08f;
        slowmo = false;
    }
    if (bosses.BossCut()) {
        dt = rdt * 0.4f;
        slowmo = true;
    }
    return dt;
}

void Sim::FirstAlert(float rdt) {
    if (pendingBanner <= 0) return;
    pendingBanner -= rdt;
    if (pendingBanner > 0) return;
    pendingBanner = -1;
    if (G.state == GS::Play) Banner(L::F("DEFCON {0}", 5), L::T(Army::LEVELS()[1].name));
}

// Input and the kaiju come before what they destroy, the physics after every hit of the frame, the camera at the end.
// `rdt` is real time, `dt` simulated.
void Sim::Step(float rdt) {
    rdt = std::clamp(rdt, 0.0f, 0.05f);
    bool slowmo = false;
    const float dt = SimTime(rdt, slowmo);
    FirstAlert(rdt);

    portal.UpdateArrival(rdt);
    bosses.UpdateBossCut(rdt);
    goals.UpdateRevive(dt);

    Prof::Begin();
    if (G.state == GS::Play && !duel.duelPlay) army.Director(dt);
    UpdateTallies(rdt);
    tiles.UpdateStreaming();
    gear.UpdateGrowth(dt);
    Tod::Update(rdt, G.state != GS::Title);
    if (duel.InDuel()) portal.DropHold();
    kaiju.UpdateMonster(dt);
    gear.UpdateGrab(dt);
    portal.UpdatePortal(dt);
    if (duel.InDuel()) portal.UpdateDrop(rdt);
    goals.UpdateGoals();
    powers.UpdatePowerups(dt);
    gear.UpdateAddOns(dt);
    UpdateTips(rdt);
    Prof::Mark(Prof::Monster);

    kaiju.SyncMonster();
    Prof::Mark(Prof::Sync);

    if (G.stop > 0 && M.alive) Tremble();
    if (G.state != GS::Title) {
        army.UpdateUnits(dt);
        army.UpdateShots(dt);
    }
    bosses.UpdateBoss(dt);
    Prof::Mark(Prof::Units);

    StepPhysics(dt, slowmo);
    Prof::Mark(Prof::Physics);

    wreck.UpdateDoom(dt);
    wreck.AfterPhysics(dt);
    Prof::Mark(Prof::After);

    wreck.UpdateFrags(dt);
    decos.UpdateLooseDecos(dt);
    Prof::Mark(Prof::Frags);

    fx.UpdateBurns(dt);
    fx.UpdateShards(dt);
    fx.UpdateFireballs(dt);
    props.UpdateProps(dt);
    props.UpdateSearchlights(dt);
    Prof::Mark(Prof::Props);

    if (G.state == GS::Dying && M.deadT > 4.2f) EndGame();
    fx.dust->Update(dt);
    fx.fire->Update(dt);
    fx.UpdatePuffs(dt);
    fx.UpdateBits(dt);
    fx.UpdateRings(dt);
    fx.UpdateTracers(dt);
    fx.UpdateBreathLook(dt);
    fx.UpdateSparks(dt);
    fx.UpdateScars(dt);
    wreck.UpdateRuins(dt);
    decos.UpdateThemeFX(dt);
    Prof::Mark(Prof::Effects);

    fx.UpdateWater(rdt);
    sound.UpdateBeamSound();
    sound.UpdateLoops(rdt);
    WadeSpray();
    if (duel.InDuel()) duel.DuelAfterStep(rdt, dt);
    UpdateCamera(rdt);
    if (G.state == GS::Play || G.state == GS::Dying) UpdateHudState(rdt);
    Prof::Mark(Prof::Rest);
}

// For this frame only: the next one places the body anew.
void Sim::Tremble() {
    const float x = R::Value() * 0.4f - 0.2f;
    const float z = R::Value() * 0.4f - 0.2f;
    if (kaiju.monster) kaiju.monster->SetPosition(kaiju.monster->Position() + Vec3(x, 0, z));
}

void Sim::WadeSpray() {
    if (!fx.KaijuWet() || M.moveAmt <= 0.3f || !R::Chance(0.5f)) return;
    const float a = 6.283f * R::Value();
    const float rise = 3 * R::Value() + 2;
    const float x = std::cos(a), z = std::sin(a), reach = 7 * M.S;
    fx.dust->Spawn({M.pos.x + reach * x, 0.2f, M.pos.z + reach * z}, {3 * x, rise, 3 * z}, 3, 1.2f, C::spray,
                   {.grow = 4, .alpha = 0.45f, .drag = 1, .gravity = -8});
}

void Sim::StepPhysics(float dt, bool slowmo) {
    constexpr float STEP = 1.0f / 60;
    constexpr int MOST = 3;     // a slow machine slows the world, instead of falling ever further behind
    if (dt < STEP && slowmo) {  // slowed motion stays smooth
        if (dt > 0.0001f) wreck.SimulateOnce(dt, 1, 1);
        return;
    }
    physAcc += dt;
    const int count = std::min(static_cast<int>(physAcc * 60), MOST);
    for (int i = 1; i <= count; i++) wreck.SimulateOnce(STEP, i, count);
    if (count > 0) physAcc = std::min(physAcc - static_cast<float>(count) / 60, STEP);
}

void Sim::Draw() {
    render.Draw();
    duel.UpdateField();
    decos.DrawChunkExtras();
    fx.DrawFX();
    props.DrawProps();
}

}  // namespace vantorel
