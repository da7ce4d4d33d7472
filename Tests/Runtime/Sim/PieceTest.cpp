#include "Runtime/Sim/Wreck/Piece.h"

#include <gmock/gmock.h>

#include "Runtime/App/R.h"

namespace vantorel {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

// Whether a place, from the centre of the box that was cut, lies in the solid of a piece.
bool Holds(const Piece& piece, const Vec3& p) {
    const Vec3 own = p - piece.off;
    if (glm::any(glm::greaterThan(glm::abs(own), piece.size * 0.5f))) return false;
    for (const Vec4& cut : std::span<const Vec4>(piece.cuts))
        if (glm::dot(Vec3(cut), own) > cut.w) return false;
    return true;
}

TEST(Piece, SlantedSlicesMeetWithoutGapOrOverlap) {
    Piece slab;
    slab.size = {7, 0.5f, 5};
    slab.max = Vec4(1);
    for (int seed = 1; seed <= 40; seed++) {
        R::Seed(seed);
        std::vector<Piece> slices;
        Crack(slab, 0, 3, 2, FK::Slab, 0.9f, slices);
        ASSERT_EQ(slices.size(), 3);
        int covered = 0;
        constexpr int places = 400;
        for (int i = 0; i < places; i++) {
            const float x = R::Range(-3.5f, 3.5f), z = R::Range(-2.5f, 2.5f);
            for (const Piece& slice : slices) covered += Holds(slice, {x, 0, z});
        }
        // A slice may keep a corner that only a sliver would have cost it.
        EXPECT_NEAR(covered, places, 0.03 * places) << "seed " << seed;
    }
}

TEST(Piece, BlocksAreAsManyAsTheirSizeAndTheDetailAskFor) {
    struct Case {
        Vec3 size;
        float detail;
        size_t count;
    };
    for (const Case& c : {Case{{6, 6, 6}, 0.8f, 8}, {{8, 6, 6}, 1.1f, 12}, {{2.6f, 2, 1}, 1.1f, 1}}) {
        Piece box;
        box.size = c.size;
        std::vector<Piece> blocks;
        Blocks(box, c.detail, FK::Block, blocks);
        EXPECT_EQ(blocks.size(), c.count);
    }
}

TEST(Piece, CutsThatMissOrWouldLeaveSliversAreLeftOut) {
    struct Case {
        float d;
        int cuts;
        bool skip;
    };
    for (const Case& c :
         {Case{0.98f, 0, false}, {0.5f, 1, false}, {0.05f, 0, false}, {-0.4f, 0, false}, {-0.6f, 0, true}}) {
        Piece piece;
        piece.size = Vec3(2);
        AddCut(piece, {1, 0, 0}, c.d, true);
        EXPECT_EQ(piece.cuts.Count(), c.cuts) << c.d;
        EXPECT_EQ(piece.skip, c.skip) << c.d;
    }
}

TEST(Piece, InsetsTellHowFarACutBoxStaysInsideItsFaces) {
    const std::vector<Vec4> flat = {Vec4(0, 1, 0, 0.25f)}, corner = {Vec4(Normalized(Vec3(1, 1, 0)), 0.1f)};
    const auto exactly = [](float value) { return FloatNear(value, 1e-4f); };
    EXPECT_THAT(CutInsets({2, 2, 2}, flat),
                ElementsAre(exactly(0), exactly(0), exactly(0.75f), exactly(0), exactly(0), exactly(0)));
    // The slope still reaches both faces further along.
    EXPECT_THAT(CutInsets({2, 2, 2}, corner), testing::Each(exactly(0)));
}

}  // namespace
}  // namespace vantorel
