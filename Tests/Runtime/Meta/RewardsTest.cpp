#include <gtest/gtest.h>

#include "Engine/Store.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Meta/Season.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

class Rewards : public test::Player {
protected:
    // Behind the player's first crate, which opens after minutes.
    void SkipFirstCrate() { Store::SetInt("vantorel.chest.fast", 1); }
};

TEST_F(Rewards, TheFirstCrateOpensAfterMinutes) {
    EXPECT_EQ(Chests::FromWin(0), ChestKind::Supply);
    EXPECT_EQ(Chests::SecondsLeft(0), 300);
    EXPECT_EQ(Chests::Open(0).kind, -1);
    Pass(TimeSpan::Minutes(5));
    ChestContents contents = Chests::Open(0);
    EXPECT_EQ(contents.coins, 60);
    EXPECT_EQ(Coins::Balance(), 60);
    EXPECT_EQ(Parts::Count(), 3);
    EXPECT_EQ(Chests::Count(), 0);
}

TEST_F(Rewards, CratesUnlockOneAfterTheOtherShortestFirstAlsoWhileTheGameIsClosed) {
    SkipFirstCrate();
    Chests::Put(ChestKind::Supply, 0, "duel");
    Chests::Put(ChestKind::Titan, 0, "duel");
    Chests::Put(ChestKind::Field, 0, "duel");
    EXPECT_EQ(Chests::SecondsLeft(0), 2 * 3600);
    Pass(TimeSpan::Hours(3));
    EXPECT_TRUE(Chests::Ready(0));
    EXPECT_EQ(Chests::SecondsLeft(2), 4 * 3600);  // since the first one was ready
    Pass(TimeSpan::Hours(20));
    EXPECT_TRUE(Chests::Ready(1));
}

TEST_F(Rewards, AMonthAwayStartsTheNextCrateNow) {
    SkipFirstCrate();
    Chests::Put(ChestKind::Supply, 0, "duel");
    Chests::Put(ChestKind::Field, 0, "duel");
    Pass(TimeSpan::Days(32));
    EXPECT_EQ(Chests::SecondsLeft(1), 5 * 3600);
}

TEST_F(Rewards, AClockThatRanAheadDoesNotBlockTheTray) {
    SkipFirstCrate();
    DateTime today = now;
    Pass(TimeSpan::Days(365));
    Chests::Put(ChestKind::Field, 0, "duel");
    GoTo(today);
    EXPECT_EQ(Chests::SecondsLeft(0), 5 * 3600);
    Pass(TimeSpan::Hours(5));
    EXPECT_TRUE(Chests::Ready(0));
}

TEST_F(Rewards, AFullTrayMissesCratesAndKeepsTheirTurn) {
    SkipFirstCrate();
    for (ChestKind kind :
         {ChestKind::Supply, ChestKind::Supply, ChestKind::Field, ChestKind::Supply, ChestKind::Supply})
        EXPECT_EQ(Chests::FromWin(9), kind);
    EXPECT_EQ(Chests::FromWin(0), std::nullopt);
    EXPECT_EQ(Chests::NextWin(), ChestKind::Field);
    Pass(TimeSpan::Hours(2));
    EXPECT_EQ(Chests::Open(0).coins, 105);  // of the highest league
    EXPECT_EQ(Chests::Get(1).kind, 1);
    EXPECT_EQ(Chests::Get(3).kind, 0);
    EXPECT_TRUE(Chests::Waiting().Empty());
    EXPECT_EQ(Chests::FromWin(0), ChestKind::Field);
}

TEST_F(Rewards, ThreeAdsShortenACrate) {
    SkipFirstCrate();
    Chests::Put(ChestKind::Titan, 0, "duel");
    for (int i = 0; i < 5; i++) Chests::AdSkip(0);
    EXPECT_EQ(Chests::SecondsLeft(0), (600 - 450) * 60);
    EXPECT_FALSE(Chests::CanAdSkip(0));
}

TEST_F(Rewards, BrokenCratesReadAsEmptyOrInRange) {
    for (const char* text : {"", "{", "[]", "{\"kind\":3}", "{\"kind\":-7}", "{\"league\":1}"}) {
        Store::SetText("vantorel.chest.0", text);
        EXPECT_TRUE(Chests::Get(0).Empty()) << text;
    }
    Store::SetText("vantorel.chest.0", R"({"kind":2,"league":99,"ads":-4,"unlocking":true,"end":1e300})");
    EXPECT_EQ(Chests::Get(0).league, 5);
    EXPECT_EQ(Chests::SecondsLeft(0), 36000);
}

TEST_F(Rewards, TheDaysQuestsFollowFromTheSalt) {
    GoTo(DayStart(0));
    WinCities(1);
    Store::SetInt("vantorel.q.salt", 12345);
    Quests::Refresh();
    EXPECT_EQ(Store::Text("vantorel.q.kinds"), "0,10,6");
}

TEST_F(Rewards, QuestsFitThePlayer) {
    for (int day = 0; day < 300; day++) {
        GoTo(DayStart(day));
        if (day == 150) WinCities(1);
        int wins = 0;
        for (int i = 0; i < 3; i++) {
            const Quests::Def& def = Quests::DefOf(Quests::Kind(i));
            if (day < 150) EXPECT_FALSE(def.duel || def.daily);
            wins += def.kind == QKind::WinDuel || def.kind == QKind::WinDuels;
            for (int k = 0; k < i; k++) EXPECT_NE(Quests::Kind(k), def.kind);
        }
        EXPECT_LE(wins, 1);
    }
}

TEST_F(Rewards, AQuestIsPaidOnce) {
    Quests::Refresh();
    Store::SetText("vantorel.q.kinds", "3,12,4");
    Quests::Note(QKind::Flatten, 30);
    EXPECT_FALSE(Quests::Claim(0));
    Quests::Note(QKind::Flatten, 40);
    Quests::Note(QKind::Flatten, 40);
    EXPECT_EQ(Quests::Have(0), 50);
    EXPECT_EQ(Sent("quest_done"), 1);
    EXPECT_TRUE(Quests::Claim(0));
    EXPECT_FALSE(Quests::Claim(0));
    EXPECT_EQ(Coins::Balance(), 100);
    EXPECT_EQ(Season::XP(), 120);
    GoTo(DayStart(11));
    EXPECT_EQ(Quests::Have(0), 0);
}

TEST_F(Rewards, TheFirstPassRunsForAMonthFromTheInstallation) {
    struct Case {
        DateTime start, end, nextEnd;
    };
    for (const Case& c :
         {Case{DateTime::Of(2026, 10, 20, 10), DateTime::Of(2026, 11, 20, 7), DateTime::Of(2026, 12, 1)},
          Case{DateTime::Of(2026, 10, 25, 10), DateTime::Of(2026, 12, 1), DateTime::Of(2027, 1, 1)}}) {
        Store::DeleteAll();
        GoTo(c.start);
        Season::Check();
        EXPECT_TRUE(Season::PassFirst());
        EXPECT_EQ(Season::PassEnds(), c.end);
        GoTo(c.end);
        Season::Check();
        EXPECT_FALSE(Season::PassFirst());
        EXPECT_EQ(Season::PassEnds(), c.nextEnd);
    }
}

TEST_F(Rewards, ASeasonIsSettledOnce) {
    GoTo(DateTime::Of(2026, 10, 20));
    Duel::SetRP(1000);
    Duel::SetMatchPoints(300);
    Season::NoteLeague(5);
    EXPECT_FALSE(Season::Check());
    GoTo(DateTime::Of(2026, 12, 2));
    EXPECT_TRUE(Season::Check());
    EXPECT_FALSE(Season::Check());
    EXPECT_EQ(Coins::Balance(), 4000 + 875);
    EXPECT_EQ(Gems::Balance(), 100);
    EXPECT_EQ(Duel::RP(), 550);
    EXPECT_EQ(Duel::MatchPoints(), 200);
    EXPECT_EQ(Season::Peak(), -1);
}

// Whatever the clock shows meanwhile: each month that passes is settled once.
TEST_F(Rewards, AClockThatGoesAstrayEndsNoSeasonTwice) {
    struct Case {
        const char* what;
        std::vector<int> months;  // as the clock shows them, since October 2026
        int settled;
    };
    const Case cases[] = {
        {"a month behind", {2, 1, 2, 1, 2, 1, 2, 3}, 1},
        {"months behind", {6, 1, 6, 0, 6, 3, 6, 7}, 1},
        {"without a date", {6, -681, 6, -681, 7, 8}, 2},
        {"a month ahead", {2, 3, 2, 3, 4}, 2},
        {"years ahead", {2, 900, 2, 900, 2, 3, 4}, 2},
        {"years ahead until the next month", {2, 900, 3, 4}, 2},
        {"behind and ahead in turns", {4, 3, 4, 900, 2, 4, 5, 1, 5, 6}, 2},
    };
    for (const Case& c : cases) {
        Store::DeleteAll();
        events.clear();
        Duel::SetRP(1000);
        for (size_t i = 0; i < c.months.size(); i++) {
            const int id = 2026 * 12 + 9 + c.months[i];
            GoTo(DateTime::Of(id / 12, id % 12 + 1, 2));
            Season::Check();
            if (i == 0) Season::NoteLeague(5);
        }
        EXPECT_EQ(Sent("season_reward"), c.settled) << c.what;
        EXPECT_EQ(Gems::Balance(), 100) << c.what;  // for the one league that was reached
    }
}

TEST_F(Rewards, ABoughtPassOutlivesAClockThatGoesAstray) {
    GoTo(DateTime::Of(2027, 1, 30));
    Season::AddXP(2'500, "quest");
    Gems::Add(500, "season");
    EXPECT_TRUE(Season::Buy());
    EXPECT_TRUE(Season::Claim(1, true));
    const DateTime today = DateTime::Of(2027, 3, 1), end = Season::PassEnds();
    const std::vector<DateTime> ways[] = {{DateTime::Of(1970, 1, 1)},
                                          {DateTime::Of(2026, 11, 5)},
                                          {DateTime::Of(2099, 1, 1)},
                                          {DateTime::Of(2026, 12, 5), DateTime::Of(2026, 11, 5)},
                                          {DateTime::Of(2027, 7, 5), DateTime::Of(2099, 1, 1)}};
    for (const std::vector<DateTime>& way : ways) {
        for (DateTime astray : way) {
            GoTo(astray);
            Season::Check();
            EXPECT_EQ(Season::Premium(), astray < today);
            if (Season::PassEnds() != end) Season::AddXP(1'000, "quest");
        }
        GoTo(today);
        Season::Check();
        EXPECT_EQ(Season::PassEnds(), end);
        EXPECT_EQ(Season::XP(), 2'500);
        EXPECT_TRUE(Season::Premium());
        EXPECT_TRUE(Season::Claimed(1, true));
    }
}

TEST_F(Rewards, PassTiersAreClaimedOnceAndThePaidOnesAfterBuying) {
    GoTo(DateTime::Of(2027, 5, 3));  // a month without skins of its own
    Season::AddXP(29'999, "quest");
    EXPECT_EQ(Season::Tier(), 29);
    EXPECT_FALSE(Season::Claim(30, false));
    EXPECT_FALSE(Season::Claim(0, false));
    EXPECT_TRUE(Season::Claim(1, false));
    EXPECT_FALSE(Season::Claim(1, false));
    EXPECT_EQ(Coins::Balance(), 300);
    EXPECT_FALSE(Season::Claim(1, true));
    Gems::Add(1000, "season");
    EXPECT_TRUE(Season::Buy());
    EXPECT_FALSE(Season::Buy());
    EXPECT_TRUE(Season::Claim(1, true));
    EXPECT_EQ(Coins::Balance(), 300 + 800);
    EXPECT_EQ(Gems::Balance(), 500 + 50);  // in place of the colourway
    EXPECT_EQ(Season::ToClaim(), 28 + 28);
    Season::AddXP(1, "quest");
    EXPECT_EQ(Season::Claim(30, false)->coins, 500);
    EXPECT_EQ(Season::Words(Season::Paid(30)), "Titan crate + 160 gems");
}

TEST_F(Rewards, TheCalendarWaitsForMissedDays) {
    const int coins[] = {150, 200, 0, 300, 400, 0, 0, 150};
    for (int i = 0; i < 8; i++) {
        GoTo(DayStart(20 + 2 * i));
        EXPECT_EQ(Calendar::Claim(i == 2), coins[i]);
        EXPECT_EQ(Calendar::LastChest.has_value(), i == 6);
        EXPECT_EQ(Calendar::Claim(false), 0);
    }
    EXPECT_EQ(Parts::Count(), 20 + 15 + 10);
    EXPECT_EQ(Sent("chest_opened"), 1);
}

TEST_F(Rewards, CityDaysPayByTheirNumber) {
    for (int day = 1; day <= 28; day++) {
        GoTo(DayStart(30 + 3 * day));
        std::optional<CityStreak::Prize> prize = CityStreak::Note();
        EXPECT_FALSE(CityStreak::Note());
        EXPECT_EQ(prize.has_value(), day == 3 || day % 7 == 0) << day;
        if (prize && day > 3) EXPECT_EQ(prize->contents.kind, day == 14 ? 2 : 1) << day;
    }
}
