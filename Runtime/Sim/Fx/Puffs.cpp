// Smoke and dust: soft lumps that grow, drift, and thin out.
#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Juice.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {
namespace {

// A free place near the last one taken, or of those there the one that is over soonest.
int FindPlace(const std::vector<Puff>& puffs, int from) {
    int best = from;
    for (int k = 0; k < 64; k++) {
        int i = (from + k) % static_cast<int>(puffs.size());
        if (puffs[i].life <= 0) return i;
        if (puffs[i].life < puffs[best].life) best = i;
    }
    return best;
}

int PuffOne(Sim& sim, const Vec3& p, const Vec3& v, float r, float life, const Color& col, const PuffOpts& o) {
    FxState::Pools& pools = *sim.fx.pools;
    int i = FindPlace(pools.puffs, pools.puffNext);
    pools.puffNext = (i + 1) % FxState::Pools::PUFF_MAX;
    sim.fx.puffHi = std::max(sim.fx.puffHi, i + 1);

    Puff& puff = pools.puffs[i];
    puff = {.p = p, .v = v, .life = life, .max = life, .r = r, .c0 = col, .o = o};
    if (!o.c1) puff.o.c1 = col;
    puff.spin = R::Range(-1, 1) * o.spin;
    float a = R::Range(0, M3::TAU);
    float b = R::Range(0, M3::TAU);
    float c = R::Range(0, M3::TAU);
    puff.rot = glm::mat3_cast(M3::EulerXYZ(a, b, c));
    return i;
}

Color DustColor(const std::optional<Color>& tint) {
    Color base = tint ? Col::Lerp(C::dustPuff, *tint, 0.3f) : C::dustPuff;
    return Col::OffsetHSL(base, 0, 0, 0.09f * R::Value() - 0.05f);
}

}  // namespace

void Fx::Puff(float x, float y, float z, float vx, float vy, float vz, float r, float life, const Color& col,
              const PuffOpts& o) {
    if (!(r > 0) || !(life > 0)) return;
    int copies = Juice::Copies();
    if (copies == 2) {
        const R::Words before = R::State();
        float jx = Cosmetic::Range(-1, 1);
        float jz = Cosmetic::Range(-1, 1);
        PuffOne(sim, {x + 0.5f * jx * r, y, z + 0.5f * jz * r}, {0.9f * vx, vy, 0.9f * vz}, 0.85f * r, 0.9f * life, col,
                o);
        R::State(before);
    }
    int i = PuffOne(sim, {x, y, z}, {vx, vy, vz}, r, life, col, o);
    if (copies == 0) {  // made all the same, for its draws
        pools->puffs[i].life = 0;
        pools->puffInst[i] = {};
    }
}

void Fx::DustPuff(float x, float y, float z, float vx, float vy, float vz, float r, float life,
                  const std::optional<Color>& tint, float drag) {
    if (Platform::IsMobile && R::Chance(0.5f)) return;
    Color col = DustColor(tint);
    Puff(x, y, z, vx, vy, vz, r, life, col, {.c1 = C::dustLight, .drag = drag, .lift = 0.35f, .grow = 0.2f});
}

void Fx::DustBurst(const Vec3& p, float Rr, int n, const std::optional<Color>& tint) {
    const bool sea = W::InWater(p.x, p.z);  // there it is spray
    int puffs = std::max(1, static_cast<int>(std::floor(0.5f * static_cast<float>(n) + 0.5f)));
    for (int k = 0; k < puffs; k++) {
        float angle = 6.283f * R::Value();
        float d = (0.3f + 0.7f * R::Value()) * Rr;
        Color col = DustColor(tint);
        if (sea) col = C::spray;
        float y = std::max(0.5f, p.y + 3 * R::Value() - 1);
        float rise = 3 * R::Value() + 0.5f;
        float r = (0.26f + 0.16f * R::Value()) * Rr + 1.2f;
        float life = 2.2f + 1.8f * R::Value();
        float c = std::cos(angle), s = std::sin(angle);
        Puff(p.x + 0.35f * d * c, y, p.z + 0.35f * d * s, 1.2f * d * c, rise, 1.2f * d * s, r, life, col,
             {.c1 = sea ? C::spray : C::dustLight, .drag = 1.2f, .lift = 0.5f, .sq = 0.8f});
    }
    Color base = sea ? C::spray : tint ? Col::Lerp(C::dust, *tint, 0.35f) : C::dust;
    for (int k = 0; static_cast<float>(k) < 0.35f * static_cast<float>(n); k++) {
        float angle = 6.283f * R::Value();
        float d = (0.2f + 0.8f * R::Value()) * Rr * 0.9f;
        Color col = Col::OffsetHSL(base, 0, 0, 0.11f * R::Value() - 0.06f);
        float y = std::max(0.5f, p.y + 3 * R::Value() - 1);
        float rise = 3.5f * R::Value() + 0.5f;
        float size = 0.4f * Rr + 4 * R::Value() + 5;
        float grow = 4 * R::Value() + 3;
        float life = 3 * R::Value() + 2.5f;
        float alpha = 0.2f + 0.15f * R::Value();
        float c = std::cos(angle), s = std::sin(angle);
        dust->Spawn({p.x + 0.4f * d * c, y, p.z + 0.4f * d * s}, {0.9f * d * c, rise, 0.9f * d * s}, size, life, col,
                    {.grow = grow, .alpha = alpha, .drag = 0.9f, .gravity = 0.4f});
    }
}

void Fx::UpdatePuffs(float dt) {
    int last = 0;
    for (int i = 0; i < puffHi; i++) {
        vantorel::Puff& f = pools->puffs[i];
        if (f.life <= 0) continue;
        PuffInst& inst = pools->puffInst[i];
        f.life -= dt;
        if (f.life <= 0) {
            inst = {};
            continue;
        }
        const PuffOpts& o = f.o;
        float slow = std::exp(-o.drag * dt);
        f.v.x *= slow;
        f.v.z *= slow;
        if (o.wind > 0) {
            float k = std::min(1.0f, o.wind * dt);
            f.v.x += k * (WIND.x - f.v.x);
            f.v.z += k * (WIND.y - f.v.z);
        }
        f.v.y = slow * f.v.y + o.lift * dt;

        // It grows, lasts, and over the last part of its life shrinks to nothing.
        float age = 1 - f.life / f.max;
        float grown = 1;
        if (age < o.grow) {
            float left = 1 - age / o.grow;
            grown = 1 - left * left * left;
        }
        float shrunk = age > 0.55f ? (age - 0.55f) / 0.45f : 0;
        float size = f.r * (0.3f + 0.7f * grown) * (1 - shrunk * shrunk * (3 - 2 * shrunk));

        f.p += f.v * dt;
        float floor = W::GroundY(f.p.x, f.p.z) + 0.45f * size * o.sq;
        if (f.p.y < floor) {
            f.p.y = floor;
            f.v.y = std::max(f.v.y, 0.0f);
        }

        f.yaw += f.spin * dt;
        float c = std::cos(f.yaw), s = std::sin(f.yaw);
        const glm::mat3& m = f.rot;  // columns
        auto row = [&](float x, float y, float z, float at) {
            return Vec4(x * m[0].x + y * m[0].y + z * m[0].z, x * m[1].x + y * m[1].y + z * m[1].z,
                        x * m[2].x + y * m[2].y + z * m[2].z, at);
        };
        inst.r0 = row(size * c, 0, size * s, f.p.x);
        inst.r1 = row(0, size * o.sq, 0, f.p.y);
        inst.r2 = row(-size * s, 0, size * c, f.p.z);
        inst.color = Col::Lerp(f.c0, *o.c1, age);
        inst.fh = {std::min(1.0f, 14 * age), std::max(0.0f, 1 - 3.5f * age) * o.heat, age, 0};
        last = i + 1;
    }
    puffHi = last;
}

void Fx::ClearPuffs() {
    for (vantorel::Puff& puff : pools->puffs) puff.life = 0;
    puffHi = 0;
}

// From far to near, so that the near ones cover the far ones.
void DrawPuffs(Sim& sim) {
    FxState::Pools& pools = *sim.fx.pools;
    const Node& eye = sim.camera->GetNode();
    Vec3 at = eye.Position(), ahead = eye.Forward();
    pools.puffOrder.clear();
    for (int i = 0; i < sim.fx.puffHi; i++) {
        if (pools.puffs[i].life <= 0) continue;
        const PuffInst& inst = pools.puffInst[i];
        pools.puffOrder.push_back({-glm::dot(ahead, Vec3(inst.r0.w, inst.r1.w, inst.r2.w) - at), i});
    }
    std::sort(pools.puffOrder.begin(), pools.puffOrder.end());
    InstanceBatch<PuffInst>& batch = *pools.puffDraw;
    batch.count = 0;
    for (const auto& [key, i] : pools.puffOrder) batch.data[batch.count++] = pools.puffInst[i];
    batch.MarkAll();
    batch.Draw();
}

}  // namespace vantorel
