#include "Runtime/Meta/Progress.h"

#include <gtest/gtest.h>

#include "Engine/Store.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Difficulty.h"
#include "Runtime/Meta/Skins.h"
#include "Tests/Support/Player.h"

using namespace vantorel;
using Lock = Progress::Lock;

class Campaign : public test::Player {};

TEST_F(Campaign, ANewPlayerMayPlayTheFirstCityOnly) {
    for (int pick = 0; pick < Progress::Picks(); pick++) {
        Lock expected = pick == 0 ? Lock::Open : Progress::RegionOf(pick) == 0 ? Lock::City : Lock::Previous;
        EXPECT_EQ(Progress::PickLock(pick), expected) << pick;
    }
    EXPECT_EQ(Progress::PickLock(36), Lock::City);
    EXPECT_EQ(Progress::PickLock(-1), Lock::City);
    EXPECT_EQ(Progress::Frontier(), 0);
}

TEST_F(Campaign, WinsOpenCitiesRegionsAndSkins) {
    EXPECT_EQ(Progress::Win(0, 0), 1);
    EXPECT_EQ(Progress::Win(0, 4), -1);
    EXPECT_EQ(Progress::StarMask(0), 5);
    EXPECT_TRUE(Progress::IsUnlocked(Progress::EndlessOf(0)));
    for (int pick = 1; pick < 4; pick++) Progress::Win(pick, 0);
    EXPECT_FALSE(Skins::Unlocked(Skins::Find("moss")));
    EXPECT_EQ(Progress::Win(4, 0), 5);
    EXPECT_TRUE(Skins::Unlocked(Skins::Find("moss")));

    // The third region also wants more stars than bare wins bring.
    for (int pick = 5; pick < 9; pick++) Progress::Win(pick, 0);
    EXPECT_EQ(Progress::Win(9, 0), Progress::EndlessOf(1));
    EXPECT_EQ(Progress::RegionLock(2), Lock::Stars);
    EXPECT_EQ(Progress::LockText(10), "Collect 13 stars to open (11 so far)");
    EXPECT_EQ(Progress::Win(9, 6), 10);
}

TEST_F(Campaign, BestsAndAttempts) {
    EXPECT_TRUE(Progress::Record(1, 7.5f));
    EXPECT_FALSE(Progress::Record(1, 7.5f));
    EXPECT_EQ(Store::Float("vantorel.best"), 7.5f);  // the very first city's key
    Progress::ResetPick(1);
    EXPECT_EQ(Progress::Best(1), 0);

    int daily = Progress::EndlessOf(2);
    for (int i = 0; i < 3; i++) Progress::Attempt(daily, 11);
    EXPECT_EQ(Progress::Attempt(daily, 12), 1);
    EXPECT_EQ(Progress::Attempt(0, -1), 1);
    EXPECT_EQ(Progress::Attempt(0, -1), 2);
}

// What each older layout left behind, and which pick is chosen and which cities are won after it.
TEST_F(Campaign, OlderSavesKeepTheirWinsAndTheirPlace) {
    struct Case {
        int layout, city;
        const char* won;   // a key of a win
        const char* pick;  // key of the pick that it becomes
        const char* beaten;
    };
    for (const Case& c : {
             Case{0, 2, "vantorel.won.1", "glass", "brick"},
             Case{0, 3, "vantorel.won.2", "endless.metro", "glass"},
             Case{2, 4, "vantorel.won.3", "desert", "bay"},
             Case{3, 14, "vantorel.won.souk", "neon", "souk"},
             Case{3, 17, "vantorel.won.bay", "endless.desert", "bay"},
             Case{4, 0, "vantorel.won.millbrook", "millbrook", "millbrook"},
             Case{4, 29, "vantorel.won.neon", "endless.neon", "neon"},
             Case{4, -5, "vantorel.won.neon", "millbrook", "neon"},
         }) {
        Store::DeleteAll();
        if (c.layout > 0) Store::SetInt("vantorel.layout", c.layout);
        Store::SetInt("vantorel.city", c.city);
        Store::SetInt(c.won, 1);
        Store::SetFloat("vantorel.best.3", 8);
        Progress::Migrate();
        EXPECT_EQ(Progress::Key(Store::Int("vantorel.city")), c.pick) << c.layout;
        EXPECT_TRUE(Progress::Beaten(Progress::FromKey(c.beaten))) << c.layout;
        EXPECT_EQ(Progress::WonCount(), 1) << c.layout;
        if (c.layout < 3) EXPECT_EQ(Progress::Stars(), 1);
        EXPECT_EQ(Store::Has("vantorel.best.3"), c.layout != 0);
        EXPECT_EQ(Store::Int("vantorel.layout"), 5);
    }
}

TEST_F(Campaign, TheGameDayTurnsAtSevenUtc) {
    EXPECT_EQ(Daily::DayOf(DateTime::Of(2026, 10, 1, 6, 59)), -1);
    EXPECT_EQ(Daily::DayOf(DateTime::Of(2026, 10, 1, 7)), 0);
    EXPECT_EQ(Daily::DayOf(DateTime::Of(2026, 10, 2, 6, 59, 59)), 0);
    GoTo(DateTime::Of(2026, 11, 3, 4, 15));
    EXPECT_EQ(Daily::LeftText(), "2h 45m");
    GoTo(DateTime::Of(2026, 11, 3, 6, 59, 30));
    EXPECT_EQ(Daily::LeftText(), "under a minute");
}

TEST_F(Campaign, DailyBestsLastADayAndStreaksEndAfterAMissedOne) {
    EXPECT_TRUE(Daily::Record(1, 10, 9));
    EXPECT_FALSE(Daily::Record(1, 10, 8.1f));
    EXPECT_EQ(Daily::Best(1), 9);
    EXPECT_TRUE(Daily::Record(1, 11, 2));
    EXPECT_EQ(Daily::Best(1), 0);  // it is still day 10
    GoTo(DayStart(12));
    EXPECT_EQ(Daily::Streak(), 2);
    GoTo(DayStart(13));
    EXPECT_EQ(Daily::Streak(), 0);
    Daily::Record(1, 13, 2);
    EXPECT_EQ(Daily::Streak(), 1);
}

TEST_F(Campaign, TheDailyCityIsTheSameForEverybody) {
    CityDef city = Daily::Def(3, 99);
    EXPECT_EQ(city.region, 5);
    EXPECT_EQ(city.seed, Daily::Seed(3, 5));
    EXPECT_EQ(city.day, 3);
    for (int day = -50; day < 50; day++) EXPECT_GE(Daily::Seed(day, 2), 0);
}

TEST_F(Campaign, TheDialFollowsLossesAndWinsOfHardCities) {
    const CityDef &hard = City::Cities()[3], &easy = City::Cities()[2];
    Difficulty::Lost(easy, 0);
    EXPECT_EQ(Difficulty::Dial(), 1);
    Difficulty::Lost(hard, 0.5f);
    EXPECT_FLOAT_EQ(Difficulty::Scale(hard), 0.9f);
    EXPECT_EQ(Difficulty::Scale(easy), 1);
    Difficulty::Revived(hard);
    EXPECT_EQ(Difficulty::Dial(), 1);
    Difficulty::Won(hard, 1, false);
    EXPECT_FLOAT_EQ(Difficulty::Dial(), 1.065f);
    for (int i = 0; i < 20; i++) Difficulty::Lost(hard, -1);
    EXPECT_EQ(Difficulty::Dial(), Difficulty::MIN);
}

TEST_F(Campaign, LeaguesGrantTheirSkinsOnce) {
    EXPECT_EQ(&Skins::Worn(), &Skins::Titan());
    const SkinDef* cataclysm = Skins::Find("cataclysm");
    EXPECT_FALSE(Skins::Wear(cataclysm));
    EXPECT_EQ(Skins::GrantLeagueWays(3, 24321), nullptr);
    EXPECT_EQ(Skins::GrantLeagueWays(5, 24321), cataclysm);
    EXPECT_EQ(Sent("skin_league"), 2);
    EXPECT_EQ(Skins::GrantLeagueWays(5, 24321), nullptr);
    EXPECT_TRUE(Skins::Wear(cataclysm));
    EXPECT_EQ(&Skins::Worn(), cataclysm);
    Store::Delete("vantorel.skin.league.cataclysm");
    EXPECT_EQ(&Skins::Worn(), &Skins::Titan());
    EXPECT_EQ(Skins::LeagueWayFor(5, 24000), cataclysm);
    EXPECT_EQ(Skins::TierText(*Skins::Find("eclipse")), "Season pass, November 2026: tier 30 of its paid track");
    EXPECT_EQ(Skins::TierText(*Skins::Find("riptide")), "Conquer the Bay to earn it");
}
