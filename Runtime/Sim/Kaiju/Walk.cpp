// The kaiju's controller: from the stick to heading, speed and gait, and the order of all else that it does in a frame.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

// Radians a second at size 1, and rates.
constexpr float WALK_accel = 5.5f, WALK_decel = 8;
constexpr float WALK_turn = 4.2f, WALK_turnEase = 9, WALK_turnAcc = 20;
constexpr float WALK_cad0 = 1.6f, WALK_cadK = 0.42f;  // of the gait: at rest, and for each unit of speed
constexpr float WALK_surge = 0.25f;

float Sign(float x) { return x > 0 ? 1.0f : x < 0 ? -1.0f : 0.0f; }
float PerSecond(float change, float dt) { return dt > 0.00001f ? change / dt : 0; }

// How much of its speed and of its turning the running act leaves it.
struct Pace {
    float speed = 1, turn = 1;
};

Pace PaceOf(const MState& M) {
    const float t = M.actT;
    switch (M.act) {
        case Act::None:
            return {};
        case Act::Sweep:
            return {t < Kaiju::SW.F ? 0.6f : 0.85f, 0.75f};
        case Act::Slam:
            return {t < Kaiju::SL.K   ? 0.25f
                    : t < Kaiju::SL.F ? 0.05f
                                      : 0.4f,
                    t < Kaiju::SL.H   ? 0.7f
                    : t < Kaiju::SL.F ? 0
                                      : 0.5f};
        case Act::Leap:
            return {0, t < Kaiju::LP.K0 ? 1.4f : 0};
        default:
            return {t < Kaiju::ST.K ? 0.2f : 0.35f, t < Kaiju::ST.A ? 0.5f : 0};
    }
}

// Turns toward the stick and answers the speed that it asks for.
float Steer(Sim& sim, const Vec2& stick, float push, const Pace& pace, float dt) {
    MState& M = sim.M;
    float wantedTurn = 0, wantedSpeed = 0, error = 0;
    M.steering = push > 0.12f && sim.G.state == GS::Play;
    if (M.steering) {
        const float s = std::sin(sim.cam.yaw), c = std::cos(sim.cam.yaw);
        M.steer = std::atan2(stick.y * s + stick.x * c, stick.y * c - stick.x * s);
        error = M3::WrapA(M.steer - M.heading);
        float limit = WALK_turn * pace.turn / std::pow(M.S, 0.12f);
        if (sim.kit.Perk(Stat::Speed, Kit::PERK2)) limit *= 1.35f;
        const float off = std::abs(error);
        wantedTurn = Sign(error) * std::min({WALK_turnEase * off, limit, std::sqrt(2 * WALK_turnAcc * off)});
        wantedSpeed = sim.kaiju.WalkSpeed() * push * std::max(std::cos(error), 0.15f);
        // The camera comes round behind it, unless the player has just turned it himself or it minds a boss. While the
        // kaiju still faces the camera, it waits: it would start round the wrong side.
        if (M.act == Act::None && stick.y > 0.3f && Clock::Real() - sim.cam.lastDrag > 1.8) {
            const float behind = M3::WrapA(M.heading - sim.cam.yaw);
            const float follows = (1 - sim.bosses.work->frameW) * (1 - M3::SmoothStep(2, M3::PI, std::abs(behind)));
            sim.cam.yaw += follows * M3::Damp(0.8f, dt) * behind;
        }
    }

    const bool faster = std::abs(wantedTurn) >= std::abs(M.turnVel) && wantedTurn * M.turnVel >= 0;
    const float rate = faster ? WALK_turnAcc : pace.turn != 0 ? 36.0f : 80.0f;
    M.turnVel += std::clamp(wantedTurn - M.turnVel, -rate * dt, rate * dt);

    float step = M.turnVel * (1 + 0.4f * std::min(M.moveAmt + M.stepAmt, 1.0f) * std::cos(2 * M.phase)) * dt;
    if (M.steering) {
        const float rest = M3::WrapA(M.steer - M.heading);
        if (step * rest > 0 && std::abs(step) > std::abs(rest)) {
            step = rest;
            M.turnVel = PerSecond(rest, dt);
        }
    }
    M.heading = M3::WrapA(M.heading + step);
    M.turnRate = PerSecond(step, dt);

    const float look = M.breath ? std::atan2(M.aim.x, M.aim.z) - M.heading : error;
    M.look += (std::clamp(M3::WrapA(look), -0.7f, 0.7f) - M.look) * M3::Damp(M.breath ? 10 : 7, dt);
    return wantedSpeed * pace.speed;
}

// Near the edge of the world it slows down when it faces outward.
float RimPace(const Sim& sim) {
    const Vec3& p = sim.M.pos;
    if (!sim.city.HasRim()) return 1;
    const float beyond = sim.city.Beyond(p.x, p.z, false);
    if (beyond <= -22 || glm::dot(sim.kaiju.Fwd(), sim.city.OutwardAt(p.x, p.z)) <= 0.2f) return 1;
    return 1 - 0.7f * M3::SmoothStep(-22, 0, beyond);
}

void Move(Sim& sim, float wanted, float dt) {
    MState& M = sim.M;
    wanted *= sim.powers.SpeedMul() * (M.breath ? 0.35f : 1) * (sim.fx.KaijuWet() ? 0.7f : 1) * RimPace(sim);
    const float before = M.speed;
    M.speed += (wanted - M.speed) * M3::Damp(wanted > M.speed ? WALK_accel : WALK_decel, dt);
    M.accel += M3::Damp(8, dt) * (PerSecond(M.speed - before, dt) - M.accel);
    M.lunge -= M3::Damp(9, dt) * M.lunge;

    if (M.act != Act::Leap) {
        M.airY = 0;
        M.leapVel = Vec3(0);
    }
    const float surge = 1 + WALK_surge * M.moveAmt * (std::abs(std::cos(M.phase)) - 0.64f);
    M.vel = M.leapVel + sim.kaiju.Fwd() * (M.speed * surge + M.lunge * std::pow(M.S, 0.45f));
    M.pos.x += M.vel.x * dt;
    M.pos.z += M.vel.z * dt;
    if (sim.kaiju.SkinView()) {
        M.pos.x = sim.kaiju.moves->stand.skinStand.x;
        M.pos.z = sim.kaiju.moves->stand.skinStand.z;
    }

    const City& city = sim.city;
    const Vec2 in(std::clamp(M.pos.x, city.bx0, city.bx1), std::clamp(M.pos.z, city.bz0, city.bz1));
    const Vec2 over(M.pos.x - in.x, M.pos.z - in.y);
    if (over != Vec2(0)) {
        M.pos.x = in.x;
        M.pos.z = in.y;
        sim.duel.FieldTouch(over.x, over.y);
    }

    const float ground = sim.fx.KaijuGround() + city.RimY(M.pos.x, M.pos.z);
    if (M.airY > 0)
        M.y = ground + M.airY;
    else
        M.y += (ground - M.y) * M3::Damp(2.5f, dt);
}

void Walk(Sim& sim, float dt) {
    MState& M = sim.M;
    const float pace = std::pow(M.S, 0.45f);
    M.moveAmt += M3::Damp(8, dt) * (std::clamp(M.speed / (11 * pace), 0.0f, 1.0f) - M.moveAmt);
    const float stepping = M.airY > 0 ? 0 : (1 - M.moveAmt) * std::min(std::abs(M.turnVel) / 2.6f, 0.75f);
    M.stepAmt += M3::Damp(6, dt) * (stepping - M.stepAmt);

    const float before = M.phase;
    const float turning = 1.3f * std::abs(M.turnVel) * M.stepAmt / std::max(M.moveAmt + M.stepAmt, 0.05f);
    M.phase += (WALK_cadK * M.speed / pace + WALK_cad0 + turning) * dt / std::pow(M.S, 0.3f);
    sim.kaiju.moves->feet.Walk(sim, before, dt);

    if (M.moveAmt + M.stepAmt <= 0.2f) return;
    // The foot that stomps isn't walking.
    const bool stomps = M.act == Act::Stomp;
    if (Crossed(before, M.phase, M3::PI / 2) && !(stomps && M.stompLeg == 0)) sim.kaiju.Footfall(-1);
    if (Crossed(before, M.phase, M3::PI * 3 / 2) && !(stomps && M.stompLeg == 1)) sim.kaiju.Footfall(1);
}

// What swings after every motion: the body on its legs, its lean into a start, its bank into a turn, the tail.
void Swing(Sim& sim, float dt) {
    MState& M = sim.M;
    M.bobV += (-320 * M.bobY - 24 * M.bobV) * dt;
    M.bobY += M.bobV * dt;
    M.lean += M3::Damp(6, dt) * (std::clamp(M.accel * 0.006f, -0.1f, 0.12f) - M.lean);
    M.bank += M3::Damp(5, dt) * ((0.7f * M.moveAmt + 0.3f) * std::clamp(-0.025f * M.turnVel, -0.07f, 0.07f) - M.bank);
    M.tailTurnV += (30 * (-0.02f * M.turnVel - M.tailTurn) - 7 * M.tailTurnV) * dt;
    M.tailTurn += M.tailTurnV * dt;
    const float arms = M.moveAmt * 0.22f * std::sin(M.phase - 0.3f);
    sim.kaiju.moves->_base[Ch::aL] = POSE0[Ch::aL] + arms;
    sim.kaiju.moves->_base[Ch::aR] = POSE0[Ch::aR] - arms;
}

// Whether it breathes in this frame, and how its throat glows.
void Breathe(Sim& sim, float dt) {
    MState& M = sim.M;
    const bool asked = sim.input.breath && sim.G.state == GS::Play && M.act == Act::None;
    if (sim.kaiju.RageBreath()) {
        if (!M.breath) sim.kaiju.RageBeamStart();
        M.breath = true;
    } else if (!asked) {
        M.breath = false;
    } else if (M.breath) {
        M.breath = M.energy > 0;
    } else if (M.energy > Kaiju::BREATH_NEEDS) {
        M.breath = true;
        M.aim = Normalized(sim.kaiju.Fwd() - Vec3(0, 0.2f, 0));  // not where the last one went
        sim.sound.Sfx("roar", 0.45f);
        sim.kaiju.runBreaths++;
    }
    M.charge += ((M.breath ? 1.0f : 0.0f) - M.charge) * M3::Damp(M.breath ? 6 : 3, dt);
}

// Whoever drives or runs under its feet is gone.
void Trample(Sim& sim) {
    const MState& M = sim.M;
    if (M.airY >= 2) return;
    for (std::size_t i = 0; i < sim.army.units.size(); i++) {
        Unit& u = *sim.army.units[i];
        if (!u.alive || !Army::IsGround(u.type)) continue;
        if (M3::GroundDistance(u.pos, M.pos) < 5.5f * M.S) sim.army.DestroyUnit(u);
    }
}

}  // namespace

MotionState::MotionState() : moves(std::make_shared<KaijuMoves>()) {}

bool Crossed(float a, float b, float x) {
    a = std::fmod(a, M3::TAU);
    b = std::fmod(b, M3::TAU);
    return a <= b ? a < x && x <= b : x > a || x <= b;
}

float Kaiju::WalkSpeed() const { return 15.5f * std::pow(sim.M.S, 0.45f); }

void Kaiju::UpdateMonster(float dt) {
    KaijuMoves& own = *moves;
    own.dt = dt;
    if (!sim.M.alive) return FallDead(dt);
    sim.M.clock += dt;

    const Vec2 stick = sim.goals.reviveT >= 0 ? Vec2(0) : Vec2(sim.input.moveX, sim.input.moveY);
    const float push = std::min(glm::length(stick), 1.0f);
    sim.cam.yaw += sim.input.orbitKey * dt * 1.6f;
    Move(sim, Steer(sim, stick, push, PaceOf(sim.M), dt), dt);
    if (sim.duel.duelPlay && !sim.duel.replayEnded) sim.duel.ReplayPose();
    Walk(sim, dt);
    Swing(sim, dt);

    UpdateIdle(dt, push);
    UpdateLife(dt);
    UpdateSkinDemo();

    if (sim.M.queued != Act::None && (sim.M.qT -= dt) <= 0) sim.M.queued = Act::None;
    own._drv.fill(false);
    if (sim.M.act != Act::None) UpdateAct(dt, push);
    if (sim.M.act != Act::Stomp && sim.M.act != Act::Leap) sim.M.legW = std::max(0.0f, sim.M.legW - dt / 0.12f);
    tailRoot.x += ((sim.M.airY > 0 ? -0.08f : -0.36f) - tailRoot.x) * M3::Damp(8, dt);
    tailRoot.Apply();
    if (sim.G.state == GS::Escape) EscapePose(dt);
    UpdateRage(dt);

    const float back = M3::Damp(20, dt);
    for (int i = 0; i < Sim::NCH; i++)
        if (!own._drv[i]) sim.M.pose[i] += (own._base[i] - sim.M.pose[i]) * back;
    float neckX = sim.M.pose[Ch::nk] - 0.4f + 0.06f * sim.M.bobY;
    float jawV = sim.M.pose[Ch::jw] + 0.05f + 0.05f * std::max(0.0f, std::sin(0.6f * sim.G.t));

    Breathe(sim, dt);
    const float full = sim.M.energy >= 99 ? 0.05f + 0.05f * std::sin(3 * sim.G.t) : 0;
    plateBase = PlateGlow() + 2.2f * sim.M.charge + full + sim.gear.work->growth.growGlow + own.rage.rageGlow;
    ApplyPlateGlow(plateBase);
    beamWant = sim.M.breath;
    if (sim.M.breath) {
        sim.fx.UpdateBreath(dt, neckX, jawV);
    } else {
        sim.fx.HideBeam(false);
        sim.M.energy = std::min(100.0f, sim.M.energy + BREATH_GAINS * dt);
    }

    PoseRig(dt, neckX, jawV);
    Trample(sim);
}

void Kaiju::Drive(Ch ch, float v) {
    const auto i = static_cast<std::size_t>(ch);
    sim.M.pose[i] = sim.M.from[i] + (v - sim.M.from[i]) * sim.M.bi;
    moves->_drv[i] = true;
}

}  // namespace vantorel
