#include <gtest/gtest.h>

#include <cmath>
#include <optional>
#include <utility>

#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Duel/PromotionCard.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
using Card = DuelEndView::Kind;

namespace {

// Plays whole duels on the screen, with the mouse or with fingers.
class DuelScreen : public testing::TestWithParam<bool> {
protected:
    DuelScreen() {
        Input::HasTouchscreen = GetParam();
        game.emplace(test::GameDriver::Options{.graphics = false});
        Input::HasTouchscreen = GetParam();
        Progress::Win(0, 7);
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        Store::SetInt(Calendar::K_LAST, Daily::Today());  // nothing pops up at home
        Store::SetInt(LadderScreen::K_SEEN, 1);
        Hud::TitleSeen = true;
        game->Until([] {
            return Sim::I && Sim::I->warmFrames <= 0 && Hud::live->At(Menu::Hub) && !Hud::live->cover &&
                   !Hud::live->intro.rect;
        });
    }
    ~DuelScreen() override {
        game.reset();
        Input::HasTouchscreen = false;
        Duel::Rival.reset();
        Duel::LastRun.reset();
        Duel::LastPath.clear();
    }

    static Hud& Screen() { return *Hud::live; }
    void Press(const Rect& node) {
        if (!GetParam()) {
            ASSERT_TRUE(game->Click(node)) << node.name;
            return;
        }
        const auto corners = node.Corners();
        ASSERT_TRUE(node.Visible());
        game->Tap((corners[0] + corners[2]) / 2.0f);
    }
    // Through the lobby, where there is one. Then nothing covers the screen any more.
    bool Racing(bool replay) {
        if (!replay) {
            if (!game->Until([] { return Hud::live && Screen().At(Menu::Lobby) && !Screen().cover; }, 10)) return false;
            Press(Screen().lobby.go->rect);
        }
        auto racing = [=] {
            return Hud::live && Sim::I->G.state == GS::Play && Sim::I->duel.Replaying() == replay && !Screen().cover;
        };
        return game->Until(racing, 10);
    }
    // The last half second, after which the player is ahead by that much.
    void Finish(double ahead) {
        Sim& sim = *Sim::I;
        game->Seconds(1);
        sim.G.t = Duel::LENGTH - 0.5f;
        game->Until([&] {
            sim.G.damage = static_cast<float>(Duel::Rival->score * std::pow(10, ahead / 2));
            return sim.G.state == GS::Over;
        });
    }
    bool Shows(Card card) {
        return game->Until([=] { return Hud::live && Screen().duelEnd.card->active && Screen().duelEnd.kind == card; },
                           10);
    }
    bool AtHome() {
        return game->Until([] { return Hud::live && Screen().At(Menu::Hub); }, 10);
    }
    void Wait() { game->Seconds(1.6f); }  // until the card takes keys, too

    test::GameHome home;
    std::optional<test::GameDriver> game;
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Hands, DuelScreen, testing::Bool(),
                         [](const auto& touch) { return touch.param ? "Touch" : "Mouse"; });

TEST_P(DuelScreen, LeadsFromTheTitleThroughAResultTheRivalsRunAndARematchHome) {
    Press(*Screen().hub.duelGo->Child("btn Duel"));
    ASSERT_TRUE(Racing(false));
    const std::string rival = Duel::KeyOf(Duel::Rival.get());
    Finish(-0.09);
    ASSERT_TRUE(Shows(Card::Result));
    EXPECT_TRUE(Screen().duelEnd.row2->active);
    const double mine = Sim::I->G.damage;
    Wait();
    EXPECT_GT(Sim::I->partMon.x, 0.4f) << "the kaiju stands beside the card";
    Press(*Screen().duelEnd.buttons[1].node);  // see how they won
    ASSERT_TRUE(Racing(true));
    game->Seconds(0.5f);
    Press(*Screen().duel.replayButtons->Child("btn Skip"));
    ASSERT_TRUE(Shows(Card::Replay));
    Wait();
    Press(*Screen().duelEnd.buttons[0].node);
    ASSERT_TRUE(Shows(Card::Again));
    EXPECT_EQ(DuelWays::EndNow(Screen()).you, mine);
    Wait();
    Press(*Screen().duelEnd.buttons2[0].node);  // rematch
    ASSERT_TRUE(Racing(false));
    EXPECT_EQ(Duel::KeyOf(Duel::Rival.get()), rival);
    Finish(-0.09);
    ASSERT_TRUE(Shows(Card::Result));
    EXPECT_FALSE(Screen().duelEnd.row2->active);  // only once
    Wait();
    Press(*Screen().duelEnd.buttons[2].node);
    EXPECT_TRUE(AtHome());
}

// Whoever still hammers on the kaiju when the time is up stands before the result.
TEST_P(DuelScreen, HidesNothingFromAThumbThatIsStillFighting) {
    Store::SetInt("vantorel.duel.played", 3);  // the first add-on, which leads home, was given
    Press(*Screen().hub.duelGo->Child("btn Duel"));
    std::string before;
    for (int duel = 0; duel < 10; ++duel) {
        ASSERT_TRUE(Racing(false));
        const std::string rival = Duel::KeyOf(Duel::Rival.get());
        EXPECT_NE(rival, std::exchange(before, rival)) << "the next duel is against somebody else";
        Finish(duel % 2 == 0 ? 0.5 : -0.5);
        const Hud* screen = Hud::live;
        const auto corners = Screen().duelEnd.buttons[0].node->Corners();
        const Vec2 next = (corners[0] + corners[2]) / 2.0f;
        float shown = 0;
        for (int frame = 0; shown < 0.5f && frame < 900; ++frame) {
            const bool down = frame % 8 < 4;
            Input::FeedKey(KeyCode::Space, down);
            Input::FeedKey(KeyCode::J, down);
            if (frame % 8 == 0) Input::FeedTouch(5, TouchPhase::Down, next);
            if (frame % 8 == 4) Input::FeedTouch(5, TouchPhase::Up, next);
            game->Frame();
            if (Screen().duelEnd.card->active) shown += test::GameDriver::Step;
        }
        Input::FeedKey(KeyCode::Space, false);
        Input::FeedKey(KeyCode::J, false);
        Input::FeedTouch(5, TouchPhase::Cancelled, next);
        game->Frame();
        ASSERT_TRUE(Hud::live == screen && Screen().duelEnd.card->active) << duel;
        Wait();
        while (Screen().cards.Back()) Wait();  // a promotion
        if (duel % 2 == 0)
            Press(*Screen().duelEnd.buttons[0].node);
        else
            game->Press(KeyCode::Enter);
        game->Frames(3);
    }
}

TEST_P(DuelScreen, EscapeAndEnterAlwaysLeadOn) {
    const bool enter = GetParam();
    auto key = [&] {
        Wait();
        game->Press(enter ? KeyCode::Enter : KeyCode::Escape);
    };
    Press(*Screen().hub.duelGo->Child("btn Duel"));
    ASSERT_TRUE(Racing(false));
    Finish(-0.5);
    ASSERT_TRUE(Shows(Card::Result));
    Wait();
    Press(*Screen().duelEnd.buttons[1].node);
    ASSERT_TRUE(Racing(true));
    Sim::I->duel.SkipReplay();
    ASSERT_TRUE(Shows(Card::Replay));
    key();
    ASSERT_TRUE(Shows(Card::Again));
    key();
    if (enter)
        EXPECT_TRUE(Racing(false));
    else
        EXPECT_TRUE(AtHome());
}

TEST_P(DuelScreen, LeadsToWhatTheResultAdvisesAndToTheLeagues) {
    Store::SetInt("vantorel.duel.best", 5);  // no first rewards
    Duel::SetRP(Duel::LeagueRP(2) - 20);     // too weak for that league
    for (const bool promoted : {false, true}) {
        if (promoted) Duel::SetRP(Duel::LeagueRP(1) - 20);
        Press(*Screen().hub.duelGo->Child("btn Duel"));
        ASSERT_TRUE(Racing(false));
        Finish(0.5);
        ASSERT_TRUE(Shows(Card::Result));
        Wait();
        if (promoted)
            Press(*Screen().promotion.card->Child("panel")->Child("btn All leagues"));
        else
            Press(*Screen().duelEnd.buttons2[1].node);
        ASSERT_TRUE(game->Until(
            [=] { return Hud::live && (promoted ? Screen().At(Menu::Ladder) : Screen().At(Menu::Kaiju)); }, 10));
        Wait();
        Screen().Back();
        EXPECT_TRUE(AtHome());
        Wait();
    }
}

TEST_P(DuelScreen, SaysThatARunCantBeHadAndLeadsOn) {
    const auto rival = std::make_shared<DuelRec>(*Duel::Full(Duel::Bundled()[0]));
    rival->trackOnly = true;  // from a player of whom no more is here, while the service is off
    DuelLevel::LoadDuel(rival->seed, rival, nullptr, true);
    game->Frames(3);
    ASSERT_TRUE(Racing(false));
    Finish(-0.5);
    ASSERT_TRUE(Shows(Card::Result));
    Wait();
    Press(*Screen().duelEnd.buttons[1].node);
    Wait();
    EXPECT_FALSE(Screen().duelEnd.buttons[1].node->interactable);
    Press(*Screen().duelEnd.buttons[1].node);
    EXPECT_TRUE(Screen().duelEnd.card->active);
    Press(*Screen().duelEnd.buttons[0].node);
    EXPECT_TRUE(Racing(false));
}

TEST_P(DuelScreen, TellsAChangedLeadAtMostEveryFourSeconds) {
    Press(*Screen().hub.duelGo->Child("btn Duel"));
    ASSERT_TRUE(Racing(false));
    Sim& sim = *Sim::I;
    sim.G.t = 20;
    // How often the news spoke of it while the player had that part of the rival's score.
    auto told = [&](float seconds, float part) {
        int times = 0;
        for (float passed = 0; passed < seconds; passed += test::GameDriver::Step) {
            sim.G.damage = part * Duel::Rival->ScoreAt(sim.G.t);
            const float before = Screen().duel.news.left;
            game->Frame();
            times += Screen().duel.news.left > before && Screen().duel.news.rank == 2;
        }
        return times;
    };
    EXPECT_EQ(told(1, 1.2f), 0);  // somebody has to lead first
    EXPECT_EQ(told(1, 0.8f), 1);
    EXPECT_EQ(told(1, 1.2f), 0);
    EXPECT_EQ(told(3, 1.02f), 0);  // too close to tell
    EXPECT_EQ(told(1, 0.8f), 1);
}
