#include "Engine/App.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Task.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
using test::GameDriver;

namespace {

std::string order;

struct Probe : Behaviour {
    void OnStart() override { order += "start "; }
    void Update() override { order += "update "; }
    void LateUpdate() override { order += "late "; }
    void OnDestroy() override { order += "destroy "; }
};

Task<void> Steps() {
    co_await Tasks::NextFrame();
    order += "task ";
}

void BuildProbe() {
    order += "build ";
    Node::Make("probe").Add<Probe>();
    Steps().Drop();
}

}  // namespace

TEST(App, FramesAndReloadsKeepTheirOrder) {
    order.clear();
    GameDriver game({.graphics = false, .scene = BuildProbe});
    Subscription rendered = App::Rendered.Subscribe([] { order += "rendered "; });
    Subscription unloaded = Scene::Unloaded.Subscribe([] { order += "unloaded "; });
    Subscription loaded = Scene::Loaded.Subscribe([] { order += "loaded "; });
    game.Frame();
    EXPECT_EQ(std::exchange(order, ""), "build start update late rendered task ");

    SceneToken before;
    App::Reload();
    game.Frame();
    EXPECT_EQ(std::exchange(order, ""), "update late rendered destroy unloaded build loaded ");
    EXPECT_FALSE(before);
    EXPECT_TRUE(SceneToken());
    game.Frame();
    EXPECT_EQ(order, "start update late rendered task ");
}

TEST(App, ClockGoesWithTheFrames) {
    GameDriver game({.graphics = false, .scene = [] {}, .utc = {1000}, .zone = TimeSpan::Hours(1)});
    std::int64_t frame = Clock::Frame;
    double time = Clock::GameTime;
    game.Frame(0.25f);
    game.Frame(2);  // a load hitch: game time takes only a part of it
    EXPECT_EQ(Clock::Frame, frame + 2);
    EXPECT_FLOAT_EQ(Clock::UnscaledStep, 2);
    EXPECT_FLOAT_EQ(Clock::Step, Clock::MAX_STEP);
    EXPECT_NEAR(Clock::GameTime - time, 0.25 + Clock::MAX_STEP, 1e-6);
    EXPECT_DOUBLE_EQ(Clock::Real(), 2.25);
    EXPECT_EQ(Clock::Utc().ticks, 1000 + 22'500'000);
    EXPECT_EQ(Clock::Local(), Clock::Utc() + TimeSpan::Hours(1));
}

TEST(App, BackgroundAndFocusEndTouchesAndAreToldOnce) {
    GameDriver game({.graphics = false, .scene = [] {}});
    std::string told;
    Subscription paused = App::Paused.Subscribe([&](bool on) { told += on ? "paused " : "resumed "; });
    Subscription focused = App::Focused.Subscribe([&](bool on) { told += on ? "focused " : "unfocused "; });
    Input::FeedTouch(1, TouchPhase::Down, {1, 1});
    game.Frame();
    App::SetFocused(false);
    App::SetPaused(true);
    App::SetPaused(true);
    game.Frame();
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Cancelled);
    App::SetPaused(false);
    App::SetFocused(true);
    EXPECT_EQ(told, "unfocused paused resumed focused ");
}

TEST(App, AHundredReloadsLeakNothing) {
    GameDriver game({.graphics = false, .scene = [] {
                         for (int i = 0; i < 100; ++i) Node::Make("node").Add<Probe>();
                     }});
    auto reload = [&](int times) {
        for (int i = 0; i < times; ++i) {
            App::Reload();
            game.Frame();
            order.clear();
        }
        return mallinfo2().uordblks;
    };
    auto before = reload(3);
    EXPECT_EQ(reload(100), before);
}
