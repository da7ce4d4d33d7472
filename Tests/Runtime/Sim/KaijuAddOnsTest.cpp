// Add-ons, growth and the grab in the running game, which draws nothing.
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "Engine/Node.h"
#include "Engine/Store.h"
#include "Runtime/App/M3.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class AddOnsInPlay : public testing::Test {
protected:
    AddOnsInPlay() {
        game.Frames(5);
        Sim::I->StartGame(false);
        Sim::I->M.pos = {0, 0, 100};
        game.Frame();
    }
    ~AddOnsInPlay() override { Store::Close(); }

    Unit& Chopper(const Vec3& at) {
        Sim& sim = *Sim::I;
        std::unique_ptr<Unit> unit = sim.MakeUnit(UType::Transport);
        unit->pos = at;
        if (unit->mesh) unit->mesh->SetPosition(at);
        sim.units.push_back(std::move(unit));
        return *sim.units.back();
    }

    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(AddOnsInPlay, AnAddOnFiresWhenItHasRestedAndTheArmRocketOnce) {
    Sim& sim = *Sim::I;
    sim.loadout = Loadout::Parse("1:10,4:1");  // shock roar and arm rocket
    sim.ArmAddOns();
    EXPECT_FALSE(sim.UseAbility(0));
    EXPECT_NEAR(sim.AbilityCharge(0), 0.5f, 0.01f);
    game.Seconds(Sim::RoarCooldown(10) / 2 + 0.1f);
    EXPECT_TRUE(sim.UseAbility(0));
    EXPECT_FALSE(sim.UseAbility(0));
    EXPECT_TRUE(sim.UseAbility(1));
    game.Seconds(7);
    EXPECT_TRUE(sim.AbilitySpent(1));
    EXPECT_FALSE(sim.UseAbility(1));
    EXPECT_EQ(sim.AbilityUses, 2);
}

TEST_F(AddOnsInPlay, RegrowthHealsWhatItsLevelSays) {
    Sim& sim = *Sim::I;
    sim.loadout = Loadout::Parse("3:10,-1:0");
    sim.ArmAddOns();
    game.Seconds(Sim::RegrowCooldown(10) / 2 + 0.1f);
    sim.units.clear();
    sim.M.hp = 40;
    ASSERT_TRUE(sim.UseAbility(0));
    sim.invulnT = 10;
    game.Seconds(3.5f);
    EXPECT_NEAR(sim.M.hp, 68, 0.1f);
}

TEST_F(AddOnsInPlay, ItGrowsOneSizeAtATimeUpToTheCitysLargest) {
    Sim& sim = *Sim::I;
    sim.G.xp = 5e9f;
    game.Seconds(1.2f);
    EXPECT_EQ(sim.M.tier, 1);
    EXPECT_NEAR(sim.M.S, sim.SizeOf(1), 0.01f);
    sim.invulnT = 1000;
    game.Seconds(31);
    EXPECT_EQ(sim.M.tier, 2);
    game.Seconds(100);
    EXPECT_EQ(sim.M.tier, sim.TopTier());
}

TEST_F(AddOnsInPlay, ASmashCatchesWhatFliesInReachAndThrowsIt) {
    Sim& sim = *Sim::I;
    sim.units.clear();
    Ref<Unit> prey = &Chopper(sim.ToWorld(6, 24, 6));
    sim.QueueAct(Act::Smash);
    ASSERT_EQ(sim.M.act, Act::Grab);
    game.Seconds(0.4f);
    EXPECT_EQ(sim.grab.phase, Sim::GrabPhase::Held);
    EXPECT_TRUE(std::ranges::none_of(sim.units, [&](const auto& u) { return prey == u.get(); }));
    ASSERT_TRUE(game.Until([&] { return !sim.Grabbing(); }, 4));
    EXPECT_TRUE(std::ranges::any_of(sim.units, [&](const auto& u) { return prey == u.get() && !u->alive; }));
    EXPECT_FALSE(sim.CanGrab()) << "its arm rests";

    game.Seconds(8.5f);
    Chopper(sim.ToWorld(6, 24, 6));
    sim.QueueAct(Act::Smash);
    game.Seconds(0.8f);
    ASSERT_EQ(sim.grab.phase, Sim::GrabPhase::Flying);
    sim.Restart();
    EXPECT_FALSE(sim.Grabbing());
    EXPECT_FALSE(sim.grab.u);
}
