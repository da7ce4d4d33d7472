// A run from Enter to its end: time, score, input, camera, and what is settled.
#include <gtest/gtest.h>

#include <algorithm>

#include "Engine/Clock.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Runtime/Sim/Wreck/Wreck.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class Runs : public testing::Test {
protected:
    Runs() {
        Telemetry::Watch = [this](const std::string& name, const Telemetry::Params& params) {
            if (name != "level_end") return;
            for (const auto& [key, value] : params)
                if (key == "outcome") ends += std::get<std::string>(value) + " ";
        };
        game.Frames(5);
    }
    ~Runs() override { Telemetry::Watch = nullptr; }

    static Sim& S() { return *Sim::I; }
    void Begin(int pick) {
        Level::LoadCity(pick, false, true);
        game.Frames(5);
        S().StartGame(false);
        game.Frames(2);
        ASSERT_EQ(S().G.state, GS::Play);
    }
    // As if the kaiju had died and lain long enough.
    void Lose() {
        S().M.alive = false;
        S().G.state = GS::Dying;
        S().M.deadT = 5;
        game.Frames(2);
        ASSERT_EQ(S().G.state, GS::Over);
    }

    std::string ends;  // outcomes of all "level_end" events
    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(Runs, EachEndIsReportedOnce) {
    Begin(0);
    Lose();
    EXPECT_EQ(ends, "");  // a revive may still take it back
    game.Press(KeyCode::Enter);
    EXPECT_EQ(S().G.state, GS::Over);  // too soon: that was a blow of the fight
    game.Seconds(1.6f);
    game.Press(KeyCode::Enter);
    EXPECT_EQ(S().G.state, GS::Play);
    EXPECT_EQ(ends, "lost ");
    EXPECT_EQ(Coins::Balance(), Goals::COIN_LOSS);
    S().Restart();
    S().QuitToTitle();
    EXPECT_EQ(S().G.state, GS::Title);
    EXPECT_EQ(ends, "lost restart quit ");
    S().StartGame();
    Lose();
    S().QuitToTitle();
    S().SettleDefeat();
    EXPECT_EQ(ends, "lost restart quit lost ");
    EXPECT_EQ(S().RunNo, 4);
}

// The target opens the portal, and who walks into it has won.
TEST_F(Runs, AWonCityPaysAndOpensTheNext) {
    struct Case {
        int leveled;
        float t;
        int stars, coins;
    };
    int coins = 0;
    for (const Case& c : {Case{60, 30, 7, 420}, Case{0, 200, 1, 150}}) {  // the first win pays twice
        Begin(0);
        Sim& sim = S();
        EXPECT_EQ(Progress::IsUnlocked(1), coins > 0);
        sim.G.t = c.t;
        sim.G.leveled = c.leveled;
        while (!Sim::Reached(Sim::VantOf(sim.G.damage), sim.city.def.target)) {
            game.Frame();
            ASSERT_FALSE(sim.portal.PortalOpen);
            sim.AddDamage(1e7f);
        }
        game.Frame();
        ASSERT_TRUE(sim.portal.PortalOpen);
        game.Frames(20);
        EXPECT_EQ(sim.G.state, GS::Play);
        sim.M.pos = sim.portal.PortalPos;
        game.Frames(2);
        EXPECT_EQ(sim.G.state, GS::Escape);
        ASSERT_TRUE(game.Until([&] { return sim.G.state == GS::Won; }, 12));
        EXPECT_EQ(sim.portal.VictoryStars, c.stars);
        EXPECT_EQ(Progress::StarMask(0), 7) << "stars stay";
        EXPECT_EQ(Coins::Balance(), coins += c.coins);
        EXPECT_TRUE(Progress::IsUnlocked(1));
    }
    EXPECT_EQ(ends, "won won ");
}

// Who falls close to the portal may get up again, once, and isn't hurt while it does.
TEST_F(Runs, ASecondLifeIsEarnedOnce) {
    Progress::Win(0, 1);
    Begin(1);
    Sim& sim = S();
    Lose();
    EXPECT_FALSE(sim.goals.ReviveOffer()) << "too far from the portal";
    sim.Restart();
    while (sim.portal.PortalProgress() < Goals::REVIVE_NEAR) sim.AddDamage(1e7f);
    sim.army.SpawnUnit(UType::Heli);
    Unit& gunship = *sim.army.units.back();
    const float score = sim.G.damage;
    Lose();
    ASSERT_TRUE(sim.goals.ReviveOffer());
    gunship.pos = sim.M.pos + Vec3(0, 30, 0);
    sim.goals.Revive();
    EXPECT_EQ(sim.G.state, GS::Play);
    EXPECT_FALSE(gunship.alive);
    EXPECT_GE(sim.G.damage, score);
    float hp = sim.M.hp;
    EXPECT_GE(hp, Goals::REVIVE_HP);
    sim.kaiju.Hurt(1);
    EXPECT_EQ(sim.M.hp, hp);
    game.Seconds(Goals::REVIVE_SAFE + 0.5f);
    hp = sim.M.hp;
    sim.kaiju.Hurt(1);
    EXPECT_LT(sim.M.hp, hp);
    Lose();
    EXPECT_FALSE(sim.goals.ReviveOffer());
    EXPECT_EQ(ends, "lost ") << "the first of the three";
}

TEST_F(Runs, ADailyRunCountsAfterAMinute) {
    Begin(Progress::EndlessOf(0));
    S().G.damage = 1e8f;
    S().G.t = 59;
    S().QuitToTitle();
    EXPECT_EQ(Coins::Balance(), 0);
    EXPECT_EQ(Daily::Best(0), 0);
    for (int paid : {250, 350}) {  // more for the first of the day
        S().StartGame();
        S().G.damage = 1e8f;
        S().G.t = 60;
        S().QuitToTitle();
        EXPECT_EQ(Coins::Balance(), paid);
        ASSERT_TRUE(S().LeftDaily);
        EXPECT_EQ(S().LeftDaily->best, paid == 250);
    }
    EXPECT_FLOAT_EQ(Daily::Best(0), 4);
}

TEST_F(Runs, TimeSlowsAndStops) {
    Begin(0);
    Sim& sim = S();
    const auto passes = [&](int frames) {
        const float before = sim.G.t;
        for (int i = 0; i < frames; i++) sim.Step(1.0f / 60);
        return sim.G.t - before;
    };
    sim.G.slow = Sim::SLOW_T;
    EXPECT_NEAR(passes(72), 0.874f, 0.002f);
    EXPECT_NEAR(passes(60), 1, 0.001f);
    sim.G.stop = 0.1f;
    sim.G.slow = Sim::SLOW_T;  // a hit that sinks in wins over it
    EXPECT_NEAR(passes(6), 0.008f, 0.001f);
    sim.G.slow = sim.G.stop = 0;
    const float before = sim.G.t;
    sim.Step(0.2f);
    sim.Step(-1);
    EXPECT_NEAR(sim.G.t - before, 0.05f, 0.001f);
}

TEST_F(Runs, HitsInARowPayMore) {
    Begin(0);
    Sim& sim = S();
    std::vector<float> paid;
    for (int i = 0; i < 240; i++) paid.push_back(sim.AddDamage(100));
    EXPECT_FLOAT_EQ(paid[28], 100);
    EXPECT_FLOAT_EQ(paid[29], 125);
    EXPECT_FLOAT_EQ(paid[239], 300);
    const float xp = sim.G.xp;
    sim.powers.powerT[static_cast<int>(PU::Frenzy)] = 1;
    EXPECT_FLOAT_EQ(sim.AddDamage(100), 600);
    EXPECT_NEAR(sim.G.xp - xp, 300 * sim.city.def.grow / std::pow(sim.M.S, 1.2f), 1);
    game.Seconds(2.3f);
    EXPECT_FLOAT_EQ(sim.AddDamage(100), 100);
}

// Saved progress and every screen know the stars by these bits.
TEST_F(Runs, TheCityItsChallengeAndItsBarHaveAStarEach) {
    Begin(0);
    for (const bool challenge : {false, true}) {
        for (const bool fast : {false, true}) {
            S().goals.ChallengeDone = challenge;
            S().G.t = fast ? 0 : 1e6f;
            EXPECT_EQ(S().goals.RunStars(), 1 + 2 * challenge + 4 * fast);
        }
    }
}

TEST_F(Runs, NothingHealsBeyondFullHealth) {
    Begin(0);
    S().M.hp = 90;
    S().powers.Grant(PU::Armour);
    EXPECT_EQ(S().M.hp, 100);
}

TEST_F(Runs, CalloutsAreSummedUp) {
    Begin(0);
    std::vector<std::string> said;
    S().OnCallout += [&](const std::string& text, const Vec3&, const std::string&) { said.push_back(text); };
    for (int i = 0; i < 3; i++) {
        S().CalloutTally("Leveled", 1e6, Vec3(0), "");
        game.Seconds(0.2f);
    }
    game.Seconds(0.4f);
    S().CalloutTally("Leveled", 2e6, Vec3(0), "");
    game.Seconds(1);
    EXPECT_EQ(said, (std::vector<std::string>{"Leveled ×3 <em>+$3.0M</em>", "Leveled <em>+$2.0M</em>"}));
    S().CalloutTally("Leveled", 2e6, Vec3(0), "");
    S().Restart();
    game.Seconds(1);
    EXPECT_EQ(said.size(), 2u);
}

// The same ten seconds end alike at every frame rate.
TEST_F(Runs, TheViewFollowsAtAnyFrameRate) {
    std::vector<Vec3> eyes;
    for (int rate : {30, 144}) {
        Begin(4);
        game.Seconds(1);
        const float step = 1.0f / static_cast<float>(rate);
        Input::FeedKey(KeyCode::W, true);
        game.Frames(5 * rate, step);
        Input::FeedKey(KeyCode::D, true);
        game.Frames(5 * rate, step);
        Input::FeedKey(KeyCode::W, false);
        Input::FeedKey(KeyCode::D, false);
        eyes.push_back(S().cam.cur);
    }
    EXPECT_LT(glm::distance(eyes[0], eyes[1]), 2) << eyes[0].x << " " << eyes[0].z;
}

TEST_F(Runs, TheNextTryBeginsBehindTheKaiju) {
    Begin(4);
    S().M.pos = {100, 0, -100};
    game.Seconds(1);
    S().Restart();
    game.Frame();
    const Vec3 eye = S().cam.cur - S().M.pos;
    EXPECT_LT(std::hypot(eye.x, eye.z), 100);
    EXPECT_GT(eye.z, 50);  // it looks along -z
}

TEST_F(Runs, WhatHidesTheKaijuOpens) {
    Begin(4);
    const auto stand = [this](const Vec3& at) {
        for (int i = 0; i < 90; i++) {
            S().M.pos = at;
            game.Frame();
        }
    };
    const Building& tower =
        **std::ranges::max_element(S().city.buildings, {}, [](const auto& b) { return b->landmark ? 0 : b->levels; });
    stand({tower.x, 0, tower.z - tower.d / 2 - 12});  // the camera looks along -z
    EXPECT_EQ(S().cam.cut, 1);
    stand({0, 0, 190});
    EXPECT_EQ(S().cam.cut, 0);
}

TEST_F(Runs, DragAndWheelMoveTheView) {
    Begin(0);
    S().unitsPerPixel = 1;
    const float yaw = S().cam.yaw;
    S().input.dragMoved = 0;
    S().DragBy({6, 0});  // a tap
    EXPECT_EQ(S().cam.yaw, yaw);
    S().DragBy({100, -1000});
    EXPECT_FLOAT_EQ(S().cam.yaw, yaw + 0.6f);
    EXPECT_FLOAT_EQ(S().cam.pitch, 1.15f);
    game.Seconds(2);  // until the title has gone
    for (float notches : {-1.0f, 100.0f, -200.0f}) {
        Input::FeedWheel({0, notches});
        game.Frame();
        EXPECT_NEAR(S().cam.dist, notches == -1 ? 118 / 0.96f : notches > 0 ? 60 : 230, 0.01f);
    }
}

TEST_F(Runs, ALeapIntoThePortalIsCaughtInTheAir) {
    Begin(0);
    Sim& sim = S();
    sim.M.leapCharge = 1;
    sim.kaiju.QueueAct(Act::Leap);
    ASSERT_TRUE(game.Until([&] { return sim.M.airY > 9; }, 5));
    sim.portal.PortalPos = {sim.M.pos.x, 0, sim.M.pos.z};
    sim.portal.PortalR = 10;
    sim.portal.PortalOpen = true;
    for (int i = 0; i < 60; i++) {
        const float before = sim.M.y;
        game.Frame();
        EXPECT_NEAR(sim.M.y, before, 2);  // a leap is fast
    }
    EXPECT_EQ(sim.G.state, GS::Escape);
    EXPECT_LT(sim.M.y, 3);  // it rises from the ground
}

// After whatever happened, the city stands as the constructor made it.
TEST_F(Runs, ANewRunFindsTheCityWhole) {
    Begin(4);
    Sim& sim = S();
    for (Building* b : sim.city.buildings) {
        b->displaced = 3;
        b->leveled = b->collapsed = b->dark = true;
        for (Chunk* c : b->chunks) c->counted = true;
    }
    for (size_t i = 0; i < sim.city.chunks.size(); i += 7) sim.wreck.KillChunk(sim.city.chunks[i]);
    sim.G.damage = 5e7f;
    sim.M.pos = {50, 0, 50};
    sim.Restart();
    EXPECT_EQ(sim.G.damage, 0);
    EXPECT_EQ(sim.M.pos, MState().pos);
    for (const Building* b : sim.city.buildings) ASSERT_FALSE(b->displaced || b->leveled || b->collapsed || b->dark);
    for (const Chunk* c : sim.city.chunks) {
        ASSERT_EQ(c->state, CState::Home);
        ASSERT_FALSE(c->counted || c->body);
        ASSERT_EQ(c->pos, c->home);
    }
    sim.Validate();
}

// Nothing of the last run is left that the next one could notice.
TEST_F(Runs, EqualChanceGivesEqualRuns) {
    Begin(4);
    std::vector<std::uint64_t> ends;
    for (int i = 0; i < 2; i++) {
        R::Seed(1);
        S().Restart();
        game.Seconds(5);
        ends.push_back(S().Hash());
        S().M.pos = {0, 0, 60};
        S().kaiju.QueueAct(Act::Smash);
        game.Seconds(3);
    }
    EXPECT_EQ(ends[0], ends[1]);
}

// Tiles come and go around the kaiju, without a trace in what chance does next.
TEST_F(Runs, AnEndlessCityFollowsTheKaiju) {
    Begin(Progress::EndlessOf(0));
    Sim& sim = S();
    EXPECT_EQ(sim.tiles.liveTiles.size(), 6u);  // nothing in front of row 0
    const auto shape = [&] {
        double sum = 0;
        for (const Chunk* c : sim.tiles.liveTiles.at(Tiles::TK(-1, 0))->chunks)
            sum += c->home.x + 2 * c->home.y + 3 * c->home.z;
        return sum;
    };
    const double before = shape();
    Chunk* broken = sim.tiles.liveTiles.at(Tiles::TK(-1, 0))->chunks[5];
    sim.wreck.KillChunk(broken);
    ASSERT_TRUE(Wreck::Gone(broken));
    const std::int64_t cell = sim.tiles.liveTiles.at(Tiles::TK(-1, 0))->chunks[0]->hk;
    sim.M.pos.x = 2 * City::TILE;
    const R::Words chance = R::State();
    for (int i = 0; i < 3000 && (sim.tiles.liveTiles.size() != 6 || sim.tiles.liveTiles.contains(Tiles::TK(-1, 0)));
         i++) {
        game.Frame(0);
        sim.tiles.UpdateStreaming();
        if (i % 60 == 0) Clock::Advance(1);
    }
    EXPECT_FALSE(sim.tiles.liveTiles.contains(Tiles::TK(-1, 0)));
    EXPECT_TRUE(sim.tiles.liveTiles.contains(Tiles::TK(3, 0)));
    EXPECT_FALSE(sim.wreck.hash.cells.contains(cell)) << "cells of old tiles pile up";
    R::State(chance);
    sim.tiles.LoadAround(Vec3(0));
    EXPECT_EQ(R::State(), chance);
    EXPECT_EQ(shape(), before);
    EXPECT_TRUE(Wreck::Gone(sim.tiles.liveTiles.at(Tiles::TK(-1, 0))->chunks[5]));
}
