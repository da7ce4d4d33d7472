// Add-ons, growth and the grab in the running game, which draws nothing.
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "Engine/Camera.h"
#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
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

    Unit& Aircraft(const Vec3& at, UType type = UType::Transport) {
        Sim& sim = *Sim::I;
        std::unique_ptr<Unit> unit = sim.army.MakeUnit(type);
        unit->pos = at;
        if (unit->mesh) unit->mesh->SetPosition(at);
        sim.army.units.push_back(std::move(unit));
        return *sim.army.units.back();
    }

    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(AddOnsInPlay, AnAddOnFiresWhenItHasRestedAndTheArmRocketOnce) {
    Sim& sim = *Sim::I;
    sim.gear.loadout = Loadout::Parse("1:10,4:1");  // shock roar and arm rocket
    sim.gear.ArmAddOns();
    EXPECT_FALSE(sim.gear.UseAbility(0));
    EXPECT_NEAR(sim.gear.AbilityCharge(0), 0.5f, 0.01f);
    game.Seconds(Gear::RoarCooldown(10) / 2 + 0.1f);
    EXPECT_TRUE(sim.gear.UseAbility(0));
    EXPECT_FALSE(sim.gear.UseAbility(0));
    EXPECT_TRUE(sim.gear.UseAbility(1));
    game.Seconds(7);
    EXPECT_TRUE(sim.gear.AbilitySpent(1));
    EXPECT_FALSE(sim.gear.UseAbility(1));
    EXPECT_EQ(sim.gear.AbilityUses, 2);
}

TEST_F(AddOnsInPlay, RegrowthHealsWhatItsLevelSays) {
    Sim& sim = *Sim::I;
    sim.gear.loadout = Loadout::Parse("3:10,-1:0");
    sim.gear.ArmAddOns();
    game.Seconds(Gear::RegrowCooldown(10) / 2 + 0.1f);
    sim.army.units.clear();
    sim.M.hp = 40;
    ASSERT_TRUE(sim.gear.UseAbility(0));
    sim.goals.invulnT = 10;
    game.Seconds(3.5f);
    EXPECT_NEAR(sim.M.hp, 68, 0.1f);
}

TEST_F(AddOnsInPlay, ItGrowsOneSizeAtATimeUpToTheCitysLargest) {
    Sim& sim = *Sim::I;
    sim.G.xp = 5e9f;
    game.Seconds(1.2f);
    EXPECT_EQ(sim.M.tier, 1);
    EXPECT_NEAR(sim.M.S, sim.SizeOf(1), 0.01f);
    sim.goals.invulnT = 1000;
    game.Seconds(31);
    EXPECT_EQ(sim.M.tier, 2);
    game.Seconds(100);
    EXPECT_EQ(sim.M.tier, sim.gear.TopTier());
}

TEST_F(AddOnsInPlay, ASmashCatchesWhatFliesInReachAndThrowsIt) {
    Sim& sim = *Sim::I;
    sim.army.units.clear();
    Ref<Unit> prey = &Aircraft(sim.kaiju.ToWorld(6, 24, 6));
    sim.kaiju.QueueAct(Act::Smash);
    ASSERT_EQ(sim.M.act, Act::Grab);
    game.Seconds(0.4f);
    EXPECT_EQ(sim.gear.grab.phase, Gear::GrabPhase::Held);
    EXPECT_TRUE(std::ranges::none_of(sim.army.units, [&](const auto& u) { return prey == u.get(); }));
    ASSERT_TRUE(game.Until([&] { return !sim.gear.Grabbing(); }, 4));
    EXPECT_TRUE(std::ranges::any_of(sim.army.units, [&](const auto& u) { return prey == u.get() && !u->alive; }));
    EXPECT_FALSE(sim.gear.CanGrab()) << "its arm rests";

    game.Seconds(8.5f);
    Aircraft(sim.kaiju.ToWorld(6, 24, 6));
    sim.kaiju.QueueAct(Act::Smash);
    game.Seconds(0.8f);
    ASSERT_EQ(sim.gear.grab.phase, Gear::GrabPhase::Flying);
    sim.Restart();
    EXPECT_FALSE(sim.gear.Grabbing());
    EXPECT_FALSE(sim.gear.grab.u);
}

TEST_F(AddOnsInPlay, AFarThrowKeepsTheKaijuInThePicture) {
    Sim& sim = *Sim::I;
    sim.G.xp = Sim::SIZES_AT[5];
    sim.M.tier = 5;
    sim.M.S = sim.M.St = sim.SizeOf(5);
    game.Seconds(3);
    sim.army.units.clear();
    Aircraft(sim.kaiju.ToWorld(6, 24, 6));
    Unit& target = Aircraft(sim.M.pos + Vec3(150, 90, 0), UType::Jet);
    target.heading = M3::PI / 2;  // away
    target.vel = {110, 0, 0};
    sim.kaiju.QueueAct(Act::Smash);
    ASSERT_EQ(sim.M.act, Act::Grab);
    Vec3 least(1), most(0);
    for (int i = 0; i < 240; i++) {
        game.Frame();
        const Vec3 at = sim.camera->ToViewport(sim.kaiju.Chest());
        least = glm::min(least, at);
        most = glm::max(most, at);
    }
    EXPECT_GT(std::min(least.x, least.y), 0.2f);
    EXPECT_LT(std::max(most.x, most.y), 0.8f);
}
