// From one screen of the menu to the next, with keys and mouse.
#include <gtest/gtest.h>

#include "Engine/Files.h"
#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/LossCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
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

TEST_F(MenuWays, SpeakTheLanguageThatWasPickedInTheRunBefore) {
    ToTheFirstMap();
    game.Press(KeyCode::Enter);
    ASSERT_TRUE(Playing(0));
    game.Seconds(1);
    L::Pick("fr");
    Sim::I->QuitToTitle();
    EXPECT_TRUE(game.Until([] { return Hud::live && Hud::live->At(Menu::Map) && L::Lang == "fr"; }, 5));
    L::Pick("en");
    L::Init();
}
