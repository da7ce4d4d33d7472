// What the kaiju's blows reach, and what power-ups change about it.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "Engine/Input.h"
#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

namespace {

// A run in the first city of brick, on open ground.
class Blows : public test::Player {
protected:
    Blows() {
        game.Frames(2);
        WinCities(30);
    }
    Sim& Begin() { return game.Play(2); }
    // Whether the kaiju brings down or catches a unit that stays in one place, given as the kaiju sees it, in multiples
    // of its size.
    bool Downs(Act act, UType type, Vec3 at) {
        Sim& sim = *Sim::I;
        sim.army.ResetMilitary();
        sim.army.SpawnUnit(type);
        const int id = sim.army.units.back()->id;
        if (act != Act::None) sim.kaiju.QueueAct(act);
        Input::FeedKey(KeyCode::F, act == Act::None);  // the breath
        bool down = false;
        for (int i = 0; i < 100 && !down; i++) {
            for (const auto& u : sim.army.units) {
                if (u->id != id) continue;
                u->pos = sim.kaiju.ToWorld(at.x, at.y, at.z);
                u->mesh->SetPosition(u->pos);
            }
            sim.M.pos = {0, 0, 190};
            sim.M.heading = M3::PI / 2;
            game.Frame();
            down = std::ranges::none_of(sim.army.units, [&](const auto& u) { return u->id == id && u->alive; });
        }
        Input::FeedKey(KeyCode::F, false);
        game.Seconds(2);  // until the act is over
        return down;
    }

    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(Blows, ReachWhomTheyShould) {
    Begin();
    constexpr Act BREATH = Act::None;
    constexpr float GROUND = 0, CHEST = 16;
    struct Case {
        const char* what;
        Act act;
        UType type;
        float y, z;
        bool down;
    };
    for (const Case& c : {
             Case{"a stomp, a tank beside the foot", Act::Stomp, UType::Tank, GROUND, 16, true},
             Case{"a stomp, a tank down the road", Act::Stomp, UType::Tank, GROUND, 32, false},
             Case{"a stomp, a gunship", Act::Stomp, UType::Heli, CHEST, 12, false},
             Case{"a smash, a tank within its reach", Act::Smash, UType::Tank, GROUND, 12, true},
             Case{"a smash, a gunship within its reach", Act::Smash, UType::Heli, CHEST, 12, true},
             Case{"a smash, a gunship beyond it", Act::Smash, UType::Heli, CHEST, 30, false},
             Case{"the breath, a tank far off", BREATH, UType::Tank, GROUND, 60, true},
             Case{"the breath, a gunship far off", BREATH, UType::Heli, CHEST, 60, true},
         })
        EXPECT_EQ(Downs(c.act, c.type, {0, c.y, c.z}), c.down) << c.what;
}

TEST_F(Blows, PowerUpsChangeThemForATime) {
    struct Case {
        PU power;
        float times;  // as much as without it
        std::function<float(Sim&)> measure;
    };
    const Case cases[] = {
        {PU::Overcharge, 100.0f / (100 - Kaiju::BREATH_COSTS),
         [&](Sim& sim) {  // what a second of breath leaves
             sim.M.energy = 100;
             game.Press(KeyCode::F, 60);
             return sim.M.energy;
         }},
        {PU::Adrenaline, 1.4f,
         [&](Sim& sim) {
             sim.M.pos = Vec3(0);
             sim.M.heading = sim.cam.yaw = 0;
             game.Press(KeyCode::W, 240);
             return sim.M.speed;
         }},
        {PU::Armour, 0.5f,
         [&](Sim& sim) {
             sim.M.hp = 100;
             sim.kaiju.Hurt(1);
             return 100 - sim.M.hp;
         }},
        {PU::Fury, 2,
         [&](Sim&) {  // how many of two tanks a stomp reaches
             const bool near = Downs(Act::Stomp, UType::Tank, {0, 0, 16});
             const bool far = Downs(Act::Stomp, UType::Tank, {0, 0, 32});
             return static_cast<float>(near + far);
         }},
        {PU::Frenzy, 2,
         [&](Sim& sim) {
             game.Seconds(2.5f);  // until no combo is left
             return sim.AddDamage(100);
         }},
        {PU::Titan, Powers::TITAN_S / Sim::SIZES_S[0],
         [&](Sim& sim) {
             game.Seconds(4);
             return sim.M.S;
         }},
    };
    for (const Case& c : cases) {
        const int i = static_cast<int>(c.power);
        Sim& sim = Begin();
        const float plain = c.measure(sim);
        sim.powers.Grant(c.power);
        EXPECT_NEAR(c.measure(sim) / plain, c.times, 0.02f) << Powers::PU_NAME[i];
        game.Seconds(Powers::PU_TIME[i] + 1);
        EXPECT_NEAR(c.measure(sim) / plain, 1, 0.02f) << Powers::PU_NAME[i] << " is over";
    }
}

TEST_F(Blows, APowerUpOnARoofFliesToWhoeverStrikesIt) {
    Sim& sim = Begin();
    ASSERT_EQ(sim.powers.sources.size(), 2u);
    const PU power = sim.powers.sources[0]->type;
    sim.powers.PowerHit(sim.powers.sources[0]->top, 1);
    EXPECT_EQ(sim.powers.sources.size(), 1u);
    EXPECT_FALSE(sim.powers.Powered(power));
    EXPECT_TRUE(game.Until([&] { return sim.powers.Powered(power); }, 1.5f));
}
