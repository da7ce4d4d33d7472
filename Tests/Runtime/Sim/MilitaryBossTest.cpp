#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <utility>

#include "Engine/Camera.h"
#include "Engine/Node.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Bosses/Rails.h"
#include "Runtime/Sim/Core/Sight.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

namespace {

// The boss of a city and a kaiju that stands still, without the rest of the game.
class MilitaryBoss : public test::Player {
protected:
    Sim& In(int city) {
        game.Frames(2);
        WinCities(30);
        Sim& sim = game.Play(city);
        sim.M.pos = {0, 0, 60};
        sim.bosses.SpawnBoss(sim.city.def.boss);
        return sim;
    }
    static bool Until(Sim& sim, const std::function<bool()>& condition, float seconds) {
        for (float t = 0; t < seconds && !condition(); t += DT) {
            sim.bosses.UpdateBoss(DT);
            sim.army.UpdateShots(DT);
        }
        return condition();
    }

    static constexpr float DT = 1.0f / 60;
    test::GameDriver game{{.graphics = false}};
};

}  // namespace

// Each one comes, opens its weak point, dies, and lets the kaiju out.
TEST_F(MilitaryBoss, EachCanBeBeaten) {
    for (int city : {4, 9, 14, 19, 24, 29}) {
        SCOPED_TRACE(city);
        Sim& sim = In(city);
        ASSERT_TRUE(sim.bosses.BossFight());
        EXPECT_FALSE(sim.bosses.PortalGateOpen());
        sim.bosses.boss->greatCd = std::min(sim.bosses.boss->greatCd, 0.5f);
        Vec3 before = sim.M.pos;
        float most = 0;
        const bool opened = Until(
            sim,
            [&] {
                most = std::max(most, glm::length(sim.M.pos - before));
                before = sim.M.pos;
                if (sim.bosses.boss->act == 0 && sim.bosses.boss->kind == BossKind::Lion)
                    sim.bosses.DamageBoss(1, sim.bosses.BossCenter(), 1);
                return sim.bosses.boss->stagger > 0;
            },
            60);
        EXPECT_TRUE(opened);
        EXPECT_LE(most, 1.001f);  // nobody is thrown across the street in one frame

        sim.bosses.DamageBoss(1e4f, sim.bosses.BossCenter(), 1);
        EXPECT_FALSE(sim.bosses.BossFight());
        EXPECT_TRUE(Until(
            sim, [&] { return sim.bosses.PortalGateOpen(); }, 5.6f));
        sim.bosses.ResetBoss();
        EXPECT_EQ(sim.bosses.work->bossRoot->ChildCount(), 0u);
    }
}

TEST_F(MilitaryBoss, TheMechComesDownFromEveryJump) {
    Sim& sim = In(4);
    const auto jumping = [&] { return sim.bosses.boss->act == 2; };
    for (int jump = 0; jump < 3; jump++) {
        sim.M.hp = 100;
        ASSERT_TRUE(Until(sim, jumping, 30)) << jump;
        ASSERT_TRUE(Until(sim, std::not_fn(jumping), 5)) << jump;
    }
}

TEST_F(MilitaryBoss, OneBlowHitsOnceAndTwiceAsHardOnTheWeakPoint) {
    Sim& sim = In(29);
    Boss& b = *sim.bosses.boss;
    const Vec3 c = sim.bosses.BossCenter();
    EXPECT_EQ(sim.bosses.BossHit(c, 2, 7, 10), 1);
    EXPECT_EQ(sim.bosses.BossHit(c, 2, 7, 10), 0);
    EXPECT_EQ(sim.bosses.BossHit(c + Vec3(0, 200, 0), 2, 8, 10), 0);
    EXPECT_FLOAT_EQ(b.hp, b.maxHp - 10);
    sim.bosses.StaggerBoss(2, "");
    sim.bosses.StaggerBoss(1, "");
    EXPECT_FLOAT_EQ(b.stagger, 2);
    EXPECT_EQ(sim.bosses.BossHit(c, 2, 0, 10), 1);
    EXPECT_FLOAT_EQ(b.hp, b.maxHp - 30);
    b.stagger = 0;
    b.act = -1;  // while it comes
    sim.bosses.StaggerBoss(2, "");
    EXPECT_EQ(b.stagger, 0);
}

// Everybody is walking and striking as a boss comes.
TEST_F(MilitaryBoss, ItsEntranceIsEndedOnlyByWhatBeginsOnceItWasSeen) {
    Input::FeedKey(KeyCode::W, true);
    for (const KeyCode pressed : {KeyCode::None, KeyCode::W, KeyCode::J}) {
        Sim& sim = In(9);
        for (const bool seen : {false, true}) {
            game.Seconds(1);
            Input::FeedKey(pressed, false);
            game.Frame();
            Input::FeedKey(pressed, true);
            game.Frame();
            EXPECT_EQ(sim.bosses.BossCut(), !seen || pressed == KeyCode::None);
        }
    }
}

// A house in which something lies loose has bodies, although it stands.
TEST_F(MilitaryBoss, NoDamagedHouseHidesItsEntrance) {
    Sim& sim = In(29);
    for (Chunk* c : sim.city.chunks) sim.wreck.Materialize(c, false);
    for (const Vec3& at : {Vec3(0, 0, 60), Vec3(70, 0, -60), Vec3(-70, 0, 0)}) {
        sim.M.pos = at;
        sim.bosses.SpawnBoss(BossKind::Rival);
        game.Frame();
        const std::size_t all = sim.bosses.boss->body.size();
        std::size_t hidden = 0;
        float r;
        for (std::size_t i = 0; i < all; i++)
            hidden += Covered(sim, sim.camera->GetNode().Position(), BossSphere(*sim.bosses.boss, i, r));
        EXPECT_LE(hidden, all / 2) << at.x;
    }
}

TEST_F(MilitaryBoss, AShipKeepsItsBowInThePictureAsItComes) {
    for (const auto& [width, height] : {std::pair(1280, 720), std::pair(720, 1280)}) {
        game.Resize(width, height);
        Sim& sim = In(9);
        const Node& ship = *sim.bosses.boss->root;
        for (game.Frame(); sim.bosses.BossCut(); game.Frame()) {
            const float bow = sim.camera->ToViewport(ship.PointToWorld({0, 4, 50})).x;
            ASSERT_GT(bow, sim.camera->ToViewport(ship.Position()).x) << width;
            ASSERT_LT(bow, 0.95f) << width;
        }
    }
}

TEST_F(MilitaryBoss, FromItsEntranceTheCameraComesBackWithoutAJerk) {
    for (int city : {4, 9, 24}) {
        Sim& sim = In(city);
        sim.cam.lift = 0.6f;  // over a house, before the boss came
        while (sim.bosses.BossCut()) game.Frame();
        Vec3 at = sim.cam.cur, way(0);
        for (int i = 0; i < 60; i++) {
            game.Frame();
            const Vec3 last = std::exchange(way, sim.cam.cur - std::exchange(at, sim.cam.cur));
            if (i > 0) ASSERT_LT(glm::distance(way, last), 5) << city << " in frame " << i;
        }
    }
}

TEST_F(MilitaryBoss, TheCameraTurnsUntilItShowsBothAndFollowsALeap) {
    Sim& sim = In(4);
    game.Until([&] { return sim.bosses.bossCutT < 0; }, 5);
    sim.cam.yaw = Toward(sim.bosses.boss->pos, sim.M.pos);
    game.Seconds(4);
    sim.bosses.boss->greatCd = 0;
    float height = 0, farthest = 0;  // from the picture's middle, 1 at its edge
    for (int i = 0; i < 200; i++) {
        game.Frame();
        height = std::max(height, sim.bosses.boss->root->Position().y);
        for (const Vec3& p : {sim.kaiju.Chest(), sim.bosses.BossCenter()}) {
            const Vec3 seen = sim.camera->ToViewport(p);
            ASSERT_GT(seen.z, 0);
            farthest = std::max({farthest, std::abs(2 * seen.x - 1), std::abs(2 * seen.y - 1)});
        }
    }
    EXPECT_GT(height, 40);
    EXPECT_LT(farthest, 1);
}

TEST_F(MilitaryBoss, ABlowHurtsWhoStandsThereAndNotWhoLeapsOverIt) {
    Sim& sim = In(4);
    sim.bosses.ResetBoss();
    for (float height : {20.0f, 0.0f}) {
        sim.M.airY = height;
        const float before = sim.M.hp;
        TeleCircle(sim, sim.M.pos, 10, 0.1f, 8);
        UpdateTeles(sim, 0.2f);
        EXPECT_EQ(sim.M.hp < before, height == 0);
    }
}

// A shove takes up whole steps, and nothing is left of them for parting the two.
TEST_F(MilitaryBoss, ALongShoveEndsSomewhere) {
    Sim& sim = In(29);
    for (int i = 0; i < 600; i++) {
        sim.bosses.work->kaijuPush = Vec3(std::cos(0.1f * static_cast<float>(i)), 0, 1) * 100.0f;
        sim.bosses.UpdateBoss(DT);
        ASSERT_TRUE(std::isfinite(sim.M.pos.x)) << i;
    }
}

TEST_F(MilitaryBoss, WarningsLieAboveStreetsAndWaves) {
    Sim& sim = In(9);
    for (float z : {0.0f, 220.0f}) {
        EXPECT_GT(TeleCircle(sim, {0, 0, z}, 10, 1, 0)->outer->Position().y, 0.5f);
        EXPECT_GT(TeleLine(sim, {0, 0, z}, {0, 0, 220}, 10, 1, 0)->outer->Position().y, 0.5f);
    }
}

TEST(MilitaryTelegraph, ReachesWhoStandsInIt) {
    Tele circle, lane;
    circle.r = 22;
    lane.line = true;
    lane.b = {0, 0, 100};
    lane.r = 5;
    EXPECT_TRUE(TeleHits(circle, {27.9f, 50, 0}, 6));
    EXPECT_FALSE(TeleHits(circle, {28, 0, 0}, 6));
    EXPECT_TRUE(TeleHits(lane, {7.9f, 0, 60}, 3));
    EXPECT_FALSE(TeleHits(lane, {0, 0, 108.1f}, 3));
}

TEST(MilitaryRails, FormALoop) {
    Vec3 dir, turned;
    for (float s = 0; s < RAIL_LENGTH + 5; s += 0.5f) {
        const Vec3 p = RailPoint(s, dir), next = RailPoint(s + 0.5f, turned);
        ASSERT_NEAR(glm::length(next - p), 0.5f, 0.01f) << s;
        ASSERT_GT(glm::dot(dir, Normalized(next - p)), 0.99f) << s;
    }
}
