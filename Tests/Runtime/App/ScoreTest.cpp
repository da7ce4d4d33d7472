#include "Runtime/App/Score.h"

#include <gtest/gtest.h>

using namespace vantorel;

TEST(Score, Money) {
    const std::pair<double, const char*> cases[] = {
        {0, "$0"},          {999, "$999"},        {999.5, "$1000"},  {1500, "$2K"},          {999600, "$1000K"},
        {2345678, "$2.3M"}, {123456789, "$123M"}, {2.5e9, "$2.50B"}, {12345678901, "$12.3B"}};
    for (auto [dollars, text] : cases) EXPECT_EQ(Score::Money(dollars), text);
}

TEST(Score, ScaleAndTexts) {
    EXPECT_EQ(Score::VantorelOf(999999), 0);
    EXPECT_NEAR(Score::VantorelOf(3162278), 1, 1e-6);
    EXPECT_DOUBLE_EQ(Score::VantorelOf(1e12), 12);

    EXPECT_EQ(Score::VantText(2.999f), "2.99");
    EXPECT_EQ(Score::VantText(2.3f), "2.30");
    EXPECT_EQ(Score::TargetText(4), "4.0");
    EXPECT_EQ(Score::TargetText(4.25f), "4.25");
    EXPECT_FALSE(Score::Reached(4.249f, 4.25f));
    EXPECT_TRUE(Score::Reached(4.25f, 4.25f));
    EXPECT_EQ(Score::Clock(125.9f), "2:05");
}
