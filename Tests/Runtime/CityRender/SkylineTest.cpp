#include <gtest/gtest.h>

#include <utility>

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

TEST(Skyline, OnlyInhabitedHousesLightTheStreets) {
    City city;
    Building *house = city.stock->NewBuilding(), *empty = city.stock->NewBuilding();
    empty->dark = true;
    for (auto [building, x] : {std::pair(house, -60.0f), std::pair(empty, 60.0f), std::pair(house, 250.0f)}) {
        Chunk* chunk = city.stock->NewChunk(building);
        chunk->home = {x, 3, 0};
        chunk->hx = chunk->hz = 12, chunk->hy = 3;
        city.chunks.push_back(chunk);
    }
    Skyline skyline;
    skyline.Build(city, Vec3(0));
    const auto& pixels = Globals::All().TextureOf("_VantSkyline")->Pixels();
    auto light = [&](int i) { return pixels[(size_t(Skyline::SIZE / 2) * Skyline::SIZE + i) * 4 + 3]; };
    EXPECT_GT(light(Skyline::SIZE / 2 - 38), 40);  // 4 m before the house
    EXPECT_EQ(light(Skyline::SIZE / 2 + 30), 0);
    // What lies beyond the texture reads its rim.
    EXPECT_EQ(light(Skyline::SIZE - 1), 0);
    EXPECT_EQ(HeightAt(255, 0), 0);
    Skyline::Forget();
}

}  // namespace
}  // namespace vantorel
