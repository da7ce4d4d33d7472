#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Engine/Store.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
using testing::HasSubstr;

namespace {

class League : public testing::Test {
protected:
    League() {
        Progress::Win(0, 7);
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        Hud::TitleSeen = true;
        game.Until([] { return Sim::I && Sim::I->warmFrames <= 0; });
    }
    void OpenLobby() {
        DuelWays::ToDuel();
        game.Frames(3);
        ASSERT_TRUE(game.Until([] { return Hud::live && Hud::live->At(Menu::Lobby); }, 10));
    }

    test::GameHome home;
    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(League, TheLobbyTellsWhatIsAtStake) {
    OpenLobby();
    const LobbyScreen& s = Hud::live->lobby;
    EXPECT_TRUE(s.rivalColumn->active);
    EXPECT_EQ(s.tWin->text, "+30 RP · 150 coins (2×)");  // the day's first win
    EXPECT_EQ(s.tLose->text, "0 RP · 15 coins");
    EXPECT_EQ(s.tNoAddOns->text, "Spine rockets after 3 duels");

    Duel::Rival.reset();
    Hud::live->lobby.Refresh();
    EXPECT_FALSE(s.rivalColumn->active);
    EXPECT_FALSE(s.losePlate->active);
    EXPECT_EQ(s.tWin->text, "15 coins, and the first run here");

    Hud::live->lobby.Home();
    game.Frames(3);
    EXPECT_FALSE(Sim::I->duel.InDuel());
    EXPECT_FALSE(Duel::LobbyPending);
}

// The add-on worn in the other slot changes places with this one's.
TEST_F(League, AddOnsAreChosenInTheLobby) {
    Duel::SetRP(Duel::LeagueRP(3));
    Coins::Add(100000, "test");
    Parts::Add(1000, "test");
    AddOns::LevelUp(AddOn::Rockets);
    AddOns::LevelUp(AddOn::Roar);
    OpenLobby();
    Hud& hud = *Hud::live;
    hud.lobby.Pick(1);
    const auto& rows = hud.lobby.pickList->Children();
    ASSERT_EQ(rows.size(), 3u);  // two add-ons, and none
    rows[0]->button->onClick();
    EXPECT_EQ(AddOns::Worn(0), static_cast<int>(AddOn::Roar));
    EXPECT_EQ(AddOns::Worn(1), static_cast<int>(AddOn::Rockets));
    EXPECT_EQ(hud.lobby.slot, -1);
    EXPECT_THAT(hud.lobby.slots[1].text->text, HasSubstr("Rockets 1"));
}

TEST_F(League, TheLadderShowsItsKaijuAndLeavesThePlayersOwn) {
    Hud& hud = *Hud::live;
    hud.ladder.Open();
    EXPECT_NE(Sim::I->kaiju.skin, &Skins::Worn());  // the top league's
    EXPECT_TRUE(hud.ladder.rows[0].bar->active);
    EXPECT_EQ(Store::Int(LadderScreen::K_SEEN, 0), 1);
    hud.Back();
    EXPECT_FALSE(hud.At(Menu::Ladder));
    EXPECT_EQ(Sim::I->kaiju.skin, &Skins::Worn());
    EXPECT_EQ(Sim::I->kaiju.MarkPreview, -1);
}
