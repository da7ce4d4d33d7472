#include "Runtime/Sim/Wreck/Shatter.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Engine/Physics.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/Families.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/FacadeInst.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Carving.h"
#include "Runtime/Sim/Wreck/ChunkBody.h"
#include "Runtime/Sim/Wreck/Frags.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

const std::array<Vec3, 4> SIDE_DIR = {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)};

// Which of a chunk's four sides were outer walls: +x, -x, +z, -z.
std::array<bool, 4> OuterSides(const Chunk& c) {
    const Building& b = *c.bld;
    return {!b.At(c.ix + 1, c.iz, c.lvl), !b.At(c.ix - 1, c.iz, c.lvl), !b.At(c.ix, c.iz + 1, c.lvl),
            !b.At(c.ix, c.iz - 1, c.lvl)};
}

// Takes a chunk apart into what a house is built of.
class Cutter {
public:
    Cutter(const Chunk& c, const Piece& box, float detail, std::vector<Piece>& out)
        : box(box), S(box.size), def(Families::Of(c.bld->fam)), detail(detail), open(OuterSides(c)), out(out) {
        slab = def.slab / S.y;
        wx = def.wall / S.x;
        wz = def.wall / S.z;
        roof = !c.bld->At(c.ix, c.iz, c.lvl + 1);
    }

    void House() {
        Slab(0, slab);
        Slab(0.5f - slab / 2, 0.5f + slab / 2);
        if (roof) Slab(1 - slab, 1);
        Storey(slab, 0.5f - slab / 2);
        Storey(0.5f + slab / 2, roof ? 1 - slab : 1);
    }

    void Shards(int n) {
        std::array<int, 4> sides;
        int count = 0;
        for (int j = 0; j < 4; j++)
            if (open[j]) sides[count++] = j;
        if (count == 0) return;
        for (int i = 0; i < n; i++) {
            int j = sides[R::Int(count)];
            float thick = R::Value(), wide = R::Value(), high = R::Value(), along = R::Value(), up = R::Value();
            int normal = j < 2 ? 0 : 2, across = 2 - normal;
            Vec3 from(0), to(1);
            float t = (0.3f + 0.25f * thick) / S[normal];
            if (j % 2 == 1)
                to[normal] = t;
            else
                from[normal] = 1 - t;
            Span(from, to, across, 0.1f + 0.8f * along, 0.5f * (0.6f + 0.6f * wide) / S[across]);
            Span(from, to, 1, 0.1f + 0.8f * up, 0.5f * (0.6f + 0.6f * high) / S.y);
            Piece shard = SubBox(box, from, to, FK::Shard);
            shard.side = j;
            shard.glass = def.glass;
            out.push_back(shard);
        }
    }

private:
    static void Span(Vec3& from, Vec3& to, int axis, float middle, float half) {
        from[axis] = M3::Clamp(middle - half, 0, 1);
        to[axis] = M3::Clamp(middle + half, 0, 1);
    }

    void Slab(float y0, float y1) {
        int ax = S.x >= S.z ? 0 : 2, across = 2 - ax;
        float u = R::Value();
        int n = std::clamp(M3::RoundHalfUp(detail * S[ax] / 4.6f + 0.7f * u - 0.3f), 1, 3);
        cracked.clear();
        Crack(SubBox(box, {0, y0, 0}, {1, y1, 1}, FK::Slab), ax, n, across, FK::Slab, 0.9f, cracked);
        for (const Piece& piece : cracked) {
            float v = R::Value();
            if (M3::RoundHalfUp(detail * piece.size[across] / 5 + 0.7f * v - 0.4f) > 1)
                Crack(piece, across, 2, ax, FK::Slab, 0.7f, out);
            else
                out.push_back(piece);
        }
    }

    void Storey(float y0, float y1) {
        for (int j = 0; j < 4; j++)
            if (open[j]) Wall(j, y0, y1);
        Columns(y0, y1);
        Debris(y0, y1);
    }

    void Wall(int j, float y0, float y1) {
        FK kind = def.glass ? FK::Glass : FK::Panel;
        Vec3 from(0, y0, 0), to(1, y1, 1);
        int along = j < 2 ? 2 : 0;
        if (j == 0) from.x = 1 - wx;
        if (j == 1) to.x = wx;
        if (j == 2) from.z = 1 - wz;
        if (j == 3) to.z = wz;
        if (j >= 2) {  // these end at the walls across
            if (open[1]) from.x = wx;
            if (open[0]) to.x = 1 - wx;
        }
        Piece wall = SubBox(box, from, to, kind);
        wall.side = j;
        float u = R::Value();
        int n = std::clamp(M3::RoundHalfUp(detail * wall.size[along] / (def.glass ? 3 : 3.6f) + 0.7f * u - 0.3f), 1, 3);
        cracked.clear();
        Crack(wall, along, n, 1, kind, def.glass ? 0.6f : 0.35f, cracked);
        for (const Piece& piece : cracked) {
            if (def.glass && R::Value() < 0.3f * detail)
                Crack(piece, 1, 2, along, FK::Glass, 0.5f, out);
            else
                out.push_back(piece);
        }
    }

    void Columns(float y0, float y1) {
        float hx = 0.3f / S.x, hz = 0.3f / S.z;  // half of 0.6 m
        auto add = [&](float x, float z) {
            out.push_back(SubBox(box, {x - hx, y0, z - hz}, {x + hx, y1, z + hz}, FK::Beam));
        };
        if (def.steel) {  // in the corners, just inside the walls
            for (int a = 0; a < 2; a++)
                for (int b = 2; b < 4; b++)
                    if (open[a] && open[b]) add(a == 0 ? 1 - wx - hx : wx + hx, b == 2 ? 1 - wz - hz : wz + hz);
        } else if (R::Chance(0.45f)) {
            float x = R::Value(), z = R::Value();
            add(0.25f + 0.5f * x, 0.25f + 0.5f * z);
        }
    }

    // On the floor of the storey.
    void Debris(float y0, float y1) {
        float u = R::Value();
        for (int n = M3::RoundHalfUp(detail * 1.7f * u); n > 0; n--) {
            float a = R::Value(), b = R::Value(), c = R::Value(), x = R::Value(), z = R::Value();
            Vec3 from(0, y0, 0), to(0, y0 + 2 * std::min((0.5f + 0.6f * b) / S.y, (y1 - y0) / 2), 0);
            Span(from, to, 0, 0.2f + 0.6f * x, (0.6f + 0.7f * a) / S.x);
            Span(from, to, 2, 0.2f + 0.6f * z, (0.6f + 0.7f * c) / S.z);
            out.push_back(SubBox(box, from, to, FK::Block));
        }
    }

    const Piece& box;
    const Vec3 S;
    const FamDef& def;
    float detail;
    std::array<bool, 4> open;
    std::vector<Piece>& out;
    float slab, wx, wz;  // thickness of floors and walls, as fractions of the box
    bool roof;           // nothing stood on it

    inline static thread_local std::vector<Piece> cracked;
};

}  // namespace

Piece WholePiece(const Chunk& c) {
    FacadeInst record = CityRender::Describe(c);
    Piece piece;
    piece.min = record.aMin;
    piece.max = record.aMax;
    piece.size = Vec3(record.size);
    piece.pos = c.pos;
    piece.quat = c.quat;
    piece.cell = static_cast<float>(c.cell + 100);
    piece.color = Col::Lerp(c.Paint(), C::dust, 0.2f);
    return piece;
}

void ChunkPieces(const Sim& sim, const Chunk& c, Piece box, float energy, std::vector<Piece>& out) {
    const FamDef& def = Families::Of(c.bld->fam);
    // The fuller the pool, the fewer pieces.
    float full = static_cast<float>(sim.wreck.fragN) / static_cast<float>(FRAG_MAX);
    float detail = M3::Clamp((energy > 4.5f ? 1.1f : 0.8f) - 0.8f * full, 0.3f, 1.2f);
    box.rebar = def.rebar;
    Cutter cutter(c, box, detail, out);
    if (R::Value() < def.blocks + (energy > 6 ? 0.15f : 0))
        Blocks(box, detail, FK::Block, out);
    else
        cutter.House();
    if (energy > 4.5f) cutter.Shards(M3::RoundHalfUp((energy - 3.5f) * 0.8f * detail));
}

bool ShareRoll(const Chunk& c) { return c.share >= 1 || R::Value() < c.share; }

int ShareN(const Chunk& c, float n) {
    if (c.share >= 1) return static_cast<int>(std::ceil(n - 0.0001f));
    float k = c.share * n, whole = std::floor(k);
    return static_cast<int>(whole) + (R::Value() < k - whole ? 1 : 0);
}

void Wreck::Shatter(Chunk* c, float energy, const Vec3& push) {
    if (Gone(c)) return;
    if (!c->counted) {
        CountChunk(c);
        if (Gone(c)) return;  // its building came down, and this chunk with it
    }
    Blackout(c->bld);

    Vec3 v(0), w(0);
    if (c->body && !c->anchored) {
        v = c->body->rb->Velocity();
        w = c->body->rb->Spin();
    }
    HashRemove(c);
    c->state = CState::Gone;
    WriteChunk(c);  // while it has its body: decorations fly on as fast
    if (c->body) {
        ReleaseBody(c);
        DropFromDyn(c);
    }
    v += push;

    std::vector<Piece>& pieces = fragPool->pieces;
    pieces.clear();
    ChunkPieces(sim, *c, WholePiece(*c), energy, pieces);
    for (const Piece& piece : pieces) {
        if (c->vox && VoxShare(*c, piece) < 0.4f) continue;  // carved away before
        Vec3 away = piece.pos - c->pos;
        float distance = glm::length(away);
        if (distance > 0.001f) {
            away /= distance;
        } else {
            float x = R::Value(), z = R::Value();
            away = Normalized(Vec3(2 * x - 1, 1, 2 * z - 1));
        }
        float d1 = R::Value(), d2 = R::Value(), d3 = R::Value(), d4 = R::Value(), d5 = R::Value(), d6 = R::Value();
        float light = KIND[static_cast<int>(piece.kind)].spin;
        float throwing = energy * (piece.kind == FK::Shard ? 1.5f : piece.kind == FK::Slab ? 0.55f : 1);
        Vec3 vel = v + throwing * Vec3(away.x * (0.5f + 0.7f * d1), away.y * 0.7f + 0.1f + 0.5f * d2,
                                       away.z * (0.5f + 0.7f * d3));
        Vec3 spin = w + light * energy * Vec3(0.35f * (2 * d4 - 1), 0.2f * (2 * d5 - 1), 0.35f * (2 * d6 - 1));
        if (piece.side >= 0) {  // what belongs to a wall falls outwards, over its foot
            Vec3 out = c->quat * SIDE_DIR[piece.side];
            float e1 = R::Value(), e2 = R::Value();
            vel += out * (0.3f * energy + 1 + 2 * e1);
            spin += glm::cross(Vec3(0, 1, 0), out) * ((0.08f * energy + 1) * light * (e2 + 0.6f));
        }
        AddFrag(piece, vel, spin, 1);
    }
    c->vox = nullptr;

    const Color& paint = c->bld->color;
    if (!W::InWater(c->pos.x, c->pos.z) || c->pos.y >= 2) {
        if (ShareRoll(*c)) sim.fx.DustBurst(c->pos, 0.9f * c->r, static_cast<int>(0.5f * energy + 2.5f), paint);
        sim.fx.SpawnBits(c->pos, ShareN(*c, std::floor(energy + 3.5f)), paint, 1.5f * energy + 4);
        if (Families::Glassy(c->bld->fam)) {
            sim.fx.SpawnShards(c, ShareN(*c, std::floor(1.6f * energy + 5.5f)), v);
            sim.sound.Sfx("glass", 0.7f, c->pos);
            for (int n = ShareN(*c, 2 * energy + 6); n > 0; n--) {
                float x = R::Range(-c->hx, c->hx), y = R::Range(-c->hy, c->hy), z = R::Range(-c->hz, c->hz);
                Glint(sim, c->pos + Vec3(x, y, z), 0.5f * v, {14, 8, 0.45f, 0.55f, 0.9f, 0.8f});
            }
        }
    }
    sim.sound.Sfx(energy > 5 ? "crunch" : "crumble", 0.7f, c->pos);
    sim.sound.Sfx("rubble", 0.6f, c->pos);
}

}  // namespace vantorel
