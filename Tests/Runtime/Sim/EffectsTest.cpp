// What flies, burns and lies on the ground.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Sim/Fx/BreathFx.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Juice.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"
#include "Tests/Support/GameDriver.h"

namespace vantorel {
namespace {

constexpr int HARBOUR = 1;
constexpr float DT = 1 / 60.0f;

class Effects : public testing::Test {
protected:
    Effects() { Load(HARBOUR); }
    ~Effects() override { Juice::Reset(); }

    void Load(int pick) {
        game.Frames(2);
        Level::LoadCity(pick, false, true);
        game.Frames(6);  // the first of them warm up the shaders
    }
    Sim& sim() { return *Sim::I; }
    FxState::Pools& pools() { return *sim().fx.pools; }
    Building* Tower() {
        return *std::ranges::max_element(sim().city.buildings, {}, [](const Building* b) { return b->levels; });
    }

    test::GameDriver game{{.graphics = false}};
};

// A recorded duel plays alike for everybody, whatever he lets fly.
TEST_F(Effects, DrawTheSameFromRAtEveryLevelOfJuice) {
    R::Words after[5];
    for (int level = 0; level < 5; level++) {
        Juice::Set(level);
        R::Seed(7);
        for (int i = 0; i < 20; i++) {
            sim().fx.Puff(0, 5, 0, 0, 0, 0, 3, 2, C::smoke);
            sim().fx.DustBurst({0, 0, 0}, 8, 9, C::smoke);
            sim().fx.SpawnBits({0, 5, 0}, 3, C::dust, 9);
            sim().fx.FireBurst({0, 5, 0}, 6, 9);
            sim().fx.Sparks({0, 5, 0}, {0, 1, 0}, 12, 20, false, 1, 1);
            sim().fx.Ring({0, 0, 0}, 9);
            sim().fx.AddScar(Vec3(0), Vec3(3), 4, false, false);
        }
        after[level] = R::State();
    }
    for (const R::Words& words : after) EXPECT_EQ(words, after[0]);
}

TEST_F(Effects, ParticlesStruckFromTheGroundRise) {
    PSys& dust = *sim().fx.dust;
    dust.Spawn(Vec3(0), {0, 9, 0}, 1, 2, C::spray, {.gravity = -26});
    float highest = 0, lowest = 1;
    for (int i = 0; i < 60; i++) {
        dust.Update(DT);
        highest = std::max(highest, dust.Records()[0].posSize.y);
        lowest = std::min(lowest, dust.Records()[0].posSize.y);
    }
    EXPECT_GT(highest, 1.2f);
    EXPECT_GE(lowest, 0);
    for (int i = 0; i < 5000; i++) dust.Spawn({0, 9, 0}, Vec3(0), 1, 0.1f, C::dust);
    EXPECT_LE(dust.Top(), 1600);
    for (int i = 0; i < 10; i++) dust.Update(DT);
    EXPECT_EQ(dust.Top(), 0);
}

// The grid answers what the city's lists say, also where tiles come and go.
TEST_F(Effects, PavementIsFoundByPlace) {
    auto check = [&] {
        const City& city = sim().city;
        int paved = 0;
        for (int i = 0; i < 4000; i++) {
            float x = sim().M.pos.x + R::Range(-200, 200);
            float z = sim().M.pos.z + R::Range(-260, 60);
            auto within = [&](float cx, float cz, float w, float d) {
                return std::abs(x - cx) <= w / 2 && std::abs(z - cz) <= d / 2;
            };
            float expected = W::GroundY(x, z);
            if (std::ranges::any_of(city.slabs, [&](const Slab& s) { return within(s.cx, s.cz, s.w, s.d); }))
                expected = 0.4f;
            if (std::ranges::any_of(city.lotSurfaces, [&](const Vec4& l) { return within(l.x, l.y, l.z, l.w); }))
                expected = 0.46f;
            paved += expected == 0.4f || expected == 0.46f;
            ASSERT_EQ(sim().fx.SurfaceY(x, z), expected) << x << " " << z;
        }
        EXPECT_GT(paved, 400);
    };
    check();
    Load(30);  // today's endless city
    check();
    if (sim().city.tiles.empty()) return;
    std::shared_ptr<CityTile> tile = sim().city.tiles.front();
    sim().city.RemoveTile(tile);
    check();
    sim().city.AddTile(tile);
    check();
}

TEST_F(Effects, GlassLiesOnThePavementAndSinksInTheSea) {
    const Slab& slab = sim().city.slabs.front();
    Chunk* c = Tower()->chunks[0];
    auto lowest = [&](const Vec3& from) {
        sim().fx.ResetShards();
        sim().fx.SpawnShards(c, 30, {}, from);
        float low = 99;
        for (int i = 0; i < 100; i++) {
            sim().fx.UpdateShards(DT);
            for (const Shard& s : pools().shards)
                if (s.landed && s.life > 0) low = std::min(low, s.p.y);
        }
        return low;
    };
    float low = lowest({slab.cx, 9, slab.cz});
    EXPECT_NEAR(low, 0.48f, 0.07f);
    EXPECT_EQ(lowest({0, 9, 400}), 99);
}

TEST_F(Effects, FiresMergeAndTheLeastOfTooManyGoesOut) {
    auto& burns = pools().burns;
    auto first = sim().fx.Ignite({0, 0.6f, 0}, {.life = 10});
    EXPECT_EQ(sim().fx.Ignite({4.9f, 0.6f, 4.9f}, {.fire = 1.2f, .life = 20}), first);
    EXPECT_FLOAT_EQ(first->fire, 1.35f);
    EXPECT_FLOAT_EQ(first->end, 20);
    EXPECT_NE(sim().fx.Ignite({5, 0.6f, 0}, {.life = 3}), first);
    for (int i = 2; i < 11; i++) sim().fx.Ignite({6.0f * static_cast<float>(i), 0.6f, 0}, {.life = 100});
    EXPECT_EQ(burns.size(), 10u);
    EXPECT_TRUE(std::ranges::none_of(burns, [](const auto& f) { return f->end == 3; }));

    sim().fx.ResetBurns();
    Chunk* c = Tower()->chunks.back();
    auto high = sim().fx.Ignite(c->pos, {.life = 100, .anchor = c});
    sim().fx.UpdateBurns(DT);
    EXPECT_GT(high->p.y, 20);
    c->pos.y -= 3;
    sim().fx.UpdateBurns(DT);
    EXPECT_LT(high->p.y, 1);  // it falls with its wall, and dies sooner
    EXPECT_LT(high->end, 15);
}

TEST_F(Effects, ALongStepRunsEveryStageOfAFireballThatIsDue) {
    sim().fx.fireballs.push_back({{0, 10, 0}, 20});
    sim().fx.UpdateFireballs(0.3f);
    ASSERT_EQ(sim().fx.fireballs.size(), 1u);
    EXPECT_EQ(sim().fx.fireballs[0].stage, 3);
    EXPECT_EQ(sim().fx.puffHi, 10 + 7 + 7);
    sim().fx.UpdateFireballs(0.13f);
    EXPECT_TRUE(sim().fx.fireballs.empty());
}

TEST_F(Effects, TheBreathsTrailHasNoGaps) {
    auto& marks = pools().scars->data;
    auto sweep = [&](float from, float to, float z) {
        for (float x = from; x < to; x += 0.8f) {
            sim().fx.ScarAt({x, 0, z});
            sim().fx.UpdateScars(DT);
        }
    };
    const float street = W::ROADS[3];
    sweep(-60, 40, street);
    int n = pools().scarNext;
    ASSERT_GT(n, 8);
    auto end = [&](int i, float side) {  // of the stroke's line, without its overhang
        const InstData& m = marks[i];
        Vec3 along = Normalized({m.r0.x, m.r1.x, m.r2.x});
        return Vec3(m.r0.w, m.r1.w, m.r2.w) + along * (side * m.color.w / 2);
    };
    for (int i = 1; i < n; i++) EXPECT_LT(glm::distance(end(i - 1, 1), end(i, -1)), 0.01f) << i;
    EXPECT_EQ(Vec2(marks[0].extra), Vec2(0, 1));
    EXPECT_EQ(Vec2(marks[n - 1].extra), Vec2(1, 1));
    for (int i = 0; i < 20; i++) sim().fx.UpdateScars(DT);
    EXPECT_EQ(Vec2(marks[n - 1].extra), Vec2(1, 0));  // rounded once the beam has gone

    sweep(-60, 40, W::WaterZ());  // water doesn't burn
    EXPECT_EQ(pools().scarNext, n);
}

TEST_F(Effects, ANewRunBeginsWithoutTheLastOnesRings) {
    sim().fx.Ring({0, 0, 0}, 9);
    sim().ResetWorld();
    EXPECT_TRUE(std::ranges::none_of(pools().rings, [](const RingFx& ring) { return ring.t->Active(); }));
}

TEST_F(Effects, SparksKeepToTheirBudget) {
    pools().sparkBudget = 5.5f;
    sim().fx.Sparks({0, 9, 0}, {0, 1, 0}, 16, 20, false, 1, 1);
    EXPECT_FLOAT_EQ(pools().sparkBudget, 0.5f);
    EXPECT_EQ(std::ranges::count_if(pools().spk, [](const Spark& s) { return s.life > 0; }), 5);

    Chunk* c = Tower()->chunks[0];
    for (int id : {3, 4}) {
        pools().sparkBudget = 60;
        for (int i = 0; i < 5; i++) sim().fx.BuildingSparks(c, c->pos + Vec3(c->hx, 0, 0), {20, 0, 0}, id);
        EXPECT_FLOAT_EQ(pools().sparkBudget, 60 - 3 * 16);  // three bursts a blow
    }
}

TEST_F(Effects, TheBreathStopsAtAWallAndGoesOutByItself) {
    Building* b = Tower();
    sim().M.pos = {b->x + 1, 0, b->z + b->d / 2 + 25};
    sim().M.heading = M3::PI;
    sim().kaiju.monster->SetPose(sim().M.pos, M3::EulerYXZ(0, M3::PI, 0));
    float neck = 0, jaw = 0;
    sim().fx.UpdateBreath(DT, neck, jaw);
    const FxState::BreathFx& f = *sim().fx.breathFx;
    EXPECT_TRUE(f.lands);
    EXPECT_NEAR(f.end.z, b->z + b->d / 2, 3);
    for (int i = 0; i < 60; i++) {
        sim().fx.UpdateBreathLook(DT);
        sim().fx.UpdateBreath(DT, neck, jaw);
    }
    EXPECT_NEAR(sim().M.energy, 100 - 26 / sim().kit.BreathTimeK(), 1);
    EXPECT_TRUE(f.root->ActiveSelf());
    EXPECT_GT(jaw, 0.7f);

    // What is left of it to see draws nothing from R.
    sim().fx.HideBeam(false);
    const R::Words before = R::State();
    for (int i = 0; i < 40; i++) sim().fx.UpdateBreathLook(DT);
    EXPECT_EQ(R::State(), before);
    EXPECT_FALSE(f.root->ActiveSelf());
    EXPECT_GT(sim().fx.puffHi, 0);
}

// It ends at the tower until that breaks, and never shines on through the hole.
TEST_F(Effects, TheBreathFellsATowerThatItGrazes) {
    constexpr int LACE_ISLE = 20;
    for (float aside : {-3.0f, 0.0f, 4.0f}) {
        Load(LACE_ISLE);
        const Building* b = *std::ranges::find(sim().city.buildings, "Leaning tower", &Building::label);
        sim().M.pos = {b->x + aside, 0, b->z + 50};
        sim().M.heading = M3::PI;
        sim().kaiju.monster->SetPose(sim().M.pos, M3::EulerYXZ(0, M3::PI, 0));
        float neck = 0, jaw = 0, beyond = 0;
        for (float t = 0; t < 4 && b->displaced == 0; t += DT) {
            sim().fx.UpdateBreath(DT, neck, jaw);
            beyond += sim().fx.breathFx->end.z < b->z - b->d / 2 ? DT : 0;
            sim().wreck.AfterPhysics(DT);
        }
        EXPECT_GT(b->displaced, 0) << aside;
        EXPECT_LT(beyond, 0.1f) << aside;
    }
}

}  // namespace
}  // namespace vantorel
