#include <gtest/gtest.h>

#include "Engine/Globals.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/Skyline.h"

namespace vantorel {
namespace {

// The mean height around a place that shaders read, in metres.
float HeightAt(float x, float z) {
    Vec4 at = Globals::Vector("_VantSkylineAt");
    int i = int((x - at.x) / Skyline::PIXEL), j = int((z - at.y) / Skyline::PIXEL);
    return float(Globals::All().TextureOf("_VantSkyline")->Pixels()[(size_t(j) * Skyline::SIZE + i) * 4]) *
           Skyline::STEP;
}

TEST(Skyline, StreetsGrowLightWhereATowerHasGone) {
    City city;
    Building* tower = city.stock->NewBuilding();
    for (int level = 0; level < 10; level++) {
        Chunk* chunk = city.stock->NewChunk(tower);
        chunk->home = {40, 6.0f * float(level) + 3, -60};
        chunk->hx = chunk->hz = 12, chunk->hy = 3;
        city.chunks.push_back(chunk);
    }
    Skyline skyline;
    skyline.Build(city, Vec3(0));
    EXPECT_FLOAT_EQ(HeightAt(40, -60), 60);
    EXPECT_GT(HeightAt(54, -60), 10);  // at its foot
    EXPECT_EQ(HeightAt(70, -60), 0);
    EXPECT_EQ(HeightAt(-60, 40), 0);

    for (Chunk* chunk : city.chunks) chunk->state = CState::Gone;
    skyline.Touch();
    for (int frame = 0; frame < 40; frame++) skyline.Update(city, Vec3(0));
    EXPECT_EQ(HeightAt(40, -60), 0);
    Skyline::Forget();
}

}  // namespace
}  // namespace vantorel
