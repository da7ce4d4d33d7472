#include "Runtime/Hud/Home/HubScreen.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
using testing::HasSubstr, testing::StartsWith;

namespace {

class Hub : public testing::Test {
protected:
    Hub() {
        Hud::TitleSeen = true;
        Store::SetInt(RivalShow::K_RIVALSHOW, 1);
        Store::SetInt(Calendar::K_LAST, Daily::Today());  // nothing pops up
        game.Until([] { return Sim::I && Hud::live->hubOpen && !Hud::live->cover && !Hud::live->intro.intro; });
    }

    static Hud& Screen() { return *Hud::live; }
    static HubScreen& S() { return *Hud::live->hubScreen; }
    bool Starts(int pick) {
        return game.Until([=] { return Hud::live && Sim::I->G.state == GS::Play && Level::CityIndex == pick; }, 10);
    }

    test::GameHome home;
    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(Hub, ShowsEachThingOnceThereIsAUseForIt) {
    auto shown = [] {
        std::string all;
        for (const Rect* r : {S().hubDuelGo, S().hubTomorrow, S().hubQuestsB, S().hubTray, S().hubDailyGo})
            all += r->Visible() ? '1' : '0';
        return all;
    };
    EXPECT_EQ(shown(), "00000");
    EXPECT_THAT(S().tHubShut->text, StartsWith("Opens after "));
    Progress::Win(0, 1);
    Screen().RefreshHub();
    EXPECT_EQ(shown(), "11101");
    Chests::Put(ChestKind::Supply, 0, "test");
    game.Frame();  // what changes is noticed
    EXPECT_EQ(shown(), "11111");
}

TEST_F(Hub, SaysWhatHoldsThePlayerBackAndWhatAWinPays) {
    Progress::Win(0, 1);
    Duel::SetRP(Duel::LeagueRP(3) - 10);
    Screen().RefreshHub();
    EXPECT_THAT(S().tHubNext->text, StartsWith("Power "));
    EXPECT_THAT(S().tHubReward->text, HasSubstr("(2×)"));
    Duel::LastRunAtStart = S().hubRival;  // as if it were the player's own
    Screen().RefreshHub();
    EXPECT_THAT(S().tHubReward->text, StartsWith("Win: +0 RP"));
    EXPECT_THAT(S().tHubRival->text, HasSubstr("Your last run"));
    Duel::LastRunAtStart = nullptr;
    for (int i = 0; i < 5; ++i) Chests::Put(ChestKind::Supply, 0, "test");
    game.Frame();
    EXPECT_THAT(S().tHubReward->text, HasSubstr("crate slots full"));
}

TEST_F(Hub, EnterLeadsToWhatIsNext) {
    game.Press(KeyCode::Enter);
    EXPECT_GE(Screen().diving, 0);
    ASSERT_TRUE(Starts(0));
    Progress::Win(0, 1);
    Hud::HomeIsMap = false;
    Sim::I->QuitToTitle();
    ASSERT_TRUE(game.Until([] { return Hud::live->hubOpen; }, 5));
    game.Press(KeyCode::Enter);
    EXPECT_TRUE(game.Until([] { return Hud::live && Hud::live->lobbyOpen; }, 10));
}

TEST_F(Hub, EscapeLeadsToTheSettingsWhereOneQuits) {
    game.Press(KeyCode::Escape);
    game.Frame();
    EXPECT_TRUE(Screen().pause.quitGame->Visible());
    game.Press(KeyCode::Enter);  // presses nothing that lies beneath
    game.Seconds(0.3f);
    EXPECT_TRUE(Screen().pause.mapSettings && Screen().hubOpen);
    game.Press(KeyCode::Escape);
    EXPECT_FALSE(Screen().pause.mapSettings);
}

TEST_F(Hub, SpeaksAnotherLanguageAsSoonAsItIsChosen) {
    const PauseView& settings = Screen().pause;
    Screen().MapSettings();
    settings.langList->active = true;
    game.Frame();
    ASSERT_TRUE(game.Click(settings.pLang.back().button->rect));
    ASSERT_TRUE(game.Until([] { return Hud::live && Hud::live->hubOpen && L::Lang == L::CODES.back(); }, 5));
    EXPECT_EQ(HudKit::LabelOf(*S().campaignGo)->text, L::T("Play"));
    EXPECT_NE(L::T("Play"), "Play");
}

TEST_F(Hub, TheArrowKeysChooseTheCityToPlay) {
    Progress::Win(0, 1);
    Screen().RefreshHub();
    const std::string next = S().tHubCamp->text;
    EXPECT_EQ(next, Progress::Name(1));
    game.Press(KeyCode::Right);
    game.Press(KeyCode::Right);
    EXPECT_EQ(S().tHubCamp->text, Progress::Name(2));
    EXPECT_FALSE(S().campaignGo->interactable);
    game.Press(KeyCode::Left);
    ASSERT_TRUE(game.Until([] { return Hud::live && Level::CityIndex == 1 && Hud::live->hubOpen; }, 10));
    EXPECT_EQ(S().tHubCamp->text, Progress::Name(1));
    game.Press(KeyCode::Enter);
    EXPECT_TRUE(Starts(1));
}

TEST_F(Hub, ReturnsFromEverywhere) {
    Store::SetInt("vantorel.duel.played", 1);  // so that quests show, and the city behind stays
    Screen().RefreshHub();
    auto back = [&] {
        game.Seconds(0.3f);
        Input::FeedBack();
        game.Seconds(1);
        return Screen().hubOpen && S().hubCard->Visible();
    };
    const Rect* ways[] = {S().duel->Child("to ladder"),
                          S().campaign->Child("btn Map"),
                          S().hubGemsB,
                          S().area->Child("btn Shop"),
                          S().hubQuestsB,
                          S().hubPassB,
                          S().kaiju->Child("btn Upgrade")};
    for (const Rect* way : ways) {
        ASSERT_TRUE(game.Click(*way)) << way->name;
        EXPECT_TRUE(Screen().BackCard() || !S().hubCard->Visible()) << way->name << " leads nowhere";
        if (!S().hubCard->Visible()) EXPECT_TRUE(back()) << way->name;
    }
}

// The city that is still to be loaded waits until the player is back.
TEST_F(Hub, NothingThrowsOneOutOfThePanelOrTheLadder) {
    Progress::Win(0, 1);
    Screen().RefreshHub();
    ASSERT_TRUE(game.Click(*S().campaign->Child("btn Map")));
    game.Seconds(1);
    ASSERT_TRUE(game.Click(*Screen().map->mapSafe->Child("btn Kaiju")));
    game.Seconds(1);
    ASSERT_TRUE(Screen().skinOpen);
    ASSERT_TRUE(game.Click(Screen().kaiju->tabs[2]->rect));
    const HudKit::RowButton& wear = Screen().kaiju->skinBtns[0];
    for (int i = 0; i < 21 && wear.label->text != "See the leagues"; ++i) game.Press(KeyCode::Left);
    ASSERT_TRUE(game.Click(*wear.node));
    game.Seconds(1);
    EXPECT_TRUE(Screen().LadderOpen() && !Screen().mapOpen);
    game.Press(KeyCode::Escape);
    game.Seconds(1);
    EXPECT_TRUE(Screen().mapOpen);

    ASSERT_TRUE(game.Click(*Screen().map->mapSafe->Child("btn Home")));
    ASSERT_TRUE(game.Until([] { return Hud::live && Level::CityIndex == 1 && Hud::live->hubOpen; }, 10));
    game.Seconds(1);
    game.Press(KeyCode::Left);
    ASSERT_TRUE(game.Click(*S().kaiju->Child("btn Upgrade")));
    game.Seconds(1);
    EXPECT_TRUE(Screen().skinOpen);
}

TEST_F(Hub, KeysOnlyHurryTheLaunchersShow) {
    for (int city = 0; city < 6; ++city) Progress::Win(city, 7);
    Parts::Add(200, "test");
    AddOns::LevelUp(AddOn::Rockets);
    game.Frames(2);
    ASSERT_TRUE(Screen().gsOn);
    game.Press(KeyCode::Right);
    EXPECT_EQ(HubScreen::chosen, -1);
    game.Press(KeyCode::Enter);
    EXPECT_EQ(Sim::I->gear.GearShowSpeed, 3);
    EXPECT_TRUE(Screen().hubOpen && Screen().diving < 0);
}

TEST_F(Hub, TheMonthEndsWhileItIsOpen) {
    Progress::Win(0, 1);
    Duel::SetRP(Duel::LeagueRP(3));
    Season::NoteLeague(3);
    Clock::SetUtc(DateTime::Of(2026, 12, 1));
    game.Frames(2);
    EXPECT_TRUE(Screen().seasonCard && Screen().seasonCard->Visible());
    EXPECT_LT(Duel::RP(), Duel::LeagueRP(3));
    EXPECT_EQ(S().tHubLeague->text, Duel::LeagueName(Duel::League()));
}

TEST_F(Hub, SaysSoWhileProgressCantBeSaved) {
    const std::filesystem::path file = home.path / "store", inTheWay = home.path / "store.new";
    Store::Open(file);
    for (bool blocked : {true, false}) {
        blocked ? std::filesystem::create_directories(inTheWay / "folder") : std::filesystem::remove_all(inTheWay);
        Store::SetInt("blocked", blocked);
        Store::Save();
        Store::Flush();
        game.Frame();
        EXPECT_EQ(S().unsaved->Visible(), blocked);
    }
    Duel::LastUnsaved = true;
    game.Frame();
    EXPECT_TRUE(S().unsaved->Visible());
    Duel::LastUnsaved = false;
}
