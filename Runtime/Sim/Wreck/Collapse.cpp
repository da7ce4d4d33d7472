// Buildings whose base is gone. Low ones break down at once; tall ones first lean over, pivoting on the edge of their
// base, and then come apart with the speed that they have gained.
#include "Runtime/Sim/Wreck/Collapse.h"

#include <algorithm>
#include <cmath>

#include "Engine/Physics.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Families.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/ChunkBody.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr int FIREBALL_LEVELS = 6;
constexpr float QUICK_COLLAPSE = 6;  // seconds since the first hit, for a fireball

// Toward the side where most of the base is gone.
Vec3 LeanOf(const Sim& sim, const Building* b) {
    if (glm::dot(sim.wreck.forcedLean, sim.wreck.forcedLean) >= 1e-10f) return sim.wreck.forcedLean;
    Vec3 sum(0);
    for (const Chunk* c : b->chunks)
        if (c->lvl <= b->baseLvl) {
            const float gone = c->counted ? 1 : std::min(1.0f, 2 * std::max(0.0f, c->lost));
            sum += gone * Vec3(c->home.x - b->x, 0, c->home.z - b->z);
        }
    if (glm::dot(sum, sum) < 0.01f) {
        sum.x = R::Range(-1, 1);
        sum.z = R::Range(-1, 1);
    }
    return Normalized(sum);
}

Vec3 AxisOf(const Vec3& lean) { return {lean.z, 0, -lean.x}; }

void Lean(Sim& sim, Building* b) {
    b->collapsed = true;
    const float levels = static_cast<float>(b->levels);
    b->doom = std::make_unique<Doom>();
    Doom& d = *b->doom;
    d.T = 0.45f + 0.05f * levels;
    d.max = 0.03f + 0.0045f * levels;
    d.lean = LeanOf(sim, b);
    d.axis = AxisOf(d.lean);
    d.pivot = Vec3(b->x, 0, b->z) + d.lean * ((b->w * std::abs(d.lean.x) + b->d * std::abs(d.lean.z)) / 2);
    b->roof = sim.props.RoofPropsOf(b);
    sim.wreck.doomed.push_back(b);
    for (Chunk* c : b->chunks) {  // what has a body and rests leans along
        if (!c->body || !Wreck::InPlace(c) || glm::length(c->body->rb->Velocity()) > 0.3f) continue;
        c->anchored = true;
        c->body->rb->SetAnchored(true);
    }

    const Vec3 at(b->x, std::min(3 * levels, 30.0f), b->z);
    sim.sound.Sfx("crack", 1, at);
    sim.sound.Sfx("groan", 1, at);
    sim.AddShake(0.12f, at);
}

void ShedDust(Sim& sim, Building* b, float dt) {
    if (R::Value() >= 18 * dt) return;
    Chunk* c = R::Pick(b->chunks);
    if (!Wreck::InPlace(c)) return;
    Vec3 p;
    Quat q;
    sim.wreck.PoseOf(c, p, q);
    const float side = R::Sign();
    const float y = R::Value();
    const float z = R::Range(-c->hz, c->hz);
    const float vx = R::Range(1, 4);
    const float vy = R::Range(-1, 1.5f);
    const float vz = R::Range(-2, 2);
    const float radius = R::Range(1, 1.6f);
    const float life = R::Range(1.2f, 2.0f);
    sim.fx.DustPuff(p.x + side * c->hx, p.y - c->hy + y, p.z + z, side * vx, vy, vz, radius, life, b->color, 1.4f);
    if (Families::Glassy(b->fam)) sim.fx.SpawnShards(c, 3, {}, p);
}

void Collapse(Sim& sim, Building* b) {
    b->collapsed = true;
    const Doom* d = b->doom.get();
    const Vec3 lean = d ? d->lean : LeanOf(sim, b), axis = AxisOf(lean);
    const float turning = d ? TurningOf(*d) : 0;
    const float push = d ? 1.5f : 4.5f;
    const float top = static_cast<float>(std::max(b->levels - 1, 1));
    for (Chunk* c : b->chunks) {
        if (!Wreck::InPlace(c)) continue;
        sim.wreck.Materialize(c, true);
        if (!c->body) continue;
        const float height = static_cast<float>(c->lvl) / top;
        sim.wreck.Kick(c, push * lean.x * height, -1.5f, push * lean.z * height, 0.25f);
        RigidBody& rb = *c->body->rb;
        rb.SetSpin(rb.Spin() + axis * (turning + 0.35f * height));
        if (d) rb.SetVelocity(rb.Velocity() + turning * glm::cross(axis, c->pos - d->pivot));
    }
    // Low houses have no weight to crush their ground floor, and felled ones stand on a whole one. It gives way by
    // itself, else they'd stay standing.
    if (!d || !b->BaseFails())
        for (Chunk* c : b->chunks)
            if (c->lvl == 0 && c->body) sim.wreck.Shatter(c, 2.5f);
    b->doom = nullptr;

    const bool play = sim.G.state == GS::Play;
    if (b->levels >= FIREBALL_LEVELS && play && sim.G.t - b->hitT <= QUICK_COLLAPSE) sim.fx.CollapseFireball(b);
    const float levels = static_cast<float>(b->levels);
    const Vec3 foot(b->x, 2, b->z);
    sim.fx.DustBurst(foot, levels + 8, 3 * b->levels + 10, b->color);
    sim.AddShake(0.25f + 0.04f * levels, foot);
    sim.sound.Sfx(b->levels >= 5 ? "bigboom" : "crumble", 1, foot);
    if (b->levels >= 7 && play && sim.G.slowCd < sim.G.t && glm::distance(foot, sim.cam.target) < 140) {
        sim.G.slow = Sim::SLOW_T;
        sim.G.slowCd = sim.G.t + 8;
    }
}

}  // namespace

bool Leans(const Chunk* c) { return c->bld->doom && Wreck::InPlace(c) && (!c->body || c->anchored); }

void BakeTilt(Chunk* c) {
    Wreck::TiltPose(c, *c->bld->doom, c->pos, c->quat);
    if (c->body) c->body->rb->SetPose(c->pos, c->quat);
}

float TurningOf(const Doom& d) { return 2.2f * d.max / d.T * std::pow(std::min(1.0f, d.t / d.T), 1.2f); }

void Wreck::TriggerCollapse(Building* b) {
    if (b->collapsed || b->levels <= 1 || b->mound) return;
    if (b->levels > 3)
        Lean(sim, b);
    else
        Collapse(sim, b);
}

void Wreck::UpdateDoom(float dt) {
    for (size_t i = 0; i < doomed.size();) {
        Building* b = doomed[i];
        Doom& d = *b->doom;
        d.t += dt;
        const float u = std::min(1.0f, d.t / d.T);
        d.ang = d.max * std::pow(u, 2.2f) + std::sin(43 * d.t) * 0.0025f * (1 - u);
        d.sag = 0.6f * u * u;
        for (Chunk* c : b->chunks)
            if (c->state == CState::Home && InPlace(c)) WriteChunk(c);
        sim.props.RideLean(b);
        ShedDust(sim, b, dt);
        if (d.t + dt < d.T) {
            i++;
            continue;
        }
        doomed.erase(doomed.begin() + static_cast<std::ptrdiff_t>(i));
        Collapse(sim, b);  // may make others lean, at the end of the list
    }
}

void Wreck::TiltPose(const Chunk* c, const Doom& d, Vec3& pos, Quat& quat) {
    const Quat turn = M3::AxisAngle(d.axis, d.ang);
    pos = turn * (c->pos - d.pivot) + d.pivot - Vec3(0, d.sag, 0);
    quat = turn * c->quat;
}

}  // namespace vantorel
