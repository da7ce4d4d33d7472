// What became of the bodies after the steps of physics: chunks are counted, break, or come to rest for good.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Node.h"
#include "Engine/Physics.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/R.h"
#include "Runtime/App/Score.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/BodyPool.h"
#include "Runtime/Sim/Wreck/Collapse.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float REST = 2.2f;          // seconds after which a sleeping body is one no more
constexpr float FALLEN_OUT = -25;     // height
constexpr int FREEZE_PER_FRAME = 40;  // for the budget of bodies

float Square(const Vec3& v) { return glm::dot(v, v); }

bool Loose(const Chunk* c) { return c->body && !c->anchored; }

bool Still(const Chunk* c) { return c->anchored || c->body->rb->Asleep(); }

// In place, hardly moving, and nothing moves on top of it.
bool HoldsStill(const Chunk* c) {
    if (c->counted || !Wreck::InPlace(c)) return false;
    const RigidBody& rb = *c->body->rb;
    if (Square(rb.Velocity()) >= 0.04f || Square(rb.Spin()) >= 0.04f) return false;
    const Chunk* above = c->bld->At(c->ix, c->iz, c->lvl + 1);
    return !above || !above->body || Still(above);
}

void TrailDust(Sim& sim, const Chunk* c) {
    const Color& color = c->bld->color;
    if (R::Chance(c->share * 0.04f)) {
        const float vx = R::Range(-1, 1);
        const float vy = R::Value();
        const float vz = R::Range(-1, 1);
        const float life = R::Range(1.2f, 2.0f);
        sim.fx.DustPuff(c->pos.x, c->pos.y, c->pos.z, vx, vy, vz, 0.3f * c->r + 0.5f, life, color, 1);
    }
    if (R::Chance(c->share * 0.25f)) {
        const float vx = R::Range(-1, 1);
        const float vy = R::Value();
        const float vz = R::Range(-1, 1);
        const float life = R::Range(1.2f, 2.2f);
        sim.fx.dust->Spawn(c->pos, {vx, vy, vz}, 0.9f * c->r, life, Col::Lerp(C::dust, color, 0.3f),
                           {.grow = 3, .alpha = 0.3f, .drag = 1, .gravity = 0.3f});
    }
}

// Whether it came straight down, and what it stood on fell with it and is, or was until just now, right below.
bool Cushioned(const Chunk* c) {
    const Chunk* under = SupportOf(c);
    const float fallen = c->home.y - c->pos.y;
    if (!under || c->psp * c->psp > -3.4f * W::GRAV * fallen) return false;  // 1.3 times as fast as by falling
    const Vec3 d = c->pos - under->pos;
    const float high = d.y / (c->hy + under->hy);
    return high > 0.8f && high < 1.2f && std::abs(d.x) < c->hx && std::abs(d.z) < c->hz;
}

// A counted chunk flies, and breaks when it strikes something or comes to rest. Where several fall as one piece, the
// lowest takes the blow and gives way, and the others fall on: so a tower breaks from below and not all at once.
void Fly(Sim& sim, Chunk* c, float speed, float dt) {
    const float blow = c->psp - speed;
    if (blow > 9) {
        if (!Cushioned(c)) return sim.wreck.Shatter(c, std::clamp(0.35f * blow, 2.5f, 9.0f));
        const Vec3 v = c->body->rb->Velocity();
        speed = 0.9f * c->psp;
        c->body->rb->SetVelocity({v.x, -speed, v.z});
    }
    c->psp = speed;
    c->ct += dt;
    if (speed > 7) TrailDust(sim, c);
    if ((c->ct > 0.9f && speed < 2) || c->ct > 4.5f || c->body->rb->Asleep()) sim.wreck.Shatter(c, 1.2f);
}

void ReadBody(Sim& sim, Chunk* c, float dt) {
    const RigidBody& rb = *c->body->rb;
    const Vec3 p = rb.Position();
    if (!std::isfinite(p.x + p.y + p.z)) return sim.wreck.KillChunk(c);
    const Quat q = rb.Rotation();
    if (p != c->pos || q != c->quat || c->bld->doom) {
        c->pos = p;
        c->quat = q;
        sim.wreck.WriteChunk(c);
    }
    c->age += dt;
    c->sleepT = Still(c) || HoldsStill(c) ? c->sleepT + dt : 0;

    if (!c->counted && Square(c->pos - c->home) > 4) {
        sim.wreck.CountChunk(c);
        if (!c->body) return;  // its building came down and took it along
    }
    if (c->pos.y < FALLEN_OUT) return sim.wreck.KillChunk(c);
    const float speed = c->anchored ? 0 : glm::length(rb.Velocity());
    if (c->counted)
        Fly(sim, c, speed, dt);
    else
        c->psp = speed;
}

// Bodies of a building turn back into plain chunks all at once, when the last of them rests. One by one, each would
// take away what the next one stands on, and wake it.
void FreezeCalm(Sim& sim) {
    std::vector<Building*>& busy = sim.wreck.bodies->busy;
    std::vector<Building*>& calm = sim.wreck.bodies->calm;
    busy.clear();
    calm.clear();
    auto in = [](const std::vector<Building*>& list, const Building* b) {
        return std::find(list.begin(), list.end(), b) != list.end();
    };
    for (const Chunk* c : sim.wreck.dynList) {
        Building* b = c->bld;
        if (c->sleepT <= REST || in(busy, b) || in(calm, b)) continue;
        const bool rests = std::all_of(b->chunks.begin(), b->chunks.end(),
                                       [](const Chunk* o) { return !o->body || (o->sleepT > REST && Still(o)); });
        (rests ? calm : busy).push_back(b);
    }
    for (Building* b : calm) {
        const bool fallen = b->collapsed;
        for (size_t i = 0; i < b->chunks.size() && b->collapsed == fallen; i++)  // a piece that breaks may fell it
            if (b->chunks[i]->body) sim.wreck.Freeze(b->chunks[i]);
    }
}

// Fast bodies knock loose what they run into, and crush what stands in the street.
void StrikeAround(Sim& sim) {
    for (size_t i = 0; i < sim.wreck.dynList.size(); i++) {
        Chunk* c = sim.wreck.dynList[i];
        if (Still(c)) continue;
        const Vec3 v = c->body->rb->Velocity();
        if (Square(v) < 0.64f) continue;
        const float speed = glm::length(v), margin = 0.035f * speed + 0.3f;
        const bool heavy = speed > 25 || v.y < -10;
        sim.wreck.QueryHash(c->pos, margin + c->r + sim.city.MaxR, [&](Chunk* o) {
            if (Wreck::Overlaps(c, o, margin))
                sim.wreck.Materialize(o, sim.wreck.WalkCrush(o->bld) && !o->bld->via ? speed > 5 : heavy);
            return false;
        });
        if (speed <= 4) continue;
        if (c->pos.y < c->r + 7)
            sim.props.PropsNear(c->pos, 0.8f * c->r, [&](Prop* prop) { sim.props.PropCrush(prop, c->pos); });
        for (size_t k = sim.army.units.size(); k-- > 0;) {
            Unit& unit = *sim.army.units[k];
            if (unit.alive && Army::IsGround(unit.type) && glm::distance(unit.mesh->Position(), c->pos) < c->r + 1.5f)
                sim.army.DestroyUnit(unit);
        }
    }
}

// Lets what has lost its support fall as one piece, which tips over the side where most of it is missing.
void Drop(Sim& sim, const Building* b, const std::vector<Chunk*>& falling) {
    Vec3 foot(0, falling[0]->pos.y, 0);
    for (const Chunk* c : falling) {
        foot.x += c->pos.x / static_cast<float>(falling.size());
        foot.z += c->pos.z / static_cast<float>(falling.size());
        foot.y = std::min(foot.y, c->pos.y - c->hy);
    }
    const float x = 8 * (foot.x - b->x) / b->w + R::Range(-1, 1);
    const float z = 8 * (foot.z - b->z) / b->d + R::Range(-1, 1);
    const float turning = R::Range(0.05f, 0.2f);  // rad/s
    const Doom* d = b->doom.get();
    const Vec3 spin = d ? (turning + TurningOf(*d)) * d->axis : turning * Normalized(Vec3(z, 0, -x));
    for (Chunk* c : falling) {
        sim.wreck.Materialize(c, true);
        if (Square(c->body->rb->Velocity()) > 1) continue;  // thrown already
        c->body->rb->SetSpin(spin);
        c->body->rb->SetVelocity(glm::cross(spin, c->pos - (d ? d->pivot : foot)));
    }
}

constexpr float HELD = 0.15f;  // seconds for which something may hang in its place

// What got stuck is pulled down as fast as if nothing had held it. Where that doesn't help, the lowest block breaks, or
// the one on which it sits askew.
void TearLoose(Sim& sim, Chunk* c) {
    if (!Loose(c)) return;
    RigidBody& rb = *c->body->rb;
    const Vec3 v = rb.Velocity();
    const float free = W::GRAV * c->hangT;
    if (v.y < 0.5f * free) return;
    Chunk* under = SupportOf(c);
    if (Wreck::InPlace(under) || (v.y < -1 && c->hangT < 2 * HELD))
        rb.SetVelocity({v.x, free, v.z});
    else
        sim.wreck.Shatter(under && under->body && !under->counted ? under : c, 1.2f);
}

// In damaged buildings, what has lost its support falls, with all that stands on it: were each storey to wait until the
// one below has left its place, the top of a tower would hang in the air. What then gets stuck between its neighbours,
// or on a block that has only slipped, is torn loose.
void DropUnsupported(Sim& sim, float dt) {
    std::vector<Chunk*>& falling = sim.wreck.bodies->falling;
    std::vector<Chunk*>& stuck = sim.wreck.bodies->stuck;
    for (size_t i = 0; i < sim.wreck.affected.size(); i++) {
        const Building* b = sim.wreck.affected[i];
        falling.clear();
        stuck.clear();
        for (Chunk* c : b->chunks) {  // from the ground up
            const float hung = std::exchange(c->hangT, 0);
            if (c->lvl == 0 || !Wreck::InPlace(c)) continue;
            const Chunk* support = SupportOf(c);
            const bool stands = Wreck::InPlace(support);
            if (stands ? support->hangT == 0 : support && support->state == CState::Home) continue;
            c->hangT = hung + dt;
            if (hung == 0 || !Loose(c))
                falling.push_back(c);
            else if (hung > HELD)
                stuck.push_back(c);
        }
        if (!falling.empty()) Drop(sim, b, falling);
        for (Chunk* c : stuck) TearLoose(sim, c);
    }
}

// With more bodies than the budget, those out of place that hardly move are given up, the farthest first.
void KeepBudget(Sim& sim, float dt) {
    BodyPool& pool = *sim.wreck.bodies;
    const int over = static_cast<int>(sim.wreck.dynList.size()) - W::MAX_BODIES;
    pool.checkIn -= dt;
    if (pool.checkIn <= 0 && over > 0) {
        pool.checkIn = 0.2f;
        pool.next = 0;
        pool.want = over + 12;
        pool.surplus.clear();
        for (Chunk* c : sim.wreck.dynList) {
            if (Wreck::InPlace(c)) continue;
            const bool asleep = c->body->rb->Asleep();
            if (asleep || (c->age > 3 && Square(c->body->rb->Velocity()) < 0.2f))
                pool.surplus.push_back({(asleep ? 0 : 1e7f) - Square(c->pos - sim.M.pos), c});
        }
        std::sort(pool.surplus.begin(), pool.surplus.end(), [](const auto& a, const auto& b) {
            return a.key != b.key ? a.key < b.key : a.chunk->di < b.chunk->di;
        });
    }
    for (int i = 0; i < FREEZE_PER_FRAME && pool.want > 0 && pool.next < pool.surplus.size(); i++) {
        Chunk* c = pool.surplus[pool.next++].chunk;
        if (!c->body) continue;
        sim.wreck.Freeze(c);
        pool.want--;
    }
}

void Level(Sim& sim, Building* b) {
    b->leveled = true;
    sim.G.leveled++;
    sim.wreck.AddRuin(b, false);
    const float money = sim.AddDamage(b->value * (b->landmark ? 0.6f : 0.25f));
    const bool tower = b->levels >= 7;
    const Vec3 at(b->x, std::min(b->Height(), 40.0f), b->z);
    if (b->label.empty())
        sim.CalloutTally(tower ? L::T("Tower down") : L::T("Leveled"), money, at, tower ? "big" : "");
    else
        sim.Callout(L::F("{0} <em>+{1}</em>", L::F("{0} down", L::T(b->label)), Score::Money(money)), at, "big");
    if (b->bells) sim.sound.Sfx("bellfall", 1.1f, at);
    const float life = 24 + 10 * R::Value();
    sim.fx.Ignite({b->x, 0.8f, b->z}, {.fire = 0.5f,
                                       .life = life,
                                       .s = 1.3f + 0.07f * static_cast<float>(b->levels),
                                       .hx = 0.3f * b->w,
                                       .hz = 0.3f * b->d});
}

}  // namespace

void Wreck::AfterPhysics(float dt) {
    FlushVox();
    for (size_t i = dynList.size(); i-- > 0;)
        if (i < dynList.size()) ReadBody(sim, dynList[i], dt);  // a chunk may take others along
    FreezeCalm(sim);
    StrikeAround(sim);
    DropUnsupported(sim, dt);
    KeepBudget(sim, dt);
}

void Wreck::CountChunk(Chunk* c) {
    Building* b = c->bld;
    c->counted = true;
    c->ct = 0;
    sim.duel.DuelChunkCounted(*c);
    b->displaced++;
    MarkAffected(b);
    if (c->lvl <= b->baseLvl) {
        b->baseGone++;
        b->baseHole = std::max(0.0f, b->baseHole - c->lost);
    }
    WriteBeside(c);
    sim.AddDamage(std::max(0.0f, c->value - c->paid));
    sim.kaiju.ChargeLeap(Kaiju::LeapGain(c->share, sim.M.S));
    if (R::Chance(c->share * 0.35f)) sim.sound.Sfx("crumble", 0.8f, c->pos);
    if (R::Chance(c->share * 0.5f)) sim.fx.DustBurst(c->pos, 4, 2, b->color);
    if (!b->collapsed) sim.fx.IgniteHole(c, 0.3f);
    if (b->BaseFails()) TriggerCollapse(b);
    if (!b->leveled && static_cast<float>(b->displaced) >= 0.6f * static_cast<float>(b->total)) Level(sim, b);
}

}  // namespace vantorel
