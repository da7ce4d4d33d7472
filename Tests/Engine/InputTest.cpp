#include "Engine/Input.h"

#include <gtest/gtest.h>

using namespace vantorel;

namespace {

class InputTest : public testing::Test {
protected:
    void SetUp() override { Input::Reset(); }
    void TearDown() override { Input::Reset(); }

    // The next frame's touches as "id phase", for example "1 Down, 2 Move".
    static std::string NextFrame() {
        static const char* const names[] = {"Down", "Move", "Still", "Up", "Cancelled"};
        Input::BeginFrame();
        std::string text;
        for (const Touch& touch : Input::Touches())
            text += (text.empty() ? "" : ", ") + std::to_string(touch.id) + " " + names[static_cast<int>(touch.phase)];
        return text;
    }
};

}  // namespace

TEST_F(InputTest, AQuickTapTakesTwoFrames) {
    Input::FeedTouch(1, TouchPhase::Down, {5, 5});
    Input::FeedTouch(1, TouchPhase::Move, {6, 5});
    Input::FeedTouch(1, TouchPhase::Up, {7, 5});
    EXPECT_EQ(NextFrame(), "1 Down");
    EXPECT_EQ(Input::Touches()[0].position, Vec2(5, 5));
    Input::FeedTouch(1, TouchPhase::Down, {9, 9});  // the next tap with the same finger
    EXPECT_EQ(NextFrame(), "1 Up");
    EXPECT_EQ(Input::Touches()[0].position, Vec2(7, 5));
    EXPECT_EQ(NextFrame(), "1 Down");
    EXPECT_EQ(NextFrame(), "1 Still");
}

TEST_F(InputTest, ClicksCountWhereTheyWereMadeHoweverLongAFrameTakes) {
    for (const Vec2& place : {Vec2(5, 5), Vec2(90, 5)}) {
        Input::FeedMouse(place);
        Input::FeedButton(MouseButton::Left, true);
        Input::FeedButton(MouseButton::Left, false);
    }
    Input::FeedMouse({40, 40});
    for (const Vec2& place : {Vec2(5, 5), Vec2(90, 5)}) {
        NextFrame();
        EXPECT_TRUE(Input::MousePressed(MouseButton::Left) && Input::MouseReleased(MouseButton::Left));
        EXPECT_EQ(Input::MousePosition(), place);
    }
    NextFrame();
    EXPECT_FALSE(Input::MousePressed(MouseButton::Left));
    EXPECT_EQ(Input::MousePosition(), Vec2(40, 40));
}

// Seven clicks a second with a hand that moves, at ten frames a second.
TEST_F(InputTest, WhoHammersOnASlowMachineIsHeardUntilHeStopsAndNoLonger) {
    float x = 0;
    int heard = 0;
    for (int i = 0; i < 100; ++i) {
        if (i % 10 < 7)
            for (const bool down : {true, false}) {
                Input::FeedMouse({++x, 5});
                Input::FeedButton(MouseButton::Left, down);
            }
        Input::FeedMouse({++x, 5});
        NextFrame();
        heard += Input::MousePressed(MouseButton::Left);
    }
    EXPECT_GE(heard, 40);
    for (int i = 0; i < 6; ++i) NextFrame();
    EXPECT_EQ(Input::MousePosition().x, x);
    EXPECT_FALSE(Input::MousePressed(MouseButton::Left) || Input::MouseHeld(MouseButton::Left));
}

TEST_F(InputTest, LosingThePlayersAttentionEndsEverything) {
    for (const bool down : {true, false, true}) Input::FeedButton(MouseButton::Left, down);  // the last one waits
    Input::FeedCancel();
    NextFrame();
    NextFrame();
    EXPECT_FALSE(Input::MouseHeld(MouseButton::Left));

    Input::FeedTouch(1, TouchPhase::Down, {5, 5});
    NextFrame();
    Input::FeedTouch(2, TouchPhase::Down, {8, 8});
    Input::FeedKey(KeyCode::W, true);
    Input::FeedButton(MouseButton::Left, true);
    Input::FeedCancel();
    EXPECT_EQ(NextFrame(), "1 Cancelled, 2 Down");
    EXPECT_EQ(NextFrame(), "2 Cancelled");
    EXPECT_EQ(NextFrame(), "");
    EXPECT_FALSE(Input::KeyHeld(KeyCode::W));
    EXPECT_FALSE(Input::MouseHeld(MouseButton::Left));
}

TEST_F(InputTest, PressesCountInTheirFrameOnly) {
    Input::FeedKey(KeyCode::Escape, true);
    Input::FeedButton(MouseButton::Right, true);
    Input::FeedButton(MouseButton::Right, false);
    Input::FeedWheel({0, 1});
    Input::FeedWheel({0, 1});
    NextFrame();
    EXPECT_TRUE(Input::KeyPressed(KeyCode::Escape));
    EXPECT_TRUE(Input::BackPressed());
    EXPECT_TRUE(Input::MousePressed(MouseButton::Right) && Input::MouseReleased(MouseButton::Right));
    EXPECT_FALSE(Input::MouseHeld(MouseButton::Right));
    EXPECT_EQ(Input::Wheel(), Vec2(0, 2));

    Input::FeedKey(KeyCode::Escape, true);  // the keyboard repeats a held key
    NextFrame();
    EXPECT_TRUE(Input::KeyHeld(KeyCode::Escape));
    EXPECT_FALSE(Input::KeyPressed(KeyCode::Escape) || Input::BackPressed() || Input::AnyKeyPressed());
    EXPECT_EQ(Input::Wheel(), Vec2(0));
}
