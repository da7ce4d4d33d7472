#include "Runtime/Sim/Wreck/Frags.h"

#include <algorithm>
#include <cmath>

#include "Engine/Globals.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Building.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/FragInst.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float GRAVITY = -W::GRAV;
const Vec3 UP(0, 1, 0);

// A box whose sides have vertices between their edges, so that they can be dented, and three steel rods, which the
// shader puts where a fragment has any.
Geo FragGeo(int segments, int rods) {
    Geo geo = Shapes::Box(1, 1, 1, segments, segments, segments);
    geo.uv1.assign(geo.pos.size(), Vec4(0));
    for (int rod = 1; rod <= rods; rod++) {
        int first = geo.V();
        for (int ring = 0; ring < 3; ring++)
            for (int k = 0; k < 3; k++) {
                float angle = M3::TAU * static_cast<float>(k) / 3;
                geo.Add(Vec3(0), UP, Vec2(0));
                geo.uv1.push_back(Vec4(rod, static_cast<float>(ring) / 2, std::cos(angle), std::sin(angle)));
            }
        for (int ring = 0; ring < 2; ring++)
            for (int k = 0; k < 3; k++) {
                int a = first + 3 * ring + k, b = first + 3 * ring + (k + 1) % 3;
                geo.idx.insert(geo.idx.end(), {a, b, a + 3, a + 3, b, b + 3});
            }
    }
    return geo;
}

// A direction for what lies exactly in the middle.
Vec3 Anywhere() {
    float x = R::Value(), z = R::Value();
    return Normalized(Vec3(2 * x - 1, 1, 2 * z - 1));
}

// Those at the front of the queue that are gone or fly again have nothing to give.
void TrimRubble(FragPool& pool) {
    auto idle = [](const FragPool::Rested& r) { return r.frag->serial != r.serial || r.frag->dead || !r.frag->rest; };
    while (pool.rubbleAt < pool.rubbleQ.size() && idle(pool.rubbleQ[pool.rubbleAt])) pool.rubbleAt++;
    if (pool.rubbleAt * 2 < pool.rubbleQ.size() + 2) return;
    pool.rubbleQ.erase(pool.rubbleQ.begin(), pool.rubbleQ.begin() + static_cast<std::ptrdiff_t>(pool.rubbleAt));
    pool.rubbleAt = 0;
}

// Rods stick out of the faces at which a piece was broken off: their code in the record, 0 for none.
int Rods(const Frag& f, int most) {
    if (!f.rebar || most == 0 || f.big <= 1.2f || !R::Chance(0.85f)) return 0;
    int faces = 0, longest = BySize(f.size)[0];
    for (int axis = 0; axis < 3; axis++) {
        if ((f.kind == FK::Slab && axis == f.thin) || (f.kind == FK::Beam && axis != longest) || f.size[axis] < 0.5f)
            continue;
        if (f.max[axis] < 0.999f) faces |= 1 << (2 * axis);
        if (f.min[axis] > 0.001f) faces |= 2 << (2 * axis);
    }
    return faces == 0 ? 0 : R::Int(most) + 1 + 4 * faces;
}

// How much of the wall's colour shows where it broke: lumps of masonry are coloured through, slabs are concrete.
float Masonry(FK kind) { return kind == FK::Slab || kind == FK::Beam ? 0.15f : kind == FK::Block ? 0.75f : 0.6f; }

// One fragment in motion or at rest, through one step.
class Update {
public:
    Update(Sim& sim, float dt)
        : sim(sim),
          pool(*sim.wreck.fragPool),
          dt(dt),
          settle(M3::Damp(14, dt)),
          flutter(std::exp(-0.6f * dt)),
          grind(std::exp(-36 * dt)),
          water(std::exp(-3 * dt)),
          turn(M3::Clamp(7 * dt, 0, 1)) {}

    void Move(Frag& f, int k) {
        f.t += dt;
        if (f.rest)
            Rest(f, k);
        else
            Fly(f, k);
    }

private:
    void Rest(Frag& f, int k) {
        if (f.pos.y > f.restY + 0.001f && !f.sinking) {
            f.pos.y = std::max(f.restY, f.pos.y - settle * (f.pos.y - f.restY) - 0.4f * dt);
            WriteFrag(sim, f);
        }
        if (f.crumbleAt > 0 && f.t > f.crumbleAt) {
            f.crumbleAt = 0;
            SplitFrag(sim, f, 0);
            return;
        }
        bool high = f.floor > 0.5f && (pool.frameN + k) % 20 == 0;
        if (high && !StandingAt(sim, {f.pos.x, f.floor - 0.4f, f.pos.z})) {  // what it lay on is gone
            WakeFrag(f, Vec3(0), 0.5f);
            return;
        }
        if (f.crumbleAt > 0 || f.t <= f.sinkAt) return;
        if (!f.sinking) {
            f.sinking = true;
            if (R::Chance(0.35f)) {
                float x = R::Value(), y = R::Value(), z = R::Value(), life = R::Value();
                sim.fx.DustPuff(f.pos.x, f.pos.y + 0.3f, f.pos.z, 2 * x - 1, 0.3f + 0.9f * y, 2 * z - 1,
                                0.55f * std::max(f.size.x, f.size.z) + 0.2f, 1.4f + 0.8f * life, f.color, 1);
            }
        }
        f.pos.y -= (0.9f * (f.t - f.sinkAt) + 0.5f) * dt;
        WriteFrag(sim, f);
        if (f.pos.y + ExtY(f.quat, f.size) < f.floor - 0.05f) FreeFrag(sim, f);
    }

    void Fly(Frag& f, int k) {
        f.vel.y -= GRAVITY * dt;
        if (f.air > 0) Flutter(f);
        f.pos += f.vel * dt;
        if (glm::dot(f.w, f.w) > 0.0001f)
            f.quat = glm::normalize(M3::EulerXYZ(f.w.x * dt, f.w.y * dt, f.w.z * dt) * f.quat);

        float ground = sim.fx.SurfaceY(f.pos.x, f.pos.z);
        if ((pool.frameN + k) % 2 == 0)
            if (const Chunk* c = StandingAt(sim, f.pos)) ground = Meet(f, *c, ground);
        float half = ExtY(f.quat, f.size);
        if (ground < -0.4f && f.pos.y < -0.5f) {
            if (!f.wet) Splash(f);
            f.vel *= water;
            if (f.pos.y + half < -2) {
                FreeFrag(sim, f);
                return;
            }
        } else if (ground > f.pos.y - half && Land(f, ground, half)) {
            return;
        }
        if (f.t > 10) {
            f.floor = std::max(0.0f, ground);
            RestFrag(sim, f);
        } else {
            WriteFrag(sim, f);
        }
    }

    // The air brakes a plate across its flat side and turns it into the wind.
    void Flutter(Frag& f) const {
        Vec3 flat = f.quat * M3::Axis(f.thin);
        float across = glm::dot(f.vel, flat);
        f.vel -= flat * (across * (1 - std::exp(-f.air * dt)));
        float lift = (across >= 0 ? f.air : -f.air) * 2.5f * dt;
        f.w = (f.w + lift * glm::cross(flat, f.vel)) * flutter;
    }

    // A standing chunk in the way: it lands on top or glances off the side. Answers the ground's height there.
    float Meet(Frag& f, const Chunk& c, float ground) const {
        float top = c.vox ? Wreck::VoxRunTop(&c, f.pos) : c.pos.y + c.hy;
        if (f.vel.y <= 0 && f.pos.y > top - 1.6f) return std::max(ground, top);
        Vec3 off = f.pos - c.pos;
        if (c.vox) {
            f.pos -= f.vel * dt;
            f.vel.x *= -0.3f;
            f.vel.z *= -0.3f;
        } else if (c.hx - std::abs(off.x) < c.hz - std::abs(off.z)) {
            f.pos.x = c.pos.x + (off.x >= 0 ? 1.0f : -1.0f) * (c.hx + 0.05f);
            f.vel.x *= -0.3f;
        } else {
            f.pos.z = c.pos.z + (off.z >= 0 ? 1.0f : -1.0f) * (c.hz + 0.05f);
            f.vel.z *= -0.3f;
        }
        f.w *= 0.7f;
        return ground;
    }

    void Splash(Frag& f) const {
        f.wet = true;
        for (int i = 0; i < 5; i++) {
            float x = R::Value(), y = R::Value(), z = R::Value(), size = R::Value(), life = R::Value();
            sim.fx.dust->Spawn({f.pos.x, 0.2f, f.pos.z}, {6 * x - 3, 6 * y + 4, 6 * z - 3}, 1.5f + 1.5f * size,
                               0.7f + 0.5f * life, C::spray,
                               {.grow = 2, .alpha = 0.7f, .drag = 0.5f, .gravity = -GRAVITY});
        }
    }

    // On the ground: true when it broke or came to rest.
    bool Land(Frag& f, float ground, float half) const {
        f.pos.y = ground + half;
        float fall = -f.vel.y;
        f.floor = ground;
        if (fall > (f.kind == FK::Glass ? 7 : 11) && f.big > 1.8f && f.kind != FK::Shard && f.level <= 1) {
            SplitFrag(sim, f, fall);
            return true;
        }
        f.vel.y = fall > 2.5f ? f.bounce * fall : 0;
        float friction = std::exp(-f.fric * dt);
        f.vel.x *= friction;
        f.vel.z *= friction;
        f.w *= grind;
        int down;
        f.quat = Slerp(f.quat, SettleTarget(f.quat, f.size, down), turn);
        if (fall > 5 && R::Chance(0.25f)) ImpactDust(f, ground);
        if (f.kind == FK::Slab && glm::dot(f.vel, f.vel) > 9 && R::Chance(0.15f)) {  // it scrapes along
            float up = R::Value(), life = R::Value();
            sim.fx.dust->Spawn({f.pos.x, ground + 0.3f, f.pos.z}, {-0.2f * f.vel.x, 0.3f + 0.7f * up, -0.2f * f.vel.z},
                               f.big, 0.8f + 0.6f * life, Col::Lerp(C::dust, f.color, 0.3f),
                               {.grow = 2, .alpha = 0.3f, .drag = 1, .gravity = 0.1f});
        }
        if (glm::dot(f.vel, f.vel) >= 1.2f || glm::dot(f.w, f.w) >= 1.5f) {
            f.restT = 0;
            return false;
        }
        f.restT += dt;
        if (f.restT <= 0.25f) return false;
        RestFrag(sim, f);
        return true;
    }

    void ImpactDust(const Frag& f, float ground) const {
        bool puff = R::Chance(0.3f);
        float x = R::Value(), y = R::Value(), z = R::Value(), life = R::Value();
        const float y0 = ground + 0.4f, vx = 4 * x - 2, vy = 1.5f * y + 0.5f, vz = 4 * z - 2;
        if (puff)
            sim.fx.DustPuff(f.pos.x, y0, f.pos.z, vx, vy, vz, 0.45f * f.big + 0.3f, 1.1f + 0.8f * life, f.color, 1.2f);
        else
            sim.fx.dust->Spawn({f.pos.x, y0, f.pos.z}, {vx, vy, vz}, 1.3f * f.big, 1.2f + life,
                               Col::Lerp(C::dust, f.color, 0.3f),
                               {.grow = 3, .alpha = 0.4f, .drag = 1, .gravity = 0.2f});
    }

    Sim& sim;
    FragPool& pool;
    float dt, settle, flutter, grind, water, turn;
};

}  // namespace

FragInst FragRecord(const Piece& piece, const Cuts& cuts, float chance, float rough, int rods) {
    const Vec4 none(0, 0, 0, 1);
    FragInst record;
    record.posCell = Vec4(piece.pos, piece.cell);
    record.rot = Vec4(piece.quat.x, piece.quat.y, piece.quat.z, piece.quat.w);
    record.size = Vec4(piece.size, 0);
    record.color = Col::V4(piece.color, 1);
    record.aMin = piece.min;
    record.aMax = piece.max;
    record.jag = Vec4(chance, rough, piece.glass ? -1 : rods, Masonry(piece.kind));
    record.cutA = cuts.Count() > 0 ? cuts[0] : none;
    record.cutB = cuts.Count() > 1 ? cuts[1] : none;
    return record;
}

int AllocFrag(Sim& sim) {
    if (sim.wreck.fragN < FRAG_MAX) return sim.wreck.fragN++;
    FragPool& pool = *sim.wreck.fragPool;
    TrimRubble(pool);
    if (pool.rubbleAt == pool.rubbleQ.size()) return -1;
    Frag& oldest = *pool.rubbleQ[pool.rubbleAt++].frag;
    oldest.dead = true;
    return oldest.i;
}

void FreeFrag(Sim& sim, Frag& f) {
    if (f.dead) return;
    f.dead = true;
    std::vector<Frag*>& slotOf = sim.wreck.fragPool->slotOf;
    int last = --sim.wreck.fragN;
    if (f.i != last) {
        sim.wreck.fragBatch->data[f.i] = sim.wreck.fragBatch->data[last];
        sim.wreck.fragBatch->Mark(f.i);
        slotOf[f.i] = slotOf[last];
        slotOf[f.i]->i = f.i;
    }
    slotOf[last] = nullptr;
}

void WriteFrag(Sim& sim, const Frag& f) {
    FragInst& record = sim.wreck.fragBatch->data[f.i];
    record.posCell = Vec4(f.pos, f.cell);
    record.rot = Vec4(f.quat.x, f.quat.y, f.quat.z, f.quat.w);
    record.size = Vec4(f.size, 0);
    sim.wreck.fragBatch->Mark(f.i);
}

Frag* Wreck::AddFrag(const Piece& piece, const Vec3& vel, const Vec3& spin, int level) {
    if (piece.skip) return nullptr;
    int slot = AllocFrag(sim);
    if (slot < 0) return nullptr;
    FragPool& pool = *fragPool;
    if (pool.unused.empty()) pool.unused.push_back(&pool.stock.emplace_back());
    Frag& f = *pool.unused.back();
    pool.unused.pop_back();

    const KindDef& kind = KIND[static_cast<int>(piece.kind)];
    f = {.i = slot,
         .serial = f.serial + 1,
         .pos = piece.pos,
         .size = piece.size,
         .vel = vel,
         .w = spin,
         .quat = piece.quat,
         .min = piece.min,
         .max = piece.max,
         .cell = piece.cell,
         .color = piece.color,
         .kind = piece.kind,
         .glass = piece.glass,
         .rebar = piece.rebar,
         .cuts = piece.cuts,
         .level = level,
         .air = kind.air,
         .fric = kind.fric,
         .spin = kind.spin};
    f.cuts.Truncate(2);
    int wanted = std::min(2, static_cast<int>(std::floor(kind.cuts + R::Value())));
    while (f.cuts.Count() < wanted) f.cuts.PushBack(GenCut(f.size, kind.deep));
    const Vec3& size = f.size;
    f.big = Longest(size);
    f.thin = size.x <= size.y && size.x <= size.z ? 0 : size.y <= size.z ? 1 : 2;
    f.bounce = kind.bounce * M3::Clamp(1.45f - 0.22f * M3::Cbrt(size.x * size.y * size.z), 0.3f, 1.3f);
    f.amp = kind.jag * (size.x + size.y + size.z) / 3;
    if (f.cuts.Count() > 0) f.inset = CutInsets(size, f.cuts);
    int rods = Rods(f, kind.rods);

    fragBatch->data[slot] = FragRecord(piece, f.cuts, 400 * R::Value(), f.amp, rods);
    fragBatch->Mark(slot);
    pool.slotOf[slot] = &f;
    pool.frags.push_back(&f);
    return &f;
}

void BreakPiece(const Frag& f, std::vector<Piece>& out) {
    Piece box;
    box.min = f.min;
    box.max = f.max;
    box.size = f.size;
    box.pos = f.pos;
    box.quat = f.quat;
    box.cell = f.cell;
    box.color = f.color;
    box.kind = f.kind;
    box.glass = f.glass;
    box.rebar = f.rebar;
    box.cuts = f.cuts;
    auto [first, second, third] = BySize(f.size);
    float length = f.size[first];
    switch (f.kind) {
        case FK::Glass: {
            thread_local std::vector<Piece> strips;
            strips.clear();
            Crack(box, first, length > 2.6f ? 3 : 2, second, FK::Shard, 0.9f, strips);
            for (const Piece& strip : strips) Crack(strip, second, 2, first, FK::Shard, 0.9f, out);
            break;
        }
        case FK::Slab:
        case FK::Panel:
            Crack(box, first, length > 5 ? 3 : 2, second, f.kind, 0.9f, out);
            break;
        case FK::Beam:
            Crack(box, first, 2, second, FK::Beam, 0.6f, out);
            break;
        case FK::Block:
        case FK::Shard:
            Blocks(box, 0.8f, FK::Block, out);
            break;
    }
    for (Piece& piece : out)
        if (piece.kind != FK::Glass && Longest(piece.size) < 1.1f) piece.kind = FK::Shard;
}

void SplitFrag(Sim& sim, Frag& f, float impact) {
    std::vector<Piece>& pieces = sim.wreck.fragPool->pieces;
    pieces.clear();
    FreeFrag(sim, f);
    BreakPiece(f, pieces);
    float burst = 0.32f * impact + 1.1f;
    for (const Piece& piece : pieces) {
        Vec3 away = piece.pos - f.pos;
        float distance = glm::length(away);
        away = distance > 0.0001f ? away / distance : Anywhere();
        float l = R::Value(), o = R::Value(), u = R::Value();
        float lift = impact > 0 ? 0.4f * burst * u : 0.4f + u;
        float side = R::Value(), x = R::Value(), y = R::Value(), z = R::Value();
        float spin = (0.5f * burst + 0.6f) * KIND[static_cast<int>(piece.kind)].spin;
        Vec3 vel(0.6f * f.vel.x + burst * away.x * (0.6f * l + 0.4f),
                 0.5f * burst * std::max(away.y, 0.0f) + 0.22f * impact * (0.7f * o + 0.3f) + lift,
                 0.6f * f.vel.z + burst * away.z * (0.6f * side + 0.4f));
        sim.wreck.AddFrag(piece, vel, spin * Vec3(2 * x - 1, 2 * y - 1, 2 * z - 1), f.level + 1);
    }

    if (f.glass) {
        for (int i = 0; i < 6; i++) Glint(sim, f.pos + Vec3(0, 0.3f, 0), Vec3(0), {10, 5, 0.35f, 0.45f, 0.6f, 0.6f});
    } else if (R::Chance(0.6f)) {
        float x = R::Value(), y = R::Value(), z = R::Value(), life = R::Value();
        sim.fx.DustPuff(f.pos.x, f.pos.y, f.pos.z, 3 * x - 1.5f, 2 * y + 0.5f, 3 * z - 1.5f, 0.5f * f.big + 0.3f,
                        1.4f + life, f.color, 1);
    }
    sim.fx.SpawnBits(f.pos, impact > 0 ? 3 : 1, f.color, 0.3f * impact + 3);
    if (impact > 6 && R::Chance(0.3f)) sim.sound.Sfx("crumble", 0.5f, f.pos);
}

Quat SettleTarget(const Quat& q, const Vec3& size, int& downFace) {
    // Thin axes like to be the upright one, so plates lie flat.
    float best = -1e9f, upright = 0, longest = Longest(size);
    int axis = 0;
    for (int i = 0; i < 3; i++) {
        float y = (q * M3::Axis(i)).y, thickness = size[i] / longest;
        float score = std::abs(y) - 0.6f * thickness + (thickness < 0.3f ? 0.8f : 0);
        if (score <= best) continue;
        best = score;
        upright = y;
        axis = i;
    }
    downFace = 2 * axis + (upright >= 0 ? 1 : 0);
    Vec3 up = q * M3::Axis(axis);
    return M3::FromTo(upright < 0 ? -up : up, UP) * q;
}

float ExtY(const Quat& q, const Vec3& size) {
    return 0.5f * (size.x * std::abs(2 * (q.x * q.y + q.w * q.z)) + size.y * std::abs(1 - 2 * (q.x * q.x + q.z * q.z)) +
                   size.z * std::abs(2 * (q.y * q.z - q.w * q.x)));
}

void RestFrag(Sim& sim, Frag& f) {
    f.rest = true;
    f.t = 0;
    f.vel = f.w = Vec3(0);
    int down;
    f.quat = SettleTarget(f.quat, f.size, down);
    float height = f.size[down / 2];
    f.pos.y = f.floor + height / 2;
    f.restY = f.pos.y - f.inset[down] - 0.3f * std::min(f.amp, 0.16f * height);
    float u = R::Value();
    if (f.big > 2.4f && f.level <= 1 && f.kind != FK::Shard) {
        f.crumbleAt = 0.3f + 0.8f * u;
    } else {
        f.crumbleAt = 0;
        f.sinkAt = 1.5f + 2 * u;
        sim.wreck.fragPool->rubbleQ.push_back({&f, f.serial});
    }
    WriteFrag(sim, f);
}

void WakeFrag(Frag& f, const Vec3& vel, float spin) {
    if (f.dead) return;
    f.restT = f.t = 0;
    f.vel = vel;
    f.rest = f.sinking = false;
    float most = f.spin * spin;
    float x = R::Range(-most, most), y = R::Range(-most, most), z = R::Range(-most, most);
    f.w = {x, y, z};
}

void Wreck::FragsNear(const Vec3& p, float r, float outward, float up, const Vec3& extra) {
    for (Frag* f : fragPool->frags) {
        if (f->dead) continue;
        Vec3 away = f->pos - p;
        float squared = glm::dot(away, away);
        if (squared > r * r) continue;
        float distance = std::sqrt(squared), near = 1 - (distance > 0 ? distance : 1) / r;
        if (distance > 0) away /= distance;
        float lift = up * (0.8f * near + 0.5f) + 2 * R::Value(), push = outward * (near + 0.4f);
        WakeFrag(*f, extra + Vec3(away.x * push, lift, away.z * push), 0.3f * outward + 3);
    }
}

void Wreck::UpdateFrags(float dt) {
    FragPool& pool = *fragPool;
    pool.frameN++;
    TrimRubble(pool);
    Update update(sim, dt);
    // Backwards: breaking ones add to the end, and the last takes the place of a dropped one.
    for (int k = static_cast<int>(pool.frags.size()) - 1; k >= 0; k--) {
        Frag& f = *pool.frags[k];
        if (f.dead) {
            pool.unused.push_back(&f);
            pool.frags[k] = pool.frags.back();
            pool.frags.pop_back();
        } else {
            update.Move(f, k);
        }
    }
    fragBatch->count = fragN;
}

void Glint(Sim& sim, const Vec3& p, const Vec3& drift, const GlintDef& def) {
    float x = R::Value(), y = R::Value(), z = R::Value(), size = R::Value(), life = R::Value();
    sim.fx.fire->Spawn(p, {drift.x + def.wide * (x - 0.5f), def.high * y + 1, drift.z + def.wide * (z - 0.5f)},
                       def.size + def.sizeBy * size, def.life + def.lifeBy * life, C::glass,
                       {.drag = 0.3f, .gravity = -GRAVITY});
}

void Wreck::InitFrags() {
    const int segments = std::max(1, static_cast<int>(Globals::Vector("_JSeg").x));
    MeshRef mesh = Mats::Mesh(
        "fragbox" + std::to_string(segments), [&] { return FragGeo(segments, 3); }, [] { return FragGeo(1, 0); });
    fragBatch = std::make_shared<InstanceBatch<FragInst>>(mesh, sim.render.fragMat, FRAG_MAX, true, true);
    fragBatch->group = BatchGroup::Debris;
    fragPool = std::make_shared<FragPool>();
    fragPool->slotOf.resize(FRAG_MAX);
}

void Wreck::ResetFrags() {
    FragPool& pool = *fragPool;
    for (Frag* f : pool.frags) {
        f->dead = true;
        pool.unused.push_back(f);
    }
    pool.frags.clear();
    std::ranges::fill(pool.slotOf, nullptr);
    pool.rubbleQ.clear();
    pool.rubbleAt = 0;
    fragN = fragBatch->count = 0;
}

}  // namespace vantorel
