#include "Runtime/Online/Names.h"

#include <gtest/gtest.h>

#include <set>

#include "Engine/Cosmetic.h"
#include "Engine/Store.h"

using namespace vantorel;

TEST(Names, TwoWordsFromTheLists) {
    EXPECT_EQ(Names::Of(0), "Horned Surge");
    EXPECT_EQ(Names::Of(1), "Blazing Ridge");
    EXPECT_EQ(Names::Of(12345), "Thunder Crusher");
    EXPECT_TRUE(Names::IsValid("Iron Fang"));
    for (const char* other : {"", " ", "iron fang", "Iron  Fang", "Iron Fang ", " Iron Fang", "Iron", "Fang Iron"})
        EXPECT_FALSE(Names::IsValid(other)) << other;
}

// A duel sets the generator of cosmetic chance, and may be over before the player has a name.
TEST(Names, WhoeverFoughtTheSameDuelHasANameOfTheirOwn) {
    std::set<int> seeds;
    for (int player = 0; player < 3; player++) {
        Store::Close();
        Cosmetic::Seed(61394);
        seeds.insert(Names::Seed());
    }
    EXPECT_EQ(seeds.size(), 3u);
    Store::Close();
}

TEST(Names, APlayerKeepsTheNameUntilItIsRolledAgain) {
    Store::Close();
    Store::SetText(Names::K_SEED, "2147483647");
    Store::SetText(Names::K_NAME, "<b>nobody");
    std::string first = Names::Current();
    EXPECT_EQ(first, Names::Of(0x7FFFFFFF));
    std::string second = Names::Reroll();
    EXPECT_NE(second, first);
    EXPECT_EQ(Names::Current(), second);
    EXPECT_EQ(Names::Seed(), 0);
    Store::Close();
}
