// The chunks of a city as the facade shader draws them, one instance each.
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/ChunkInst.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {

bool CityRender::TopFacade(Fam fam) {
    return fam == Fam::Sand || fam == Fam::Lattice || fam == Fam::Box || fam == Fam::Rock || fam == Fam::Masonry;
}

// What the shader can't know from the cell alone; see ChunkInst::aMin.
static float Speciality(const Chunk& chunk) {
    if (chunk.bld->via) return -1;
    Fam fam = chunk.Fam();
    return chunk.lvl > 0 && (fam == Fam::Shop || fam == Fam::Chalet) ? 1 : 0;
}

FacadeInst CityRender::Describe(const Chunk& chunk) {
    Color paint = chunk.Paint();
    int whole = chunk.sibs.empty() ? chunk.idx : chunk.sibs[0]->idx;
    return {
        .posCell = Vec4(chunk.pos, float(chunk.cell + (chunk.bld->dark ? 100 : 0))),
        .rot = Vec4(chunk.quat.x, chunk.quat.y, chunk.quat.z, chunk.quat.w),
        .size = Vec4(2 * chunk.hx, 2 * chunk.hy, 2 * chunk.hz, TopFacade(chunk.Fam()) ? 1 : 0),
        .color = Vec4(paint.r, paint.g, paint.b, M3::Hash01(chunk.bld->x + 7 * chunk.bld->z)),
        .aMin = Vec4(chunk.fMin, Speciality(chunk)),
        .aMax = Vec4(chunk.fMax, M3::Hash01(float(whole))),
    };
}

// Whether no part of a chunk's side can be seen while its neighbour there stands.
static bool Covers(const Chunk& chunk, const Chunk* neighbour, int axis) {
    if (!neighbour) return false;
    constexpr float slack = 0.05f;
    Vec3 ours(chunk.hx, chunk.hy, chunk.hz), theirs(neighbour->hx, neighbour->hy, neighbour->hz);
    Vec3 apart = glm::abs(neighbour->home - chunk.home);
    for (int i = 0; i < 3; i++)
        if (i == axis ? apart[i] > ours[i] + theirs[i] + slack : apart[i] + ours[i] > theirs[i] + slack) return false;
    return true;
}

Vec4 CityRender::AtRest(const Chunk& chunk) {
    const Building& b = *chunk.bld;
    int inner = TopFacade(chunk.Fam()) || b.via || b.mound ? ChunkInst::Massive : 0;
    if (!b.custom && !b.via) {
        const bool stands = glm::distance(chunk.pos, chunk.home) < 0.6f;  // what falls as one piece stays whole
        auto side = [&](int x, int z, int y, int axis, int bit, int facing) {
            const Chunk* next = b.At(chunk.ix + x, chunk.iz + z, chunk.lvl + y);
            if (!Covers(chunk, next, axis)) return;
            inner |= bit;
            if (stands && (next->counted || next->bare & facing)) inner |= bit * ChunkInst::Torn;
        };
        side(1, 0, 0, 0, ChunkInst::PlusX, ChunkInst::MinusX);
        side(-1, 0, 0, 0, ChunkInst::MinusX, ChunkInst::PlusX);
        side(0, 1, 0, 2, ChunkInst::PlusZ, ChunkInst::MinusZ);
        side(0, -1, 0, 2, ChunkInst::MinusZ, ChunkInst::PlusZ);
        side(0, 0, 1, 1, ChunkInst::Top, 0);
    }
    return Vec4(chunk.home, float(inner));
}

std::shared_ptr<InstanceBatch<ChunkInst>> CityRender::MakeChunkBatch(size_t count) const {
    auto batch = std::make_shared<InstanceBatch<ChunkInst>>(Mats::UnitBox(), facadeMat, int(count), true, true);
    batch->group = BatchGroup::City;
    batch->count = int(count);
    return batch;
}

void CityRender::BuildChunks() {
    if (chunks) chunks->Dispose();
    chunks = MakeChunkBatch(city.chunks.size());
    for (const Chunk* chunk : city.chunks) Write(*chunk, false);
}

void CityRender::Write(const Chunk& chunk, bool hidden) { Write(chunk, chunk.pos, chunk.quat, hidden); }

void CityRender::Write(const Chunk& chunk, const Vec3& pos, const Quat& rotation, bool hidden) {
    // The records of an endless tile live and die with its batch; what still moves of an unloaded tile has none.
    const CityTile* tile = chunk.bld->tile;
    InstanceBatch<ChunkInst>* batch = tile ? tile->chunkBatch.get() : chunks.get();
    if (!batch) return;
    if (chunk.idx < 0 || chunk.idx >= batch->capacity) {
        Log::Error(Format("[city] chunk {0} has no slot in a batch of {1}", chunk.idx, batch->capacity));
        return;
    }
    ChunkInst& record = batch->data[chunk.idx];
    static_cast<FacadeInst&>(record) = Describe(chunk);
    record.posCell = Vec4(pos, record.posCell.w);
    record.rot = Vec4(rotation.x, rotation.y, rotation.z, rotation.w);
    if (hidden || chunk.state == CState::Gone) record.size = Vec4(0, 0, 0, record.size.w);
    record.rest = AtRest(chunk);
    batch->Mark(chunk.idx);
    skyline.Touch();
}

}  // namespace vantorel
