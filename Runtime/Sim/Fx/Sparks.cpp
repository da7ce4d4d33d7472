// What flashes by: rings on the ground, tracers, sparks. None of it draws from R.
#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Families.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Fx/Juice.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Props/Prop.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {
namespace {

constexpr float RING_T = 0.7f, TRACER_T = 0.12f;
constexpr float BURST = 60, RATE = 90;  // sparks at once, and new ones a second

constexpr Color HOT{1, 0.93f, 0.78f}, COOL{1, 0.42f, 0.1f};
constexpr Color ELECTRIC{0.72f, 0.88f, 1}, ELECTRIC_COOL{0.35f, 0.55f, 1};

// Height of a prop's lamp or wires, below 0 for none.
float SparkHead(PKind k) {
    switch (k) {
        case PKind::light:
            return 8.5f;
        case PKind::signal:
            return 5.5f;
        case PKind::board:
            return 4;
        case PKind::spire:
            return 6;
        case PKind::searchlight:
            return 1.5f;
        default:
            return -1;
    }
}

void Blank(FxState::Pools& pools, int spark) {
    std::fill_n(&pools.spkV[4 * spark], 4, Vec3(0));
    std::fill_n(&pools.spkC[4 * spark], 4, Color(0, 0, 0, 0));
}

}  // namespace

void Fx::Ring(const Vec3& p, float Rr, const std::optional<Color>& color) {
    auto free = std::ranges::find_if(pools->rings, [](const RingFx& r) { return r.tt >= 1; });
    RingFx& ring = free != pools->rings.end() ? *free : pools->rings[0];
    ring.tt = 0;
    ring.R = Rr;
    if (!ring.t) return;
    ring.t->SetPosition({p.x, std::max(p.y, SurfaceY(p.x, p.z)) + 0.3f, p.z});
    ring.t->SetLocalScale(2);
    ring.t->SetActive(true);
    float light = 1 - 0.7f * Tod::Now().night;  // it has none of its own
    ring.m->Set("_Color", Col::V4(Col::Mul(color.value_or(Col::Hex("#fff0d8")), light), 0.75f));
}

void Fx::UpdateRings(float dt) {
    static const PropertyId COLOR("_Color");
    for (RingFx& ring : pools->rings) {
        if (ring.tt >= 1 || !ring.t) continue;
        ring.tt = std::min(1.0f, ring.tt + dt / RING_T);
        float left = 1 - ring.tt;
        ring.t->SetLocalScale((1 - left * left * left) * ring.R + 2);
        Vec4 color = ring.m->Vector(COLOR);
        color.w = 0.75f * left;
        ring.m->Set(COLOR, color);
        if (ring.tt >= 1) ring.t->SetActive(false);
    }
}

void Fx::Tracer(const Vec3& a, const Vec3& b, const Color& color) {
    int i = pools->trNext;
    pools->trNext = (i + 1) % Pools::TR;
    pools->trPos[2 * i] = a;
    pools->trPos[2 * i + 1] = b;
    pools->trLife[i] = TRACER_T;
    pools->trBase[i] = color;
    pools->trAny = true;
}

void Fx::UpdateTracers(float dt) {
    if (!pools->trAny) return;
    pools->trAny = false;
    for (int i = 0; i < Pools::TR; i++) {
        float& life = pools->trLife[i];
        life = std::max(0.0f, life - dt);
        float k = life / TRACER_T;
        pools->trCol[2 * i] = Col::Mul(pools->trBase[i], k);
        pools->trCol[2 * i + 1] = Col::Mul(pools->trBase[i], 0.3f * k);
        pools->trAny |= life > 0;
    }
    pools->trMesh->SetPositions(pools->trPos);
    pools->trMesh->SetColors(pools->trCol);
}

void Fx::Sparks(const Vec3& p, const Vec3& dir, int n, float speed, bool electric, float spread, float up) {
    float wanted = Juice::K() * static_cast<float>(n);
    int count = static_cast<int>(wanted);
    if (Cosmetic::Value() < wanted - std::floor(wanted)) count++;
    count = std::min(count, static_cast<int>(pools->sparkBudget));
    if (count <= 0) return;
    pools->sparkBudget -= static_cast<float>(count);
    pools->spkAny = true;

    Vec3 along = glm::dot(dir, dir) > 0.0001f ? Normalized(dir) : Vec3(0, 1, 0);
    float wide = 0.5f + 0.5f * sim.M.S, fast = std::sqrt(std::max(sim.M.S, 0.6f)) * speed;
    for (int i = 0; i < count; i++) {
        Spark& spark = pools->spk[pools->spkNext];
        pools->spkNext = (pools->spkNext + 1) % Pools::SPK;
        spark = {.w = wide, .hot = !electric};
        spark.p = p + 0.8f * wide * Cosmetic::InBall();
        float ahead = Cosmetic::Range(0.45f, 1.15f);
        Vec3 aside = Cosmetic::InBall();
        float rise = Cosmetic::Range(0.3f, 1.2f);
        spark.v = (along * ahead + aside * spread + Vec3(0, up * rise, 0)) * fast;
        spark.life = spark.max = Cosmetic::Range(0.22f, 0.55f);
        spark.len = Cosmetic::Range(0.7f, 1.4f);
    }
}

void Fx::UnitSparks(const Vec3& p, bool air) { Sparks(p, {0, 1, 0}, air ? 10 : 12, 30, false, 1, 0.5f); }

void Fx::PropSparks(Prop* p, bool crushed) {
    float head = SparkHead(p->k);
    if (head >= 0)
        Sparks(p->pos + Vec3(0, head, 0), {0, 1, 0}, 12, 26, true, 0.9f, 0.3f);
    else if (crushed && (p->k == PKind::car || p->k == PKind::bus))
        Sparks(p->pos + Vec3(0, 0.9f, 0), {0, 1, 0}, p->k == PKind::bus ? 9 : 6, 24, false, 1, 0.4f);
}

bool Fx::Metallic(Fam f) { return Families::Of(f).steel || Families::Of(f).glassy; }

void Fx::BuildingSparks(Chunk* c, const Vec3& at, const Vec3& vel, int id) {
    if (id != pools->sparkSwingId) {
        pools->sparkSwingId = id;
        pools->sparkSwingN = 0;
    }
    if (pools->sparkSwingN > 2) return;
    pools->sparkSwingN++;
    Vec3 to = at - c->pos;
    float away = glm::length(to);
    Vec3 out = away < 0.001f ? Vec3(0, 1, 0) : to / away;
    Vec3 blow = glm::dot(vel, vel) > 0.001f ? Normalized(vel) : Vec3(0);
    float speed = std::clamp(1.3f * glm::length(vel), 36.0f, 60.0f);
    Sparks(c->pos + out * std::min(away, 1.05f * c->r), 0.8f * out + 0.6f * blow + Vec3(0, 0.25f, 0), 16, speed, false,
           0.55f, 0.25f);
}

void Fx::UpdateSparks(float dt) {
    float k = Juice::K();
    pools->sparkBudget = std::min(BURST * k, pools->sparkBudget + RATE * k * dt);
    if (!pools->spkAny) return;
    pools->spkAny = false;
    Vec3 eye = sim.camera ? sim.camera->GetNode().Position() : Vec3(0);
    float slow = std::exp(-1.6f * dt);
    for (int i = 0; i < Pools::SPK; i++) {
        Spark& spark = pools->spk[i];
        if (spark.life <= 0) continue;
        spark.life -= dt;
        if (spark.life <= 0) {
            Blank(*pools, i);
            continue;
        }
        pools->spkAny = true;
        spark.v.y -= 55 * dt;
        spark.v *= slow;
        spark.p += spark.v * dt;
        float floor = W::GroundY(spark.p.x, spark.p.z) + 0.45f;
        if (spark.p.y < floor && spark.v.y < 0) {
            if (spark.bounced || spark.v.y > -4) spark.life = std::min(spark.life, 0.06f);
            spark.p.y = floor;
            spark.v *= Vec3(0.55f, -0.3f, 0.55f);
            spark.bounced = true;
        }

        float left = spark.life / spark.max, age = 1 - left;
        Color c = spark.hot ? Col::Lerp(HOT, COOL, std::clamp(1.6f * age, 0.0f, 1.0f))
                            : Col::Lerp(ELECTRIC, ELECTRIC_COOL, std::clamp(age, 0.0f, 1.0f));
        c.a = std::pow(left, 0.7f);
        Vec3 tail = spark.p - spark.v * (0.13f * spark.len);
        Vec3 side = glm::cross(spark.p - tail, eye - spark.p);
        float length = glm::length(side);
        side = length < 1e-5f ? Vec3(0.1f * spark.w, 0, 0) : side * (0.1f * spark.w / length);
        Vec3* v = &pools->spkV[4 * i];
        v[0] = tail - 0.4f * side;
        v[1] = tail + 0.4f * side;
        v[2] = spark.p + side;
        v[3] = spark.p - side;
        Color* colors = &pools->spkC[4 * i];
        colors[0] = colors[1] = {0.5f * c.r, 0.3f * c.g, 0.2f * c.b, 0.15f * c.a};
        colors[2] = colors[3] = c;
    }
    pools->spkMesh->SetPositions(pools->spkV);
    pools->spkMesh->SetColors(pools->spkC);
}

void Fx::ResetSparks() {
    UpdateRings(RING_T);  // ends them all
    UpdateTracers(TRACER_T);
    for (int i = 0; i < Pools::SPK; i++) {
        pools->spk[i].life = 0;
        Blank(*pools, i);
    }
    pools->spkMesh->SetPositions(pools->spkV);
    pools->spkMesh->SetColors(pools->spkC);
    pools->spkAny = false;
}

}  // namespace vantorel
