// A short run is filmed, and its last card plays what was filmed.
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "Engine/App.h"
#include "Engine/Files.h"
#include "Engine/Sound.h"
#include "Runtime/Clips/Clip.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class MomentTest : public testing::Test {
protected:
    MomentTest() {
        Files::UseHome(home.path);
        game.Record();
        game.Skip(1);
        Quality::Hold(QTier::Low, 0.5f);
    }
    ~MomentTest() override { Files::UseHome({}); }

    // Draws thirty frames a second, as many as are filmed.
    void Play(int pictures) {
        Sim::I->StartGame(false);
        game.Frames(pictures, 1 / 30.0f);
        App::Draws = false;
    }
    void Lose() {
        Sim::I->Die();
        game.Until([] { return Sim::I->G.state == GS::Over; }, 10);
    }
    const Rect* Tile() const { return Hud::live->endCard->Child("safe")->Child("best moment tile"); }
    // Encoder and film have threads of their own.
    bool WaitForTile() {
        for (int i = 0; i < 1000 && !(Tile() && Tile()->Visible()); ++i) {
            game.Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return Tile() && Tile()->Visible();
    }

    test::TempFolder home;
    test::GameDriver game{{.width = 64, .height = 36, .films = true}};
};

}  // namespace

TEST_F(MomentTest, TheLastCardPlaysTheRunAndOpensItWithSound) {
    Sim& sim = *Sim::I;
    Play(95);
    Lose();
    ASSERT_TRUE(WaitForTile());
    const auto corners = Tile()->Corners();
    game.Tap((corners[0] + corners[2]) * 0.5f);
    EXPECT_TRUE(Hud::live->ReplayOpen() && Sound::Paused());
    game.Press(KeyCode::Enter);
    EXPECT_TRUE(Hud::live->ReplayOpen() && sim.G.state == GS::Over) << "the card below doesn't hear it";
    Input::FeedBack();
    game.Frame();
    EXPECT_TRUE(!Hud::live->ReplayOpen() && !Sound::Paused() && Tile()->Visible());

    // A run that follows at once is a run of its own.
    Hud::live->RiseAgain();
    game.Frames(2);
    EXPECT_FALSE(Tile()->Visible());
    EXPECT_FALSE(Clip::Ready());
    Lose();
    game.Frames(5);
    EXPECT_FALSE(Tile()->Visible());
}
