#include "Runtime/App/R.h"

#include <gtest/gtest.h>

#include <vector>

using namespace vantorel;

// Recorded duels and shipped cities stand on these very numbers.
TEST(R, SeedAndDrawsAreFixed) {
    R::Seed(3);
    EXPECT_EQ(R::s0, 0x93df7413971b78d9u);
    EXPECT_EQ(R::s1, 0x494f4724213d3138u);
    EXPECT_EQ(R::Value(), 0.11198771f);
    EXPECT_EQ(R::Value(), 0.85693711f);
    EXPECT_EQ(R::Value(), 0.104151726f);
}

TEST(R, ANegativeSeedCountsAsUnsigned) {
    R::Seed(-2);
    uint64_t before = R::s1;
    R::Seed(-1);
    EXPECT_EQ(R::s0, before);
}

TEST(R, DerivedDrawsTakeOneValueEach) {
    std::vector<float> seen;
    R::Trace = [&](float v) { seen.push_back(v); };
    R::Seed(7);
    R::Words start = R::State();
    float range = R::Range(5, -3);
    int one = R::Int(1);
    int pick = R::Pick({10, 20, 30, 40});
    bool never = R::Chance(0), always = R::Chance(1);
    float sign = R::Sign();
    R::Trace = nullptr;

    ASSERT_EQ(seen.size(), 6u);
    EXPECT_EQ(range, -8 * seen[0] + 5);
    EXPECT_EQ(one, 0);
    EXPECT_EQ(pick, 10 * (1 + static_cast<int>(seen[2] * 4)));
    EXPECT_FALSE(never);
    EXPECT_TRUE(always);
    EXPECT_EQ(sign, seen[5] < 0.5f ? -1 : 1);

    R::State(start);
    EXPECT_EQ(R::Value(), seen[0]);
}
