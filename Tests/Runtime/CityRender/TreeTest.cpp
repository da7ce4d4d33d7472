/*
 * Checks the shapes of trees, their change between near and far meshes, and how they fall.
 * BuildTrees turns city.trees into instances, with trunks in one batch and crowns either in one
 * batch or in a TreeLod. FlattenTrees and ResetTrees then change both the tree and its instances,
 * so the tests look at the two together. CityTrees plants its own few trees in a city that was
 * never generated.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/CityRender/TreeShapes.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Look.h"

namespace vantorel {
namespace {

Vec3 PlaceOf(const InstData& d) { return {d.r0.w, d.r1.w, d.r2.w}; }
// A matrix of zeros draws all corners onto one point, so the instance keeps its slot but can't be
// seen.
bool Hidden(const InstData& d) { return d.r0 == Vec4(0) && d.r1 == Vec4(0) && d.r2 == Vec4(0); }

TEST(TreeShapes, TrunksReachIntoTheGroundAndKeepTheirWidthAboveIt) {
    for (const Geo& trunk : {TreeShapes::Trunk(0.22f, 0.36f, 2.4f, 8), TreeShapes::PalmTrunk(8)}) {
        auto [low, high] = std::minmax_element(trunk.pos.begin(), trunk.pos.end(),
                                               [](const Vec3& a, const Vec3& b) { return a.y < b.y; });
        // Trunks begin 0.8 below their origin, so they still meet the ground where it slopes away.
        EXPECT_NEAR(low->y, -0.8f, 0.001f);
        EXPECT_GT(high->y, 2.39f);
    }
}

// Seen from outside, every crown is closed: its triangles face the way their normals point.
TEST(TreeShapes, FacesLookOutward) {
    for (const Geo& g : {TreeShapes::LobedCrown(false), TreeShapes::LobedCrownFar(true), TreeShapes::PalmFronds(),
                         TreeShapes::PineLobes(false), TreeShapes::PineLobes(true), TreeShapes::PalmCrown()}) {
        ASSERT_EQ(g.col.size(), g.pos.size());
        for (size_t i = 0; i < g.idx.size(); i += 3) {
            int a = g.idx[i], b = g.idx[i + 1], c = g.idx[i + 2];
            Vec3 front = glm::cross(g.pos[b] - g.pos[a], g.pos[c] - g.pos[a]);
            // The sum of the three normals stands for the outward side of the triangle. Zero is
            // allowed for triangles without area, which have no front.
            EXPECT_GE(glm::dot(front, g.nrm[a] + g.nrm[b] + g.nrm[c]), 0) << i;
        }
    }
}

TEST(TreeLod, ChangesMeshesWithAGapBetween) {
    TreeLod lod(nullptr, nullptr, nullptr, 10);
    for (int i = 0; i < 10; i++) {
        InstData d;
        d.Set({0, 0, 100.0f * float(i)}, Quat(1, 0, 0, 0), Vec3(1));
        lod.Set(i, d, PlaceOf(d));
    }
    // Trees 3 and 7 are exactly 200 m away and stay far.
    lod.Update({0, 0, 500});  // trees 4, 5 and 6 are less than 200 m away
    EXPECT_EQ(lod.NearCount(), 3);
    // The near batch is packed in the order of the trees, so tree 4 takes slot 0. The far batch
    // keeps a slot for each tree and blanks those shown near, or they would be drawn twice.
    EXPECT_EQ(PlaceOf(lod.near->data[0]).z, 400);
    EXPECT_EQ(PlaceOf(lod.nearShadow->data[2]).z, 600);
    EXPECT_TRUE(Hidden(lod.far->data[4]));
    EXPECT_FALSE(Hidden(lod.far->data[3]));

    lod.Update({0, 0, 619});  // tree 4 is 219 m away and stays near, tree 8 comes near
    EXPECT_EQ(lod.NearCount(), 5);
    InstData fallen;
    fallen.Set({0, 0, 400}, Quat(1, 0, 0, 0), Vec3(1, 0.7f, 1));
    // The tree is near at this moment, so its new matrix has to reach the near copy at once and
    // also be kept for its return to the far batch.
    lod.Set(4, fallen, {0, 0, 400});
    EXPECT_EQ(lod.near->data[0].r1.y, 0.7f);
    // Tree 4 is now 221 m away and leaves, while 5 to 8 stay. The gap between coming near and
    // leaving keeps a tree from flickering between meshes when the camera moves to and fro.
    lod.Update({0, 0, 621});
    EXPECT_EQ(lod.NearCount(), 4);
    EXPECT_EQ(lod.far->data[4].r1.y, 0.7f);  // it lies there from afar too
}

class CityTrees : public testing::Test {
protected:
    // Replaces the trees and builds their batches anew, in the order given, so place i is tree i
    // and instance i.
    void Plant(std::initializer_list<Vec2> places) {
        city.trees.clear();
        for (Vec2 place : places) city.trees.push_back({.x = place.x, .z = place.y, .s = 2, .rot = 1, .y = 3});
        render.BuildTrees();
    }

    City city{CityDef{}};
    CityRender render{city};
};

TEST_F(CityTrees, DrawOneValueEach) {
    int draws = 0;
    R::Trace = [&](float) { draws++; };
    Plant({{0, 0}, {1, 0}, {2, 0}});
    R::Trace = nullptr;
    EXPECT_EQ(draws, 3);
    EXPECT_EQ(PlaceOf(render.trunks->data[1]), Vec3(1, 3.4f, 0));
}

TEST_F(CityTrees, HaveOneCrownBatchInTheToyLook) {
    // BuildTrees looks at this while it runs, so it is set before planting and reset right after,
    // or later tests would get the toy look too.
    Look::Override = 0;
    Plant({{0, 0}, {1, 0}});
    Look::Override.reset();
    EXPECT_FALSE(render.crownLod);
    EXPECT_EQ(render.crowns->count, 2);
    EXPECT_EQ(render.crowns->data[1].color, Vec4(city.trees[1].col));
}

TEST_F(CityTrees, FallAwayFromTheBlowAndStandUpAgain) {
    Plant({{3, 0}, {0, 5}, {0, -4}});
    // The height of 50 doesn't count, just the distance on the ground: 3, 5 and 4 against a radius
    // of 5.
    render.FlattenTrees({0, 50, 0}, 5);  // the second stands exactly at the edge
    EXPECT_TRUE(city.trees[0].down && !city.trees[1].down && city.trees[2].down);
    // The heading away from the blow is atan2(3, 0), a quarter turn, which points toward +x.
    EXPECT_FLOAT_EQ(city.trees[0].rot, 1.5707964f);

    // The top of the trunk now lies toward +x, near the ground, in a withered colour.
    const InstData& trunk = render.trunks->data[0];
    // The second column of the matrix is where the trunk's top points: mostly along x, hardly up.
    // Upright it would be 2 in y, the tree's scale.
    EXPECT_GT(trunk.r0.y, 1.3f);
    EXPECT_LT(trunk.r1.y, 0.2f);
    Color crown = CityRender::DownCrown();
    EXPECT_EQ(render.crowns->data[0].color, Vec4(crown));

    // This blow comes from the other side, 3 away, and would turn the tree around if it were still
    // standing.
    render.FlattenTrees({6, 0, 0}, 5);  // what lies stays as it lies
    EXPECT_FLOAT_EQ(city.trees[0].rot, 1.5707964f);
    render.ResetTrees();
    EXPECT_FALSE(city.trees[0].down);
    EXPECT_FLOAT_EQ(render.trunks->data[0].r1.y, 2);
}

}  // namespace
}  // namespace vantorel
