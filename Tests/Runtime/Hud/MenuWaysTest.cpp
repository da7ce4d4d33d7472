// From one screen of the menu to the next, with keys and mouse.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>

#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/LossCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class MenuWays : public testing::Test {
protected:
    MenuWays() {
        game.Until([] { return Hud::live && Hud::live->At(Menu::Title) && !Hud::live->intro.rect; });
    }

    void ToTheFirstMap() {
        game.Press(KeyCode::Enter);
        ASSERT_TRUE(Hud::live->At(Menu::Map) && Hud::TitleSeen);
        game.Seconds(1);
        ASSERT_EQ(Hud::live->frozen.stage, 0);
    }
    // With the left button of the mouse.
    void Drag(Vec2 way) {
        const Vec2 from(640, 560);
        Input::FeedMouse(from);
        Input::FeedButton(MouseButton::Left, true);
        for (int i = 1; i <= 10; ++i) {
            game.Frame();
            Input::FeedMouse(from + way * (static_cast<float>(i) / 10));
        }
        game.Frame();
        Input::FeedButton(MouseButton::Left, false);
        game.Frames(2);
    }
    bool Playing(int pick) {
        return game.Until([=] { return Hud::live && Sim::I->G.state == GS::Play && Level::CityIndex == pick; }, 5);
    }

    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(MenuWays, TheMapTurnsItsPageFarOutAndMovesCloseBy) {
    ToTheFirstMap();
    MapScreen& map = Hud::live->map;
    Drag({-300, 20});
    EXPECT_EQ(map.page, 1);
    Drag({300, 20});
    EXPECT_EQ(map.page, 0);
    Input::FeedWheel({0, 3});
    game.Frames(2);
    EXPECT_LT(map.world->zoom, 0.8f);
    const float pan = map.world->pan;
    Drag({-300, 20});
    EXPECT_EQ(map.page, 0);
    EXPECT_GT(map.world->pan, pan);
    Input::FeedWheel({0, -3});
    game.Frames(2);
    EXPECT_EQ(map.world->zoom, 1);
    EXPECT_EQ(map.world->pan, 0);
}

TEST_F(MenuWays, TheWheelBringsNearerWhatLiesBelowTheMouse) {
    ToTheFirstMap();
    game.Seconds(2);
    const MapWorld& map = *Hud::live->map.world;
    const MapSlot& town = *MapWorld::SlotOf(2);
    auto seenAt = [&] { return Vec2(map.cam->ToViewport({town.ox, 0, town.oz})) * Vec2(1280, 720); };
    const Vec2 mouse = seenAt();
    Input::FeedMouse(mouse);
    Input::FeedWheel({0, 3});
    game.Seconds(1);
    EXPECT_LT(map.zoom, 0.8f);
    EXPECT_LT(glm::distance(seenAt(), mouse), 20);
}

TEST_F(MenuWays, WhoseProgressIsDamagedIsToldBeforeItBegins) {
    const test::TempFolder folder;
    Files::Write(folder.path / "progress", "torn");
    Store::Open(folder.path / "progress");
    game.Frame();
    EXPECT_TRUE(Hud::live->loss.IsOpen());
    game.Press(KeyCode::Enter);
    EXPECT_FALSE(Hud::live->loss.IsOpen());
    EXPECT_TRUE(Hud::live->At(Menu::Title));
    Level::LoadCity(1, false, true);  // another city behind the title
    game.Frames(2);
    ASSERT_TRUE(game.Until([] { return Hud::live && Hud::live->At(Menu::Title); }, 5));
    game.Seconds(0.5f);
    EXPECT_FALSE(Hud::live->loss.IsOpen()) << "told once";
    ToTheFirstMap();
    Store::Close();
}

TEST_F(MenuWays, FromTheMapIntoATownAndAfterAWinIntoTheNext) {
    ToTheFirstMap();
    game.Press(KeyCode::Enter);
    EXPECT_GE(Hud::live->map.diving, 0);
    ASSERT_TRUE(Playing(0));
    EXPECT_TRUE(Sim::I->portal.Arriving());
    game.Seconds(1);
    EXPECT_FALSE(Hud::Carry) << "its frame is let go";

    Store::SetInt(RivalShow::K_CHOSEN, 1);
    Progress::Win(0, 1);
    Sim::I->G.state = GS::Won;
    Hud::live->win.Ended();
    Hud::live->win.Continue();
    game.Frames(3);
    EXPECT_TRUE(Hud::live->At(Menu::Map) && Sim::I->G.state == GS::Title);
    EXPECT_GT(Hud::live->frozen.alpha, 0.8f) << "the map opens behind the last frame";
    game.Seconds(1);
    game.Press(KeyCode::Enter);
    ASSERT_TRUE(Playing(1));
    EXPECT_TRUE(Sim::I->portal.Arriving());
    game.Seconds(1);
    EXPECT_FALSE(Hud::Carry);
}

namespace {

// Whoever picks another language in a run finds the same menu as somebody who kept his, only in that language.
class MenuAfterARun : public MenuWays, public testing::WithParamInterface<const char*> {
protected:
    MenuAfterARun() {
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        Store::SetInt(Calendar::K_LAST, Daily::Today());
        for (int pick = 0; pick < 3; ++pick) Progress::Win(pick, 1);
    }
    ~MenuAfterARun() override {
        L::Pick("en");
        L::Init();
    }

    static bool Reads(const Rect& rect, const std::string& text) {
        const Label* label = rect.Get<Label>();
        return rect.active && ((label && label->text.starts_with(text)) ||
                               std::ranges::any_of(rect.Children(), [&](const auto& c) { return Reads(*c, text); }));
    }
    // A text of the code, up to its first value.
    static bool Says(const char* english) {
        const std::string text = L::T(english);
        return Reads(*Hud::live->root, text.substr(0, text.find_first_of("<{")));
    }
    void Leave(int city, const std::function<void(Sim&, Hud&)>& way, Menu to) {
        L::Pick("en");
        Hud::HomeIsMap = true;
        Sim& sim = game.Play(city);
        game.Seconds(1);
        L::Pick(GetParam());
        sim.G.damage = 1e8f;
        sim.G.t = 61;
        way(sim, *Hud::live);
        ASSERT_TRUE(game.Until([=] { return Hud::live && Hud::live->At(to) && L::Lang == GetParam(); }, 5));
        EXPECT_EQ(Hud::live->choice.pick, city);
        game.Seconds(0.5f);
    }
    static void Quit(Sim& sim, Hud&) { sim.QuitToTitle(); }
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(, MenuAfterARun, testing::Values("en", "fr"), [](const auto& info) { return info.param; });

TEST_P(MenuAfterARun, OffersWhatItFollowsFrom) {
    constexpr const char* AGAIN = "Try again";
    Leave(2, Quit, Menu::Map);
    EXPECT_FALSE(Says(AGAIN));
    auto lose = [](Sim& sim, Hud& hud) {
        sim.EndGame();
        hud.end.ToMap();
    };
    Leave(2, lose, Menu::Map);
    EXPECT_TRUE(Says(AGAIN));
    if (GetParam() != std::string("en")) {
        ASSERT_TRUE(Hud::live->cover) << "the run dissolves";
        EXPECT_GT(Hud::live->cover->SiblingIndex(), Hud::live->map.card->SiblingIndex()) << "into the map";
    }
    auto win = [](Sim& sim, Hud& hud) {
        sim.portal.VictoryStars = 2;
        sim.G.state = GS::Won;
        hud.win.Ended();
        hud.win.Continue();
    };
    Leave(2, win, Menu::Map);
    EXPECT_TRUE(Hud::live->mapShow.on);
    EXPECT_FALSE(Says(AGAIN));
}

TEST_P(MenuAfterARun, TellsWhatADailyCityPaid) {
    constexpr const char* COUNTED = "Daily run counted: <color=#9cf3ff>M {0}</color> · today's best · +{1:N0} coins";
    const int daily = Progress::EndlessOf(0);
    Store::SetInt(CityStreak::K_DAYS, 6);
    Leave(daily, Quit, Menu::Map);
    EXPECT_TRUE(Hud::live->reveal.IsOpen());
    EXPECT_FALSE(Says(COUNTED));
    Hud::live->reveal.Close();
    game.Seconds(0.5f);
    EXPECT_TRUE(Says(COUNTED));

    auto tomorrow = [](Sim& sim, Hud& hud) {
        Clock::SetUtc(Clock::Utc() + TimeSpan::Days(1));
        Quit(sim, hud);
    };
    Leave(daily, tomorrow, Menu::Map);
    EXPECT_TRUE(Says(COUNTED));
}

TEST_P(MenuAfterARun, IsTheHubAfterADuel) {
    auto leave = [this](Sim&, Hud&) {
        DuelWays::ToDuel();
        game.Seconds(1);
        Hud::live->lobby.Go();
        ASSERT_TRUE(game.Until([] { return Sim::I->G.state == GS::Play; }, 5));
        DuelWays::Leave(*Sim::I);
    };
    Leave(2, leave, Menu::Hub);
}
