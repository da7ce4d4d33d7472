// Chunks that move: their bodies, and the steps of physics.
#include <algorithm>
#include <chrono>

#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Physics.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/WaterMap.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/BodyPool.h"
#include "Runtime/Sim/Wreck/Collapse.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

void LogSlowStep(const Sim& sim, double ms, float h, int k, int n) {
    int awake = 0;
    float vmax = 0, wmax = 0, far = 0;
    for (const Chunk* c : sim.wreck.dynList) {
        if (c->anchored) continue;
        const RigidBody& rb = *c->body->rb;
        awake += !rb.Asleep();
        vmax = std::max(vmax, glm::length(rb.Velocity()));
        wmax = std::max(wmax, glm::length(rb.Spin()));
        far = std::max(far, glm::length(rb.Position()));
    }
    const MState& m = sim.M;
    Log::Info(
        Format("[slowphys] {0:F1} ms  substep {1}/{2} h {3:F1} ms  bodies {4} awake {5} vmax {6:F0} "
               "wmax {7:F0} far {8:F0}  kaiju S {9:F2} body S {10:F2} act {11} turn {12:F1} vel {13:F1} "
               "alive {14}  frags {15}",
               ms, k, n, h * 1000, sim.wreck.dynList.size(), awake, vmax, wmax, far, m.S, m.bodyS,
               static_cast<int>(m.act), m.turnRate, glm::length(m.vel), m.alive, sim.wreck.fragN));
}

}  // namespace

Chunk* SupportOf(const Chunk* c) { return c->support ? c->support : c->bld->At(c->ix, c->iz, c->lvl - 1); }

void Wreck::InitPhysics() {
    constexpr Surface GROUND{.friction = 0.95f, .bounce = 0.02f};
    physics = std::make_shared<Physics>();
    if (sim.city.def.endless) {
        physics->AddFloor(0, GROUND);
        return;
    }
    if (!sim.city.water) {
        physics->AddGround({0, -5, 0}, {1800, 10, 1800}, GROUND);
        return;
    }
    // Land among water: each piece is solid, and the bed lies below all of it.
    physics->AddGround({0, -6.2f, 0}, {2400, 10, 2400}, GROUND);
    for (const WaterMap::Rect& land : sim.city.water->LandRects())
        physics->AddGround({land.x + land.width / 2, -3, land.z + land.depth / 2}, {land.width, 6, land.depth}, GROUND);
    if (!sim.city.water->island)  // beyond the grid, to the west
        physics->AddGround({-619, -3, (160 - City::ISLAND_HALF) / 2}, {762, 6, City::ISLAND_HALF + 160}, GROUND);
}

void Wreck::Materialize(Chunk* c, bool awake) {
    while (!Gone(c)) {
        if (c->body) {
            if (awake && c->anchored) Unanchor(c);
            if (awake && c->body->rb->Asleep()) c->body->rb->Wake();
            return;
        }
        Building* b = c->bld;
        if (awake && Leans(c)) BakeTilt(c);
        hash.Remove(c);

        // What presses on it makes it heavy.
        const int above = b->collapsed ? 0 : std::max(0, b->levels - 1 - c->lvl);
        c->dynMass = std::min(80.0f, c->mass * (1 + 0.8f * static_cast<float>(above)));
        c->anchored = !awake && (!WalkCrush(b) || b->via || b->doom) && InPlace(c);

        c->body = bodies->Get();
        RigidBody& rb = *c->body->rb;
        rb.SetBox({2 * c->hx * 0.97f, 2 * c->hy, 2 * c->hz * 0.97f});
        rb.SetPose(c->pos, c->quat);
        rb.SetAnchored(c->anchored);
        rb.SetMass(std::max(0.05f, c->dynMass));
        rb.SetEnabled(true);
        c->sleepT = c->age = c->psp = 0;
        c->state = CState::Dyn;
        c->di = static_cast<int>(dynList.size());
        dynList.push_back(c);

        MarkAffected(b);
        if (awake)
            Blackout(b);
        else if (!c->anchored)
            rb.Sleep();

        // A body needs something to rest on: the column below gets bodies too, but they sleep.
        if (c->lvl == 0 || !InPlace(c)) return;
        Chunk* support = SupportOf(c);
        if (!InPlace(support) || support->body) return;
        c = support;
        awake = false;
    }
}

void Wreck::Kick(Chunk* c, float vx, float vy, float vz, float spin) {
    if (!c->body) return;
    if (c->anchored) Unanchor(c);
    RigidBody& rb = *c->body->rb;
    rb.SetVelocity(rb.Velocity() + Vec3(vx, vy, vz));
    const float x = R::Range(-spin, spin);
    const float y = R::Range(-spin, spin);
    const float z = R::Range(-spin, spin);
    rb.SetSpin(rb.Spin() + Vec3(x, 0.5f * y, z));
}

void Wreck::Freeze(Chunk* c) {
    if (InPlace(c)) {
        if (glm::distance(c->pos, c->home) < 0.15f) {  // else one would see it jump: it stays as it lies
            c->pos = c->home;
            c->quat = Quat(1, 0, 0, 0);
        }
        Settle(c);
    } else if (sim.city.def.endless && (!c->vox || c->vox->solid > 0.3f)) {
        Settle(c);
    } else {
        Shatter(c, 1.2f);
    }
}

void Wreck::Settle(Chunk* c) {
    ReleaseBody(c);
    DropFromDyn(c);
    c->state = CState::Home;
    c->anchored = false;
    WriteChunk(c);
    hash.Add(c);
}

void Wreck::KillChunk(Chunk* c) {
    if (c->body) {
        ReleaseBody(c);
        DropFromDyn(c);
    }
    hash.Remove(c);
    c->state = CState::Gone;
    WriteChunk(c);
    c->vox = nullptr;
}

void Wreck::ReleaseBody(Chunk* c) {
    if (!c->body) return;
    bodies->Release(c->body);
    c->body = nullptr;
}

void Wreck::DropFromDyn(Chunk* c) {
    dynList[c->di] = dynList.back();
    dynList[c->di]->di = c->di;
    dynList.pop_back();
    c->di = -1;
}

void Wreck::Unanchor(Chunk* c) {
    if (Leans(c)) BakeTilt(c);
    c->anchored = false;
    c->body->rb->SetAnchored(false);  // awake from now on, with the mass that it was given
}

void Wreck::SimulateOnce(float h, int k, int n) {
    if (sim.kaiju.mBody) {
        const float f = std::clamp(static_cast<float>(k) / static_cast<float>(n), 0.0f, 1.0f);
        const Vec3 to = glm::mix(bodies->kaijuPos, kTargetPos, f);
        const Quat turned = Slerp(bodies->kaijuRot, kTargetRot, f);
        // Where it came from follows from how fast it moves now: what it presses aside feels the kaiju's own speed.
        const Vec3 velocity = sim.M.alive ? Vec3(sim.M.vel.x, 0, sim.M.vel.z) : Vec3(0);
        const float turn = sim.M.alive ? sim.M.turnRate : 0;
        sim.kaiju.mBody->Move(to - velocity * h, M3::AxisAngle({0, 1, 0}, -turn * h) * turned, to, turned);
    }
    using Clock = std::chrono::steady_clock;
    const Clock::time_point began = Clock::now();
    physics->Step(h);
    const double ms = std::chrono::duration<double, std::milli>(Clock::now() - began).count();
    if (ms > 30) LogSlowStep(sim, ms, h, k, n);
    if (k == n) {
        bodies->kaijuPos = kTargetPos;
        bodies->kaijuRot = kTargetRot;
    }
}

}  // namespace vantorel
