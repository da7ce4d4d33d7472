// A short run is filmed, and its last card plays what was filmed.
#include <gtest/gtest.h>

#include <chrono>
#include <thread>
#include <utility>
#include <vector>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Engine/Sound.h"
#include "Runtime/App/Level.h"
#include "Runtime/Clips/Clip.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Services/Share.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class MomentPicture : public testing::Test {
protected:
    MomentPicture() {
        game.Record();
        game.Skip(1);
        Quality::Hold(QTier::Low, 0.5f);
    }

    // Draws thirty frames a second, as many as are filmed.
    void Play(int pictures) {
        Sim::I->StartGame(false);
        game.Frames(pictures, 1 / 30.0f);
        App::Draws = false;
    }
    void Lose() {
        Sim::I->kaiju.Die();
        game.Until([] { return Sim::I->G.state == GS::Over; }, 10);
    }
    const Rect* Tile() const { return Hud::live->end.card->Child("safe")->Child("best moment tile"); }
    // Encoder and film have threads of their own.
    bool WaitForTile() {
        for (int i = 0; i < 1000 && !(Tile() && Tile()->Visible()); ++i) {
            game.Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return Tile() && Tile()->Visible();
    }

    test::GameHome home;
    test::GameDriver game{{.width = 64, .height = 36, .films = true}};
};

}  // namespace

TEST_F(MomentPicture, TheLastCardPlaysTheRunAndOpensItWithSound) {
    Sim& sim = *Sim::I;
    Play(95);
    Lose();
    ASSERT_TRUE(WaitForTile());
    const auto corners = Tile()->Corners();
    game.Tap((corners[0] + corners[2]) * 0.5f);
    EXPECT_TRUE(Hud::live->moments.ReplayOpen() && Sound::Paused());
    game.Press(KeyCode::Enter);
    EXPECT_TRUE(Hud::live->moments.ReplayOpen() && sim.G.state == GS::Over) << "the card below doesn't hear it";
    Input::FeedBack();
    game.Frame();
    EXPECT_TRUE(!Hud::live->moments.ReplayOpen() && !Sound::Paused() && Tile()->Visible());

    // A run that follows at once is a run of its own.
    Hud::live->end.RiseAgain();
    game.Frames(2);
    EXPECT_FALSE(Tile()->Visible());
    EXPECT_FALSE(Clip::Ready());
    Lose();
    game.Frames(5);
    EXPECT_FALSE(Tile()->Visible());
}

TEST_F(MomentPicture, ALostDailyCityIsSharedAsACard) {
    Clock::SetUtc(DateTime::Of(2026, 12, 23, 16));
    App::Draws = false;
    Progress::Win(0, 7);
    Level::LoadCity(Progress::EndlessOf(0), true, false);
    game.Frames(2);
    ASSERT_TRUE(game.Until([] { return Sim::I->G.state == GS::Play; }, 20));
    Sim::I->AddDamage(3e9f);
    Lose();
    std::vector<Share::Item> shared;
    auto sheet = std::exchange(Share::Sheet, [&](const Share::Item& item) {
        shared.push_back(item);
        return true;
    });
    Hud::live->moments.ShareTap();
    Hud::live->moments.ShareTap();
    game.Frames(2);
    Share::Sheet = std::move(sheet);
    ASSERT_EQ(shared.size(), 1u);
    EXPECT_NE(shared[0].text.find("#" + std::to_string(Daily::Number(Daily::Today()))), std::string::npos);
    const std::optional<Image> card = Image::Decode(Files::Read(shared[0].file).value());
    ASSERT_TRUE(card && card->width == 1080 && card->height == 1350);
    int ink = 0;  // of the game's name
    for (int y = 70; y < 180; ++y)
        for (int x = 70; x < 600; ++x) ink += card->At(x, y)[0] > 220;
    EXPECT_GT(ink, 10000);
    EXPECT_LT(ink, 40000);
}
