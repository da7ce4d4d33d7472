// Small pieces that fly off what is hit: lumps of rock, and glass that flutters down and lies there for a while.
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
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {
namespace {

constexpr float GLITTER = 6;  // times a second that a shard catches the light

// Draws of R in the order x, y, z.
Vec3 Spread(float low, float high) {
    float x = R::Range(low, high);
    float y = R::Range(low, high);
    float z = R::Range(low, high);
    return {x, y, z};
}

int SpawnBit(FxState::Pools& pools, const Vec3& p, const Color& color, float speed) {
    int slot = pools.bitNext;
    pools.bitNext = (slot + 1) % FxState::Pools::BITS;
    pools.bitsAny = true;
    Bit& bit = pools.bits[slot];
    bit.p = p + Spread(-2, 2);
    float x = R::Range(-1, 1);
    float y = R::Range(0.2f, 1.3f);
    float z = R::Range(-1, 1);
    bit.v = Vec3(x, y, z) * (R::Range(0.4f, 1) * speed);
    bit.w = Spread(-8, 8);
    bit.s = R::Range(0.35f, 1.3f);
    bit.life = R::Range(2.5f, 5);
    float wide = R::Range(0.7f, 1.4f);
    float high = R::Range(0.45f, 1);
    float deep = R::Range(0.7f, 1.4f);
    bit.sv = {wide, high, deep};
    float pitch = R::Range(0, 6.3f);
    float yaw = R::Range(0, 6.3f);
    bit.q = M3::EulerXYZ(pitch, yaw, 0);
    pools.bitBatch->data[slot].SetColor(Col::OffsetHSL(color, 0, 0, R::Range(-0.12f, 0.05f)), 1);
    return slot;
}

// The flash of a pane that catches the light.
void Glitter(PSys& fire, const Vec3& p) {
    fire.Spawn(p, {0, 0.5f, 0}, 1.4f, 0.16f, C::glass, {.alpha = 0.9f, .drag = 1});
}

}  // namespace

void Fx::SpawnBits(const Vec3& p, int n, const Color& color, float speed) {
    for (int i = 0; i < n; i++) {
        int copies = Juice::Copies();
        if (copies == 2) {
            const R::Words before = R::State();
            float jx = Cosmetic::Range(-1.5f, 1.5f);
            float jz = Cosmetic::Range(-1.5f, 1.5f);
            SpawnBit(*pools, p + Vec3(jx, 0, jz), color, speed);
            R::State(before);
        }
        int slot = SpawnBit(*pools, p, color, speed);
        if (copies == 0) {
            pools->bits[slot].life = 0;
            pools->bitBatch->data[slot].Hide();
            pools->bitBatch->Mark(slot);
        }
    }
}

void Fx::UpdateBits(float dt) {
    if (!pools->bitsAny) return;
    pools->bitsAny = false;
    InstanceBatch<InstData>& batch = *pools->bitBatch;
    for (int i = 0; i < Pools::BITS; i++) {
        Bit& bit = pools->bits[i];
        if (bit.life <= 0) continue;
        pools->bitsAny = true;
        bit.v.y -= 24 * dt;
        bit.p += bit.v * dt;
        bit.life -= dt;
        if (bit.v.y < 0) {
            float floor = SurfaceY(bit.p.x, bit.p.z) + 0.4f * bit.s;
            if (bit.p.y < floor) {
                bit.p.y = floor;
                bit.v *= Vec3(0.55f, -0.25f, 0.55f);
                bit.w *= 0.5f;
            }
        }
        bit.q = bit.q * M3::EulerXYZ(bit.w.x * dt, bit.w.y * dt, bit.w.z * dt);
        float size = bit.s * std::min(1.0f, bit.life / 0.6f);
        if (bit.life <= 0)
            batch.data[i].Hide();
        else
            batch.data[i].Set(bit.p, bit.q, bit.sv * size);
        batch.Mark(i);
    }
}

void Fx::ClearBits() {
    for (Bit& bit : pools->bits) bit.life = 0;
    for (InstData& inst : pools->bitBatch->data) inst.Hide();
    pools->bitBatch->MarkAll();
}

void Fx::SpawnShards(Chunk* c, int n, const std::optional<Vec3>& vel, const std::optional<Vec3>& at) {
    Vec3 origin = at.value_or(c->pos);
    for (int i = 0; i < n; i++) {
        Shard& shard = pools->shards[pools->shardNext];
        pools->shardNext = (pools->shardNext + 1) % Pools::SHARD_MAX;
        pools->shardAny = true;

        // Larger faces lose more.
        float u = R::Value();
        float side = R::Sign();
        Vec3 normal, point;
        if (u < c->hz / (c->hz + c->hx)) {
            float y = R::Range(-c->hy, c->hy);
            float z = R::Range(-c->hz, c->hz);
            normal = {side, 0, 0};
            point = {side * c->hx, y, z};
        } else {
            float x = R::Range(-c->hx, c->hx);
            float y = R::Range(-c->hy, c->hy);
            normal = {0, 0, side};
            point = {x, y, side * c->hz};
        }
        normal = c->quat * normal;
        shard.p = origin + c->quat * point;

        float out = R::Range(1.5f, 6);
        float x = R::Range(-1.5f, 1.5f);
        float y = R::Range(-1, 3);
        float z = R::Range(-1.5f, 1.5f);
        shard.v = {normal.x * out + x, y, normal.z * out + z};
        if (vel) shard.v += *vel * R::Range(0.3f, 0.7f);
        Vec3 turn = Spread(0, M3::TAU);
        shard.q = M3::EulerXYZ(turn.x, turn.y, turn.z);
        shard.w = Spread(-12, 12);
        shard.s = R::Range(0.35f, 1.1f);
        shard.life = R::Range(4, 7);
        shard.landed = false;
        Glitter(*fire, shard.p);
    }
}

void Fx::UpdateShards(float dt) {
    if (!pools->shardAny) return;
    pools->shardAny = false;
    InstanceBatch<InstData>& batch = *pools->shardBatch;
    float slow = std::exp(-0.9f * dt);
    for (int i = 0; i < Pools::SHARD_MAX; i++) {
        Shard& shard = pools->shards[i];
        if (shard.life <= 0) continue;
        pools->shardAny = true;
        shard.life -= dt;
        if (!shard.landed) {
            shard.v.x *= slow;
            shard.v.z *= slow;
            shard.v.y = std::max(shard.v.y - 18 * dt, -17.0f);
            shard.p += shard.v * dt;
            shard.q = shard.q * M3::EulerXYZ(shard.w.x * dt, shard.w.y * dt, shard.w.z * dt);
            float ground = SurfaceY(shard.p.x, shard.p.z);
            if (shard.p.y < ground + 0.08f && shard.v.y < 0) {
                if (ground < -0.4f) {  // into the water
                    shard.life = 0;
                } else {
                    shard.landed = true;
                    shard.p.y = ground + 0.08f;
                    shard.q = M3::EulerXYZ(-M3::PI / 2, 0, R::Range(0, M3::TAU));
                    shard.life = std::min(shard.life, R::Range(0.6f, 1.4f));
                    if (R::Chance(0.3f)) Glitter(*fire, shard.p + Vec3(0, 0.22f, 0));
                    if (R::Chance(0.2f)) sim.sound.Sfx("tinkle", 0.6f, shard.p);
                }
            }
        }
        if (shard.life > 0 && Cosmetic::Value() < GLITTER * dt) Glitter(*fire, shard.p + Vec3(0, 0.22f, 0));
        float size = shard.s * std::clamp(shard.life / 0.4f, 0.0f, 1.0f);
        if (shard.life <= 0)
            batch.data[i].Hide();
        else
            batch.data[i].Set(shard.p, shard.q, Vec3(size));
        batch.Mark(i);
    }
}

void Fx::ResetShards() {
    for (Shard& shard : pools->shards) shard.life = 0;
    for (InstData& inst : pools->shardBatch->data) inst.Hide();
    pools->shardBatch->MarkAll();
}

}  // namespace vantorel
