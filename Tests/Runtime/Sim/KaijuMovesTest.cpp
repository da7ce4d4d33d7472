// The kaiju's moves in the running game, which draws nothing.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <vector>

#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class Moves : public testing::Test {
protected:
    Moves() {
        game.Frames(5);
        Sim::I->StartGame(false);
        game.Frame();
    }

    // On the avenue through the middle of the town, looking away from the sea.
    void Stand(int tier) {
        Sim& sim = *Sim::I;
        sim.M.tier = tier;
        sim.M.S = sim.M.St = Sim::SIZES_S[tier];
        sim.M.pos = {0, 0, 100};
        sim.M.heading = sim.cam.yaw = M3::PI;
        sim.M.y = W::GroundY(0, 100);
    }
    void Run(float seconds, const std::function<void(float)>& each, float fps = 60) {
        for (int i = 0; static_cast<float>(i) < seconds * fps; i++) {
            each(static_cast<float>(i) / fps);
            game.Frame(1 / fps);
        }
    }

    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(Moves, SmashesPressedInTimeChainAtEveryFrameRate) {
    Sim& sim = *Sim::I;
    for (float fps : {30.0f, 60.0f, 144.0f}) {
        Stand(0);
        sim.M.chainUntil = 0;
        std::vector<std::pair<Act, int>> started;
        int pressed = 0;
        Run(
            2.6f,
            [&](float t) {
                if (pressed < 5 && t >= 0.3f * static_cast<float>(pressed)) {
                    sim.kaiju.QueueAct(Act::Smash);
                    pressed++;
                }
                if (sim.M.act != Act::None && sim.M.actT == 0)
                    started.emplace_back(sim.M.act, sim.M.act == Act::Sweep ? sim.M.swipeSide : 0);
            },
            fps);
        ASSERT_GE(started.size(), 4u) << fps;
        EXPECT_EQ(started[0].first, Act::Sweep) << fps;
        EXPECT_EQ(started[1], std::pair(Act::Sweep, -started[0].second)) << fps;
        EXPECT_EQ(started[2].first, Act::Slam) << fps;
        EXPECT_EQ(started[3].first, Act::Sweep) << fps;
    }
}

TEST_F(Moves, AFootStaysWhereItStands) {
    Sim& sim = *Sim::I;
    for (int tier : {0, 5}) {
        Stand(tier);
        game.Frames(10);
        struct Standing {
            bool down = false;
            Vec3 at{0};
        };
        std::array<Standing, 2> feet;
        float worst = 0;
        int steps = 0;
        Run(4, [&](float t) {
            sim.input.touchY = t < 3 ? -1 : 0;
            for (int leg = 0; leg < 2; leg++) {
                const Vec3 ankle = sim.kaiju.legs[leg].foot.t->Position();
                const bool down = ankle.y - W::GroundY(ankle.x, ankle.z) < 0.65f * sim.M.S;
                if (down && !feet[leg].down) feet[leg].at = ankle, steps++;
                feet[leg].down = down;
                if (down) worst = std::max(worst, M3::Hypot(ankle.x - feet[leg].at.x, ankle.z - feet[leg].at.z));
            }
        });
        EXPECT_LT(worst, 0.3f) << "tier " << tier;
        EXPECT_GE(steps, tier == 0 ? 8 : 5) << "tier " << tier;
    }
}

// In quick turns they step along, however many frames a second there are.
TEST_F(Moves, FeetDontSlideInQuickTurns) {
    Sim& sim = *Sim::I;
    for (float fps : {30.0f, 60.0f, 144.0f}) {
        Stand(5);
        game.Frames(60);
        std::array<Vec3, 2> last;
        std::array<bool, 2> stood = {false, false};
        float slid = 0;
        Run(
            8,
            [&](float t) {
                sim.input.touchX = std::fmod(t, 1.3f) < 0.65f ? 1.0f : -1.0f;
                for (int leg = 0; leg < 2; leg++) {
                    const Vec3 ankle = sim.kaiju.legs[leg].foot.t->Position();
                    const bool stands = ankle.y - W::GroundY(ankle.x, ankle.z) < 0.65f * sim.M.S;
                    if (stands && stood[leg] && t > 2) slid += M3::GroundDistance(ankle, last[leg]) / sim.M.S;
                    stood[leg] = stands;
                    last[leg] = ankle;
                }
            },
            fps);
        EXPECT_LT(slid, 6) << fps;  // three times as much where they only turn with the body
    }
}

// Not even where a blow cuts off a roar, or the body spins round.
TEST_F(Moves, NoLimbJumps) {
    Sim& sim = *Sim::I;
    Stand(2);
    game.Frames(10);
    std::array<Vec3, 4> before;
    std::array<float, 4> jump{};
    Run(4, [&](float t) {
        if (t == 0) sim.kaiju.Roar(1, 3.5f);
        if (t == 1) sim.kaiju.QueueAct(Act::Smash);
        sim.input.touchX = std::sin(6 * t);
        sim.input.touchY = -std::cos(6 * t);
        for (std::size_t i = 0; i < before.size(); i++) {
            const Node& joint = i < 2 ? *sim.kaiju.arms[i].elbow.t : *sim.kaiju.legs[i - 2].foot.t;
            const Vec3 at = sim.kaiju.monster->PointToLocal(joint.PointToWorld({0, i < 2 ? -5 : 0, 0}));
            if (t > 0 && sim.M.act == Act::None) jump[i] = std::max(jump[i], glm::distance(at, before[i]));
            before[i] = at;
        }
    });
    EXPECT_LT(std::max(jump[0], jump[1]), 6);  // hands come back fast from a blow
    EXPECT_LT(std::max(jump[2], jump[3]), 2);
}

TEST_F(Moves, ALeapLandsInItsReachAndADeathInTheAirComesDown) {
    Sim& sim = *Sim::I;
    Stand(0);
    sim.kaiju.QueueAct(Act::Leap);
    EXPECT_EQ(sim.M.act, Act::None) << "without a charge";
    sim.M.leapCharge = 1;
    const Vec3 from = sim.M.pos;
    sim.kaiju.QueueAct(Act::Leap);
    float top = 0;
    Run(1, [&](float) { top = std::max(top, sim.M.airY); });
    EXPECT_NEAR(top, 11 * sim.M.S + 6, 0.2f);
    EXPECT_NEAR(glm::distance(sim.M.pos, from), Kaiju::LeapDist(sim.M.S), 1.5f);
    EXPECT_EQ(sim.kaiju.runStomps, 1);

    Run(1, [](float) {});
    sim.M.leapCharge = 1;
    sim.kaiju.QueueAct(Act::Leap);
    Run(0.6f, [](float) {});
    ASSERT_GT(sim.M.airY, 5);
    sim.kaiju.Die();
    Run(2.5f, [](float) {});
    EXPECT_TRUE(sim.M.fell);
    EXPECT_NEAR(sim.M.y, W::GroundY(sim.M.pos.x, sim.M.pos.z), 0.1f);
}

// Dead beside a house, it falls where there is room, and neither leg nor tail ends in a wall.
TEST_F(Moves, TheDeadLieInNoHouse) {
    Sim& sim = *Sim::I;
    int deaths = 0;
    for (size_t i = 0; deaths < 12; i++) {
        const Building& b = *sim.city.buildings.at(i);
        if (!b.Stands() || b.levels < 2) continue;
        sim.ResetWorld();
        sim.StartGame(false);
        Stand(deaths % 6);
        const float side = deaths % 2 == 0 ? 1.0f : -1.0f;
        sim.M.pos = {b.x + side * (b.w / 2 + 4 * sim.M.S), 0, b.z};
        sim.M.heading = static_cast<float>(deaths++) * M3::PI / 2;
        game.Frame();
        sim.kaiju.Die();
        Run(3, [](float) {});
        std::vector<Vec3> body = {sim.kaiju.torso.t->Position(), sim.kaiju.head.t->Position()};
        for (const auto& leg : sim.kaiju.legs) body.push_back(leg.foot.t->Position());
        for (const Joint& joint : sim.kaiju.tail) body.push_back(joint.t->Position());
        for (const Vec3& p : body) EXPECT_FALSE(StandingAt(sim, p)) << "death " << deaths;
    }
}

TEST_F(Moves, HurtsCountBySizeAndArmourAndNotWhileItGetsUp) {
    Sim& sim = *Sim::I;
    Stand(0);
    auto loses = [&](float d) {
        const float before = sim.M.hp;
        sim.kaiju.Hurt(d);
        return before - sim.M.hp;
    };
    const float small = loses(2);
    EXPECT_GT(small, 0);
    sim.M.S = 2.1f;
    EXPECT_NEAR(loses(2) / small, (0.45f * 0.6f + 0.55f) / (0.45f * 2.1f + 0.55f), 0.01f);

    const R::Words state = R::State();
    loses(1);
    EXPECT_EQ(R::State(), state) << "no armour, no draw";
    sim.kit.armor = Kit::PERK1;
    loses(1);
    EXPECT_NE(R::State(), state);

    sim.goals.invulnT = 1;
    EXPECT_EQ(loses(50), 0);
    sim.goals.invulnT = 0;
    sim.kit.armor = 0;
    loses(1000);
    EXPECT_EQ(sim.M.hp, 0);
    EXPECT_EQ(sim.G.state, GS::Dying);
}

TEST_F(Moves, TheHeadingNeverOvershootsTheStick) {
    Sim& sim = *Sim::I;
    Stand(0);
    float least = M3::PI;
    Run(3, [&](float) {
        sim.input.touchX = 1;
        sim.input.touchY = 0;
        sim.cam.yaw = M3::PI;
        const float left = M3::WrapA(M3::PI * 1.5f - sim.M.heading);
        EXPECT_GE(left, -0.001f);
        least = std::min(least, left);
    });
    EXPECT_NEAR(least, 0, 0.01f);
}
