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
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/SeasonCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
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
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        Store::SetInt(Calendar::K_LAST, Daily::Today());  // nothing pops up
        game.Until([] { return Sim::I && Hud::live->At(Menu::Hub) && !Hud::live->cover && !Hud::live->intro.rect; });
    }

    static Hud& Screen() { return *Hud::live; }
    static HubScreen& S() { return Hud::live->hub; }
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
        for (const Rect* r : {S().duelGo, S().tomorrow, S().questsB, S().tray, S().dailyGo})
            all += r->Visible() ? '1' : '0';
        return all;
    };
    EXPECT_EQ(shown(), "00000");
    EXPECT_THAT(S().tShut->text, StartsWith("Opens after "));
    Progress::Win(0, 1);
    Screen().hub.Refresh();
    EXPECT_EQ(shown(), "11101");
    Chests::Put(ChestKind::Supply, 0, "test");
    game.Frame();  // what changes is noticed
    EXPECT_EQ(shown(), "11111");
}

TEST_F(Hub, SaysWhatHoldsThePlayerBackAndWhatAWinPays) {
    Progress::Win(0, 1);
    Duel::SetRP(Duel::LeagueRP(3) - 10);
    Screen().hub.Refresh();
    EXPECT_THAT(S().tNext->text, StartsWith("Power "));
    EXPECT_THAT(S().tReward->text, HasSubstr("(2×)"));
    Duel::LastRunAtStart = S().rival;  // as if it were the player's own
    Screen().hub.Refresh();
    EXPECT_THAT(S().tReward->text, StartsWith("Win: +0 RP"));
    EXPECT_THAT(S().tRival->text, HasSubstr("Your last run"));
    Duel::LastRunAtStart = nullptr;
    for (int i = 0; i < 5; ++i) Chests::Put(ChestKind::Supply, 0, "test");
    game.Frame();
    EXPECT_THAT(S().tReward->text, HasSubstr("crate slots full"));
}

TEST_F(Hub, EnterLeadsToWhatIsNext) {
    game.Press(KeyCode::Enter);
    EXPECT_GE(Screen().map.diving, 0);
    ASSERT_TRUE(Starts(0));
    Progress::Win(0, 1);
    Hud::HomeIsMap = false;
    Sim::I->QuitToTitle();
    ASSERT_TRUE(game.Until([] { return Hud::live->At(Menu::Hub); }, 5));
    game.Press(KeyCode::Enter);
    EXPECT_TRUE(game.Until([] { return Hud::live && Hud::live->At(Menu::Lobby); }, 10));
}

TEST_F(Hub, EscapeLeadsToTheSettingsWhereOneQuits) {
    game.Press(KeyCode::Escape);
    game.Frame();
    EXPECT_TRUE(Screen().pause.quitGame->Visible());
    game.Press(KeyCode::Enter);  // presses nothing that lies beneath
    game.Seconds(0.3f);
    EXPECT_TRUE(Screen().pause.mapSettings && Screen().At(Menu::Hub));
    game.Press(KeyCode::Escape);
    EXPECT_FALSE(Screen().pause.mapSettings);
}

TEST_F(Hub, SpeaksAnotherLanguageAsSoonAsItIsChosen) {
    const PauseView& settings = Screen().pause;
    Screen().OpenSettings();
    settings.langList->active = true;
    game.Frame();
    ASSERT_TRUE(game.Click(settings.pLang.back().button->rect));
    ASSERT_TRUE(game.Until([] { return Hud::live && Hud::live->At(Menu::Hub) && L::Lang == L::CODES.back(); }, 5));
    EXPECT_EQ(HudKit::LabelOf(*S().campaignGo)->text, L::T("Play"));
    EXPECT_NE(L::T("Play"), "Play");
}

TEST_F(Hub, TheArrowKeysChooseTheCityToPlay) {
    Progress::Win(0, 1);
    Screen().hub.Refresh();
    const std::string next = S().tCamp->text;
    EXPECT_EQ(next, Progress::Name(1));
    game.Press(KeyCode::Right);
    game.Press(KeyCode::Right);
    EXPECT_EQ(S().tCamp->text, Progress::Name(2));
    EXPECT_FALSE(S().campaignGo->interactable);
    game.Press(KeyCode::Left);
    ASSERT_TRUE(game.Until([] { return Hud::live && Level::CityIndex == 1 && Hud::live->At(Menu::Hub); }, 10));
    EXPECT_EQ(S().tCamp->text, Progress::Name(1));
    game.Press(KeyCode::Enter);
    EXPECT_TRUE(Starts(1));
}

TEST_F(Hub, ReturnsFromEverywhere) {
    Store::SetInt("vantorel.duel.played", 1);  // so that quests show, and the city behind stays
    Screen().hub.Refresh();
    auto back = [&] {
        game.Seconds(0.3f);
        Input::FeedBack();
        game.Seconds(1);
        return Screen().At(Menu::Hub) && S().card->Visible();
    };
    const Rect* ways[] = {S().duel->Child("to ladder"),
                          S().campaign->Child("btn Map"),
                          S().gemsB,
                          S().area->Child("btn Shop"),
                          S().questsB,
                          S().passB,
                          S().kaiju->Child("btn Upgrade")};
    for (const Rect* way : ways) {
        ASSERT_TRUE(game.Click(*way)) << way->name;
        EXPECT_TRUE(Screen().cards.Back() || !S().card->Visible()) << way->name << " leads nowhere";
        if (!S().card->Visible()) EXPECT_TRUE(back()) << way->name;
    }
}

// The city that is still to be loaded waits until the player is back.
TEST_F(Hub, NothingThrowsOneOutOfThePanelOrTheLadder) {
    Progress::Win(0, 1);
    Screen().hub.Refresh();
    ASSERT_TRUE(game.Click(*S().campaign->Child("btn Map")));
    game.Seconds(1);
    ASSERT_TRUE(game.Click(*Screen().map.safe->Child("btn Kaiju")));
    game.Seconds(1);
    ASSERT_TRUE(Screen().At(Menu::Kaiju));
    ASSERT_TRUE(game.Click(Screen().kaiju.tabs[2]->rect));
    const HudKit::RowButton& wear = Screen().kaiju.skinBtns[0];
    for (int i = 0; i < 21 && wear.label->text != "See the leagues"; ++i) game.Press(KeyCode::Left);
    ASSERT_TRUE(game.Click(*wear.node));
    game.Seconds(1);
    EXPECT_TRUE(Screen().At(Menu::Ladder) && !Screen().At(Menu::Map));
    game.Press(KeyCode::Escape);
    game.Seconds(1);
    EXPECT_TRUE(Screen().At(Menu::Map));

    ASSERT_TRUE(game.Click(*Screen().map.safe->Child("btn Home")));
    ASSERT_TRUE(game.Until([] { return Hud::live && Level::CityIndex == 1 && Hud::live->At(Menu::Hub); }, 10));
    game.Seconds(1);
    game.Press(KeyCode::Left);
    ASSERT_TRUE(game.Click(*S().kaiju->Child("btn Upgrade")));
    game.Seconds(1);
    EXPECT_TRUE(Screen().At(Menu::Kaiju));
}

TEST_F(Hub, KeysOnlyHurryTheLaunchersShow) {
    for (int city = 0; city < 6; ++city) Progress::Win(city, 7);
    Parts::Add(200, "test");
    AddOns::LevelUp(AddOn::Rockets);
    game.Frames(2);
    ASSERT_TRUE(Screen().gearShow.on);
    game.Press(KeyCode::Right);
    EXPECT_EQ(HubScreen::chosen, -1);
    game.Press(KeyCode::Enter);
    EXPECT_EQ(Sim::I->gear.GearShowSpeed, 3);
    EXPECT_TRUE(Screen().At(Menu::Hub) && Screen().map.diving < 0);
}

TEST_F(Hub, TheMonthEndsWhileItIsOpen) {
    Progress::Win(0, 1);
    Duel::SetRP(Duel::LeagueRP(3));
    Season::NoteLeague(3);
    Clock::SetUtc(DateTime::Of(2026, 12, 1));
    game.Frames(2);
    EXPECT_TRUE(Screen().season.IsOpen());
    EXPECT_LT(Duel::RP(), Duel::LeagueRP(3));
    EXPECT_EQ(S().tLeague->text, Duel::LeagueName(Duel::League()));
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
