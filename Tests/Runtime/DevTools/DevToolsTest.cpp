// The tools as a developer uses them: the real game runs, and their files are read.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>

#include "Engine/Files.h"
#include "Engine/Node.h"
#include "Engine/RenderSettings.h"
#include "Engine/Split.h"
#include "Runtime/App/Level.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/DevTools/DeviceTour.h"
#include "Runtime/DevTools/DuelTest.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Online/Json.h"
#include "Runtime/Render/BatchGroup.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
using testing::HasSubstr;

namespace {

struct Tools : testing::Test {
    ~Tools() override {
        Autopilot::Switches.clear();
        Autopilot::How = {};
        Duel::LastRun.reset();
    }

    // Plays the game with these switches until the tool has ended.
    template <class Tool>
    void Run(std::vector<std::string> switches) {
        Autopilot::Switches = std::move(switches);
        test::GameDriver game({.graphics = false, .bot = true});
        DevTools::OpenAll();
        Tool& tool = DevTools::Host().Add<Tool>(results);
        EXPECT_TRUE(game.Until(
            [&] {
                if (Sim::I && Sim::I->duel.duelRec && Sim::I->duel.duelTr > 8)
                    Sim::I->duel.DuelEnd(false);  // a short duel will do
                return tool.Finished();
            },
            100));
    }
    std::string Read(const char* file) const { return Files::ReadText(results / file).value_or(""); }

    test::GameHome home;
    const std::filesystem::path results = home.path / "results";
};

}  // namespace

TEST_F(Tools, ATourPlaysItsCitiesInOrderAndSumsThemUp) {
    Run<DeviceTour>({"-tour", "millbrook@0, nowhere,neon", "-tourSecs", "6", "-tourSweep", "0"});
    EXPECT_THAT(Read("summary.txt"), HasSubstr("complete (2/2 levels)"));
    const Json::Value summary = Json::Parse(Read("summary.json"));
    const Json::Array* levels = Json::Arr(summary, "levels");
    ASSERT_TRUE(levels && levels->size() == 2) << Read("summary.json");
    EXPECT_EQ(*Json::Text((*levels)[0], "key"), "millbrook@0");
    EXPECT_EQ(*Json::Text((*levels)[1], "key"), "neon");
    for (const Json::Value& level : *levels) EXPECT_NEAR(std::get<double>(*Json::Get(level, "fps")), 60, 0.1);
    const std::string timeline = Read("timeline.csv");
    const auto lines = Split(timeline, '\n');
    ASSERT_EQ(lines.size(), 4) << timeline;  // a head, five seconds of each, and the end
    for (int i : {1, 2}) EXPECT_EQ(Split(lines[i], ',').size(), Split(lines[0], ',').size()) << timeline;
}

TEST(DeviceTours, TellHowTheFramesSpread) {
    DeviceTour::Level level;
    level.ms.resize(100);
    std::iota(level.ms.rbegin(), level.ms.rend(), 1.0f);  // 100 ms to 1 ms
    const DeviceTour::LevelRow row = DeviceTour::RowOf(level), none = DeviceTour::RowOf({});
    EXPECT_EQ(std::tuple(row.p50, row.p95, row.p99, row.max), std::tuple(50, 95, 99, 100));
    EXPECT_EQ(std::tuple(row.over20, row.over33, row.over50), std::tuple(80, 67, 50));
    EXPECT_NEAR(row.fps, 100 / 5.05, 0.01);
    EXPECT_EQ(std::tuple(none.frames, none.fps, none.p99, none.max), std::tuple(0, 0, 0, 0));
}

TEST_F(Tools, DuelsAreFoughtAndWatchedAgain) {
    Run<DuelTest>({"-dueltest", "1", "-duelseeds", "77230,5"});
    const Json::Value line = Json::Parse(Read("duels.jsonl"));
    const auto number = [&](const char* key) {
        const Json::Value* value = Json::Get(line, key);
        return value ? std::get<double>(*value) : -1;
    };
    EXPECT_EQ(number("seed"), 77230) << Read("duels.jsonl");
    EXPECT_GT(number("kb"), 0);
    EXPECT_GT(number("chunks"), 0);
    EXPECT_GT(number("chunksNatural") + number("chunksForced"), 0);
    EXPECT_EQ(number("chunksHere"), number("chunksThere"));

    // A folder of runs: one can't be read, and one is packed like the rivals that ship with the game.
    Files::Write(Duel::Dir() / "a.vdr", "no run");
    Files::Write(Duel::Dir() / "b.replay", RunPack::Replay(*Duel::Load(Duel::Own(77230)[0])));
    Run<DuelTest>({"-duelreplay", Duel::Dir().string()});
    const std::string lines = Read("duels.jsonl");
    EXPECT_EQ(std::ranges::count(lines, '\n'), 3) << lines;
}

// The drawing is as before, and the city hasn't moved on.
TEST(ProbePicture, ASweepPutsAllBack) {
    test::GameDriver game({.width = 160, .height = 90});
    game.Frame();
    Level::LoadCity(0, true, false);
    game.Frames(2);
    ASSERT_TRUE(game.Until([] { return Sim::I->G.state == GS::Play; }));
    Sim& sim = *Sim::I;
    const auto settings = [&] {
        return std::tuple(RenderSettings::scale, RenderSettings::shadowCascades, sim.sun->shadows, BatchGroup::Hide,
                          Quality::Adaptive, sim.kaiju.monster->ActiveSelf(), sim.Hash());
    };
    const auto before = settings();
    GpuProbe::Settle = GpuProbe::Measure = 2;
    GpuProbe::Sweep sweep;
    GpuProbe::Run(sweep, {"hide kaiju", "1 cascade", "hide ground", "no shadows"}).Drop();
    while (GpuProbe::Running) game.Frame();
    EXPECT_EQ(settings(), before);
    std::vector<std::string> tried;
    for (const GpuProbe::Result& result : sweep.results) tried.push_back(result.name);
    EXPECT_THAT(tried, testing::ElementsAre("1 cascade", "no shadows", "hide ground", "hide kaiju")) << sweep.Line();
    EXPECT_GT(sweep.baseMs, 0);
}

TEST(Probes, GiveTheCardEnoughToDo) {
    for (auto [ms, renders] : {std::pair(0.1f, 6), {8.0f, 4}, {15.0f, 2}, {40.0f, 1}})
        EXPECT_EQ(GpuProbe::Renders(ms), renders) << ms;
}
