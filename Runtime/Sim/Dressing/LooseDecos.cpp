// Decorations that come off: they fall, lie for a moment and are gone.
#include <algorithm>

#include "Engine/Physics.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Destruction/ChunkBody.h"
#include "Runtime/Sim/Dressing/DecoWork.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

InstData& Slot(Sim& sim, const DecoRec& d) {
    InstanceBatch<InstData>& batch = *sim.decoBatch[static_cast<int>(d.kind)];
    batch.Mark(d.i);
    return batch.data[d.i];
}

void Show(Sim& sim, const DecoState::LooseDeco& piece, float scale) {
    Slot(sim, *piece.d).SetMatrix(TRS(piece.pivot, piece.q, Vec3(scale)) * piece.S);
}

void Land(Sim& sim, DecoState::LooseDeco& piece, float ground) {
    piece.down = true;
    if (piece.t >= DecoState::LOOSE_FALL) return;
    sim.DustBurst({piece.pivot.x, ground + 0.5f, piece.pivot.z}, std::clamp(piece.r, 2.0f, 12.0f),
                  piece.r > 6 ? 10 : 4);
}

void Fall(Sim& sim, DecoState::LooseDeco& piece, float dt) {
    piece.v.y -= 24 * dt;
    piece.pivot += piece.v * dt;
    if (const float rate = glm::length(piece.w); rate > 0.0001f)
        piece.q = glm::normalize(M3::AxisAngle(piece.w / rate, rate * dt) * piece.q);
    const float ground = sim.SurfaceY(piece.pivot.x, piece.pivot.z);
    if (piece.pivot.y - piece.hy / 2 <= ground || piece.t > DecoState::LOOSE_FALL) Land(sim, piece, ground);
}

}  // namespace

void Loosen(Sim& sim, DecoRec& d, const Mat4& world, const Chunk& from, const Vec3& weak) {
    d.loose = true;
    if (sim.looseDecos.size() >= DecoState::LOOSE_MAX) {  // one that lies already makes room
        const auto lying = std::ranges::find_if(sim.looseDecos, &DecoState::LooseDeco::down);
        if (lying == sim.looseDecos.end()) return Slot(sim, d).Hide();
        Slot(sim, *lying->d).Hide();
        sim.looseDecos.erase(lying);
    }

    const Bounds& shape = sim.decoWork->bounds[static_cast<int>(d.kind)];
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
    Show(sim, sim.looseDecos.emplace_back(piece), 1);
}

void Sim::UpdateLooseDecos(float dt) {
    for (std::size_t i = looseDecos.size(); i-- > 0;) {
        LooseDeco& piece = looseDecos[i];
        piece.t += dt;
        if (piece.down) {
            piece.rest += dt;
            piece.pivot.y -= 1.5f * dt;
        } else {
            Fall(*this, piece, dt);
        }
        const float scale = 1 - std::clamp((piece.rest - 0.7f) * 2, 0.0f, 1.0f);
        if (scale > 0) {
            Show(*this, piece, scale);
        } else {
            Slot(*this, *piece.d).Hide();
            looseDecos.erase(looseDecos.begin() + static_cast<std::ptrdiff_t>(i));
        }
    }
}

void Sim::ResetLooseDecos() {
    looseDecos.clear();
    for (const auto& recs : decoRecs)
        for (const auto& d : recs) d->loose = false;
    for (const auto& [key, tile] : liveTiles)
        for (const auto& d : tile->decos) d->loose = false;
}

}  // namespace vantorel
