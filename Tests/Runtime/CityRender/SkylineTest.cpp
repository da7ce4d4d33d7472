/*
 * Checks the texture that tells shaders how high the city is around a place and how much light its
 * streets get. Build fills it from the city's chunks and publishes it through global shader
 * values, where the tests read it back. Later changes arrive by Touch or SetLamps and are worked
 * in by Update over several frames. The globals outlast a test, so each ends with Forget.
 */
#include <gtest/gtest.h>

#include <utility>

#include "Engine/Globals.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/Skyline.h"

namespace vantorel {
namespace {

int Read(int channel, float x, float z) {
    Vec4 at = Globals::Vector("_VantSkylineAt");
    // The global holds the world position of the texture's first corner, x and z in its x and y.
    // Places before that corner have no pixel.
    int i = int((x - at.x) / Skyline::PIXEL), j = int((z - at.y) / Skyline::PIXEL);
    return Globals::All().TextureOf("_VantSkyline")->Pixels()[(size_t(j) * Skyline::SIZE + i) * 4 + channel];
}

// The mean height around a place that shaders read, in metres.
float HeightAt(float x, float z) { return float(Read(0, x, z)) * Skyline::STEP; }

// The light in the streets at night; 255 under a lamp.
int LightAt(float x, float z) { return Read(3, x, z); }

TEST(Skyline, StreetsGrowLightWhereATowerHasGone) {
    City city;
    Building* tower = city.stock->NewBuilding();
    for (int level = 0; level < 10; level++) {
        Chunk* chunk = city.stock->NewChunk(tower);
        // Ten storeys of 6 stand on each other and end at 60; the walls are at x = 28 and 52.
        chunk->home = {40, 6.0f * float(level) + 3, -60};
        chunk->hx = chunk->hz = 12, chunk->hy = 3;
        city.chunks.push_back(chunk);
    }
    Skyline skyline;
    skyline.Build(city, Vec3(0));
    EXPECT_FLOAT_EQ(HeightAt(40, -60), 60);
    // 2 m outside the wall the mean still takes in part of the tower; at 70, 18 m away, it no
    // longer does.
    EXPECT_GT(HeightAt(54, -60), 10);  // at its foot
    EXPECT_EQ(HeightAt(70, -60), 0);
    // The tower's place with x and z exchanged, which would show height if the axes were mixed up.
    EXPECT_EQ(HeightAt(-60, 40), 0);

    for (Chunk* chunk : city.chunks) chunk->state = CState::Gone;
    skyline.Touch();
    // The change of state alone isn't seen: Touch reports it, and the updates have 40 frames to
    // work it in.
    for (int frame = 0; frame < 40; frame++) skyline.Update(city, Vec3(0));
    EXPECT_EQ(HeightAt(40, -60), 0);
    Skyline::Forget();
}

TEST(Skyline, OnlyInhabitedHousesLightTheStreets) {
    City city;
    Building *house = city.stock->NewBuilding(), *empty = city.stock->NewBuilding();
    empty->dark = true;
    // The third chunk reaches from x = 238 to 262 and belongs to the lit house, so it could leave
    // light and height on the rim.
    for (auto [building, x] : {std::pair(house, -60.0f), std::pair(empty, 60.0f), std::pair(house, 250.0f)}) {
        Chunk* chunk = city.stock->NewChunk(building);
        chunk->home = {x, 3, 0};
        chunk->hx = chunk->hz = 12, chunk->hy = 3;
        city.chunks.push_back(chunk);
    }
    Skyline skyline;
    skyline.Build(city, Vec3(0));
    EXPECT_GT(LightAt(-76, 0), 20);  // 4 m before the house
    // This is the middle of the dark house, so it adds no light even where it stands.
    EXPECT_EQ(LightAt(60, 0), 0);
    // What lies beyond the texture reads its rim.
    EXPECT_EQ(LightAt(255, 0), 0);
    EXPECT_EQ(HeightAt(255, 0), 0);
    Skyline::Forget();
}

TEST(Skyline, LampsLightTheStreetWithinASecond) {
    City city;
    Skyline skyline;
    skyline.Build(city, Vec3(0));
    const auto second = [&] {
        for (int frame = 0; frame < 60; frame++) skyline.Update(city, Vec3(0));
    };
    skyline.SetLamps({{.at = {21, 1}}, {.at = {-39, 1}, .lantern = true}});
    second();
    EXPECT_EQ(LightAt(21, 1), 255);
    // A lantern gives three quarters of a lamp's light: 0.75 * 255 is about 191.
    EXPECT_NEAR(LightAt(-39, 1), 191, 2);
    // The light fades with distance: still above 60 at 5 m, gone at 12 m.
    EXPECT_GT(LightAt(26, 1), 60);
    EXPECT_EQ(LightAt(33, 1), 0);

    // The new list replaces the old one, so the lamp that is missing from it has to fade out.
    skyline.SetLamps({{.at = {-39, 1}, .lantern = true}});
    second();
    EXPECT_EQ(LightAt(21, 1), 0);
    Skyline::Forget();
}

}  // namespace
}  // namespace vantorel
