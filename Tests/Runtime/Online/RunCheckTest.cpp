#include "Runtime/Online/RunCheck.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "Runtime/Duels/RunPack.h"
#include "Runtime/Online/OnlineConfig.h"

using namespace vantorel;

static DuelRec GoodRun() {
    DuelRec run;
    run.seed = 61394;
    run.score = 5e8f;
    run.end = 60;
    run.addons = {5, 2, 0, 0};  // the arm rocket
    for (int t = 0; t <= 60; t++)
        run.keys.push_back(
            {.tr = 1.0f * t, .gt = 1.0f * t, .speed = 9, .hp = 50, .damage = run.score * t / 60, .alive = true});
    run.banners = {{1, "TANKS <em>incoming</em>", "50 % mehr – nein: 50 %", {}}};
    run.banners[0].b = "Größe V · 2×";
    run.callouts = {{2, "怪獣!", "big", {}}};
    return run;
}

TEST(RunCheck, NamesWhatIsWrongWithARun) {
    struct Case {
        const char* wrong;
        std::function<void(DuelRec&)> spoil;
    };
    const Case cases[] = {
        {"", [](DuelRec&) {}},
        {"", [](DuelRec& r) { r.keys[30].damage -= 20'000; }},  // within what rounding does
        {"", [](DuelRec& r) { r.addonEvs = {DuelRec::AddOnEv::Arm(5, {}, 2)}; }},
        {"newer", [](DuelRec& r) { r.version = 10; }},
        {"rules", [](DuelRec& r) { r.mode = 1; }},
        {"rules", [](DuelRec& r) { r.length = 59.9f; }},
        {"empty", [](DuelRec& r) { r.keys.resize(1); }},
        {"size", [](DuelRec& r) { r.kills.resize(3001); }},
        {"score", [](DuelRec& r) { r.score = -1; }},
        {"score", [](DuelRec& r) { r.keys[30].damage = 0; }},
        {"score", [](DuelRec& r) { r.keys.back().damage *= 1.01f; }},
        {"keys", [](DuelRec& r) { r.keys[5].pos.z = std::numeric_limits<float>::quiet_NaN(); }},
        {"keys", [](DuelRec& r) { r.keys[5].tr = 2; }},
        {"keys", [](DuelRec& r) { r.keys.back().gt = 59.4f; }},
        {"kit", [](DuelRec& r) { r.kit.size = 3; }},
        {"kit", [](DuelRec& r) { r.addons.l1 = 1; }},
        {"kit", [](DuelRec& r) { r.addons.k1 = 6; }},
        {"addons", [](DuelRec& r) { r.addonEvs = {DuelRec::AddOnEv::Roar(5, 9)}; }},
        {"addons", [](DuelRec& r) { r.addonEvs.resize(2, DuelRec::AddOnEv::Arm(5, {}, 2)); }},
        {"vantorel",
         [](DuelRec& r) {
             for (DuelRec::Key& key : r.keys) key.damage *= 1e4f;
             r.score = r.keys.back().damage;
         }},
        {"military", [](DuelRec& r) { r.hurt = 0.6f; }},
        {"text", [](DuelRec& r) { r.banners[0].a = "<b>hello"; }},
        {"text", [](DuelRec& r) { r.banners[0].a = std::string(49, 'x'); }},
        {"text", [](DuelRec& r) { r.callouts[0].b = "huge"; }},
        {"idle",
         [](DuelRec& r) {
             for (DuelRec::Key& key : r.keys) key.speed = 0;
         }},
        {"low",
         [](DuelRec& r) {
             for (DuelRec::Key& key : r.keys) key.damage *= 1e-4f;
             r.score = r.keys.back().damage;
         }},
    };
    for (const Case& c : cases) {
        DuelRec run = GoodRun();
        c.spoil(run);
        EXPECT_EQ(RunCheck::Why(run, 0), c.wrong) << &c - cases;
    }
}

TEST(RunCheck, AReplayBelongsToItsTrackAndItsDocument) {
    DuelRec run = GoodRun();
    RunMeta meta = RunMeta::Of(run, "somebody", "Iron Fang", 0);
    Bytes replay = RunPack::Replay(run);
    RunCheck::Checked checked = RunCheck::CheckReplay(meta, &run, replay);
    EXPECT_EQ(checked.wrong, "");
    EXPECT_EQ(checked.run->name, "Iron Fang");
    EXPECT_EQ(RunCheck::CheckTrack(meta, RunPack::Track(run)).wrong, "");
    EXPECT_EQ(RunCheck::Check(meta, run.Write()).wrong, "");

    DuelRec other = run;
    other.end += 0.01f;
    EXPECT_EQ(RunCheck::CheckReplay(meta, &other, replay).wrong, "meta");
    meta.power = 3;
    EXPECT_EQ(RunCheck::CheckReplay(meta, &run, replay).wrong, "meta");
    EXPECT_EQ(RunCheck::CheckTrack(meta, replay).wrong, "unreadable");
    EXPECT_EQ(RunCheck::CheckTrack(meta, Bytes(15)).wrong, "empty");
    EXPECT_EQ(RunCheck::CheckTrack(meta, Bytes((1 << 20) + 1)).wrong, "size");
}

TEST(RunCheck, RowsOfListsAreReadWhereTheyAreWhole) {
    std::string row = "ABCDEFGHIJKLMNOPQRST\t1234abcd\t8\t12\t5\t-5\t9999999999\tb\tIron Fang\tmoss\t9\t7";
    std::optional<RunMeta> meta = RunMeta::TryRow(row + "\tmore");
    ASSERT_TRUE(meta);
    EXPECT_DOUBLE_EQ(meta->score, 1e10);
    EXPECT_EQ(meta->seed, 5);
    EXPECT_EQ(meta->listed, DateTime::Of(1970, 1, 1));
    EXPECT_EQ(meta->created, DateTime::Of(2100, 1, 1));
    EXPECT_EQ(meta->Coll(), "bots");
    EXPECT_EQ(meta->league, 5);
    for (const char* cut : {"\t7", "\t9\t7", "ABC"}) {
        std::string broken = row;
        broken.erase(broken.find(cut), std::string(cut).size());
        EXPECT_FALSE(RunMeta::TryRow(broken)) << cut;
    }
    std::string below = row;
    EXPECT_FALSE(RunMeta::TryRow(below.replace(below.find("\t5\t"), 3, "\t-5\t"))) << "a seed below 0";
    RunList list = RunList::Read(Json::Parse(
        R"({"fields":{"bw":{"doubleValue":0},"bn":{"integerValue":"0"},"cap":{"integerValue":"5000"},"rows":{"stringValue":"x\n)" +
        row.replace(row.find('\t'), 1, "\\t") + R"("}}})"));
    EXPECT_EQ(list.bw, 0.01);
    EXPECT_EQ(list.bn, 1);
    EXPECT_EQ(list.cap, 1000);
    EXPECT_TRUE(list.thin);
}

TEST(OnlineConfig, ErrorsBecomeTheirCode) {
    for (auto [text, code] : {std::pair{R"({"error":{"message":"TOKEN_EXPIRED"}})", "TOKEN_EXPIRED"},
                              {R"([{"error":{"message":"TOO_MANY : try later","status":"X"}}])", "TOO_MANY"},
                              {R"({"error":{"message":"BAD luck","status":"NOT_FOUND"}})", "NOT_FOUND"},
                              {R"({"error":{"status":"\u001b[2JNOT\u009b_FOUND\n"}})", "[2JNOT_FOUND"},
                              {"<html>", ""}})
        EXPECT_EQ(OnlineConfig::ErrorOf({.status = 400, .text = text}), code) << text;

    Backoff wait(5, 300);
    for (double delay : {5.0, 10.0, 20.0}) {
        wait.Fail(100, 0);
        EXPECT_TRUE(wait.Waiting(100 + delay - 0.1));
        EXPECT_FALSE(wait.Waiting(100 + delay));
    }
    wait.Fail(100, 1800);
    EXPECT_EQ(wait.Until(), 1900);
}
