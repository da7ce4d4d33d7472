#include "Engine/Math.h"

#include <gtest/gtest.h>

using namespace vantorel;

TEST(Math, NormalizedSurvivesZero) {
    EXPECT_EQ(Normalized(Vec3(0)), Vec3(0));
    EXPECT_EQ(Normalized(Vec3(0, 3, 0)), Vec3(0, 1, 0));
}
