/*
 * Checks how chunks become the records of an instanced batch. The fixture fills a city, then
 * BuildChunks makes the records, which a chunk finds by its idx. Write changes a record in memory,
 * and the next Draw uploads the change. AtRest is checked on a small building of its own, whose
 * grid tells which chunks are neighbours.
 */
#include <gtest/gtest.h>

#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/ChunkInst.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"

namespace vantorel {
namespace {

// A city of two buildings with 700 chunks each: too many for a batch that is always uploaded whole.
struct ChunkBatch : testing::Test {
    ChunkBatch() : render(city) {
        for (int b = 0; b < 2; b++) {
            Building* building = city.stock->NewBuilding();
            building->fam = Fam::Office;
            building->color = {0.2f, 0.4f, 0.6f, 0.3f};
            for (int i = 0; i < 700; i++) {
                Chunk* chunk = city.stock->NewChunk(building);
                chunk->hx = 2, chunk->hy = 3, chunk->hz = 4;
                chunk->cell = 7;
                // Taken before the push, so that idx is the chunk's place in city.chunks and in
                // the batch alike; the second building starts at 700.
                chunk->idx = int(city.chunks.size());
                chunk->pos = {float(i), 3, float(b)};
                city.chunks.push_back(chunk);
            }
        }
        render.BuildChunks();
    }
    // The city must come before render, which is built from it: members are made in this order and
    // destroyed in reverse.
    City city;
    CityRender render;
};

TEST_F(ChunkBatch, RecordsSayWhatTheChunkIs) {
    Chunk& chunk = *city.chunks[705];
    // A reference into the batch, so later writes show through it. Chunk 705 is number 5 of the
    // second building, hence x = 5 and z = 1; the size is twice the half extents.
    const ChunkInst& record = render.chunks->data[705];
    EXPECT_EQ(record.posCell, Vec4(5, 3, 1, 7));
    EXPECT_EQ(record.size, Vec4(4, 6, 8, 0));
    EXPECT_EQ(Vec3(record.color), Vec3(0.2f, 0.4f, 0.6f));
    EXPECT_EQ(record.aMin, Vec4(0));
    EXPECT_EQ(Vec3(record.aMax), Vec3(1));

    chunk.bld->dark = true;
    chunk.famX = int(Fam::Box);  // its top is painted too
    render.Write(chunk, true);
    // A dark building adds 100 to the cell, so 7 becomes 107.
    EXPECT_EQ(record.posCell.w, 107);
    // Hiding empties the size but keeps w, which marks the painted top.
    EXPECT_EQ(record.size, Vec4(0, 0, 0, 1));

    render.Write(chunk, false);
    EXPECT_EQ(record.size.x, 4);
    chunk.state = CState::Gone;
    render.Write(chunk, {9, 9, 9}, Quat(0, 0, 1, 0), false);
    EXPECT_EQ(record.size, Vec4(0, 0, 0, 1));
    EXPECT_EQ(record.posCell, Vec4(9, 9, 9, 107));
    // Quat takes w first, while the record holds it last.
    EXPECT_EQ(record.rot, Vec4(0, 1, 0, 0));

    chunk.famX = int(Fam::Shop);  // its doors stand at the street alone
    for (int level : {0, 1}) {
        chunk.lvl = level;
        render.Write(chunk, false);
        EXPECT_EQ(record.aMin.w, level);
    }
}

TEST_F(ChunkBatch, SidesCountAsInnerWhereANeighbourHidesThemWhole) {
    Building& building = *city.buildings.emplace_back(city.stock->NewBuilding());
    building.nx = 2, building.nz = 1, building.levels = 2;
    building.grid.resize(4);
    auto add = [&](int ix, int level, float hy) {
        Chunk* chunk = city.stock->NewChunk(&building);
        chunk->ix = ix, chunk->lvl = level;
        chunk->hx = 4, chunk->hy = hy, chunk->hz = 4;
        chunk->home = {8.0f * float(ix), 6 * float(level) + hy, 0};
        return building.grid[building.Cell(ix, 0, level)] = chunk;
    };
    // The corner is 6 high and its neighbour 4, so the corner hides the whole side of the low one
    // but not the other way round. The fourth cell of the grid stays empty, which leaves the low
    // one's top open. The underside of the upper chunk rests on the corner and still gets no flag.
    const Chunk &corner = *add(0, 0, 3), &above = *add(0, 1, 3), &low = *add(1, 0, 2);
    EXPECT_EQ(CityRender::AtRest(corner), Vec4(0, 3, 0, ChunkInst::Top));  // its lower neighbour leaves a strip free
    EXPECT_EQ(CityRender::AtRest(low), Vec4(8, 2, 0, ChunkInst::MinusX));
    EXPECT_EQ(CityRender::AtRest(above), Vec4(0, 9, 0, 0));
}

TEST_F(ChunkBatch, AMovedChunkIsUploadedWithTheNextDraw) {
    // Uploads still owed from building happen here, so the count is taken afterwards.
    render.chunks->Draw();
    int uploads = render.chunks->uploads;
    render.chunks->Draw();
    EXPECT_EQ(render.chunks->uploads, uploads);
    render.Write(*city.chunks[3], false);
    render.chunks->Draw();
    EXPECT_EQ(render.chunks->uploads, uploads + 1);
}

TEST_F(ChunkBatch, ChunksOfAnUnloadedTileWriteNowhere) {
    CityTile tile;
    Chunk& chunk = *city.chunks[0];
    chunk.bld->tile = &tile;
    // The tile has no batch, and idx 0 would fit the city's own batch, so the record there must
    // keep its x of 0.
    render.Write(chunk, {50, 50, 50}, Quat(1, 0, 0, 0), false);
    EXPECT_EQ(render.chunks->data[0].posCell.x, 0);
    chunk.bld->tile = nullptr;
    chunk.idx = 1400;  // beyond the batch
    // Two times 700 chunks end at 1399. There is no record to compare, the write just has to leave
    // the batch alone.
    render.Write(chunk, false);
}

}  // namespace
}  // namespace vantorel
