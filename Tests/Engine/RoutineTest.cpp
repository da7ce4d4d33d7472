#include "Engine/Routine.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "Engine/Clock.h"
#include "Engine/Scene.h"

using namespace vantorel;

namespace {

struct Owner : Component {};

class RoutineTest : public testing::Test {
protected:
    void SetUp() override { Clock::SetReal(100); }
    void TearDown() override {
        Scene::Unload();
        EXPECT_EQ(Routines::Count(), 0u);
        Clock::Release();
    }

    // One frame of 0.1 s; what the routines wrote in it, "|" between the update's part and the end of the frame.
    std::string Frame() {
        ++Clock::Frame;
        Clock::Advance(0.1);
        text.clear();
        Routines::StepFrame();
        text += "|";
        Routines::StepEndOfFrame();
        return text;
    }

    std::string text;
    Owner& owner = Node::Make("owner").Add<Owner>();
};

// Writes when it dies, as a clean-up does.
struct Farewell {
    std::string& text;
    ~Farewell() { text += "x"; }
};

Routine Inner(std::string& text) {
    text += "i";
    co_await NextFrame();
    text += "j";
}

Routine Waits(std::string& text) {
    text += "a";
    co_await NextFrame();
    text += "b";
    co_await EndOfFrame();
    text += "c";
    co_await Seconds(0.25);
    text += "d";
    co_await Inner(text);
    text += "e";
}

Routine Forever(std::string& text) {
    Farewell farewell{text};
    for (;;) co_await NextFrame();
}

Routine Throws() {
    co_await NextFrame();
    throw std::runtime_error("on purpose");
}

Routine Catches(std::string& text) {
    try {
        co_await Throws();
    } catch (const std::exception&) {
        text += "caught";
    }
}

}  // namespace

TEST_F(RoutineTest, WaitsForFramesEndsAndSeconds) {
    RoutineRef routine = owner.Start(Waits(text));
    EXPECT_EQ(text, "a");
    Routines::StepFrame();  // still the frame in which it started
    EXPECT_EQ(text, "a");
    EXPECT_EQ(Frame(), "b|c");
    EXPECT_EQ(Frame(), "|");
    EXPECT_EQ(Frame(), "|");
    EXPECT_EQ(Frame(), "di|");
    EXPECT_TRUE(routine.Running());
    EXPECT_EQ(Frame(), "je|");
    EXPECT_FALSE(routine.Running());
}

TEST_F(RoutineTest, CleanUpRunsWhenStoppedOrWhenTheOwnerDies) {
    RoutineRef routine = owner.Start(Forever(text));
    routine.Stop();
    EXPECT_EQ(text, "x");
    owner.Start(Forever(text));
    owner.GetNode().DestroyNow();
    EXPECT_EQ(text, "xx");
}

TEST_F(RoutineTest, MayDestroyItsOwnOwner) {
    auto fatal = [](Owner& owner, std::string& text) -> Routine {
        Farewell farewell{text};
        co_await NextFrame();
        owner.GetNode().DestroyNow();
        text += "last words ";
        co_await NextFrame();
        text += "never";
    };
    owner.Start(fatal(owner, text));
    EXPECT_EQ(Frame(), "last words x|");
}

TEST_F(RoutineTest, ExceptionsReachTheOuterRoutineElseTheLog) {
    owner.Start(Catches(text));
    EXPECT_EQ(Frame(), "caught|");
    owner.Start(Throws());
    testing::internal::CaptureStderr();
    Frame();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "[routine] exception: on purpose\n");
}
