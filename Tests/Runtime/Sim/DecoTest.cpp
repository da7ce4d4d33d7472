// Decorations sit on their chunks, come off with them, and are back after a restart.
#include <gtest/gtest.h>

#include <algorithm>

#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Decos/RoofTops.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class Decorations : public testing::Test {
protected:
    Decorations() { game.Frames(2); }

    static Sim& S() { return *Sim::I; }
    void Enter(int pick) {
        Level::LoadCity(pick, false, true);
        game.Frames(3);
    }
    static const InstData& Slot(const DecoRec& d) { return S().decos.decoBatch[static_cast<int>(d.kind)]->data[d.i]; }
    static bool Shown(const DecoRec& d) { return Slot(d).r0 != Vec4(0) || Slot(d).r2 != Vec4(0); }
    static Vec3 Place(const DecoRec& d) { return {Slot(d).r0.w, Slot(d).r1.w, Slot(d).r2.w}; }
    template <class Visit>
    static void Each(Visit&& visit) {
        for (const auto& recs : S().decos.decoRecs)
            for (const auto& d : recs) visit(*d);
    }
    static int Hidden() {
        int hidden = 0;
        Each([&](const DecoRec& d) { hidden += !Shown(d); });
        return hidden;
    }
    static void Kill(Chunk* c) {
        S().wreck.KillChunk(c);
        S().wreck.WriteChunk(c);
    }

    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(Decorations, EveryPieceStandsWhereItsRegionPutIt) {
    struct Case {
        int pick;
        DK face;  // what one knows the region by
        size_t least;
    };
    for (const Case& c : {Case{0, DK::pitch, 20},
                          {1, DK::ledge, 500},
                          {12, DK::merlon, 300},
                          {15, DK::chimney, 10},
                          {22, DK::hip, 100},
                          {29, DK::sign, 20}}) {
        SCOPED_TRACE(c.pick);
        Enter(c.pick);
        EXPECT_GE(S().decos.decoRecs[static_cast<int>(c.face)].size(), c.least);
        EXPECT_TRUE(S().decos.looseDecos.empty());
        EXPECT_EQ(Hidden(), 0);
        Each([&](const DecoRec& d) {
            ASSERT_EQ(S().city.chunks[d.c->idx], d.c) << "its host was cut";
            // A parapet would stick out of the tiles.
            if (d.kind == DK::ledge && GetsPitch(*d.c->bld, S().city.def.theme.get()))
                ASSERT_LT(d.L[3].y + d.L[1].y / 2, d.c->hy + 0.1f);
            const Vec3 off = glm::abs(Vec3(d.L[3])) - Vec3(d.c->hx, d.c->hy, d.c->hz);
            if (d.kind == DK::sign) ASSERT_LT(std::max({off.x, off.y, off.z}), 1.8f) << "it hangs in the air";
        });
    }
}

TEST_F(Decorations, ABandIsCutWhereItsChunkIs) {
    Enter(1);
    City city;
    R::Seed(7);
    city.Generate();
    Building* b = *std::ranges::find_if(city.buildings, [](const Building* b) {
        return !b->landmark && !b->via && !b->noSplit && b->chunks[0]->hx > 3.5f && b->chunks[0]->hz < 5;
    });
    Chunk* old = b->chunks[0];
    const float width = 2 * old->hx + 0.5f;
    DecoState::DecoLists recs;
    const auto add = [&](DK kind, const Mat4& L) {
        recs[static_cast<int>(kind)].push_back(std::make_shared<DecoRec>(DecoRec{.c = old, .kind = kind, .L = L}));
    };
    add(DK::ledge, TRS({0, 3, old->hz}, Quat(1, 0, 0, 0), {width, 0.4f, 0.5f}));
    add(DK::awning, TRS({0, 0, old->hz + 1}, M3::EulerYXZ(0.3f, 0, 0), {width, 0.1f, 1}));
    const City::ColumnMap columns = city.SplitChunks(City::SPLIT_DEFAULT);
    S().decos.MoveDecos(columns, recs);

    const auto& ledges = recs[static_cast<int>(DK::ledge)];
    ASSERT_EQ(std::ssize(ledges), b->sx);
    float sum = 0, left = 1e9f;
    for (const auto& d : ledges) {
        sum += d->L[0].x;
        left = std::min(left, d->c->home.x + d->L[3].x - d->L[0].x / 2);
        EXPECT_NEAR(d->c->home.z + d->L[3].z, old->home.z + old->hz, 0.001f);
    }
    EXPECT_NEAR(sum, width, 0.001f);
    EXPECT_NEAR(left, old->home.x - width / 2, 0.001f);

    const auto& awnings = recs[static_cast<int>(DK::awning)];
    ASSERT_EQ(awnings.size(), 1);
    EXPECT_EQ(std::ssize(awnings[0]->span), b->sx);
    EXPECT_NEAR(awnings[0]->c->home.x + awnings[0]->L[3].x, old->home.x, 0.001f);
}

TEST_F(Decorations, ARoofComesOffWhenTooLittleCarriesIt) {
    Enter(0);
    const auto& roofs = S().decos.decoRecs[static_cast<int>(DK::pitch)];
    DecoRec& roof = **std::ranges::find_if(roofs, [](const auto& d) { return d->span.size() >= 4; });
    const Vec3 home = Place(roof);
    const int all = static_cast<int>(roof.span.size());
    int carry = all;
    for (Chunk* c : std::vector<Chunk*>(roof.span)) {
        if (c == roof.c) continue;
        Kill(c);
        carry--;
        ASSERT_EQ(roof.loose, static_cast<float>(carry) < 0.6f * static_cast<float>(all)) << carry << " of " << all;
        if (roof.loose) break;
    }
    ASSERT_TRUE(roof.loose);
    const auto falling = [&] { return std::ranges::count(S().decos.looseDecos, &roof, &DecoState::LooseDeco::d); };
    EXPECT_EQ(falling(), 1);
    Kill(roof.c);
    EXPECT_EQ(falling(), 1);

    for (int i = 0; i < 60 * 8; i++) S().decos.UpdateLooseDecos(1 / 60.0f);
    EXPECT_TRUE(S().decos.looseDecos.empty());
    EXPECT_FALSE(Shown(roof));
    Each([](const DecoRec& d) { ASSERT_TRUE(!Shown(d) || !Wreck::Gone(d.c)) << "hangs in the air"; });

    S().ResetWorld();
    EXPECT_EQ(Hidden(), 0);
    EXPECT_EQ(Place(roof), home);
}

TEST_F(Decorations, WhatComesLooseInACrowdIsGoneAtOnce) {
    Enter(1);
    size_t i = 0;
    while (S().decos.looseDecos.size() < DecoState::LOOSE_MAX) Kill(S().city.chunks[i++]);
    while (S().city.chunks[i]->decos.empty()) i++;
    Chunk* c = S().city.chunks[i];
    S().wreck.KillChunk(c);
    const R::Words before = R::State();
    S().decos.WriteDecos(c, c->pos, c->quat);
    EXPECT_EQ(R::State(), before);
    EXPECT_EQ(S().decos.looseDecos.size(), DecoState::LOOSE_MAX);
    for (const DecoRec* d : c->decos) EXPECT_EQ(d->loose, !Shown(*d));
}
