// Clicks that come faster than the player sees what they lead to.
#include <gtest/gtest.h>

#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class QuickClicks : public testing::Test {
protected:
    QuickClicks() {
        Progress::Win(0, 1);
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        game.Until([] { return Hud::live && Hud::live->At(Menu::Title) && !Hud::live->intro.rect; });
    }

    static Hud& Screen() { return *Hud::live; }
    // Six a second at one place, or fewer, whatever comes to lie there.
    void Click(const Rect& node, int times, int pause = 6) {
        const auto corners = node.Corners();
        Input::FeedMouse((corners[0] + corners[2]) / 2.0f);
        for (; times > 0; --times) {
            Input::FeedButton(MouseButton::Left, true);
            game.Frames(4);
            Input::FeedButton(MouseButton::Left, false);
            game.Frames(pause);
        }
    }

    test::GameHome home;
    test::GameDriver game{{.width = 720, .height = 1280, .graphics = false}};
};

}  // namespace

TEST_F(QuickClicks, PressNothingThatHasJustComeToTheFront) {
    const Rect& claim = Screen().calendar.claim->rect;
    Click(claim, 2);  // the whole title is a button
    EXPECT_TRUE(Screen().calendar.IsOpen() && Calendar::CanClaim());
    ASSERT_TRUE(game.Click(claim));
    EXPECT_FALSE(Calendar::CanClaim());

    Screen().gems.Open();
    game.Seconds(1);
    Click(*Screen().gems.card->Child("panel")->Child("btn Close"), 2);  // above the way into a city
    game.Seconds(1);
    EXPECT_TRUE(Screen().At(Menu::Hub) && !Screen().gems.IsOpen());
}

TEST_F(QuickClicks, PressNothingThatOpensByItself) {
    game.Press(KeyCode::Enter);
    Screen().calendar.Close();
    game.Seconds(1);
    Screen().gems.Open();
    game.Frame();
    Click(*Screen().gems.card->Child("panel")->Child("btn Close"), 1);
    EXPECT_TRUE(Screen().gems.IsOpen());
}

TEST_F(QuickClicks, AndTheSecondPressOfAKeyLeadNoFurther) {
    game.Press(KeyCode::Enter);
    Screen().calendar.Close();
    game.Seconds(1);
    Screen().quests.Open();
    game.Seconds(1);
    for (int i = 0; i < 2; ++i) {
        Input::FeedKey(KeyCode::Enter, true);
        game.Frames(3);
        Input::FeedKey(KeyCode::Enter, false);
        game.Frames(3);
    }
    game.Seconds(2);
    EXPECT_TRUE(Screen().At(Menu::Hub));
}

// Three a second: whoever knows the menu needs no time to look.
TEST_F(QuickClicks, CountAtAnotherPlace) {
    game.Press(KeyCode::Enter);
    Screen().calendar.Close();
    game.Seconds(1);
    const auto close = [](const Rect* card) { return card->Child("panel")->Child("btn Close"); };
    for (int i = 0; i < 3; ++i) {
        Click(*Screen().hub.questsB, 1);
        game.Frames(10);
        ASSERT_TRUE(Screen().quests.IsOpen()) << i;
        Click(*close(Screen().quests.card), 1);
        game.Frames(10);
        ASSERT_FALSE(Screen().quests.IsOpen()) << i;
    }
}

TEST_F(QuickClicks, CountOnAButtonThatStays) {
    game.Press(KeyCode::Enter);
    Screen().calendar.Close();
    Screen().kaiju.Open();
    ASSERT_TRUE(game.Click(Screen().kaiju.tabs[2]->rect));
    const int before = Skins::IndexOf(Sim::I->kaiju.skin);
    Click(*Screen().kaiju.pages[2]->Child("steps")->Children()[1], 3);
    EXPECT_EQ(Skins::IndexOf(Sim::I->kaiju.skin), before + 3);
}

TEST_F(QuickClicks, OfARunLeaveTheCardThatEndsIt) {
    for (const bool won : {false, true}) {
        Sim& sim = game.Play(0);
        game.Seconds(1);
        const Rect& card = won ? *Screen().win.card : *Screen().end.card;
        const Rect& next = won ? *Screen().win.buttons[0].node : *Screen().end.buttons[1].node;
        if (won) {
            sim.G.state = GS::Won;
            Screen().win.Ended();
        } else {
            sim.EndGame();
        }
        Click(next, 4);
        EXPECT_TRUE(card.active);
        EXPECT_TRUE(game.Click(next));
        EXPECT_FALSE(card.active);
    }
}

// Three a second: slower than a double click, and nobody keeps time exactly.
TEST_F(QuickClicks, OfARunGoOnInTheirRhythmButWhoPausesOrInsistsIsHeard) {
    for (const bool insists : {false, true}) {
        Sim& sim = game.Play(0);
        const Rect &card = *Screen().end.card, &next = *Screen().end.buttons[1].node;
        Click(next, 1, 24);
        sim.EndGame();
        Click(next, 5, 16);
        EXPECT_TRUE(card.active);
        if (!insists) game.Frames(20);
        Click(next, insists ? 3 : 1, 16);
        EXPECT_FALSE(card.active);
    }
}
