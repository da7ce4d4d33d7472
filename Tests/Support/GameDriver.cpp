#include "Tests/Support/GameDriver.h"

#include <fstream>
#include <stdexcept>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Picture.h"
#include "Engine/Scene.h"
#include "Engine/Screen.h"
#include "Runtime/App/Shell/Game.h"
#include "Runtime/App/Shell/GameMain.h"
#include "Runtime/Clips/Clip.h"
#include "Runtime/Sim/Sim.h"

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
    if (options.bot)
        Scene::Build = [build = Scene::Build] {
            build();
            Scene::Root().Find("Game")->Get<GameMain>()->autoplay = true;
        };
    if (!App::Start({.width = options.width,
                     .height = options.height,
                     .graphics = options.graphics,
                     .hidden = true,
                     .realTime = false}))
        throw std::runtime_error("the game doesn't start");
}

GameDriver::~GameDriver() {
    App::Stop();
    Scene::Build = nullptr;
    Input::Reset();
    Clock::Release();
}

void GameDriver::Frame(float seconds) {
    App::Frame(seconds);
    if (Clip::Films) Clip::CatchUp();  // the script's time runs as fast as it can
    if (Sim::I) Sim::I->Validate();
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

void GameDriver::Tap(Vec2 position) {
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
    Input::FeedKey(key, true);
    Frames(frames);
    Input::FeedKey(key, false);
    Frame();
}

void GameDriver::Resize(int width, int height) {
    Screen::Width = width;
    Screen::Height = height;
}

Image GameDriver::Picture() const { return TakePicture(); }

void GameDriver::SavePicture(const std::filesystem::path& file) const {
    Bytes png = Picture().Png();
    std::ofstream out(file, std::ios::binary);
    out.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    if (!out.flush()) throw std::runtime_error("can't write " + file.string());
}

}  // namespace vantorel::test
