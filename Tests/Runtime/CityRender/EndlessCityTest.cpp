/*
 * Checks the endless city, whose tiles are loaded and unloaded while a coarse far city stands in
 * for the rest. A tile is made by the city, added to it and then given its batches by the
 * renderer; it leaves in the opposite order. Chunks can outlive their tile's batches, so writes
 * must still be harmless after that. The far city is rebuilt around a tile and asks a callback
 * which tiles it should leave out.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/ChunkInst.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"

namespace vantorel {
namespace {

// The seed comes before Generate and the renderer builds last, from what the city then holds.
struct EndlessTown {
    explicit EndlessTown(int region) : city(City::Endless(7, region)), render(city) {
        R::Seed(7);
        city.Generate();
        render.Build();
    }
    std::shared_ptr<CityTile> Add(int tx, int tz) {
        std::shared_ptr<CityTile> tile = city.MakeTile(tx, tz);
        city.AddTile(tile);
        render.AddTile(*tile);
        return tile;
    }
    City city;
    CityRender render;
};

TEST(EndlessCity, TilesComeAndGoWithTheirBatches) {
    EndlessTown town(3);
    int draws = 0;
    std::shared_ptr<CityTile> tile = town.city.MakeTile(0, 0);
    town.city.AddTile(tile);
    // Add would do both steps at once; here the trace surrounds the renderer's step alone, so that
    // values drawn while the tile is made don't count. It must be cleared before draws goes out of
    // scope.
    R::Trace = [&](float) { draws++; };
    town.render.AddTile(*tile);
    R::Trace = nullptr;
    EXPECT_EQ(draws, int(tile->trees.size()));  // recorded duels count on it
    EXPECT_EQ(tile->chunkBatch->count, int(tile->chunks.size()));
    EXPECT_FALSE(tile->statics.empty());
    EXPECT_TRUE(tile->treeSnow);
    town.render.Draw();

    town.render.RemoveTile(*tile);
    EXPECT_FALSE(tile->chunkBatch || tile->trunks || tile->crowns || tile->crownLod || tile->treeSnow);
    EXPECT_TRUE(tile->statics.empty());
    town.render.Write(*tile->chunks[0], false);  // still falling somewhere: must not land in another batch
    town.city.RemoveTile(tile);
    town.render.Draw();
}

TEST(EndlessCity, PavingLeavesTheCanalsOpen) {
    EndlessTown town(4);
    for (int tz : {0, -1}) {
        std::shared_ptr<CityTile> tile = town.Add(3, tz);
        float paved = 0;
        for (const BatchRef& batch : tile->statics) {
            if (!batch->material->name.ends_with("lagoonPave")) continue;
            for (int i = 0; i < batch->count; i++) {
                const InstData& box = batch->data[i];
                // The boxes aren't turned, so the diagonal of the matrix holds their width and
                // depth, and the last column their centre.
                float w = box.r0.x, d = box.r2.z;
                paved += w * d;
                // Corners, middles of the edges and the centre must be on land; the small
                // tolerance lets a box end right at the quay.
                for (float u : {-0.5f, 0.0f, 0.5f})
                    for (float v : {-0.5f, 0.0f, 0.5f})
                        EXPECT_LE(town.city.water->Shore(box.r0.w + u * w, box.r2.w + v * d), 0.01f);
            }
        }
        // Without this the test would also pass if hardly anything were paved.
        EXPECT_GT(paved, 0.7f * City::TILE * City::TILE);
    }
}

TEST(EndlessCity, TheFarCityLeavesOutWhatIsLoaded) {
    EndlessTown town(0);
    auto none = [](int, int) { return false; };
    town.render.UpdateFar(0, -10, none);
    int full = town.render.far->count;
    EXPECT_GT(full, 81 * 37);  // ground and at least a box for nine of ten blocks
    EXPECT_LE(full, 81 * 73);

    // The far city covers 9 by 9 tiles. Around row 0 these are rows -4 to 4, of which -4 to 0 hold
    // land, so about 5 of 9 parts remain; the 100 allows for blocks that differ.
    town.render.UpdateFar(0, 0, none);  // the sea lies beyond row 0
    EXPECT_LT(town.render.far->count, full * 5 / 9 + 100);
    town.render.UpdateFar(2, -1, [](int tx, int tz) { return tx == 2 && tz == -1; });
    for (int i = 0; i < town.render.far->count; i++) {
        const InstData& box = town.render.far->data[i];
        // Tiles are 276 wide, so tile (2, -1) has its centre at (552, -276) and reaches 138 to
        // each side. The test stops 1 short of that, to spare boxes at the border.
        EXPECT_FALSE(std::abs(box.r0.w - 552) < 137 && std::abs(box.r2.w + 276) < 137);
    }
}

}  // namespace
}  // namespace vantorel
