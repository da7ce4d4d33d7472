// What bites take out of a chunk flies off, the largest pieces first; the rest is dust.
#include <algorithm>

#include "Runtime/App/Col.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/Families.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Carving.h"
#include "Runtime/Sim/Wreck/Frags.h"
#include "Runtime/Sim/Wreck/Shatter.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

Piece VoxBox(const Chunk& c, const CellBox& box, const Color& color) {
    const Vox& v = *c.vox;
    const Vec3 from(v.cx[box.from[0]], v.cy[box.from[1]], v.cz[box.from[2]]);
    const Vec3 to(v.cx[box.to[0]], v.cy[box.to[1]], v.cz[box.to[2]]);
    Piece piece = WholePiece(c);
    piece.color = color;
    piece.pos += c.quat * (((from + to) / 2.0f - 0.5f) * piece.size);
    piece.size *= to - from;
    for (int axis = 0; axis < 3; axis++) {
        piece.min[axis] = c.Face(axis, from[axis]);
        piece.max[axis] = c.Face(axis, to[axis]);
    }
    return piece;
}

// Away from the chunk's middle, level with the ground.
Vec3 Outward(const Chunk& c, const Piece& piece) {
    Vec3 away(piece.pos.x - c.pos.x, 0, piece.pos.z - c.pos.z);
    if (float distance = glm::length(away); distance > 0.001f) return away / distance;
    float x = R::Value(), z = R::Value();
    return Normalized(Vec3(2 * x - 1, 0, 2 * z - 1));
}

bool AtFacade(const Piece& piece) {
    return piece.min.x < 0.001f || piece.min.z < 0.001f || piece.max.x > 0.999f || piece.max.z > 0.999f;
}

}  // namespace

void VoxDebris(Sim& sim, Chunk& c, const VoxMask& mask, float energy, const Vec3& vel, float keep) {
    CarveState& state = *sim.wreck.carving;
    const Color& paint = c.bld->color;
    const Color color = Col::Lerp(paint, C::dust, 0.2f);
    const bool glassy = Families::Glassy(c.bld->fam);
    Greedy(state, *c.vox, mask, G_ORDERS[0], state.boxes);
    std::ranges::sort(state.boxes, [](const CellBox& a, const CellBox& b) {
        return a.Volume() != b.Volume() ? a.Volume() > b.Volume() : a.from < b.from;
    });
    int flying = 0, crumbled = 0;
    for (const CellBox& box : state.boxes) {
        const Piece piece = VoxBox(c, box, color);
        const float big = Longest(piece.size);
        if (state.holeFragsLeft < 1 || flying >= HOLE_FRAGS_PER_BITE || R::Value() > keep) {
            if (crumbled++ % 3 != 0) continue;
            float x = R::Value(), y = R::Value(), z = R::Value(), life = R::Value();
            sim.fx.DustPuff(piece.pos.x, piece.pos.y, piece.pos.z, 0.2f * vel.x + 4 * x - 2, 2.5f * y + 0.5f,
                            0.2f * vel.z + 4 * z - 2, 0.5f * big + 0.8f, 1.3f + 0.9f * life, paint, 1);
            continue;
        }
        flying++;
        state.holeFragsLeft--;
        const Vec3 out = Outward(c, piece);
        Vec3 v = vel;
        if (float into = glm::dot(v, out); into < 0) v -= out * (1.5f * into);  // nothing flies into the house
        float d1 = R::Value(), d2 = R::Value(), d3 = R::Value(), d4 = R::Value(), d5 = R::Value(), d6 = R::Value();
        float x = R::Value(), y = R::Value(), z = R::Value();
        sim.wreck.AddFrag(piece,
                          {(0.55f * d1 + 0.45f) * v.x + out.x * energy * (0.7f * d2 + 0.6f),
                           (0.6f * d3 + 0.4f) * v.y + (0.55f * d4 + 0.15f) * energy,
                           (0.55f * d5 + 0.45f) * v.z + out.z * energy * (0.7f * d6 + 0.6f)},
                          (0.5f * energy + 1) * Vec3(2 * x - 1, 2 * y - 1, 2 * z - 1), big > 2.6f ? 1 : 2);
        if (glassy && AtFacade(piece))
            for (int i = 0; i < 3; i++) Glint(sim, piece.pos, 0.4f * vel, {12, 6, 0.45f, 0.45f, 0.8f, 0.7f});
    }
}

float VoxShare(const Chunk& c, const Piece& piece) {
    const Vox& v = *c.vox;
    int solid = 0;
    auto own = [&](int axis, int i) {
        float t = 0.25f + 0.5f * static_cast<float>(i);
        return c.Own(axis, piece.min[axis] + (piece.max[axis] - piece.min[axis]) * t);
    };
    for (int i = 0; i < 8; i++)
        solid += v.occ[v.VI(Wreck::CellOf(v.cx, own(0, i & 1)), Wreck::CellOf(v.cy, own(1, i >> 1 & 1)),
                            Wreck::CellOf(v.cz, own(2, i >> 2)))];
    return static_cast<float>(solid) / 8;
}

}  // namespace vantorel
