#include <algorithm>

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
    float shown = hidden || chunk.state == CState::Gone ? 0.0f : 1.0f;
    ChunkInst& record = batch->data[chunk.idx];
    record.posCell = Vec4(pos, float(chunk.cell + (chunk.bld->dark ? 100 : 0)));
    record.rot = Vec4(rotation.x, rotation.y, rotation.z, rotation.w);
    record.size =
        Vec4(2 * chunk.hx * shown, 2 * chunk.hy * shown, 2 * chunk.hz * shown, TopFacade(chunk.Fam()) ? 1 : 0);
    Color paint = chunk.Paint();
    record.color = Vec4(paint.r, paint.g, paint.b, 1);
    record.aMin = Vec4(chunk.fMin, Speciality(chunk));
    int whole = chunk.sibs.empty() ? chunk.idx : chunk.sibs[0]->idx;
    record.aMax = Vec4(chunk.fMax, M3::Hash01(float(whole)));
    batch->Mark(chunk.idx);
    skyline.Touch();
}

}  // namespace vantorel
