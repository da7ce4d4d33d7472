#include <gtest/gtest.h>

#include "Engine/Gzip.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Duels/RunPack.h"

using namespace vantorel;

namespace {

DuelRec RichRun() {
    DuelRec run;
    run.seed = -61394;
    run.chunkCount = 4246;
    run.buildingCount = 119;
    run.skin = "moss";
    run.name = "Grün 怪";
    run.when = 639'000'000'000'000'123;
    run.end = 61.25f;
    run.score = 3.5e9f;
    run.died = true;
    run.deathT = 60.5f;
    run.kit = {1, 2, 3, 4, 5};
    run.addons = {1, 3, 5, 7};
    run.hurt = 2.5f;
    run.synthetic = true;
    for (int i = 0; i < 100; i++) {
        DuelRec::Key key;
        key.tr = 0.035f * i;
        key.dtr = i > 0 ? 0.035f : 0;
        key.gt = 0.03f * i;
        key.dts = i > 0 ? 0.03f : 0;
        key.pos = {-138 + 0.5f * i, 0, 46.123f};
        key.heading = 0.1f * i;  // goes on beyond a full turn
        key.damage = 1000.0f * i * i;
        key.tier = i / 40;
        key.kills = i;
        key.breath = i % 7 == 0;
        key.alive = i < 99;
        run.keys.push_back(key);
    }
    run.acts = {{.tr = 0.5f, .act = 3, .side = -1, .chain = 2, .leg = 1, .prey = 70007}};
    run.spawns = {{.tr = 1,
                   .id = 7,
                   .type = 4,
                   .pos = {1, 2, 3},
                   .vel = {-1, 0, 0.25f},
                   .alt = 31.5f,
                   .dir = -1,
                   .hasSpot = true}};
    run.kills = {{2, 7}, {2, 3}};
    run.chunks = {{1.5f, 100012}, {1.5f, 5}};
    run.releases = {{3, -2}};
    run.banners = {{1, "TANKS", "incoming", {}}};
    run.callouts = {{2, "Leveled!", "big", {1, 2, 3}}};
    run.unitKeys = {{0.1f, 7, {1, 2, 3}, 3.2f, 0}, {0.1f, 3, {4000, 0, 0}, -1, 1}, {0.2f, 7, {1.1f, 2, 3}, 3.3f, 0.5f}};
    run.addonEvs = {DuelRec::AddOnEv::Volley(4, {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}, {5, 0, 0}}),
                    DuelRec::AddOnEv::Quake(5, {9, 8, 7}, 25.5f, 3)};
    return run;
}

// What every form keeps, each to its own precision.
void ExpectSame(const DuelRec& a, const DuelRec& b, float time, float metres, float dollars) {
    EXPECT_EQ(a.seed, b.seed);
    EXPECT_EQ(a.name, b.name);
    EXPECT_EQ(a.when, b.when);
    EXPECT_EQ(a.score, b.score);
    EXPECT_EQ(a.kit, b.kit);
    EXPECT_EQ(a.addons, b.addons);
    EXPECT_EQ(a.hurt, b.hurt);
    EXPECT_EQ(a.synthetic, b.synthetic);
    ASSERT_EQ(a.keys.size(), b.keys.size());
    for (size_t i = 0; i < a.keys.size(); i++) {
        EXPECT_NEAR(a.keys[i].tr, b.keys[i].tr, time);
        EXPECT_NEAR(a.keys[i].dtr, b.keys[i].dtr, time);
        EXPECT_NEAR(a.keys[i].dts, b.keys[i].dts, time);
        EXPECT_NEAR(a.keys[i].pos.x, b.keys[i].pos.x, metres);
        EXPECT_NEAR(a.keys[i].heading, b.keys[i].heading, 1e-4f);
        EXPECT_NEAR(a.keys[i].damage, b.keys[i].damage, dollars);
        EXPECT_EQ(a.keys[i].kills, b.keys[i].kills);
        EXPECT_EQ(a.keys[i].breath, b.keys[i].breath);
        EXPECT_EQ(a.keys[i].alive, b.keys[i].alive);
    }
    EXPECT_EQ(a.acts[0].side, b.acts[0].side);
    EXPECT_EQ(a.acts[0].prey, b.acts[0].prey);
    EXPECT_EQ(a.spawns[0].alt, b.spawns[0].alt);
    EXPECT_EQ(a.spawns[0].vel, b.spawns[0].vel);
    EXPECT_TRUE(b.spawns[0].hasSpot && !b.spawns[0].passed);
    EXPECT_EQ(a.chunks[0].id, b.chunks[0].id);
    EXPECT_EQ(a.chunks[1].id, b.chunks[1].id);
    EXPECT_EQ(a.releases[0].id, b.releases[0].id);
    EXPECT_EQ(a.callouts[0].a, b.callouts[0].a);
    EXPECT_EQ(a.callouts[0].p, b.callouts[0].p);
    ASSERT_EQ(b.addonEvs.size(), 2u);
    EXPECT_EQ(b.addonEvs[0].n, 4);
    EXPECT_EQ(b.addonEvs[0].d, Vec3(4, 0, 0));
    EXPECT_EQ(b.addonEvs[1].b, Vec3(25.5f, 3, 0));
}

Bytes Body(const Bytes& packed) { return Gzip::Unpack(packed, 64 << 20).value(); }

}  // namespace

TEST(RunCodec, FileAndReplayKeepTheRun) {
    DuelRec run = RichRun();
    RunRead file = DuelRec::Read(run.Write());
    ASSERT_TRUE(file) << file.failure;
    ExpectSame(run, *file.run, 0, 0, 0);
    EXPECT_EQ(file.run->unitKeys[1].pos.x, 3276.7f);
    EXPECT_NEAR(file.run->unitKeys[0].heading, 3.2f - 6.2832f, 1e-3f);

    RunRead replay = RunPack::ReadReplay(RunPack::Replay(run));
    ASSERT_TRUE(replay) << replay.failure;
    ExpectSame(run, *replay.run, 0.0003f, 0.003f, 501);
    const std::vector<DuelRec::UnitKey>& units = replay.run->unitKeys;
    ASSERT_EQ(units.size(), 3u);
    EXPECT_EQ(units[0].id, 3);  // by time, then by unit
    EXPECT_EQ(units[1].id, 7);
    EXPECT_FLOAT_EQ(units[1].heading, 3.2f);
    EXPECT_NEAR(units[2].heading, 3.3f - 6.2832f, 1e-3f);
    EXPECT_FLOAT_EQ(units[2].pos.x, 1.1f);
}

TEST(RunCodec, TheEmptyFileHasFixedBytes) {
    Bytes body = Body(DuelRec().Write());
    EXPECT_EQ(body.size(), 104u);
    EXPECT_EQ(Bytes(body.begin(), body.begin() + 8), (Bytes{0x31, 0x55, 0x44, 0x56, 9, 0, 0, 0}));
    EXPECT_EQ(Body(RunPack::Replay(DuelRec())).size(), Body(RunPack::Track(DuelRec())).size() + 8);
}

TEST(RunCodec, OldFilesLackWhatCameLater) {
    // The fields that versions 2, 4, 5, 6 and 7 added, from the end: what is cut is what they didn't write.
    struct Case {
        int version;
        size_t added;
    };
    DuelRec run;
    run.kit = {5, 0, 0, 0, 0};
    run.hurt = 3;
    run.addons = {2, 4, 0, 0};
    run.mode = 1;
    Bytes whole = Body(run.Write());
    for (const Case& c : {Case{1, 23}, Case{3, 19}, Case{4, 14}, Case{5, 10}, Case{6, 2}}) {
        Bytes body(whole.begin(), whole.end() - c.added);
        body[4] = static_cast<uint8_t>(c.version);
        RunRead read = DuelRec::ReadBody(body);
        ASSERT_TRUE(read) << c.version << ": " << read.failure;
        EXPECT_EQ(read.run->kit.speed, c.version >= 4 ? 5 : 0);
        EXPECT_EQ(read.run->hurt, c.version >= 5 ? 3 : 2.3f);
        EXPECT_EQ(read.run->addons.l0, c.version >= 6 ? 4 : 0);
        EXPECT_EQ(read.run->mode, 0);
        body.pop_back();
        EXPECT_EQ(DuelRec::ReadBody(body).failure, "short");
    }
}

TEST(RunCodec, TheTrackKeepsFiveSamplesASecondAndEveryGrowth) {
    DuelRec run;
    const float times[] = {0, 0.1f, 0.19f, 0.21f, 0.3f, 0.45f};
    for (float gt : times) run.keys.push_back({.tr = gt, .gt = gt});
    run.died = true;
    EXPECT_EQ(RunPack::TrackKeys(run).size(), 3u);
    run.keys[1].tier = 1;
    EXPECT_EQ(RunPack::TrackKeys(run).size(), 5u);  // also 0.1 and 0.19, where the tier changes

    RunRead track = RunPack::ReadTrack(RunPack::Track(run));
    ASSERT_TRUE(track) << track.failure;
    EXPECT_TRUE(track.run->trackOnly);
    EXPECT_TRUE(track.run->keys[0].alive);
    EXPECT_FALSE(track.run->keys.back().alive);
}

TEST(RunCodec, WhatIsNoRunSaysWhy) {
    DuelRec run = RichRun();
    Bytes file = run.Write(), track = RunPack::Track(run), replay = RunPack::Replay(run);
    EXPECT_EQ(DuelRec::Read(track).failure, "not a duel run");
    EXPECT_EQ(DuelRec::Read(Bytes(50, 7)).failure, "damaged data");
    EXPECT_EQ(RunPack::ReadReplay(track).failure, "not a run's replay");
    EXPECT_EQ(RunPack::ReadTrack(replay).failure, "not a run's track");
    EXPECT_EQ(RunPack::ReadTrack(Bytes(9)).failure, "size");
    EXPECT_EQ(RunPack::ReadTrack(Gzip::Pack(Bytes((4 << 20) + 1))).failure, "size");

    Bytes newer = Body(file);
    newer[4] = 10;
    EXPECT_EQ(DuelRec::ReadBody(newer).failure, "duel run v10 is newer than this game");

    Bytes longer = Body(track);
    longer.push_back(0);
    EXPECT_EQ(RunPack::ReadTrackBody(longer).failure, "trailing bytes");
    DuelRec talkative;
    talkative.banners = {{0, std::string(5000, 'x'), "", {}}};
    EXPECT_EQ(RunPack::ReadReplay(RunPack::Replay(talkative)).failure, "text");

    // However a run is cut off, it ends with a word and without a crash.
    Bytes whole = Body(replay);
    for (size_t size = 0; size < whole.size(); size++)
        EXPECT_FALSE(RunPack::ReadReplayBody(ByteView(whole).first(size)));
}

TEST(RunCodec, LookupsByTimeAndScore) {
    DuelRec run;
    EXPECT_EQ(run.KeyAt(1), -1);
    EXPECT_EQ(run.ScoreAt(1), 0);
    run.keys = {{.tr = 1, .gt = 1, .damage = 10},
                {.tr = 2, .gt = 2, .damage = 20},
                {.tr = 3, .gt = 2, .damage = 30},
                {.tr = 4, .gt = 3, .damage = 40}};
    EXPECT_EQ(run.KeyAt(0), 0);
    EXPECT_EQ(run.KeyAt(2), 1);
    EXPECT_EQ(run.KeyAt(9), 3);
    EXPECT_EQ(run.ScoreAt(0), 10);
    EXPECT_EQ(run.ScoreAt(1.5f), 15);
    EXPECT_EQ(run.ScoreAt(2), 30);  // of samples at the same time the last counts
    EXPECT_EQ(run.ScoreAt(2.5f), 35);
    EXPECT_EQ(run.ScoreAt(5), 40);
}
