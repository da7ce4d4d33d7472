// Crates, quests, season pass and gem card, pressed as a player does: each press twice, quickly.
#include <gmock/gmock.h>

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Rewards/CrateSheet.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Rewards/RewardPops.h"
#include "Runtime/Hud/Rewards/SeasonCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/Services.h"

using namespace vantorel;
using testing::AllOf, testing::HasSubstr;

namespace {

struct Purse {
    int coins = Coins::Balance(), gems = Gems::Balance(), parts = Parts::Count(), xp = Season::XP();
    bool operator==(const Purse&) const = default;
};
void PrintTo(const Purse& p, std::ostream* out) {
    *out << p.coins << " coins, " << p.gems << " gems, " << p.parts << " parts, " << p.xp << " XP";
}

class Rewards : public testing::Test {
protected:
    Rewards() { Season::Check(); }

    Hud& Menu() {
        Hud::TitleSeen = true;
        Store::SetInt(Calendar::K_LAST, Daily::Today());  // nothing pops up
        game.Until([] { return Sim::I && Hud::live->At(Menu::Hub) && !Hud::live->cover && !Hud::live->intro.rect; });
        return *Hud::live;
    }
    void Press(const Rect& node) {
        ASSERT_TRUE(node.Visible()) << node.name;
        const auto corners = node.Corners();
        game.Tap((corners[0] + corners[2]) / 2.0f);
    }
    void PressTwice(const Rect& node) {
        Press(node);
        const auto corners = node.Corners();
        game.Tap((corners[0] + corners[2]) / 2.0f);
    }

    test::GameHome home;
    test::GameDriver game{{.graphics = false, .utc = DateTime::Of(2026, 11, 13, 12)}};
    Hud& hud = Menu();
};

}  // namespace

TEST_F(Rewards, AReadyCrateOpensOnceAndTheNextOnesMoveUp) {
    const CrateTray& crates = hud.crates;
    const CrateSheet& sheet = hud.crateSheet;
    for (ChestKind kind : {ChestKind::Supply, ChestKind::Field, ChestKind::Supply, ChestKind::Titan, ChestKind::Field})
        Chests::Put(kind, 2, "test");
    game.Frames(2);
    hud.crates.Update();
    EXPECT_TRUE(crates.waitBadge->active);
    EXPECT_EQ(crates.tiles[0].time->text, "4m 59s");
    EXPECT_EQ(crates.tiles[3].time->text, "10 h");

    Press(*crates.tiles[1].rect);
    EXPECT_THAT(sheet.time->text, HasSubstr("after the one before it"));
    EXPECT_THAT(sheet.odds->text, HasSubstr("One more waits: a Field crate"));
    EXPECT_FALSE(sheet.ad->rect.active) << "no ads on a PC";
    hud.cards.Back();

    const Purse before;
    Clock::SetUtc(Clock::Utc() + TimeSpan::Minutes(5));
    hud.crates.Update();
    EXPECT_EQ(crates.tiles[0].time->text, "Open");
    PressTwice(*crates.tiles[0].rect);
    EXPECT_EQ(Purse(), (Purse{before.coins + 80, before.gems, before.parts + 3, before.xp}));
    EXPECT_EQ(hud.reveal.coins->text, "+80 coins");
    hud.crates.Update();
    EXPECT_FALSE(crates.waitBadge->active);
    EXPECT_EQ(Chests::Get(0).kind, static_cast<int>(ChestKind::Field));
    EXPECT_EQ(Chests::Count(), 4);

    // One whose time runs out on its card is opened there.
    hud.cards.Back();
    Press(*crates.tiles[1].rect);
    Clock::SetUtc(Clock::Utc() + TimeSpan::Hours(2));
    game.Frame();
    PressTwice(*hud.crateSheet.card->Child("panel")->Child("crate"));
    EXPECT_FALSE(hud.crateSheet.IsOpen());
    EXPECT_TRUE(hud.reveal.IsOpen());
    EXPECT_EQ(Chests::Count(), 3);
}

TEST_F(Rewards, AnAdShortensAWaitOnlyWhenItWasSeenToItsEnd) {
    test::Services phone;
    phone.status = "obtained";
    phone.purposes = "1";
    phone.adsAllowed = phone.adReady = true;
    phone.answer.Complete("");
    Level::LoadCity(0, false, false);
    game.Frames(3);
    Hud& hud = Menu();

    Chests::Put(ChestKind::Supply, 0, "test");
    Clock::SetUtc(Clock::Utc() + TimeSpan::Minutes(5));
    Chests::Open(0);
    Chests::Put(ChestKind::Supply, 0, "test");
    hud.crateSheet.Open(0);
    const CrateSheet& sheet = hud.crateSheet;
    EXPECT_EQ(HudKit::LabelOf(*sheet.ad)->text, "Watch an ad: an hour off (3 left)");
    Press(sheet.ad->rect);
    phone.ad.closed();
    game.Seconds(1.1f);
    EXPECT_EQ(sheet.time->text, "Opens in 1 h 59 min");
    phone.adReady = true;
    game.Frame();
    Press(sheet.ad->rect);
    phone.ad.rewarded();
    phone.ad.closed();
    EXPECT_EQ(sheet.time->text, "Opens in 59 min");
}

TEST_F(Rewards, AQuestPaysOnceAndSaysWhat) {
    const Quests::Def def = Quests::DefOf(Quests::Kind(1));
    hud.quests.Open();
    const QuestCard::Row& row = hud.quests.rows[1];
    EXPECT_FALSE(row.claim->rect.active);
    Quests::Note(def.kind, def.need);
    game.Frame();
    const Purse before;
    PressTwice(row.claim->rect);
    EXPECT_EQ(Purse(), (Purse{before.coins + def.coins, before.gems, before.parts + def.parts, before.xp + def.xp}));
    const RewardPops::Pop& pop = hud.pops.all.at(0);
    EXPECT_THAT(pop.t->text, HasSubstr(Format("+{0:N0} coins", def.coins)));
    EXPECT_TRUE(pop.rect->Visible());
    hud.quests.Close();
    game.Frame();
    EXPECT_FALSE(pop.rect->active);
}

TEST_F(Rewards, KeysBelongToTheCardInFront) {
    const Quests::Def def = Quests::DefOf(Quests::Kind(2));
    Quests::Note(def.kind, def.need);
    Gems::Add(Eco::PASS_GEMS, "test");
    const int pick = hud.choice.pick;
    hud.quests.Open();
    game.Press(KeyCode::Enter);
    EXPECT_TRUE(Quests::Claimed(2) && hud.quests.IsOpen());
    game.Press(KeyCode::Enter);
    EXPECT_FALSE(hud.quests.IsOpen()) << "nothing more to press";

    hud.pass.Open();
    game.Press(KeyCode::Right);
    EXPECT_EQ(hud.pass.strip->position.x, -PassCard::PITCH);
    EXPECT_EQ(hud.choice.pick, pick);
    game.Press(KeyCode::Enter);
    EXPECT_TRUE(!hud.pass.IsOpen() && !Season::Premium()) << "no key spends gems";
    EXPECT_EQ(Sim::I->G.state, GS::Title);
}

TEST_F(Rewards, ThePassPaysTierByTierAndAllAtOnce) {
    Season::AddXP(6 * Eco::PASS_XP, "test");
    Gems::Add(Eco::PASS_GEMS - 1, "test");
    hud.pass.Open();
    const PassCard& cards = hud.pass;
    PressTwice(cards.tiers[0].free.claim->rect);
    EXPECT_EQ(Purse(), (Purse{300, 499, 0, 6000}));
    EXPECT_FALSE(cards.tiers[0].paid.claim->rect.active);

    Press(cards.buy->rect);  // a gem short
    EXPECT_TRUE(hud.gems.IsOpen());
    hud.cards.Back();
    Gems::Add(1, "test");
    PressTwice(cards.buy->rect);
    EXPECT_TRUE(Season::Premium() && !cards.buy->rect.active);

    // Free: 8 parts three times, 300 coins, a supply crate (60 and 3). Paid: 800 coins, 40 parts twice, 30 gems twice,
    // a field crate (200 and 10), and the first tier's colourway or its 50 gems.
    const int look = Season::Paid(1).gems;
    PressTwice(cards.all->rect);
    EXPECT_EQ(Purse(), (Purse{300 + 300 + 60 + 800 + 200, 60 + look, 24 + 3 + 80 + 10, 6000}));
    EXPECT_EQ(Season::ToClaim(), 0);
    const std::string told = hud.pops.all.back().t->text + " " + hud.reveal.coins->text;
    EXPECT_THAT(told, AllOf(HasSubstr("+1,160 coins"), HasSubstr("+200 coins")));
    EXPECT_EQ(hud.reveal.kick->text, "Season pass · 11 rewards");
}

TEST_F(Rewards, GemsBuyOncePerPressAndNothingOnCredit) {
    Gems::Add(220, "test");
    hud.gems.Open();
    const Rect& page = *hud.gems.card->Child("panel");
    const Rect& coins = *page.Child("tile 0")->Child("btn 100");
    PressTwice(coins);
    EXPECT_EQ(Purse(), (Purse{2500, 120, 0, 0}));
    game.Seconds(0.5f);
    Press(*page.Child("tile 3")->Child("btn 120"));
    EXPECT_EQ(Purse(), (Purse{2500, 0, 30, 0}));
    game.Seconds(0.5f);
    Press(coins);
    EXPECT_EQ(Purse(), (Purse{2500, 0, 30, 0}));
    EXPECT_THAT(hud.gems.message->text, testing::StartsWith("100 more gems needed"));
}

TEST_F(Rewards, ASeasonsEndIsToldOnce) {
    Season::Last = Season::Settled{.season = 2026 * 12 + 9, .peak = 1, .gems = 20, .rpBefore = 300, .rpAfter = 200};
    game.Frame();
    hud.season.MaybeOpen();
    ASSERT_TRUE(hud.season.IsOpen());
    EXPECT_EQ(hud.season.head->text, "October 2026 is over");
    EXPECT_EQ(hud.season.reward->text, "Season reward: +20 gems");
    hud.cards.Back();
    hud.season.MaybeOpen();
    EXPECT_FALSE(hud.season.IsOpen());
}
