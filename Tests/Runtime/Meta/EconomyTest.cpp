#include <gtest/gtest.h>

#include <limits>

#include "Engine/Store.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Upgrades.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

class Economy : public test::Player {};

TEST_F(Economy, BalancesNeitherOverflowNorGoBelowZero) {
    constexpr int MOST = std::numeric_limits<int>::max();
    Coins::Add(MOST - 47, "level");
    Coins::Add(100, "level");
    EXPECT_EQ(Coins::Balance(), MOST);
    EXPECT_EQ(std::get<int>(Last("coins_earned", "amount")), 100);
    EXPECT_TRUE(Coins::Spend(MOST, "upgrade"));
    EXPECT_EQ(Coins::Balance(), 0);

    Gems::Add(99, "season");
    EXPECT_FALSE(Gems::BuyCoins(0));
    EXPECT_FALSE(Gems::BuyCoins(3));
    EXPECT_FALSE(Gems::Spend(-5, "pass"));
    EXPECT_EQ(Gems::Balance(), 99);
    Gems::Add(1, "season");
    EXPECT_TRUE(Gems::BuyCoins(0));
    EXPECT_EQ(Gems::Balance(), 0);
    EXPECT_EQ(Coins::Balance(), 2500);
}

TEST_F(Economy, PartsOfEarlyVersionsComeTogetherOnce) {
    Store::SetInt("vantorel.parts.1", 7);
    Store::SetInt("vantorel.parts.3", -2);
    EXPECT_EQ(Parts::Count(), 7);
    EXPECT_FALSE(Store::Has("vantorel.parts.1"));
    EXPECT_EQ(std::get<int>(Last("parts_merged", "amount")), 7);
    EXPECT_TRUE(Parts::Spend(7, "addon_roar"));
    EXPECT_EQ(Parts::Count(), 0);
    EXPECT_EQ(Sent("parts_merged"), 1);
}

TEST_F(Economy, RewardsGrowWithTheLeagueInTens) {
    const int expected[] = {100, 120, 130, 140, 160, 180};
    for (int league = 0; league < 6; league++) EXPECT_EQ(Eco::Coins(100, league), expected[league]) << league;
    EXPECT_EQ(Eco::Coins(100, 9), 180);
}

TEST_F(Economy, KitAndLoadoutReadWhatOthersWrote) {
    EXPECT_EQ(Kit::Parse(" 4, x,12").ToString(), "4,0,10,0,0");
    EXPECT_EQ(Kit::Parse(""), Kit::Stock);
    EXPECT_EQ((Kit{7, 0, 0, 0, 2}.Capped(4)), (Kit{4, 0, 0, 0, 2}));
    EXPECT_FLOAT_EQ((Kit{0, 0, 5, 0, 0}.SizeK()), (1 + 0.08f * 0.7f) * 1.03f);

    for (auto [text, read] : {std::pair{"2:4,x", "2:4,-1:0"},
                              {"3:15,-1:0", "3:10,-1:0"},
                              {"1:0,0:2", "-1:0,0:2"},
                              {"9:3,0:2:1", "-1:0,-1:0"},
                              {"", "-1:0,-1:0"}})
        EXPECT_EQ(Loadout::Parse(text).ToString(), read) << text;
}

TEST_F(Economy, UpgradesCostCoinsAndReportTheirPerk) {
    EXPECT_FALSE(Upgrades::Buy(Stat::Armor));
    Coins::Add(250 + 500 + 1000 + 1800 + 3000, "level");
    for (int i = 0; i < 5; i++) EXPECT_TRUE(Upgrades::Buy(Stat::Armor));
    EXPECT_EQ(Coins::Balance(), 0);
    EXPECT_EQ(std::get<std::string>(Last("upgrade_bought", "perk")), "Deflector plates");
    EXPECT_FALSE(Upgrades::GrantByAd(Stat::Armor));
    EXPECT_TRUE(Upgrades::GrantByAd(Stat::Speed));
    EXPECT_EQ(Upgrades::Current(), (Kit{1, 0, 0, 5, 0}));
}

TEST_F(Economy, WearSlotsOpenByWinsOrLeagueAndStayOpen) {
    EXPECT_FALSE(AddOns::SlotOpen(0));
    WinCities(6);
    EXPECT_TRUE(AddOns::SlotOpen(0));
    EXPECT_FALSE(AddOns::SlotOpen(1));
    Duel::SetRP(450);
    EXPECT_TRUE(AddOns::SlotOpen(1));
    Duel::SetRP(0);
    EXPECT_TRUE(AddOns::SlotOpen(1));
    EXPECT_FALSE(AddOns::SlotOpen(2));
}

TEST_F(Economy, TheFirstAddOnIsAGiftAndWornAtOnce) {
    EXPECT_FALSE(AddOns::LevelUp(AddOn::Rockets));
    EXPECT_TRUE(AddOns::GiveFirst());
    EXPECT_EQ(AddOns::Current().ToString(), "0:1,-1:0");
    EXPECT_EQ(Parts::Count(), 0);
    EXPECT_FALSE(AddOns::GiveFirst());
}

TEST_F(Economy, AnAddOnIsWornInOneSlotOnly) {
    Duel::SetRP(450);
    Parts::Add(45, "quest");
    for (AddOn a : {AddOn::Roar, AddOn::Quake, AddOn::Regrowth}) EXPECT_TRUE(AddOns::LevelUp(a));
    EXPECT_EQ(AddOns::Current().ToString(), "1:1,2:1");  // the third found no free slot
    AddOns::Wear(1, AddOn::Roar);
    EXPECT_EQ(AddOns::Current().ToString(), "-1:0,1:1");
    AddOns::Wear(0, AddOn::Rockets);  // locked
    EXPECT_EQ(AddOns::Worn(0), -1);
}

TEST_F(Economy, TheArmRocketIsSoldForGemsAndThenLevels) {
    Parts::Add(1000, "quest");
    EXPECT_FALSE(AddOns::CanLevel(AddOn::ArmRocket));
    Gems::Add(900, "season");
    EXPECT_FALSE(AddOns::BuyWithGems(AddOn::Roar));
    EXPECT_TRUE(AddOns::BuyWithGems(AddOn::ArmRocket));
    EXPECT_FALSE(AddOns::BuyWithGems(AddOn::ArmRocket));
    EXPECT_EQ(Gems::Balance(), 450);
    EXPECT_EQ(AddOns::Current().ToString(), "4:1,-1:0");
    EXPECT_EQ(AddOns::NextCost(AddOn::ArmRocket).coins, 500);
    EXPECT_FALSE(AddOns::AnyEarned());
}
