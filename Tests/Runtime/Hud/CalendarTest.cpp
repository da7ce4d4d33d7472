// What pops up on the hub by itself: the daily reward, the question about reminders, beaten runs.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Engine/Clock.h"
#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/Hud/Home/BeatenCard.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Home/ReminderCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/Services.h"

using namespace vantorel;
using testing::EndsWith, testing::HasSubstr, testing::StartsWith;

namespace {

class HubPops : public testing::Test {
protected:
    HubPops() {
        phone.status = "obtained";
        phone.purposes = "1";
        phone.adsAllowed = phone.adReady = true;
        phone.answer.Complete("");
        Hud::TitleSeen = true;
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        Progress::Win(0, 1);
        Sim::Plays = 0;
        Home();
    }
    ~HubPops() override { OnlineDuels::Inbox.clear(); }

    // The menu anew, as after a run.
    void Home() {
        Level::LoadCity(0, false, false);
        game.Frames(3);
        ASSERT_TRUE(
            game.Until([] { return Hud::live->At(Menu::Hub) && !Hud::live->cover && !Hud::live->intro.rect; }, 10));
        game.Frames(2);
    }
    void NextDay() {
        Clock::SetUtc(Clock::Utc() + TimeSpan::Days(1));
        game.Frames(2);
    }
    static Hud& Screen() { return *Hud::live; }
    static const CalendarCard& Card() { return Hud::live->calendar; }

    test::GameHome home;
    test::GameDriver game{{.graphics = false, .utc = DateTime::Of(2026, 11, 13, 12)}};
    test::Services phone;
};

}  // namespace

TEST_F(HubPops, TheDailyRewardIsOfferedOnceADayAndWaits) {
    ASSERT_TRUE(Screen().calendar.IsOpen());
    EXPECT_THAT(Card().sub->text, StartsWith("Day 1 of 7"));
    Screen().Back();
    game.Seconds(0.5f);
    EXPECT_FALSE(Screen().calendar.IsOpen());
    Home();
    ASSERT_TRUE(Screen().calendar.IsOpen()) << "after a run it is offered again";
    game.Press(KeyCode::Enter);
    EXPECT_FALSE(Screen().calendar.IsOpen());
    EXPECT_EQ(Coins::Balance(), 150);

    Screen().calendar.Open();
    EXPECT_THAT(Card().sub->text, StartsWith("Tomorrow, day 2: 200 coins"));
    EXPECT_EQ(Card().tiles[1].day->text, "Next");
    NextDay();  // while it is open
    EXPECT_EQ(Card().tiles[1].day->text, "Day 2");
    game.Press(KeyCode::Enter);
    EXPECT_EQ(Coins::Balance(), 350);
}

TEST_F(HubPops, AnAdDoublesTheDayAndAFailedOneCostsNothing) {
    ASSERT_TRUE(game.Click(Card().twice->rect));
    phone.ad.rewarded();
    phone.ad.closed();
    EXPECT_EQ(Coins::Balance(), 300);
    EXPECT_FALSE(Screen().calendar.IsOpen());
    phone.adReady = true;
    NextDay();
    ASSERT_TRUE(Screen().calendar.IsOpen());
    ASSERT_TRUE(game.Click(Card().twice->rect));
    phone.ad.closed();
    game.Seconds(1.1f);
    EXPECT_EQ(Coins::Balance(), 500);
}

TEST_F(HubPops, TheSeventhDayOpensACrateAndTheDaysBeginAnew) {
    Store::SetInt(Calendar::K_STEP, 6);
    game.Frame();
    EXPECT_TRUE(Card().tiles[5].tick->active);
    EXPECT_FALSE(Card().twice->rect.active);
    game.Press(KeyCode::Enter);
    ASSERT_TRUE(Screen().reveal.IsOpen());
    Screen().cards.Back();
    Screen().calendar.Open();
    EXPECT_FALSE(Card().tiles[0].tick->active);
    EXPECT_EQ(Card().tiles[0].day->text, "Next");
}

TEST_F(HubPops, RemindersAreOfferedOnceInAQuietMoment) {
    auto asks = [&] {
        game.Seconds(1.5f);
        return Screen().reminder.IsOpen();
    };
    Screen().Back();
    Sim::Plays = 1;
    EXPECT_FALSE(asks()) << "the daily reward was there before";
    Calendar::Claim(false);
    Sim::Plays = 0;
    Home();
    EXPECT_FALSE(asks()) << "nothing was played yet";
    Sim::Plays = 1;
    ASSERT_TRUE(asks());
    Screen().Back();
    EXPECT_FALSE(Notify::ShouldAsk() || Notify::Wanted());
    Home();
    EXPECT_FALSE(asks());
}

TEST_F(HubPops, SaysHowLongACrateTakes) {
    EXPECT_FALSE(CrateTray::Opening());
    Chests::Put(ChestKind::Supply, 0, "test");  // the first one takes minutes
    Clock::SetUtc(Clock::Utc() + TimeSpan::Minutes(5));
    Chests::Open(0);
    Chests::Put(ChestKind::Supply, 0, "test");
    const DateTime end{Chests::Get(0).end};
    const std::pair<TimeSpan, const char*> times[] = {{TimeSpan::Minutes(61), "1 h 1 min"},
                                                      {TimeSpan::Minutes(60), "1 h"},
                                                      {TimeSpan::Minutes(59), "59 min"},
                                                      {TimeSpan::Seconds(30), "1 min"}};
    for (const auto& [left, text] : times) {
        Clock::SetUtc(end - left);
        ASSERT_TRUE(CrateTray::Opening());
        EXPECT_EQ(CrateTray::Opening()->left, text);
    }
}

TEST_F(HubPops, BeatenRunsAreToldUntilTheyAreSeen) {
    for (int i = 0; i < 5; ++i) OnlineDuels::Inbox.push_back({.name = "Iron Maw"});
    game.Frames(2);
    EXPECT_FALSE(Screen().beaten.card) << "one thing at a time";
    Screen().Back();
    game.Frames(2);
    ASSERT_TRUE(Screen().beaten.IsOpen());
    EXPECT_THAT(Screen().beaten.runs->text,
                testing::AllOf(HasSubstr("Iron Maw beat your run in"), EndsWith("…and 2 more")));
    game.Press(KeyCode::Enter);
    game.Frames(2);
    EXPECT_FALSE(Screen().beaten.IsOpen());
    EXPECT_TRUE(OnlineDuels::Inbox.empty());
}
