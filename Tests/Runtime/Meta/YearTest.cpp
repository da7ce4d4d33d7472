// A player's two hundred days: wins and losses, missed days, claims, purchases, a process killed between frames.

#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <set>

#include "Engine/Store.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Upgrades.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

class Year : public test::Player {
protected:
    std::mt19937 chance{7};
    test::TempFolder folder;
    std::set<std::string> paid;  // every claim, by what it was for

    int Dice(int sides) { return static_cast<int>(chance() % sides); }

    void ClaimOnce(const std::string& what, const std::function<bool()>& claim) {
        if (claim()) EXPECT_TRUE(paid.insert(what).second) << "paid twice: " << what;
    }

    // What a screen can do in one frame. The process may die after any of them.
    void Frame() {
        switch (Dice(12)) {
            case 0: {
                int pick = Dice(2) ? Progress::Frontier() : Dice(Progress::Picks());
                if (Progress::IsUnlocked(pick) && Dice(3) > 0) Progress::Win(pick, Dice(8));
                Coins::Add(Dice(300), "level");
                Season::AddXP(Eco::XP_LEVEL_WIN, "level");
                break;
            }
            case 1:
                Progress::Record(Progress::EndlessOf(Dice(6)), static_cast<float>(Dice(100)) / 10);
                CityStreak::Note();
                break;
            case 2:
                if (!Duel::Open()) break;
                Duel::SetRP(Duel::RP() + Dice(60) - 20);
                Season::NoteLeague(Duel::League());
                if (Dice(2)) Chests::FromWin(Duel::League());
                break;
            case 3:
                ClaimOnce("calendar " + std::to_string(Daily::Today()), [&] {
                    int before = Sent("calendar_claim");
                    Calendar::Claim(false);
                    return Sent("calendar_claim") > before;
                });
                break;
            case 4:
                Quests::Note(QKind(Dice(static_cast<int>(QKind::COUNT))), 1 + Dice(30));
                break;
            case 5: {
                int i = Dice(3);
                ClaimOnce("quest " + std::to_string(Daily::Today()) + "/" + std::to_string(i),
                          [&] { return Quests::Claim(i); });
                break;
            }
            case 6: {
                int tier = 1 + Dice(30);
                bool track = Dice(2);
                std::string end = std::to_string(Season::PassEnds().ticks);
                ClaimOnce("pass " + end + "/" + std::to_string(tier) + (track ? "p" : "f"),
                          [&] { return Season::Claim(tier, track).has_value(); });
                break;
            }
            case 7:
                Upgrades::Buy(Stat(Dice(5)));
                break;
            case 8:
                AddOns::LevelUp(AddOn(Dice(5)));
                break;
            case 9:
                Season::Buy();
                break;
            case 10:
                Gems::BuyCoins(Dice(3));
                break;
            case 11:
                Chests::Open(Dice(4));
                break;
        }
        EXPECT_GE(Store::Int("vantorel.coins"), 0);
        EXPECT_GE(Store::Int("vantorel.gems"), 0);
        EXPECT_GE(Store::Int("vantorel.parts"), 0);
    }
};

TEST_F(Year, NothingIsPaidTwiceAndEveryCrateOpens) {
    Store::Open(folder.path / "store");
    for (int day = 0; day < 200; day++) {
        if (Dice(5) == 0) continue;
        GoTo(DayStart(day) + TimeSpan::Minutes(Dice(600)));
        for (int frame = 0; frame < 40; frame++) {
            Frame();
            Pass(TimeSpan::Minutes(Dice(20)));
            if (Dice(100) > 0) continue;
            Store::Flush();
            Store::Close();
            Store::Open(folder.path / "store");
        }
    }
    EXPECT_GT(Progress::WonCount(), 5);
    EXPECT_GT(paid.size(), 100u);

    // Once with the clock a year ahead, once a month back, each put right at the next start.
    DateTime real = now;
    for (double days : {365.0, -30.0}) {
        GoTo(real.AddDays(days));
        Season::Check();
        Quests::Refresh();
        Chests::FromWin(0);
        GoTo(real);
        Chests::Tick();
        for (int opened = 0; opened < 5 && Chests::Count() > 0; opened++) {
            Pass(TimeSpan::Hours(10));
            int before = Chests::Count() + !Chests::Waiting().Empty();
            for (int i = Chests::SLOTS - 1; i >= 0; i--) Chests::Open(i);
            EXPECT_LT(Chests::Count() + !Chests::Waiting().Empty(), before);
        }
        EXPECT_EQ(Chests::Count(), 0);
        real = now;
    }
}

TEST_F(Year, AStartWithTheDateAheadStopsNothingLater) {
    GoTo(DayStart(400));
    Season::Check();
    Calendar::Claim(false);
    Daily::Record(0, Daily::Today(), 9);

    GoTo(DayStart(35));
    Season::Check();
    EXPECT_EQ(Season::PassId(), Season::Id());
    EXPECT_EQ(Season::PassEnds(), Season::Ends());
    EXPECT_GT(Calendar::Claim(false), 0);
    EXPECT_FALSE(Calendar::CanClaim());
    EXPECT_TRUE(Daily::Record(0, Daily::Today(), 7));
    EXPECT_EQ(Daily::Best(0), 7);
    EXPECT_EQ(Daily::Streak(), 1);
}
