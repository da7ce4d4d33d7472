// The kaiju's panel, pressed as a player does.
#include "Runtime/Hud/Kaiju/KaijuPanel.h"

#include <gmock/gmock.h>

#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
using testing::HasSubstr;
using testing::StartsWith;
using Show = Gear::GearShowKind;

namespace {

class KaijuPanelTest : public testing::Test {
protected:
    KaijuPanelTest() {
        Hud::TitleSeen = true;
        Hud::HomeIsMap = false;
        Store::SetInt(Calendar::K_LAST, Daily::Today());  // nothing pops up
        game.Until(Ready);
    }

    static bool Ready() {
        return Sim::I && Sim::I->warmFrames <= 0 && Hud::live->At(Menu::Hub) && !Hud::live->cover &&
               !Hud::live->intro.rect;
    }
    static Hud& Screen() { return *Hud::live; }
    static KaijuPanel& Panel() { return Hud::live->kaiju; }
    void Open(KaijuPanel::Tab tab) {
        Screen().kaiju.Open();
        game.Frame();
        Press(Panel().tabs[static_cast<std::size_t>(tab)]->rect);
        ASSERT_TRUE(Panel().pages[static_cast<std::size_t>(tab)]->Visible());
    }
    void Press(const Rect& node) {
        game.Seconds(0.28f);  // no double click
        PressAgain(node);
    }
    void PressAgain(const Rect& node) {
        ASSERT_TRUE(node.Visible()) << node.name;
        const auto corners = node.Corners();
        game.Tap((corners[0] + corners[2]) / 2.0f);
    }
    static const std::string& TextOf(const Button* button) { return HudKit::LabelOf(*button)->text; }

    test::GameHome home;
    test::GameDriver game{{.graphics = false, .utc = DateTime::Of(2026, 12, 24, 12)}};
};

}  // namespace

TEST_F(KaijuPanelTest, CoinsBuyLevelsAndWhoHasTooFewIsLedToTheGems) {
    Open(KaijuPanel::Tab::Upgrades);
    EXPECT_FALSE(Panel().tabs[1]->rect.active) << "no parts, no add-ons";
    Coins::Add(250, "test");
    const KaijuPanel::UpRow& speed = Panel().upRows[0];
    Press(speed.buy->rect);
    EXPECT_EQ(Upgrades::Level(Stat::Speed), 1);
    EXPECT_EQ(Coins::Balance(), 0);
    EXPECT_EQ(Panel().tCoins->text, "0");
    EXPECT_THAT(Panel().toast->text, StartsWith("Speed 0 → 1: +0% walking speed → +2.9%"));

    Press(speed.buy->rect);
    EXPECT_EQ(Upgrades::Level(Stat::Speed), 1);
    EXPECT_TRUE(Screen().gems.IsOpen());
    Screen().Back();
    EXPECT_TRUE(Screen().At(Menu::Kaiju) && !Screen().gems.IsOpen());

    Store::SetInt("vantorel.up.speed", 9);
    Coins::Add(50000, "test");
    game.Frame();
    Press(speed.buy->rect);
    EXPECT_THAT(Panel().toast->text, HasSubstr("Speed 10: "));
    EXPECT_EQ(TextOf(speed.buy), "Max");
    EXPECT_FALSE(speed.buy->interactable);
}

TEST_F(KaijuPanelTest, ADoubleClickBuysOnce) {
    Parts::Add(1000, "test");
    Coins::Add(100000, "test");
    Gems::Add(500, "test");
    Open(KaijuPanel::Tab::Upgrades);
    Press(Panel().upRows[0].buy->rect);
    PressAgain(Panel().upRows[0].buy->rect);
    EXPECT_EQ(Upgrades::Level(Stat::Speed), 1);
    Press(Panel().tabs[1]->rect);
    for (const AddOn a : {AddOn::Roar, AddOn::ArmRocket}) {
        const Button& level = *Panel().aoRows[static_cast<std::size_t>(a)].level;
        Press(level.rect);
        PressAgain(level.rect);
    }
    EXPECT_EQ(AddOns::Level(AddOn::Roar), 1);
    EXPECT_EQ(Gems::Balance(), 500) << "asks first";
}

TEST_F(KaijuPanelTest, RocketsArePutOnTakenOffAndRaisedWithTheirShows) {
    for (int city = 0; city < 6; city++) Progress::Win(city, 7);
    Parts::Add(200, "test");
    Coins::Add(9000, "test");
    Open(KaijuPanel::Tab::AddOns);
    const KaijuPanel::AoRow& rockets = Panel().aoRows[0];
    Sim& sim = *Sim::I;
    auto over = [&] { return sim.gear.gearShow == Show::None && !Screen().gearShow.on; };

    Press(rockets.level->rect);
    EXPECT_EQ(AddOns::Worn(0), 0);
    EXPECT_EQ(sim.gear.gearShow, Show::Full);
    EXPECT_FALSE(rockets.level->Enabled());
    game.Tap({640, 300});  // hurries it
    EXPECT_EQ(sim.gear.GearShowSpeed, 3);
    ASSERT_TRUE(game.Until(over, 4));
    EXPECT_TRUE(rockets.level->Enabled() && Panel().card->alpha == 1);

    Press(rockets.wear[0]->rect);
    EXPECT_EQ(AddOns::Worn(0), -1);
    EXPECT_EQ(sim.gear.gearShow, Show::Off);
    ASSERT_TRUE(game.Until(over, 4));
    EXPECT_FALSE(sim.gear.GearShowing());

    Press(rockets.wear[0]->rect);
    EXPECT_EQ(sim.gear.gearShow, Show::Short);
    ASSERT_TRUE(game.Until(over, 4));
    for (int level = 2; level <= 4; level++) {  // the fourth has a rocket more
        EXPECT_EQ(sim.gear.gearShow, Show::None);
        Press(rockets.level->rect);
    }
    EXPECT_EQ(sim.gear.gearShow, Show::Slots);
}

TEST_F(KaijuPanelTest, GemsAreSpentOnTheSecondTapWithinFourSeconds) {
    Parts::Add(1, "test");
    Open(KaijuPanel::Tab::AddOns);
    const KaijuPanel::AoRow& arm = Panel().aoRows[4];
    Press(arm.level->rect);
    EXPECT_TRUE(Screen().gems.IsOpen());
    EXPECT_EQ(Screen().gems.message->text, "Arm rocket: 450 gems");
    Screen().Back();

    Gems::Add(500, "test");
    Press(arm.level->rect);
    EXPECT_THAT(TextOf(arm.level), StartsWith("Buy?"));
    game.Seconds(4.1f);
    EXPECT_THAT(TextOf(arm.level), StartsWith("Get"));
    Press(arm.level->rect);
    EXPECT_EQ(Gems::Balance(), 500);
    Press(arm.level->rect);
    EXPECT_EQ(Gems::Balance(), 50);
    EXPECT_EQ(AddOns::Level(AddOn::ArmRocket), 1);
}

TEST_F(KaijuPanelTest, ASkinIsTriedOnAndOnlyAnUnlockedOneWorn) {
    Open(KaijuPanel::Tab::Look);
    const Sim& sim = *Sim::I;
    Screen().kaiju.Step(-1);
    EXPECT_EQ(sim.kaiju.skin, &Skins::All().back());
    Screen().kaiju.Step(1);
    EXPECT_EQ(TextOf(Panel().skinBtns[0].node->button.get()), "Wearing");
    Screen().kaiju.Step(8);
    EXPECT_EQ(sim.kaiju.skin->id, "moss");
    EXPECT_EQ(TextOf(Panel().skinBtns[0].node->button.get()), "Locked");
    Press(*Panel().skinBtns[0].node);
    Press(Panel().tabs[0]->rect);
    EXPECT_EQ(sim.kaiju.skin, &Skins::Titan());
    Press(Panel().tabs[2]->rect);
    Screen().kaiju.Step(8);
    Press(*Panel().skinBtns[1].node);
    EXPECT_FALSE(Screen().At(Menu::Kaiju));
    EXPECT_EQ(sim.kaiju.skin, &Skins::Titan());

    Open(KaijuPanel::Tab::Look);
    Screen().kaiju.Step(1);
    Press(*Panel().skinBtns[0].node);
    EXPECT_FALSE(Screen().At(Menu::Kaiju));
    EXPECT_EQ(sim.kaiju.skin, &Skins::Classic());
    EXPECT_EQ(&Skins::Worn(), &Skins::Classic());

    Open(KaijuPanel::Tab::Look);
    Sim::I->StartGame(false);
    game.Frame();
    EXPECT_FALSE(Screen().At(Menu::Kaiju) || Panel().card->active || sim.kaiju.SkinView());
}

TEST_F(KaijuPanelTest, OnlyTheRunningPassIsOfferedForItsSkins) {
    Open(KaijuPanel::Tab::Look);
    const struct { const char *skin, *note; } cases[] = {{"frostbite", "November 2026 is over"}, {"aurora", nullptr}};
    for (const auto& c : cases) {
        while (Sim::I->kaiju.skin->id != c.skin) Screen().kaiju.Step(1);
        const HudKit::RowButton& get = Panel().skinBtns[0];
        EXPECT_EQ(get.label->text, "Get");
        Press(*get.node);
        EXPECT_EQ(Screen().pass.IsOpen(), !c.note);
        if (c.note) EXPECT_EQ(Panel().tSkinNotes->text, c.note);
    }
}

TEST_F(KaijuPanelTest, TheKaijuStandsDryBesideACanal) {
    constexpr int isles = 20;
    Level::LoadCity(isles, false, true);
    game.Frames(2);
    game.Until(Ready);
    Screen().kaiju.Open();
    game.Seconds(1);
    EXPECT_FALSE(Sim::I->fx.KaijuWet());
}
