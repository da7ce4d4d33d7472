// Bites out of walls, what is left of them, and the pieces that fly.
#include "Runtime/Sim/Wreck/Carving.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "Runtime/App/Level.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Building.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/FragInst.h"
#include "Runtime/Sim/Wreck/Frags.h"
#include "Runtime/Sim/Wreck/PartInst.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"
#include "Tests/Support/GameDriver.h"

namespace vantorel {
namespace {

constexpr int HARBOUR = 1;

class Carving : public testing::Test {
protected:
    Carving() {
        game.Frames(2);
        Level::LoadCity(HARBOUR, false, true);
        game.Frames(2);
        EXPECT_EQ(Level::CityIndex, HARBOUR);
    }

    Sim& sim() { return *Sim::I; }
    // Of a house that was cut into columns, one with these open sides and seams.
    Chunk* Find(int open, int seams, int level = 0) {
        for (Chunk* c : sim().city.chunks)
            if (!c->vox && !c->sibs.empty() && c->lvl == level && sim().wreck.OpenSides(c) == open && c->seams == seams)
                return c;
        ADD_FAILURE() << "no such chunk";
        return sim().city.chunks[0];
    }
    static Vec3 Side(const Chunk* c, int x) { return c->pos + Vec3(static_cast<float>(x) * c->hx, 0, 0); }
    // The grid of a chunk, all of it solid.
    Vox& Grid(Chunk* c) {
        EXPECT_TRUE(Voxelize(sim(), *c));
        sim().wreck.voxDirty.push_back(c);
        return *c->vox;
    }
    static float Solid(const Vox& v) {
        float volume = 0;
        for (int y = 0; y < v.ny; y++)
            for (int z = 0; z < v.nz; z++)
                for (int x = 0; x < v.nx; x++) volume += v.occ[v.VI(x, y, z)] ? v.CellVol(x, y, z) : 0;
        return volume;
    }
    void Pass(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) sim().wreck.UpdateFrags(1 / 60.0f);
    }

    test::GameDriver game{{.graphics = false}};
};

TEST_F(Carving, OnlyWhatCanBeReachedIsBitten) {
    Chunk* wall = Find(1, 2 | 8);
    const R::Words before = R::State();
    EXPECT_EQ(sim().wreck.Carve(wall, Side(wall, -1) - Vec3(5, 0, 0), 2.5f, {}), 0);
    EXPECT_EQ(R::State(), before);  // out of reach, nothing is drawn

    const float taken = sim().wreck.Carve(wall, Side(wall, -1), 2.5f, {});
    EXPECT_GT(taken, 0.05f);
    EXPECT_NEAR(Solid(*wall->vox), 1 - taken, 1e-4f);

    // Against the neighbour that stands at +z, one cell of wall stays, however large the bite.
    Vox& v = *wall->vox;
    sim().wreck.Carve(wall, wall->pos, 12, {});
    for (int y = 0; y < v.ny; y++)
        for (int x = 0; x < v.nx; x++) EXPECT_TRUE(wall->seams & 4 || v.occ[v.VI(x, y, 0)]);

    CarveState& state = *sim().wreck.carving;
    Chunk* other = Find(1, 2 | 8);
    state.partHigh = PART_MAX - VOX_HEADROOM + 1;
    EXPECT_EQ(sim().wreck.Carve(other, Side(other, -1), 2.5f, {}), -1);
    EXPECT_FALSE(other->vox);
}

TEST_F(Carving, TheRimOfABiteGoesOnInWallsThatStayWhole) {
    Chunk* wall = Find(1, 2 | 8);
    sim().wreck.Carve(wall, Side(wall, -1), 2.5f, {});
    while (!sim().wreck.voxDirty.empty()) sim().wreck.FlushVox();
    int marked = 0;
    for (const Chunk* c : wall->bld->chunks) {
        if (!c->vox || c->vox->solid < 1) continue;
        marked++;
        ASSERT_EQ(c->vox->parts.size(), 1u);
        const PartInst& part = sim().wreck.partBatch->data[c->vox->parts[0].i];
        EXPECT_EQ(part.hole.w, 2.5f);
        EXPECT_EQ(part.hole, part.hole2);
        EXPECT_EQ(c->lost, 0);
    }
    EXPECT_GT(marked, 0);
}

TEST_F(Carving, CarvingPaysInAdvance) {
    Chunk* wall = Find(1, 2 | 8);
    sim().G.state = GS::Play;
    sim().G.mult = 1;
    const double before = sim().G.damage;
    const float taken = sim().wreck.Carve(wall, Side(wall, -1), 2.5f, {});
    EXPECT_NEAR(sim().G.damage - before, 0.8 * taken * wall->value, 0.01 * wall->value);
    EXPECT_NEAR(wall->paid, 0.8f * taken * wall->value, 0.01f * wall->value);
}

TEST_F(Carving, PartsAreWhatIsLeftAndGiveTheirSlotsBack) {
    const int free = PartsAvail(sim());
    for (int i = 0; i < 40; i++) {
        Chunk* c = R::Pick(sim().city.chunks);
        sim().wreck.Carve(c, Side(c, i % 2 == 0 ? -1 : 1), R::Range(1.5f, 4), {.energy = 6});
        sim().wreck.FlushVox();
    }
    while (!sim().wreck.voxDirty.empty()) sim().wreck.FlushVox();

    int parts = 0, carved = 0;
    for (const Chunk* c : sim().city.chunks) {
        if (!c->vox) continue;
        parts += static_cast<int>(c->vox->parts.size());
        if (Wreck::Gone(c)) continue;
        carved++;
        float volume = 0;
        for (const VPart& part : c->vox->parts) {
            const Vec3 size = part.max - part.min;
            volume += size.x * size.y * size.z;
        }
        EXPECT_NEAR(volume, c->vox->solid, 1e-4f);
    }
    EXPECT_GT(carved, 5);
    EXPECT_EQ(PartsAvail(sim()), free - parts);
    sim().wreck.ResetVox();
    EXPECT_EQ(PartsAvail(sim()), free);
}

// A column holds on to its sibling only where both are solid.
TEST_F(Carving, WhatHangsInTheAirDrops) {
    for (bool siblingsCarved : {false, true}) {
        Chunk* c = Find(1 | 4, 2 | 8);
        Chunk *right = c->bld->At(c->ix + 1, c->iz, 0), *behind = c->bld->At(c->ix, c->iz + 1, 0);
        Vox& v = Grid(c);
        const int gap = v.ny / 2 - 1;
        auto clear = [](Vox& grid, int from, int to) {
            std::fill(grid.occ.begin() + grid.VI(0, from, 0), grid.occ.begin() + grid.VI(0, to, 0), 0);
        };
        clear(v, gap, gap + 1);  // the upper half has nothing below it
        if (siblingsCarved)
            for (Chunk* next : {right, behind}) clear(Grid(next), gap + 1, v.ny);
        DropIslands(sim(), *c);
        EXPECT_EQ(v.occ[v.VI(0, v.ny - 1, 0)] != 0, !siblingsCarved);
        EXPECT_TRUE(v.occ[v.VI(0, 0, 0)]);
        sim().wreck.ResetVox();
    }
}

struct Landing {
    FK kind;
    float edge, speed;
    int level;
    bool breaks;
};

TEST_F(Carving, HardLandingsBreakLargeFragmentsOnce) {
    for (const Landing& test : {Landing{FK::Block, 2, 12, 1, true},
                                {FK::Block, 2, 10, 1, false},
                                {FK::Glass, 2, 8, 1, true},
                                {FK::Block, 1.7f, 12, 1, false},
                                {FK::Block, 2, 12, 2, false},
                                {FK::Shard, 2, 12, 1, false}}) {
        sim().wreck.ResetFrags();
        Piece piece;
        piece.size = Vec3(test.edge);
        piece.kind = test.kind;
        piece.pos = {W::ROADS[1], 0.4f * test.edge, W::ROADS[1]};  // on a crossing
        Frag* f = sim().wreck.AddFrag(piece, {0, -test.speed, 0}, Vec3(0), test.level);
        ASSERT_TRUE(f);
        sim().wreck.UpdateFrags(1 / 600.0f);
        EXPECT_EQ(f->dead, test.breaks) << static_cast<int>(test.kind) << " at " << test.speed;
    }
}

TEST_F(Carving, TheOldestRubbleMakesRoom) {
    Piece piece;
    piece.size = Vec3(0.5f);
    piece.pos = {W::ROADS[1], 0.25f, W::ROADS[1]};
    std::vector<Frag*> all;
    for (int i = 0; i < FRAG_MAX; i++) all.push_back(sim().wreck.AddFrag(piece, Vec3(0), Vec3(0), 1));
    EXPECT_FALSE(sim().wreck.AddFrag(piece, Vec3(0), Vec3(0), 1));  // all of them fly
    for (int i : {7, 3}) {
        all[i]->floor = 0;
        RestFrag(sim(), *all[i]);
    }
    WakeFrag(*all[7], {0, 5, 0}, 1);
    Frag* fresh = sim().wreck.AddFrag(piece, Vec3(0), Vec3(0), 1);
    ASSERT_TRUE(fresh);
    EXPECT_EQ(fresh->i, 3);
    EXPECT_TRUE(all[3]->dead);
    EXPECT_EQ(sim().wreck.fragN, FRAG_MAX);
}

TEST_F(Carving, RubbleSinksAwayAndTheMoundStays) {
    Building* b = Find(1, 2 | 8)->bld;
    for (Chunk* c : b->chunks) sim().wreck.Shatter(c, 5);
    EXPECT_GT(sim().wreck.fragN, 50);
    for (int i = 0; i < sim().wreck.fragN; i++) EXPECT_EQ(sim().wreck.fragPool->slotOf[i]->i, i);
    Pass(25);
    EXPECT_EQ(sim().wreck.fragN, 0);

    const int rocks = sim().wreck.ruinBatch->count;
    EXPECT_GE(rocks, 6);  // since the house is levelled
    sim().wreck.UpdateRuins(1 / 60.0f);
    const int pieces = sim().wreck.brokenBatch->count;
    EXPECT_GT(pieces, 12);  // of its walls
    const InstData first = sim().wreck.ruinBatch->data[0];
    sim().wreck.RemoveRuin(b);
    sim().wreck.AddRuin(b, true);
    EXPECT_EQ(sim().wreck.ruinBatch->count, rocks);  // in the slots of the old one, the last given back first
    EXPECT_EQ(sim().wreck.ruinBatch->data[rocks - 1].color, first.color);
    sim().wreck.UpdateRuins(1 / 60.0f);
    EXPECT_EQ(sim().wreck.brokenBatch->count, pieces);
}

}  // namespace
}  // namespace vantorel
