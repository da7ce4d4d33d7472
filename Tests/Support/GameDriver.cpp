#include "Tests/Support/GameDriver.h"

#include <stdexcept>

#include "Engine/App.h"
#include "Engine/Canvas/Pointer.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Picture.h"
#include "Engine/Scene.h"
#include "Engine/Screen.h"
#include "Engine/Sound.h"
#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/Clips/Clip.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Home/LossCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Shell/Game.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Leaks.h"
#include "Tools/Wave.h"

namespace vantorel::test {

GameDriver::GameDriver() : GameDriver(Options{}) {}

GameDriver::GameDriver(Options options) {
    if (!options.trueClock) Clock::SetReal(0);
    Clock::SetUtc(options.utc, options.zone);
    Input::Reset();
    Clip::Films = options.films;
    if (options.scene)
        Scene::Build = std::move(options.scene);
    else
        Game::SetUp();
    Autopilot::Requested = options.bot;
    if (options.graphics) IgnoreLeaks();
    if (!App::Start({.width = options.width,
                     .height = options.height,
                     .graphics = options.graphics,
                     .hidden = true,
                     .realTime = false}))
        throw std::runtime_error("the game doesn't start");
}

GameDriver::~GameDriver() {
    StopRecord();
    App::Stop();
    Store::Close();
    Scene::Build = nullptr;
    Input::Reset();
    Clock::Release();
    // The next game of this process begins like the first.
    Hud::TitleSeen = Hud::HomeIsMap = HubScreen::upgradeNext = HubScreen::ladderNext = false;
    MapShow::Celebrate.reset();
    HubScreen::chosen = -1;
    LossCard::told = false;
    DuelEndView::liveEnd.reset();
    DuelEndView::rematched.clear();
    Duel::PendingSeed = -1;
    Duel::PendingReplay = Duel::Watching = Duel::Rival = Duel::LastRun = Duel::LastRunAtStart = nullptr;
    Duel::LobbyPending = false;
}

void GameDriver::Frame(float seconds) {
    App::Frame(seconds);
    if (Clip::Films) Clip::CatchUp();  // the script's time runs as fast as it can
    if (Sim::I) Sim::I->Validate();
    if (!hears) return;
    unheard += double(seconds) * Sound::Rate();
    const auto frames = static_cast<size_t>(unheard);
    unheard -= static_cast<double>(frames);
    if (soundFile.empty()) heard.clear();
    heard.resize(heard.size() + 2 * frames);
    Sound::Mix(std::span(heard).last(2 * frames));
}

void GameDriver::Record(const std::filesystem::path& file) {
    StopRecord();
    hears = true;
    soundFile = file;
}

void GameDriver::StopRecord() {
    hears = false;
    if (soundFile.empty()) return;
    if (!Files::Write(soundFile, WaveFile(heard, 2, Sound::Rate())))
        throw std::runtime_error("can't write " + soundFile.string());
    heard.clear();
    soundFile.clear();
}

void GameDriver::Frames(int count, float seconds) {
    for (int i = 0; i < count; ++i) Frame(seconds);
}

void GameDriver::Skip(float seconds) {
    App::Draws = false;
    Frames(static_cast<int>(seconds / Step + 0.5f) - 1);
    App::Draws = true;
    Frame();
}

bool GameDriver::Until(const std::function<bool()>& condition, float seconds) {
    for (float passed = 0; passed < seconds && !condition(); passed += Step) Frame();
    return condition();
}

Sim& GameDriver::Play(int city) {
    Level::LoadCity(city, true, false);
    Frames(2);
    Until([] { return Sim::I && Sim::I->G.state == GS::Play; });
    return *Sim::I;
}

void GameDriver::Tap(Vec2 position) {
    do Frame();
    while (Pointers::Deaf || Pointers::Repeats(position));
    constexpr int finger = 1000;
    Input::FeedTouch(finger, TouchPhase::Down, position);
    Frame();
    Input::FeedTouch(finger, TouchPhase::Up, position);
    Frame();
}

void GameDriver::Drag(Vec2 from, Vec2 to, int frames) {
    constexpr int finger = 1001;
    Input::FeedTouch(finger, TouchPhase::Down, from);
    Frame();
    for (int i = 1; i <= frames; ++i) {
        Input::FeedTouch(finger, TouchPhase::Move, glm::mix(from, to, static_cast<float>(i) / frames));
        Frame();
    }
    Input::FeedTouch(finger, TouchPhase::Up, to);
    Frame();
}

void GameDriver::Press(KeyCode key, int frames) {
    do Frame();
    while (Hud::live && Hud::live->guard.Holds());
    Input::FeedKey(key, true);
    Frames(frames);
    Input::FeedKey(key, false);
    Frame();
}

bool GameDriver::Click(const Rect& node) {
    const auto middle = [&node] {
        const std::array<Vec2, 4> corners = node.Corners();
        return (corners[0] + corners[2]) / 2.0f;
    };
    do Frame();
    while (Pointers::Deaf || Pointers::Repeats(middle()));
    const Rect* top = Pointers::Top(middle());
    if (!top || !top->IsWithin(node)) return false;
    Input::FeedMouse(middle());
    for (bool down : {true, false}) {
        Input::FeedButton(MouseButton::Left, down);
        Frame();
    }
    return true;
}

void GameDriver::Resize(int width, int height) {
    Screen::Width = width;
    Screen::Height = height;
}

Image GameDriver::Picture() const { return TakePicture(); }

void GameDriver::SavePicture(const std::filesystem::path& file) const {
    if (!Files::Write(file, Picture().Png())) throw std::runtime_error("can't write " + file.string());
}

}  // namespace vantorel::test
