// Whole runs, played by a bot while somebody reads what the interface says.
#include <gtest/gtest.h>

#include <filesystem>
#include <tuple>

#include "Engine/Cosmetic.h"
#include "Engine/Input.h"
#include "Runtime/App/Level.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/Fonts.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/Onlooker.h"

using namespace vantorel;

namespace {

struct Window {
    const char* name;
    bool touch;
    int width, height;
};

class RunScreen : public testing::TestWithParam<std::tuple<Window, std::filesystem::path>> {
protected:
    RunScreen() {
        Input::HasTouchscreen = window.touch;
        Autopilot::How = {.pilotOnly = true, .hunts = true};
        game.Frames(2);
        DevTools::OpenAll();
    }
    ~RunScreen() override {
        Input::HasTouchscreen = false;
        Autopilot::How = {};
    }

    const Window& window = std::get<0>(GetParam());
    test::Fonts fonts{std::get<1>(GetParam())};
    test::GameHome home;
    test::GameDriver game{{.width = window.width, .height = window.height, .graphics = false, .bot = true}};
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(
    Windows, RunScreen,
    testing::Combine(testing::Values(Window{"Touch", true, 1280, 720}, Window{"TouchUpright", true, 1080, 2400},
                                     Window{"Keys", false, 2400, 1080}, Window{"KeysUpright", false, 720, 1280}),
                     testing::ValuesIn(test::FontFolders())),
    [](const auto& test) { return std::get<0>(test.param).name + test::FontsName(std::get<1>(test.param)); });

TEST_P(RunScreen, SaysNothingThatHidesOrIsHidden) {
    constexpr int MILLBROOK = 0;
    Cosmetic::Seed(1);
    Level::LoadCity(MILLBROOK, true, false);
    game.Frames(2);
    ASSERT_TRUE(game.Until([] { return Sim::I && Sim::I->G.state == GS::Play && !Hud::live->cover; }));
    Sim& sim = *Sim::I;
    test::Onlooker reader;
    for (int frame = 0; sim.G.state == GS::Play && frame < 90 * 60; ++frame) {
        if (frame == 15 * 60) sim.bosses.SpawnBoss(BossKind::Mech);
        sim.M.hp = std::max(sim.M.hp, 50.0f);
        game.Frame();
        reader.Look(test::GameDriver::Step);
    }
    EXPECT_EQ(reader.Complaints(0.2f, 0.5f), "");
}
