/*
 * Checks a map of land and water made from simple shapes, whose distance to the shore is negative
 * on land, positive in water and held within 40 either way. The shapes are set first, then Bake
 * prepares them for the questions that follow. The endless city's map comes ready for use and
 * repeats along x.
 */
#include "Runtime/City/WaterMap.h"

#include <gtest/gtest.h>

#include "Runtime/City/City.h"

using namespace vantorel;

TEST(WaterMap, KnowsTheShore) {
    WaterMap map;
    map.Bake();
    EXPECT_EQ(map.Shore(0, 0), 40);
    EXPECT_TRUE(map.LandRects().empty());

    map.landBoxes = {{0, 0, 100, 100}, {400, 0, 20, 20}};  // the second lies beyond the grid
    // The canal reaches 6 to either side of x = 0 and cuts the land, so x = 3 is 3 deep in water
    // and x = 8 is 2 inland. Paving wins over the canal in turn.
    map.canalBoxes = {{0, 0, 6, 200}};
    map.pavedBoxes = {{0, 50, 10, 10}};
    map.Bake();
    struct {
        float x, z, shore;
    } cases[] = {{50, 0, -40}, {90, 0, -10}, {110, 0, 10}, {200, 0, 40},  {0, 0, 6},
                 {3, 0, 3},    {8, 0, -2},   {0, 50, -10}, {400, 0, -20}, {430, 0, 10}};
    for (auto& c : cases) EXPECT_NEAR(map.Shore(c.x, c.z), c.shore, 1e-4) << c.x << ", " << c.z;

    EXPECT_EQ(map.Ground(50, 0), 0);
    // x = 120 is 20 from the shore: 2.2 down at 6 out, then 0.14 for each of the other 14. At 200
    // the distance is held at 40, which gives 6.96, but an island's ground stops at 6.
    EXPECT_FLOAT_EQ(map.Ground(120, 0), -2.2f - 14 * 0.14f);
    EXPECT_FLOAT_EQ(map.Ground(200, 0), -6);
    map.island = false;
    EXPECT_FLOAT_EQ(map.Ground(200, 0), -6.96f);
    EXPECT_NEAR(map.Grad(110, 0).x, 1, 1e-4);
    // The distance is held at 40 all around this place, so it has no slope and a fixed direction
    // comes back.
    EXPECT_EQ(map.Grad(200, 200), Vec2(0, 1));
    EXPECT_TRUE(map.Near(-50, -50, 50, 0, 0));
    EXPECT_FALSE(map.Near(20, -50, 50, 0, 10));
}

TEST(WaterMap, RepeatsInTheEndlessCity) {
    const WaterMap& map = *City::EndlessWater();
    EXPECT_FLOAT_EQ(map.Shore(46, 0), 4.5f);
    EXPECT_FLOAT_EQ(map.Shore(46 + 92 * 1000, 0), 4.5f);
    EXPECT_EQ(map.Shore(0, 0), -40);
    EXPECT_FLOAT_EQ(map.Shore(0, 170), 10);
}

// The physics ground is made of these: each cell of land in exactly one, none of water in any.
TEST(WaterMap, CutsItsLandIntoRectangles) {
    WaterMap map;
    map.landDiscs = {{0, 0, 60}, {120, 40, 25}};
    map.canalSegs = {{{-80, -80}, {80, 80}, 5}};
    map.Bake();
    std::vector<int> covered(WaterMap::N * WaterMap::N);
    auto rects = map.LandRects();
    EXPECT_LT(rects.size(), 200);
    // Steps of 2 from 1 inside the corner meet the centre of each cell once, so gaps count 0 and
    // overlaps 2. For x = -59 the column is (-59 + 238) / 2 = 89.
    for (const auto& r : rects)
        for (float x = r.x + 1; x < r.x + r.width; x += 2)
            for (float z = r.z + 1; z < r.z + r.depth; z += 2)
                ++covered[static_cast<int>((x + 238) / 2) + WaterMap::N * static_cast<int>((z + 238) / 2)];
    for (int i = 0; i < WaterMap::N; ++i)
        for (int j = 0; j < WaterMap::N; ++j)
            ASSERT_EQ(covered[i + WaterMap::N * j], map.Shore(-237 + 2 * i, -237 + 2 * j) < 0) << i << ", " << j;
}
