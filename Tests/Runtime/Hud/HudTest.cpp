#include "Runtime/Hud/Hud.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Runtime/App/Level.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

// A run that has just begun, without pictures.
class HudTest : public testing::Test {
protected:
    HudTest() {
        Hud::TitleSeen = true;
        game.Until([] { return Sim::I && Sim::I->warmFrames <= 0; });
        Sim::I->StartGame(false);
        game.Until([] { return !Hud::live->intro.rect; });
        game.Frames(30);
    }
    ~HudTest() override { Input::HasTouchscreen = false; }

    void Back() {
        Input::FeedBack();
        game.Seconds(0.3f);
    }
    float Pixels(float units) const { return units * Hud::live->canvas.Scale(); }

    test::GameDriver game{{.graphics = false}};
    const Vec2 free{640, 400};
};

}  // namespace

TEST_F(HudTest, BackPausesLeavesTheSettingsAndResumes) {
    Sim& sim = *Sim::I;
    Hud& hud = *Hud::live;
    EXPECT_TRUE(hud.runRoot->active);
    Back();
    EXPECT_TRUE(sim.Paused && hud.pause.card->active && !hud.runRoot->active);
    hud.pause.ShowSettings(true);
    hud.pause.langList->active = true;
    Back();
    EXPECT_TRUE(hud.pause.inSettings && !hud.pause.langList->active);
    Back();
    EXPECT_TRUE(sim.Paused && hud.pause.mainPanel->active);
    Back();
    EXPECT_FALSE(sim.Paused || hud.pause.card->active);
    Input::FeedBack();
    game.Frame();
    Input::FeedBack();  // too soon
    game.Seconds(0.3f);
    EXPECT_TRUE(sim.Paused);
}

TEST_F(HudTest, AShortTouchSmashesALongerOneTurnsTheView) {
    Sim& sim = *Sim::I;
    auto drag = [&](float units) {
        game.Until([&] { return sim.M.act == Act::None; }, 5);
        const int hits = sim.M.swipeId;
        const float yaw = sim.cam.yaw;
        game.Drag(free, free + Vec2(Pixels(units), 0), 3);
        return std::pair(sim.M.act != Act::None || sim.M.swipeId != hits, std::abs(sim.cam.yaw - yaw) > 0.001f);
    };
    EXPECT_EQ(drag(5.9f), std::pair(true, false));
    EXPECT_EQ(drag(7.1f), std::pair(false, true));
}

TEST_F(HudTest, ASecondFingerOnFreeScreenDoesNothingEvenAfterTheFirstHasLifted) {
    Sim& sim = *Sim::I;
    Input::FeedTouch(1, TouchPhase::Down, free);
    game.Frame();
    Input::FeedTouch(2, TouchPhase::Down, free + Vec2(80, 0));
    game.Frame();
    Input::FeedTouch(1, TouchPhase::Cancelled, free);
    game.Frame();
    const float yaw = sim.cam.yaw;
    Input::FeedTouch(2, TouchPhase::Move, free + Vec2(200, 0));
    game.Frame();
    Input::FeedTouch(2, TouchPhase::Up, free + Vec2(200, 0));
    game.Frame();
    EXPECT_NEAR(sim.cam.yaw, yaw, 1e-4f);
    EXPECT_EQ(sim.M.act, Act::None);
}

TEST_F(HudTest, ALapsedComboFadesAsItStood) {
    Sim& sim = *Sim::I;
    Hud& hud = *Hud::live;
    game.Seconds(5);  // until the first banner has gone, below which it is pale
    for (int hit = 0; hit < 60; hit++) sim.AddDamage(1);
    game.Seconds(1);
    EXPECT_EQ(hud.combo.rect->alpha, 1);
    const std::string mult = hud.combo.tTimes->text, chain = hud.combo.tChain->text;
    EXPECT_EQ(mult, "×1.5");
    ASSERT_TRUE(game.Until([&] { return hud.combo.rect->alpha < 0.9f; }, 5));
    EXPECT_EQ(sim.G.combo, 0);
    EXPECT_GT(hud.combo.rect->alpha, 0);
    EXPECT_EQ(hud.combo.tTimes->text, mult);
    EXPECT_EQ(hud.combo.tChain->text, chain);
}

TEST_F(HudTest, YesterdaysDailyCityIsLeftInsteadOfRestarted) {
    Progress::Win(0, 7);
    Level::LoadCity(Progress::EndlessOf(0), true, false);
    game.Frames(2);
    ASSERT_TRUE(game.Until([] { return Sim::I->G.state == GS::Play && !Hud::live->cover; }, 20));
    Clock::SetUtc(Clock::Utc() + TimeSpan::Days(1));
    Back();
    for (int tap = 0; tap < 2; ++tap) EXPECT_TRUE(game.Click(*Hud::live->pause.tRestart->rect.Parent()));
    EXPECT_EQ(Sim::I->G.state, GS::Title);
}

TEST_F(HudTest, ANewRunBeginsWithoutWhatTheLastOneSaid) {
    Sim& sim = *Sim::I;
    const Hud& hud = *Hud::live;
    for (int hit = 0; hit < 60; hit++) sim.AddDamage(1);
    sim.Banner("Incoming", "Air cavalry");
    sim.Callout("Leveled", sim.kaiju.Chest(), "big");
    game.Seconds(0.3f);
    const auto stamped = [&] {
        return std::ranges::any_of(hud.stamps.all, [](const auto& co) { return co.rect->active; });
    };
    EXPECT_TRUE(hud.banner.rect->alpha > 0 && hud.combo.rect->alpha > 0 && stamped());
    sim.Restart();
    game.Frame();
    EXPECT_FALSE(hud.banner.rect->alpha > 0 || hud.combo.rect->alpha > 0 || stamped());
}

// A finger on the picture that covers the start of a level waits for its role, and then does no harm.
TEST_F(HudTest, AFingerThatIsEarlyTurnsTheViewAsSoonAsThePictureHasGone) {
    Level::LoadCity(0, true, false);
    game.Frames(2);
    ASSERT_TRUE(game.Until([] { return Sim::I->G.state == GS::Play && Hud::live->cover; }, 5));
    Input::FeedTouch(1, TouchPhase::Down, free);
    ASSERT_TRUE(game.Until([] { return !Hud::live->cover; }, 5));
    game.Frames(2);
    const Sim& sim = *Sim::I;
    const float yaw = sim.cam.yaw;
    Input::FeedTouch(1, TouchPhase::Move, free + Vec2(Pixels(5), 0));
    game.Frame();
    EXPECT_NE(sim.cam.yaw, yaw);
    Input::FeedTouch(1, TouchPhase::Up, free + Vec2(Pixels(5), 0));
    game.Frame();
    EXPECT_EQ(sim.M.act, Act::None);
}

TEST_F(HudTest, APauseLetsGoOfEverythingUntilItEnds) {
    Sim& sim = *Sim::I;
    Hud& hud = *Hud::live;
    const Vec2 breath = hud.touch.buttons[0].rect->ToScreen().origin;
    Input::FeedTouch(1, TouchPhase::Down, breath);
    game.Frames(2);
    EXPECT_TRUE(sim.input.touchBreath);
    Back();
    EXPECT_FALSE(sim.input.touchBreath);
    Back();
    EXPECT_TRUE(sim.input.touchBreath) << "the finger is still there";
}

TEST_F(HudTest, ALostRunLeadsIntoTheNextOneOrHome) {
    Sim& sim = *Sim::I;
    Hud& hud = *Hud::live;
    auto lose = [&] {
        sim.kaiju.Die();
        EXPECT_TRUE(game.Until([&] { return sim.G.state == GS::Over; }, 20));
        game.Frame();
        EXPECT_TRUE(hud.end.card->active && !hud.runRoot->active);
    };
    lose();
    game.Seconds(2);
    game.Press(KeyCode::Enter);
    game.Frame();
    EXPECT_TRUE(sim.G.state == GS::Play && hud.runRoot->active && !hud.end.card->active);
    lose();
    Back();
    EXPECT_TRUE(hud.end.card->active) << "that was to pause";
    game.Seconds(1);
    Back();
    EXPECT_TRUE(sim.G.state == GS::Title && hud.At(Menu::Hub));
}

TEST_F(HudTest, AWindowOfAnotherShapeIsLaidOutAnewAtOnce) {
    Hud& hud = *Hud::live;
    EXPECT_GE(hud.safeUnits.x, 750);
    game.Resize(540, 1200);
    game.Frame();
    EXPECT_NEAR(hud.safeUnits.x, 390, 0.01f);
    const PixelRect window = {0, 0, 540, 1200};
    for (const Rect* plate : {hud.meter.rect, hud.alert.rect, hud.alert.pauseBtn, hud.vitals.rect})
        for (Vec2 corner : plate->Corners()) EXPECT_TRUE(window.Contains(corner)) << plate->name;
}
