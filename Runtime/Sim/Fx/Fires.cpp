// Fires: bursts, what burns on for a while, and the fireball of a falling tower.
#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {
namespace {

constexpr float MERGE = 5;                                  // fires nearer than this on every axis are one
constexpr float FAR = 190;                                  // beyond it only smoke shows
constexpr std::array<std::array<int, 3>, 5> NEIGHBOURS = {  // column, level, row
    {{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {0, -1, 0}}};
constexpr std::array<float, 4> FIREBALL_T = {0, 0.11f, 0.24f, 0.42f};

Color FireColor(float flash, float bright) {
    return R::Chance(flash) ? C::flash : R::Chance(bright) ? C::fire1 : C::fire2;
}

void BurnSmoke(Sim& sim, const FxState::Burn& f, float k, bool near) {
    float pale = 0.25f * R::Value() + 0.35f * (1 - std::min(f.fire, 1.0f));
    Color from = Col::Lerp(C::smokePuff, C::smokeFar, pale);
    float x = R::Range(-f.hx, f.hx);
    float y = 1.2f * R::Value() + 0.8f;
    float z = R::Range(-f.hz, f.hz);
    Vec3 v = Draw3({1.6f, 2, 1.6f}, {2 * f.outDir.x - 0.8f, 3, 2 * f.outDir.z - 0.8f});
    float r = (0.4f * k + 0.6f) * (1.4f * R::Value() + 2.4f) * f.s;
    float life = Platform::IsMobile ? 5 + 1.5f * R::Value() : 6.5f + 2.5f * R::Value();
    float heat = f.fire > 0.3f && near ? (0.5f * R::Value() + 0.4f) * std::min(f.fire, 1.0f) : 0;
    sim.fx.Puff(f.p.x + 0.5f * x + 1.2f * f.outDir.x, f.p.y + y, f.p.z + 0.5f * z + 1.2f * f.outDir.z, v.x, v.y, v.z, r,
                life, from,
                {.c1 = Col::Lerp(from, C::smokeFar, 0.7f),
                 .drag = 0.22f,
                 .lift = 0.9f,
                 .wind = 0.35f,
                 .heat = heat,
                 .grow = 0.45f,
                 .spin = 0.4f});
}

void BurnFlame(Sim& sim, const FxState::Burn& f) {
    float x = R::Range(-f.hx, f.hx);
    float y = 1.1f * R::Value() - 0.3f;
    float z = R::Range(-f.hz, f.hz);
    Vec3 v = Draw3({1.2f, 3.5f, 1.2f}, {1.2f * f.outDir.x - 0.6f, 2.5f, 1.2f * f.outDir.z - 0.6f});
    float size = (2 * R::Value() + 2.4f) * f.s * std::min(f.fire, 1.0f);
    float life = 0.4f * R::Value() + 0.35f;
    Color c = FireColor(0.25f, 0.55f);
    float alpha = 0.35f * R::Value() + 0.55f;
    sim.fx.fire->Spawn({f.p.x + x, f.p.y + y, f.p.z + z}, v, size, life, c,
                       {.grow = -2.5f, .alpha = alpha, .drag = 1.6f, .gravity = 5});
}

void Ember(Sim& sim, const FxState::Burn& f) {
    float x = R::Range(-f.hx, f.hx);
    float z = R::Range(-f.hz, f.hz);
    Vec3 v = Draw3({3, 4, 3}, {0.5f * Fx::WIND.x - 1.5f, 5, 0.5f * Fx::WIND.y - 1.5f});
    float size = 0.4f * R::Value() + 0.5f;
    float life = 1.5f + 1.3f * R::Value();
    sim.fx.fire->Spawn({f.p.x + x, f.p.y + 1, f.p.z + z}, v, size, life, C::ember, {.drag = 0.5f, .gravity = 0.6f});
}

// The fires that are worth a light go to the lights that don't shine on one of them already.
void ChooseLights(Sim& sim) {
    FxState::Pools& pools = *sim.fx.pools;
    auto& score = pools.burnScore;
    score.clear();
    for (const auto& f : pools.burns)
        if (f->fire > 0.2f) score.push_back({60 * f->fire - glm::distance(f->p, sim.cam.target), f});
    std::ranges::stable_sort(score, [](const auto& a, const auto& b) { return a.first > b.first; });
    score.resize(std::min(score.size(), pools.fireLights.size()));
    auto wanted = [&](const std::shared_ptr<FxState::Burn>& e) {
        return e && std::ranges::any_of(score, [&](const auto& s) { return s.second == e; });
    };
    auto lit = [&](const auto& s) {
        return std::ranges::any_of(pools.fireLights, [&](const FireLight& l) { return l.e == s.second; });
    };
    auto fresh = score.begin();
    for (FireLight& light : pools.fireLights) {
        if (wanted(light.e)) {
            light.want = light.e;
            continue;
        }
        while (fresh != score.end() && lit(*fresh)) ++fresh;
        light.want = fresh != score.end() ? (fresh++)->second : nullptr;
    }
    score.clear();
}

void ShineLight(FireLight& light, float dt) {
    if (light.e != light.want || (light.e && light.e->dead)) {
        light.k = std::max(0.0f, light.k - 5 * dt);
        if (light.k == 0) light.e = light.want && !light.want->dead ? light.want : nullptr;
    } else {
        light.k = std::min(1.0f, light.k + 2.5f * dt);
    }
    light.intensity = 0;
    if (!light.e) return;
    const FxState::Burn& f = *light.e;
    light.pos = f.p + Vec3(1.5f * f.outDir.x, 1.5f, 1.5f * f.outDir.z);
    float t = static_cast<float>(std::fmod(Clock::GameTime, 1000));
    float flicker = 0.72f + 0.18f * std::sin(17 * t + f.ph) * std::sin(6.3f * t + 2 * f.ph) + 0.1f * Cosmetic::Value();
    light.intensity = flicker * 110 * light.k * std::min(f.fire, 1.0f) * std::clamp(0.25f * (f.end - f.t), 0.0f, 1.0f);
}

void FireballStage(Sim& sim, const FxState::Fireball& f, int k) {
    constexpr bool few = Platform::IsMobile;
    const float r = f.Rr, unit = r / 12;
    const Vec3 c = f.p + Vec3(0, 0.32f * static_cast<float>(k) * r, 0);
    const int puffs = k == 0 ? (few ? 10 : 14) : k < 3 ? (few ? 7 : 10) : (few ? 8 : 12);
    for (int i = 0; i < puffs; i++) {
        float angle = M3::TAU * R::Value();
        float spread = k < 3 ? 2 + 5 * R::Value() : 5 + 6 * R::Value();
        float size = R::Value();
        Color col = Col::OffsetHSL(C::smokePuff, 0, 0, 0.08f * R::Value() - 0.08f);
        float height = R::Value();
        float rise = R::Value();
        float life = R::Value();
        float heat = k < 3 ? 3 + R::Value() : 0.8f + 0.8f * R::Value();
        float x = std::cos(angle), z = std::sin(angle);
        sim.fx.Puff(c.x + 0.35f * r * x, c.y + r * (0.6f * height - 0.2f), c.z + 0.35f * r * z, x * unit * spread,
                    (k < 3 ? 0.0f : 2.0f) + unit * (6 * rise + 5), z * unit * spread,
                    (k == 0 ? 0.8f : 1.0f) * r * (0.25f * size + 0.3f), 4.2f + 1.8f * life, col,
                    {.c1 = C::smoke, .drag = 1.1f, .lift = 2.6f, .heat = heat, .grow = 0.12f, .spin = 0.5f});
    }
    if (k == 3) return;
    for (int i = 0; i < (few ? 16 : 26); i++) {
        Vec3 dir = Normalized(Draw3({2, 1.1f, 2}, {-1, -0.1f, -1}));
        float speed = R::Value();
        Color col = k > 0 ? FireColor(0.2f, 0.55f) : R::Chance(0.6f) ? C::flash : C::fire1;
        Vec3 p = c + Draw3({0.5f * r, 0.18f * r, 0.5f * r}, {-0.25f * r, -0.06f * r, -0.25f * r});
        float size = unit * (5 * R::Value() + 6);
        float grow = 3 * R::Value() + 2;
        float life = 0.5f * R::Value() + 0.5f;
        float alpha = 0.25f * R::Value() + 0.55f;
        Vec3 v = dir * (unit * (7 * speed + 3));
        sim.fx.fire->Spawn(p, {v.x, v.y + 5, v.z}, size, life, col,
                           {.grow = grow, .alpha = alpha, .drag = 1.9f, .gravity = 6});
    }
    sim.fx.SpawnBits(c, few ? 6 : 10, C::dustDark, r + 14);
}

}  // namespace

std::shared_ptr<Fx::Burn> Fx::Ignite(const Vec3& p, const IgniteOpts& o) {
    float life = o.life > 0 ? o.life : 14 + 12 * R::Value();
    float strength = o.fire > 0 ? o.fire : 1;
    float size = o.s != 0 ? o.s : 1;
    for (const auto& f : pools->burns) {
        Vec3 off = glm::abs(f->p - p);
        if (off.x >= MERGE || off.y >= MERGE || off.z >= MERGE) continue;
        f->end = std::max(f->end, f->t + life);
        f->fire = std::min(1.4f, std::max(f->fire, strength) + 0.15f);
        f->s = std::max(f->s, size);
        return f;
    }
    if (static_cast<int>(pools->burns.size()) >= Pools::BURN_MAX) {
        auto worth = [&](const auto& f) { return f->end - f->t - 0.1f * M3::GroundDistance(f->p, sim.cam.target); };
        auto least = std::ranges::min_element(pools->burns, {}, worth);
        (*least)->dead = true;
        pools->burns.erase(least);
    }
    auto f = std::make_shared<Burn>();
    f->p = p;
    f->outDir = o.outDir;
    f->anchor = o.anchor;
    f->anchored = o.anchor;
    f->end = life;
    f->fire = strength;
    f->s = size;
    f->sa = R::Value();
    f->ph = 100 * R::Value();
    f->hx = o.hx != 0 ? o.hx : 2;
    f->hz = o.hz != 0 ? o.hz : 2;
    pools->burns.push_back(f);
    return f;
}

void Fx::IgniteHole(Chunk* c, float chance) {
    const Building& b = *c->bld;
    if (R::Value() > c->share * chance || c->home.z > W::SHORE) return;
    if (W::Wet && W::InWater(c->home.x, c->home.z)) return;
    Chunk* neighbour = nullptr;
    for (const auto& [x, l, z] : NEIGHBOURS) {
        neighbour = b.At(c->ix + x, c->iz + z, c->lvl + l);
        if (Wreck::InPlace(neighbour)) break;
        neighbour = nullptr;
    }
    if (!neighbour) return;
    // Towards the open side, where there is one.
    auto outward = [](int i, int n) {
        if (n == 1) return R::Chance(0.5f) ? -1.0f : 1.0f;
        return i == n - 1 ? 1.0f : i == 0 ? -1.0f : 0.0f;
    };
    float x = outward(c->ix, b.nx);
    float z = outward(c->iz, b.nz);
    Ignite({c->home.x + 0.8f * c->hx * x, c->home.y - c->hy + 0.6f, c->home.z + 0.8f * c->hz * z},
           {.s = 0.8f + 0.06f * c->hx,
            .hx = x != 0 ? 0.6f : 0.7f * c->hx,
            .hz = z != 0 ? 0.6f : 0.7f * c->hz,
            .anchor = neighbour,
            .outDir = {x, 0, z}});
}

void Fx::IgniteAt(const Vec3& p) {
    Chunk* nearest = nullptr;
    float best = std::numeric_limits<float>::max();
    sim.wreck.QueryHash(p, sim.city.MaxR + 4, [&](Chunk* c) {
        Vec3 off = c->pos - p;
        float d = glm::dot(off, off);
        if (d < best && Wreck::InPlace(c)) {
            best = d;
            nearest = c;
        }
        return false;
    });
    if (nearest) {
        float y = std::max(p.y, nearest->pos.y - nearest->hy + 0.6f);
        Ignite({p.x, y, p.z}, {.fire = 1.2f, .s = 0.9f, .hx = 1.6f, .hz = 1.6f, .anchor = nearest});
    } else if (p.y < 2 && W::Shore(p.x, p.z) < 0) {
        float life = 6 + 4 * R::Value();
        Ignite({p.x, 0.6f, p.z}, {.fire = 0.8f, .life = life, .s = 0.7f});
    }
}

void Fx::FireBurst(const Vec3& p, float Rr, int n) {
    for (int i = 0; i < n; i++) {
        Vec3 dir = Normalized(Draw3({2, 1.2f, 2}, {-1, -0.2f, -1}));
        Vec3 v = dir * (Rr / 6 * (10 * R::Value() + 4));
        float size = (Rr / 6 + 0.5f) * (4 * R::Value() + 3);
        float grow = 6 * R::Value() + 4;
        float life = 0.55f * R::Value() + 0.35f;
        Color c = FireColor(0.4f, 0.5f);
        float alpha = 0.3f * R::Value() + 0.7f;
        fire->Spawn(p, {v.x, v.y + 3, v.z}, size, life, c, {.grow = grow, .alpha = alpha, .drag = 2.4f, .gravity = 3});
    }
    for (int i = 0; i < (n + 3) / 4; i++) {
        Color c = Col::OffsetHSL(C::smokePuff, 0, 0, 0.08f * R::Value() - 0.03f);
        Vec3 at = p + Draw3({0.6f * Rr, 1.5f, 0.6f * Rr}, {-0.3f * Rr, 0, -0.3f * Rr});
        Vec3 v = Draw3({6, 5, 6}, {-3, 4, -3});
        float r = (0.3f + 0.2f * R::Value()) * Rr + 0.8f;
        float life = 2 + 1.4f * R::Value();
        float heat = 0.6f + 0.4f * R::Value();
        Puff(at.x, at.y, at.z, v.x, v.y, v.z, r, life, c,
             {.c1 = C::smokeFar, .drag = 1.3f, .lift = 1.4f, .heat = heat, .grow = 0.18f, .spin = 0.8f});
    }
}

void Fx::UpdateBurns(float dt) {
    auto& burns = pools->burns;
    for (int i = static_cast<int>(burns.size()) - 1; i >= 0; i--) {
        Burn& f = *burns[i];
        f.t += dt;
        if (f.anchored && !Wreck::InPlace(f.anchor.Get())) {  // it falls, and dies down
            f.anchored = false;
            f.anchor = nullptr;
            f.outDir = Vec3(0);
            f.fire *= 0.7f;
            f.p.y = std::max(W::GroundY(f.p.x, f.p.z) + 0.6f, 0.6f);
            f.end = std::min(f.end, f.t + 8 + 6 * R::Value());
        }
        if (f.end - f.t <= 0) {
            f.dead = true;
            burns.erase(burns.begin() + i);
            continue;
        }
        float k = std::min(1.0f, 0.25f * (f.end - f.t));
        bool near = M3::GroundDistance(f.p, sim.cam.target) <= FAR;
        f.sa += (0.6f * k + 0.4f) * f.s * (Platform::IsMobile ? 1.4f : 2.3f) * dt * (near ? 1 : 0.45f);
        for (; f.sa >= 1; f.sa--) BurnSmoke(sim, f, k, near);
        if (f.fire <= 0.05f || !near) continue;
        f.fa += 16 * dt * f.fire * k;
        for (; f.fa >= 1; f.fa--) BurnFlame(sim, f);
        if (R::Value() < 3 * dt * f.fire) Ember(sim, f);
    }
    pools->burnLightT -= dt;
    if (pools->burnLightT <= 0) {
        pools->burnLightT = 0.3f;
        ChooseLights(sim);
    }
    for (FireLight& light : pools->fireLights) ShineLight(light, dt);
}

void Fx::ResetBurns() {
    for (const auto& f : pools->burns) f->dead = true;
    pools->burns.clear();
    pools->fireLights = {};
}

void Fx::CollapseFireball(Building* b) {
    float levels = static_cast<float>(b->levels);
    Vec3 p(b->x, std::min(0.28f * W::CH * levels, 16.0f), b->z);
    float r = 1.2f * levels + 8 + 0.2f * std::max(b->w, b->d);
    fireballs.push_back({p, r});
    Ring({b->x, 0, b->z}, 2.2f * r, Col::Hex("#ffd9a8"));
    sim.AddShake(0.45f + 0.03f * levels, p);
    sim.sound.Sfx("bigboom", 1, p);
    for (Chunk* c : std::vector(sim.wreck.dynList)) {
        if (!c->body || c->bld != b) continue;
        Vec3 off = c->pos - p;
        float away = glm::length(off);
        if (away > 2.2f * r) continue;
        Vec3 u = away > 0.01f ? off / away : Vec3(0, 1, 0);
        float f = 1 + 5 * (1 - away / (2.2f * r));
        sim.wreck.Kick(c, f * u.x, 0.4f * f + 0.5f * f * std::max(u.y, 0.0f), f * u.z, 0.1f * f);
    }
    float life = 26 + 10 * R::Value();
    Ignite({b->x, 0.8f, b->z},
           {.fire = 1.3f, .life = life, .s = 1.4f + 0.06f * levels, .hx = 0.35f * b->w, .hz = 0.35f * b->d});
}

void Fx::UpdateFireballs(float dt) {
    for (int i = static_cast<int>(fireballs.size()) - 1; i >= 0; i--) {
        Fireball f = fireballs[i];
        f.t += dt;
        while (f.stage < 4 && FIREBALL_T[f.stage] <= f.t) FireballStage(sim, f, f.stage++);
        if (f.stage < 4)
            fireballs[i] = f;
        else
            fireballs.erase(fireballs.begin() + i);
    }
}

}  // namespace vantorel
