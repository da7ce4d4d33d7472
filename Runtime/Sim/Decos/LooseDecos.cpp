// Decorations that come off: they fall, lie for a moment and are gone.
#include <algorithm>

#include "Engine/Physics.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Decos/DecoWork.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Runtime/Sim/Wreck/ChunkBody.h"
#include "Runtime/Sim/Wreck/Piece.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

InstData& Slot(Sim& sim, const DecoRec& d) {
    InstanceBatch<InstData>& batch = *sim.decos.decoBatch[static_cast<int>(d.kind)];
    batch.Mark(d.i);
    return batch.data[d.i];
}

void Show(Sim& sim, const DecoState::LooseDeco& piece, float scale) {
    Slot(sim, *piece.d).SetMatrix(TRS(piece.pivot, piece.q, Vec3(scale)) * piece.S);
}

// A roof breaks where it strikes. Smaller pieces lie there and fade.
void Break(Sim& sim, DecoState::LooseDeco& piece) {
    const Mat4 world = TRS(piece.pivot, piece.q, Vec3(1)) * piece.S;
    const Bounds& shape = sim.decos.work->bounds[static_cast<int>(piece.d->kind)];
    const Vec3 scale(glm::length(world[0]), glm::length(world[1]), glm::length(world[2])), size = shape.size * scale;
    const auto cuts = [](float length) { return std::clamp(M3::RoundHalfUp(length / 3.5f), 1, 4); };
    const int nx = cuts(size.x), nz = cuts(size.z);

    Piece slab;
    slab.kind = FK::Panel;
    slab.min = Vec4(0.3f, 0.3f, 0.3f, -1);  // broken on all sides
    slab.max = Vec4(0.6f, 0.6f, 0.6f, 0);
    slab.size = {size.x / static_cast<float>(nx), 0.5f, size.z / static_cast<float>(nz)};
    slab.quat = glm::normalize(
        glm::quat_cast(glm::mat3(Vec3(world[0]) / scale.x, Vec3(world[1]) / scale.y, Vec3(world[2]) / scale.z)));
    const Vec4& color = Slot(sim, *piece.d).color;
    slab.color = Color(color.r, color.g, color.b);
    for (int i = 0; i < nx * nz; i++) {
        const float x = (static_cast<float>(i % nx) + 0.5f) / static_cast<float>(nx) - 0.5f;
        const float z = (static_cast<float>(i / nx) + 0.5f) / static_cast<float>(nz) - 0.5f;
        const Vec3 at(x, 0.3f - std::max(std::abs(x), std::abs(z)), z);
        slab.pos = Vec3(world * Vec4(shape.center + shape.size * at, 1));
        const float up = R::Range(1, 5);
        const float out = R::Range(2, 7);
        const float wx = R::Range(-1.5f, 1.5f);
        const float wz = R::Range(-1.5f, 1.5f);
        const Vec3 away = slab.pos - piece.pivot;
        sim.wreck.AddFrag(slab, 0.4f * piece.v + Vec3(out * away.x / piece.r, up, out * away.z / piece.r), {wx, 0, wz},
                          2);
    }
    piece.rest = DecoState::LOOSE_FALL;  // gone
}

void Land(Sim& sim, DecoState::LooseDeco& piece, float ground) {
    piece.down = true;
    if (piece.t >= DecoState::LOOSE_FALL) return;
    if (piece.r > 4) Break(sim, piece);
    sim.fx.DustBurst({piece.pivot.x, ground + 0.5f, piece.pivot.z}, std::clamp(piece.r, 2.0f, 12.0f),
                     piece.r > 6 ? 10 : 4);
}

// How high what still stands reaches into it; 0 where nothing does.
float TopBelow(const Sim& sim, const DecoState::LooseDeco& piece, float foot) {
    const float off = 0.5f * piece.r;
    float top = 0;
    for (const Vec2& at : {Vec2(0, 0), Vec2(off, 0), Vec2(-off, 0), Vec2(0, off), Vec2(0, -off)})
        if (const Chunk* c = StandingAt(sim, {piece.pivot.x + at.x, foot, piece.pivot.z + at.y}))
            top = std::max(top, c->pos.y + c->hy);
    return top;
}

void Fall(Sim& sim, DecoState::LooseDeco& piece, float dt) {
    piece.v.y -= 24 * dt;
    piece.pivot += piece.v * dt;
    if (const float rate = glm::length(piece.w); rate > 0.0001f)
        piece.q = glm::normalize(M3::AxisAngle(piece.w / rate, rate * dt) * piece.q);
    const float foot = piece.pivot.y - piece.hy / 2;
    float ground = sim.fx.SurfaceY(piece.pivot.x, piece.pivot.z);
    if (piece.t > 0.25f) ground = std::max(ground, TopBelow(sim, piece, foot));  // by then it has left its own place
    if (foot <= ground || piece.t > DecoState::LOOSE_FALL) Land(sim, piece, ground);
}

}  // namespace

void Loosen(Sim& sim, DecoRec& d, const Mat4& world, const Chunk& from, const Vec3& weak) {
    d.loose = true;
    if (sim.decos.looseDecos.size() >= DecoState::LOOSE_MAX) {  // one that lies already makes room
        const auto lying = std::ranges::find_if(sim.decos.looseDecos, &DecoState::LooseDeco::down);
        if (lying == sim.decos.looseDecos.end()) return Slot(sim, d).Hide();
        Slot(sim, *lying->d).Hide();
        sim.decos.looseDecos.erase(lying);
    }

    const Bounds& shape = sim.decos.work->bounds[static_cast<int>(d.kind)];
    const Bounds reach = shape.Transformed(world);
    DecoState::LooseDeco piece;
    piece.d = &d;
    piece.pivot = reach.center;
    piece.S = world;
    piece.S[3] = Vec4(Vec3(world[3]) - reach.center, 1);
    piece.hy = reach.size.y / 2;
    piece.r = std::max(reach.size.x, reach.size.z) / 2;

    if (from.body) piece.v = from.body->rb->Velocity();
    piece.v.x += R::Range(-1.5f, 1.5f);
    piece.v.y += R::Range(0, 2);
    piece.v.z += R::Range(-1.5f, 1.5f);
    if (weak.x * weak.x + weak.z * weak.z > 0.01f) {  // tips over to where nothing carries it
        const Vec3 to = Normalized({weak.x, 0, weak.z});
        piece.w = Vec3(to.z, 0, -to.x) * R::Range(0.9f, 1.5f) / std::max(1.0f, piece.r / 8);
    } else {
        piece.w.x = R::Range(-2, 2);
        piece.w.y = R::Range(-1, 1);
        piece.w.z = R::Range(-2, 2);
        piece.w /= std::max(1.0f, piece.r / 4);
    }
    Show(sim, sim.decos.looseDecos.emplace_back(piece), 1);
}

void Decos::UpdateLooseDecos(float dt) {
    for (std::size_t i = looseDecos.size(); i-- > 0;) {
        LooseDeco& piece = looseDecos[i];
        piece.t += dt;
        if (piece.down) {
            piece.rest += dt;
            piece.pivot.y -= 1.5f * dt;
        } else {
            Fall(sim, piece, dt);
        }
        const float scale = 1 - std::clamp((piece.rest - 0.7f) * 2, 0.0f, 1.0f);
        if (scale > 0) {
            Show(sim, piece, scale);
        } else {
            Slot(sim, *piece.d).Hide();
            looseDecos.erase(looseDecos.begin() + static_cast<std::ptrdiff_t>(i));
        }
    }
}

void Decos::ResetLooseDecos() {
    looseDecos.clear();
    work->chimneyT = 0;
    for (const auto& recs : decoRecs)
        for (const auto& d : recs) d->loose = false;
    for (const auto& [key, tile] : sim.tiles.liveTiles)
        for (const auto& d : tile->decos) d->loose = false;
}

}  // namespace vantorel
