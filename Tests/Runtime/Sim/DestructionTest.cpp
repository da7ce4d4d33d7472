// How the city breaks: bodies, collapse, hits, and everything coming to rest.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "Engine/Physics.h"
#include "Runtime/App/Level.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/ChunkInst.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/ChunkBody.h"
#include "Runtime/Sim/Wreck/Wreck.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

constexpr int MILLBROOK = 0, HARBOUR = 1, BRICK = 2, GLASS = 4;

// A city in which only that happens what the test does.
class Destruction : public testing::Test {
protected:
    Destruction() {
        longestHang = 0;
        game.Frames(2);
    }

    Sim& In(int pick) {
        Level::LoadCity(pick, false, true);
        game.Frames(2);
        EXPECT_EQ(Level::CityIndex, pick);
        return *Sim::I;
    }
    static void Pass(float seconds) {
        constexpr float dt = 1 / 60.0f;
        Sim& sim = *Sim::I;
        for (float t = 0; t < seconds; t += dt) {
            sim.wreck.SimulateOnce(dt, 1, 1);
            sim.wreck.UpdateDoom(dt);
            sim.wreck.AfterPhysics(dt);
            sim.wreck.UpdateFrags(dt);
            sim.Validate();
            for (const Building* b : sim.wreck.affected)
                for (const Chunk* c : b->chunks) longestHang = std::max(longestHang, c->hangT);
        }
    }

    static std::vector<Building*> Houses(int from, int to) {
        std::vector<Building*> list;
        for (Building* b : Sim::I->city.buildings)
            if (b->levels >= from && b->levels <= to && !b->via && !b->custom && !b->landmark && !b->mound)
                list.push_back(b);
        EXPECT_FALSE(list.empty()) << from << " to " << to << " storeys";
        return list;
    }
    static std::vector<Chunk*> Column(const Building* b) {
        std::vector<Chunk*> column;
        for (const Chunk* c : b->chunks)
            if (c->lvl == b->levels - 1) {
                for (int l = 0; l < b->levels; l++) column.push_back(b->At(c->ix, c->iz, l));
                break;
            }
        return column;
    }
    static float Height(const Building* b) {
        float top = 0;
        for (const Chunk* c : b->chunks)
            if (!Wreck::Gone(c)) top = std::max(top, c->pos.y + c->hy);
        return top;
    }
    // Takes away the ground floor on the side of low x.
    static void OpenBase(Building* b) {
        for (size_t i = 0; i < b->chunks.size() && !b->collapsed; i++)
            if (Chunk* c = b->chunks[i]; c->lvl <= b->baseLvl && c->ix <= b->nx / 2) Sim::I->wreck.Shatter(c, 3);
    }
    // Chunks in place over nothing, in buildings that were hit.
    static int Hanging() {
        int count = 0;
        for (const Building* b : Sim::I->wreck.affected)
            for (const Chunk* c : b->chunks) {
                if (c->lvl == 0 || b->via || !Wreck::InPlace(c)) continue;
                const Chunk* support = c->support ? c->support : b->At(c->ix, c->iz, c->lvl - 1);
                count += !support || Wreck::Gone(support);
            }
        return count;
    }
    static long Awake() {
        return std::count_if(Sim::I->wreck.dynList.begin(), Sim::I->wreck.dynList.end(),
                             [](const Chunk* c) { return !c->anchored && !c->body->rb->Asleep(); });
    }

    static inline float longestHang = 0;  // of anything over nothing, in seconds
    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(Destruction, AVisitorMayTakeChunksOutOfTheirPlaces) {
    Sim& sim = In(HARBOUR);
    const Vec3 p = Houses(3, 3)[0]->chunks[0]->pos;
    std::vector<Chunk*> all, seen;
    sim.wreck.QueryHash(p, 12, [&](Chunk* c) {
        all.push_back(c);
        return false;
    });
    ASSERT_GT(all.size(), 5u);
    sim.wreck.QueryHash(p, 12, [&](Chunk* c) {
        seen.push_back(c);
        sim.wreck.HashRemove(c);
        return false;
    });
    EXPECT_EQ(seen, all);
    for (Chunk* c : all) sim.wreck.HashAdd(c);
    sim.Validate();
}

// What is knocked loose stands on bodies down to the ground. They are held fast where the kaiju can't walk through.
TEST_F(Destruction, ALooseChunkStandsOnBodies) {
    Sim& sim = In(GLASS);
    Building* b = Houses(5, 8)[0];
    const std::vector<Chunk*> column = Column(b);
    for (bool big : {false, true}) {
        sim.wreck.ResetBodies();
        sim.wreck.ResetChunks();
        sim.M.S = big ? 5 : 0.6f;
        sim.wreck.Materialize(column.back(), true);
        EXPECT_EQ(sim.wreck.dynList.size(), column.size());
        EXPECT_FALSE(column.back()->body->rb->Asleep());
        for (size_t i = 0; i + 1 < column.size(); i++) {
            EXPECT_TRUE(column[i]->body->rb->Asleep());
            EXPECT_EQ(column[i]->anchored, !big);
        }
        EXPECT_GT(column[0]->dynMass, column.back()->dynMass);
        sim.Validate();
    }
}

// Near its place a chunk stays, and returns to it where nobody sees it move; elsewhere it breaks, or lies on in the
// endless city.
TEST_F(Destruction, FrozenChunksReturnBreakOrStay) {
    for (bool endless : {false, true})
        for (float moved : {0.1f, 0.5f, 1.5f}) {
            Sim& sim = In(endless ? Progress::EndlessOf(0) : HARBOUR);
            Chunk* c = endless ? sim.city.tiles[0]->chunks[0] : Houses(2, 3)[0]->chunks[0];
            sim.wreck.Materialize(c, true);
            c->pos.x += moved;
            sim.wreck.Freeze(c);
            EXPECT_EQ(c->state, moved < 0.6f || endless ? CState::Home : CState::Gone);
            EXPECT_EQ(c->pos == c->home, moved < 0.15f);
            sim.Validate();
        }
}

TEST_F(Destruction, BuildingsComeDownTowardTheirWound) {
    struct Case {
        int pick, from, to;
        float within;  // seconds
    };
    for (const Case& c : {Case{MILLBROOK, 2, 2, 1.5f}, Case{HARBOUR, 3, 3, 2}, Case{GLASS, 10, 14, 6}}) {
        Sim& sim = In(c.pick);
        Building* b = Houses(c.from, c.to)[0];
        const float before = Height(b);
        OpenBase(b);
        EXPECT_TRUE(b->collapsed);
        if (b->doom) EXPECT_LT(b->doom->lean.x, -0.5f);
        Pass(c.within);
        EXPECT_FALSE(b->doom);
        EXPECT_LT(Height(b), before / 2) << b->levels << " storeys";
        Pass(6);
        EXPECT_TRUE(b->leveled);
        EXPECT_GE(sim.G.leveled, 1);
    }
}

// Whoever fells a house leaves its ground floor whole. It comes down all the same.
TEST_F(Destruction, FelledHousesDontStayStanding) {
    for (int pick : {HARBOUR, BRICK, GLASS}) {
        Sim& sim = In(pick);
        std::vector<Building*> houses = Houses(4, 7);
        houses.resize(std::min<size_t>(houses.size(), 12));
        for (Building* b : houses) sim.kaiju.Fell(b, {1, 0, 0});
        Pass(6);
        for (const Building* b : houses) EXPECT_LT(Height(b), b->Height() / 2) << b->levels << " storeys in " << pick;
    }
}

// What stood on the storeys that a tower has lost comes down at once, and in one piece.
TEST_F(Destruction, TowersFallAsOnePiece) {
    constexpr int LOST = 4;
    struct Wound {
        int x, z;  // the highest cells of the floor that are gone
    };
    for (const Wound& wound : {Wound{9, 9}, Wound{1, 9}, Wound{1, 1}}) {
        Sim& sim = In(GLASS);
        const Building* b = Houses(15, 15)[0];
        std::vector<Chunk*> lost, top;
        for (Chunk* c : b->chunks)
            if (c->ix <= wound.x && c->iz <= wound.z && c->lvl >= LOST) (c->lvl == LOST ? lost : top).push_back(c);
        for (Chunk* c : lost) sim.wreck.Shatter(c, 3);
        Pass(0.35f);
        for (const Chunk* c : top) {
            EXPECT_LT(c->pos.y, c->home.y - 0.5f);
            if (const Chunk* under = b->At(c->ix, c->iz, c->lvl - 1); c->lvl > LOST + 1)
                EXPECT_LT(glm::distance(c->pos - under->pos, c->home - under->home), 0.5f);
        }
    }
}

// A wall ends raggedly beside what has gone, and only there.
TEST_F(Destruction, WhatIsGoneLeavesRaggedWalls) {
    Sim& sim = In(GLASS);
    const Building* b = Houses(10, 15)[0];
    const Chunk* left = *std::ranges::find_if(
        b->chunks, [&](const Chunk* c) { return c->lvl == 3 && b->At(c->ix + 1, c->iz, c->lvl); });
    const auto sides = [&] { return static_cast<int>(sim.render.chunks->data[left->idx].rest.w); };
    const int whole = sides();
    sim.wreck.Shatter(b->At(left->ix + 1, left->iz, 3), 3);
    EXPECT_EQ(sides(), whole | ChunkInst::PlusX * ChunkInst::Torn);
    sim.wreck.ResetBodies();
    sim.wreck.ResetChunks();
    EXPECT_EQ(sides(), whole);
}

TEST_F(Destruction, AHitStrikesEachChunkOnce) {
    Sim& sim = In(HARBOUR);
    sim.M.S = 2;
    const Building* b = Houses(3, 3)[0];
    const Vec3 p(b->x, 8, b->z);
    EXPECT_GT(sim.wreck.HitSphere(p, 8, {0, 5, 20}, 900, {.shatter = 0, .core = 1}), 0);
    EXPECT_EQ(sim.wreck.HitSphere(p, 8, {0, 5, 20}, 900, {.shatter = 0, .core = 1}), 0);
    EXPECT_GT(sim.wreck.HitSphere(p, 8, {0, 5, 20}, 901, {.shatter = 0, .core = 1}), 0);
    sim.Validate();
}

// Whatever was hit, half a minute later nothing moves and nothing hangs in the air.
TEST_F(Destruction, EverythingComesToRest) {
    for (int pick : {HARBOUR, BRICK, GLASS}) {
        Sim& sim = In(pick);
        const std::vector<Building*> houses = Houses(2, 12);
        for (size_t i = 0; i < houses.size(); i += houses.size() / 6) {
            const Building* b = houses[i];
            const Vec3 corner(b->x - b->w / 2, 5, b->z - b->d / 2);
            const int id = ++sim.kaiju.hitCounter;
            sim.M.S = 0.6f + 0.3f * static_cast<float>(i % 5);
            for (float y : {5, 12, 18}) sim.wreck.HitSphere(corner + Vec3(0, y, 0), 7, {9, 5, 14}, id);
            if (i % 2) sim.wreck.Explode(corner, 8, 16);
            if (i % 3 == 0) sim.wreck.Shockwave({corner.x, 0, corner.z}, 20, 1.2f, ++sim.kaiju.hitCounter, 16);
            Pass(0.4f);
        }
        EXPECT_FALSE(sim.wreck.dynList.empty());
        Pass(30);
        EXPECT_EQ(Awake(), 0) << sim.city.def.name;
        EXPECT_EQ(Hanging(), 0) << sim.city.def.name;
        EXPECT_LT(longestHang, 0.5f) << sim.city.def.name;
    }
}

// A block that is let go far from the start still finds ground in the endless city.
TEST_F(Destruction, TheEndlessCityHasGroundEverywhere) {
    Sim& sim = In(Progress::EndlessOf(0));
    Chunk* c = sim.city.tiles[0]->chunks[0];
    sim.wreck.Materialize(c, true);
    c->body->rb->SetPose({1000, 20, -1000}, Quat(1, 0, 0, 0));
    for (int i = 0; i < 240; i++) sim.wreck.SimulateOnce(1 / 60.0f, 1, 1);
    EXPECT_GT(c->body->rb->Position().y, 1);
    EXPECT_TRUE(c->body->rb->Asleep());
}

// Duels rely on it: the same hands in the same city do the same, to the last bit.
TEST_F(Destruction, ARunPlaysTheSameTwice) {
    auto play = [&] {
        Sim& sim = In(BRICK);
        sim.StartGame();
        std::vector<std::uint64_t> hashes;
        for (int i = 0; i < 20; i++) {
            sim.input.touchX = i % 5 == 4 ? 1.0f : 0.2f;
            sim.input.touchY = -1;
            game.Press(i % 3 == 2 ? KeyCode::Space : KeyCode::J);
            game.Seconds(0.6f);
            hashes.push_back(sim.Hash());
        }
        EXPECT_GT(sim.G.damage, 0);
        // Left alone it looks round, growls and snorts, and then it breathes from where its head has turned.
        sim.input.touchX = sim.input.touchY = 0;
        game.Seconds(9);
        sim.input.touchBreath = true;
        game.Seconds(1.5f);
        sim.input.touchBreath = false;
        hashes.push_back(sim.Hash());
        return hashes;
    };
    const std::vector<std::uint64_t> first = play();
    EXPECT_EQ(play(), first);
}
