// What every attack does to the world around it.
#include <algorithm>
#include <cmath>
#include <functional>

#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Families.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

// What the swings of the last moments have done already.
struct HitMemory {
    struct Bite {
        int id;    // of the hit
        int band;  // height, in whole metres
        Vec3 p;
    };
    std::vector<Bite> bites;
    std::vector<Chunk*> struck;  // knocked loose by the hit that is going on

    // Whether the hit has bitten there before.
    bool Repeats(int id, const Vec3& p) {
        const int band = M3::RoundHalfUp(p.y);
        auto last =
            std::find_if(bites.begin(), bites.end(), [&](const Bite& b) { return b.id == id && b.band == band; });
        if (last != bites.end()) {
            if (glm::dot(last->p - p, last->p - p) <= 1) return true;
            last->p = p;
            return false;
        }
        if (bites.size() > 48) bites.clear();
        bites.push_back({id, band, p});
        return false;
    }
};

namespace {

constexpr int BITES_PER_SWING = 2;  // of each chunk

float Solid(const Chunk* c) { return c->vox ? c->vox->solid : 1; }

// From one place on the ground to another: how far, and which way.
struct Way {
    Way(const Vec3& from, const Vec3& to) : length(M3::Hypot(to.x - from.x, to.z - from.z)) {
        const float l = length == 0 ? 1 : length;
        x = (to.x - from.x) / l;
        z = (to.z - from.z) / l;
    }
    float length, x, z;
};

template <class Which>
void DestroyUnits(Sim& sim, Which&& which) {
    for (size_t i = sim.army.units.size(); i-- > 0;)
        if (Unit& unit = *sim.army.units[i]; unit.alive && which(unit)) sim.army.DestroyUnit(unit);
}

// Bites into the feet of the walls that look at the foot of a kaiju that can't kick them over.
void BiteRim(Sim& sim, const Vec3& foot, float radius) {
    const float S = sim.M.S, rim = 9 * S;
    Wreck::ChunkList walls(sim.wreck.lists);
    sim.wreck.QueryHash({foot.x, 4, foot.z}, rim + radius + sim.city.MaxR, [&](Chunk* c) {
        if (c->lvl > 1) return false;
        const float d = Way(foot, c->pos).length;
        if (d < radius && sim.wreck.WalkCrush(c->bld)) return false;
        if (d < radius + rim && R::Chance(0.75f)) walls.push_back(c);
        return false;
    });
    for (size_t i = 0; i < walls.size() && sim.wreck.carveBudget >= 1; i++) {
        Chunk* c = walls[i];
        const float dx = c->pos.x - foot.x, dz = c->pos.z - foot.z;
        const bool alongX = std::abs(dx) / c->hx > std::abs(dz) / c->hz;
        const int face = alongX ? (dx > 0 ? 1 : 2) : (dz > 0 ? 4 : 8);
        if (!(sim.wreck.OpenSides(c) & face)) continue;
        const float y = c->pos.y - c->hy + R::Range(0.6f, 2.6f);
        const float r = R::Range(2.2f, 3.4f) * std::sqrt(S);
        const Vec3 at(std::clamp(foot.x, c->pos.x - c->hx, c->pos.x + c->hx), y,
                      std::clamp(foot.z, c->pos.z - c->hz, c->pos.z + c->hz));
        const Way way(foot, c->pos);
        sim.wreck.Carve(c, at, r, {.vel = {7 * way.x, 3, 7 * way.z}, .energy = 4, .sq = 0.75f});
    }
}

void Spray(Sim& sim, const Vec3& foot, float sk, int n) {
    for (int i = 0; i < n; i++) {
        const float a = R::Range(0, 6.283f), x = std::cos(a), z = std::sin(a);
        const float vx = R::Range(16, 28);
        const float vy = R::Range(0.3f, 2.0f);
        const float vz = R::Range(16, 28);
        const float size = R::Range(3.5f, 6);
        const float life = R::Range(1.2f, 2.2f);
        sim.fx.dust->Spawn({foot.x + 4 * x, 1, foot.z + 4 * z}, {sk * x * vx, vy, sk * z * vz}, sk * size, life,
                           C::spray, {.grow = 3, .alpha = 0.4f, .drag = 1.8f});
    }
}

void DustRing(Sim& sim, const Vec3& foot, float radius, float sk, int n) {
    const float m = 0.6f * static_cast<float>(n);
    for (int i = 0; static_cast<float>(i) < m; i++) {
        const float a = M3::TAU * (static_cast<float>(i) / m + R::Range(-0.04f, 0.04f));
        const float u = sk * R::Range(0.5f, 0.9f) * radius * 1.9f;
        const Color color = Col::OffsetHSL(C::dustPuff, 0, 0, R::Range(-0.05f, 0.04f));
        const float vy = R::Range(0.3f, 1.5f);
        const float r = sk * R::Range(0.13f, 0.2f) * radius + 0.6f;
        const float life = R::Range(1.3f, 2.1f);
        const float x = std::cos(a), z = std::sin(a);
        sim.fx.Puff(foot.x + 0.15f * radius * x, 1, foot.z + 0.15f * radius * z, u * x, vy, u * z, r, life, color,
                    {.c1 = C::dustLight, .drag = 1.9f, .lift = 0.3f, .sq = 0.7f, .grow = 0.15f});
    }
}

}  // namespace

std::vector<Chunk*>& Wreck::NearStanding(const Vec3& p, float r, float pad, std::vector<Chunk*>& out) {
    out.clear();
    auto near = [&](Chunk* c) {
        if (glm::distance(c->pos, p) < r + pad * c->r) out.push_back(c);
        return false;
    };
    QueryHash(p, r + sim.city.MaxR, near);
    for (Chunk* c : dynList)
        if (!c->counted && InPlace(c)) near(c);
    return out;
}

int Wreck::HitSphere(const Vec3& p, float r, const Vec3& vel, int id, const HitOpts& opts) {
    if (!hitMemory) hitMemory = std::make_shared<HitMemory>();
    std::vector<Chunk*>& struck = hitMemory->struck;
    struck.clear();
    sim.powers.PowerHit(p, r);
    const bool repeats = hitMemory->Repeats(id, p);
    int hits = 0;
    Chunk* sparks = nullptr;  // the first metal that it meets

    ChunkList near(lists);
    for (Chunk* c : NearStanding(p, r, 0.6f, near)) {
        if (Gone(c) || c->hitId == id) continue;
        const bool glassy = Families::Glassy(c->bld->fam), metal = Fx::Metallic(c->bld->fam);
        const bool big = TooBig(c);
        if (big || glm::distance(c->pos, p) > opts.core * r + 0.3f * c->r) {
            if (c->biteId != id) {
                c->biteId = id;
                c->biteN = 0;
            }
            if (repeats || c->biteN >= BITES_PER_SWING || carveBudget < 1) continue;
            const float gone = Carve(c, p, opts.bite * r, {.vel = vel, .energy = 6});
            if (gone > 0) {
                c->biteN++;
                if (gone > 0.05f && glassy) sim.fx.SpawnShards(c, 3, vel);
                if (!sparks && metal) sparks = c;
            }
            const bool stands = Solid(c) > 0.62f;
            if (gone >= 0 && c->state == CState::Home && stands) {
                if (gone > 0) hits++;
                continue;
            }
            if (big && stands) continue;
        }
        Materialize(c, true);
        if (!c->body) continue;
        c->hitId = id;
        const float kx = R::Range(0.75f, 1.1f);
        const float ky = R::Range(0.7f, 1.2f);
        const float kz = R::Range(0.75f, 1.1f);
        Kick(c, vel.x * kx, vel.y * ky, vel.z * kz, 2.2f);
        struck.push_back(c);
        hits++;
        if (hits <= 4) sim.fx.SpawnBits(c->pos, 3, c->bld->color, 12);
        if (hits <= 3 && glassy) sim.fx.SpawnShards(c, 5, vel);
        if (!sparks && metal) sparks = c;
    }
    for (size_t i = 0; i < struck.size(); i++)
        if (R::Chance(opts.shatter)) Shatter(struck[i], 6, 0.5f * vel);
    if (sparks) sim.fx.BuildingSparks(sparks, p, vel, id);
    FragsNear(p, r + 1.5f, 4, 4, {0.9f * vel.x, 0.5f * vel.y, 0.9f * vel.z});

    for (size_t i = 0; i < dynList.size(); i++) {
        Chunk* c = dynList[i];
        if (c->hitId == id || glm::distance(c->pos, p) > r + 0.6f * c->r) continue;
        c->hitId = id;
        Kick(c, 0.8f * vel.x, 0.8f * vel.y, 0.8f * vel.z, 1.5f);
        hits++;
    }
    DestroyUnits(sim, [&](const Unit& unit) {
        return glm::distance(unit.mesh->Position(), p) < r + (Army::IsGround(unit.type) ? 3.0f : 5.0f);
    });
    if (p.y < 10) sim.render.FlattenTrees(p, r);
    const auto strike = [&](Prop* prop) {
        sim.props.PropImpact(prop, p, {1.1f * vel.x, vel.y + 6, 1.1f * vel.z}, true);
    };
    sim.props.PropsNear(p, r + 1, std::ref(strike));  // by reference it needs no memory
    return hits;
}

void Wreck::Explode(const Vec3& p, float radius, float force, const ExplodeOpts& opts) {
    bool carved = false;
    ChunkList near(lists);
    for (Chunk* c : NearStanding(p, radius, 0.5f, near)) {
        if (Gone(c)) continue;
        if (carveBudget > 0 && glm::distance(c->pos, p) > 0.5f * radius + 0.3f * c->r) {
            const float gone =
                Carve(c, p, 0.85f * radius, {.vel = {0, 0.3f * force, 0}, .energy = 0.5f * force, .heat = true});
            carved |= gone > 0;
            const bool holds = gone >= 0 && c->state == CState::Home && Solid(c) > 0.6f;
            if (holds && (gone > 0 || BoxGap(c, p, 1) >= 1)) continue;
        }
        Materialize(c, true);
    }
    for (size_t i = 0; i < dynList.size(); i++) {
        Chunk* c = dynList[i];
        const Vec3 d = c->pos - p;
        const float g = glm::length(d), reach = radius + c->r, far = g == 0 ? 1 : g;
        if (g > reach) continue;
        const float w = 0.15f * force + force * (1 - std::clamp(g / reach, 0.0f, 1.0f));
        Kick(c, w * d.x / far, w * (0.5f * d.y / far + 0.6f), w * d.z / far, 0.12f * w);
    }
    BreakSome(
        0.6f, [&](const Chunk* c) { return glm::distance(c->pos, p) < 0.6f * radius + 0.5f * c->r; },
        [&](Chunk* c) {
            Shatter(c, 0.45f * force);
            sim.fx.IgniteHole(c, 0.45f);
        });
    if (carved && R::Chance(0.35f)) sim.fx.IgniteAt(p);
    FragsNear(p, radius + 2, 0.8f * force, 0.6f * force);

    sim.fx.FireBurst(p, radius, static_cast<int>(std::floor(2.2f * radius + 8.5f)));
    if (!opts.noDust) sim.fx.DustBurst(p, radius, static_cast<int>(std::floor(0.6f * radius + 3.5f)));
    sim.fx.SpawnBits(p, static_cast<int>(std::floor(radius + 4.5f)), C::dustDark, radius + 10);
    sim.AddShake(0.025f * radius + 0.08f, p);
    sim.sound.Sfx(radius >= 8 ? "bigboom" : "boom", 1, p);

    if (!opts.noUnits)
        DestroyUnits(sim, [&](const Unit& unit) { return glm::distance(unit.mesh->Position(), p) <= radius + 2; });
    if (p.y < 8) sim.render.FlattenTrees(p, radius);
    sim.props.PropsNear(p, radius + 1.5f, [&](Prop* prop) {
        const float d = std::max(1.0f, glm::distance(prop->pos, p));
        const float f = 1.3f * force * (1 - std::clamp(d / (radius + 4), 0.0f, 0.8f));
        sim.props.PropFling(prop, f * (prop->pos.x - p.x) / d, 0.9f * f + 4, f * (prop->pos.z - p.z) / d, 8);
    });
    if (opts.hurt > 0 && sim.M.alive && sim.kaiju.MonsterHit(p, opts.hurtR > 0 ? opts.hurtR : 0.6f * radius))
        sim.kaiju.Hurt(opts.hurt, p);
}

void Wreck::Shockwave(const Vec3& foot, float radius, float k, int id, float yMax) {
    QueryHash({foot.x, 6, foot.z}, radius + sim.city.MaxR, [&](Chunk* c) {
        const Way way(foot, c->pos);
        if (way.length >= radius || c->pos.y >= yMax || TooBig(c) || !WalkCrush(c->bld)) return false;
        Materialize(c, true);
        if (!c->body) return false;
        const float s = k * (1 - way.length / radius);
        Kick(c, 13 * s * way.x, 15 * s + 2, 13 * s * way.z, 2);
        c->hitId = id;
        return false;
    });
    for (size_t i = 0; i < dynList.size(); i++) {
        Chunk* c = dynList[i];
        const Way way(foot, c->pos);
        if (c->hitId == id || way.length >= radius || c->pos.y >= yMax + 4) continue;
        const float s = k * (1 - way.length / radius);
        Kick(c, 10 * s * way.x, 13 * s, 10 * s * way.z, 1.5f);
    }
    DestroyUnits(
        sim, [&](const Unit& unit) { return Army::IsGround(unit.type) && Way(foot, unit.pos).length < radius + 3; });
    sim.render.FlattenTrees(foot, radius + 2);
    BreakSome(
        0.6f, [&](const Chunk* c) { return Way(foot, c->pos).length < 0.4f * radius && c->pos.y < 10; },
        [&](Chunk* c) {
            Shatter(c, 8 * k, {0, 6 * k, 0});
        });
    FragsNear({foot.x, 1, foot.z}, radius, 10 * k, 12 * k);
    sim.props.PropsNear({foot.x, 2, foot.z}, radius + 2, [&](Prop* prop) {
        if (prop->pos.y > 14 * sim.M.S) return;  // on a roof
        const Vec3 d = prop->pos - foot;
        const float h = std::max(1.0f, M3::Hypot(d.x, d.z)), a = k * std::clamp(1 - h / (radius + 6), 0.1f, 1.0f);
        if (Props::PK(prop).bend && h > 0.4f * radius)
            sim.props.PropBend(prop, foot, 0.5f * a + 1);
        else
            sim.props.PropFling(prop, 12 * a * d.x / h, 12 * a + 10, 12 * a * d.z / h, 9);
    });
    if (k >= 1) BiteRim(sim, foot, radius);

    sim.fx.Ring(foot, 1.6f * radius);
    sim.fx.Ring(foot, 0.9f * radius, Col::Hex("#e9d7bd"));
    const int n = M3::RoundHalfUp(24 * std::min(k, 1.0f));
    if (W::InWater(foot.x, foot.z))
        Spray(sim, foot, std::sqrt(k), n);
    else
        DustRing(sim, foot, radius, std::sqrt(k), n);
}

}  // namespace vantorel
