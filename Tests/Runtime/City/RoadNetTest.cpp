#include "Runtime/City/RoadNet.h"

#include <gtest/gtest.h>

using namespace vantorel;

TEST(RoadNet, SendsWalkersOn) {
    RoadNet net;
    for (float x : {0.0f, 10.0f, 20.0f, 30.0f}) net.Add({x, 5, 0}, false);
    for (int n : {1, 2, 3, 3, 0}) net.Link(0, n);
    EXPECT_EQ(net.links[0].size(), 3);
    EXPECT_TRUE(net.cross[0]);
    EXPECT_FALSE(net.cross[1]);
    EXPECT_EQ(net.Nearest({14, 99, 0}), 1);

    int draws = 0;
    R::Trace = [&](float) { ++draws; };
    auto farther = [](const Vec3& p) { return -p.x; };
    EXPECT_EQ(net.Next(0, 3, farther, 0), 2);  // not back to 3
    EXPECT_EQ(draws, 2);
    EXPECT_EQ(net.Next(1, 0, farther, 0), 0);  // a dead end
    EXPECT_EQ(draws, 3);
    EXPECT_EQ(net.Next(
                  0, -1, [](const Vec3&) { return 1.0f; }, 0),
              1);  // the first of equals
    EXPECT_EQ(draws, 6);
    R::Trace = nullptr;
}

TEST(RoadNet, CoversTheGrid) {
    RoadNet net = RoadNet::Grid();
    ASSERT_EQ(net.Count(), 49);
    EXPECT_EQ(net[48], Vec3(138, 0, 138));
    EXPECT_EQ(net.links[24], (std::vector<int>{17, 23, 25, 31}));
    EXPECT_FALSE(net.rim[24]);
    EXPECT_TRUE(net.rim[6]);
}

// Tiles that are attached later join the graph of their neighbours.
TEST(RoadNet, GrowsTileByTile) {
    for (int step : {1, 2}) {
        RoadNet net;
        net.EnsureGrid(-138, 138, -138, 138, step);
        int first = net.Count();
        EXPECT_EQ(first, step == 1 ? 49 : 16);
        net.EnsureGrid(-138, 138, -138, 138, step);
        EXPECT_EQ(net.Count(), first);
        net.EnsureGrid(-414, -138, -138, 138, step);
        EXPECT_EQ(net.Count(), step == 1 ? 91 : 28);
        int seam = net.gridIx.at(RoadNet::GK(0, 2));
        EXPECT_EQ(net.links[seam].size(), 4);
        EXPECT_FALSE(net.rim[seam]);
        EXPECT_TRUE(net.rim[net.gridIx.at(RoadNet::GK(-6, 2))]);
    }
}
