#include "Engine/App.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <thread>
#include <vector>

#include "Engine/Canvas/Pointer.h"
#include "Engine/Clock.h"
#include "Engine/Desktop.h"
#include "Engine/Draw.h"
#include "Engine/Guard.h"
#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Engine/Readback.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"
#include "Engine/Screen.h"
#include "Engine/Sound.h"
#include "Engine/Store.h"
#include "Engine/Task.h"
#include "Engine/Window.h"

namespace vantorel {

namespace {

std::vector<std::function<void()>> launchHooks;

bool running = false, realTime = true, paused = false, focused = true;
bool soundWasPaused = false;  // before the game went into the background
bool reloadWanted = false, quitWanted = false;
std::string failure;    // why the game can't go on
double frameBegan = 0;  // on Clock::Real
double nextFrame = 0;   // when the next one is due

void SetTime(float passed) {
    Clock::UnscaledStep = passed;
    Clock::Step = (Clock::CaptureStep > 0 ? Clock::CaptureStep : std::min(passed, Clock::MAX_STEP)) * Clock::Scale;
    Clock::GameTime += Clock::Step;
    Clock::SceneTime += Clock::Step;
    ++Clock::Frame;
}

// Sleeps away what is left of the frame. The display's own rhythm may hold a frame back as well; then nothing is left.
// A hair faster than asked: with two clocks of nearly the same rate, a frame would miss the display every few seconds.
void Pace() {
    if (App::TargetFrameRate <= 0) return;
    double period = 0.99 / App::TargetFrameRate, now = Clock::Real();
    nextFrame = std::clamp(nextFrame + period, now, now + period);
    if (nextFrame - now > 0.001) std::this_thread::sleep_for(std::chrono::duration<double>(nextFrame - now));
}

// What the player was holding isn't a click when he turns away.
void CancelInput() {
    Input::FeedCancel();
    Pointers::Cancel();
}

void ChangeScene() {
    Scene::Unload();
    Draw::Forget();
    Scene::Load();
}

}  // namespace

void App::AtLaunch(std::function<void()> hook) { launchHooks.push_back(std::move(hook)); }
void App::Reload() { reloadWanted = true; }
void App::Quit() { quitWanted = true; }
void App::Fail(const std::string& why) {
    Log::Error("[app] " + why);
    failure = why;
    Quit();
}
bool App::RealTime() { return realTime; }
void App::ToBackground() { Window::Minimise(); }

void App::ShowImage(const Image& image) {
    if (!realTime || !Window::IsOpen()) return;
    Renderer::PresentImage(image, Screen::Width, Screen::Height);
    Window::Swap();
}

bool App::Idle(double seconds) {
    Window::Wait(seconds);
    Window::Poll();
    return !quitWanted;
}

void App::SetPaused(bool on) {
    if (on == paused) return;
    paused = on;
    if (on) {
        CancelInput();
        Paused(true);
        soundWasPaused = Sound::Paused();
        Sound::SetPaused(true);
    } else {
        frameBegan = Clock::Real();  // time in the background is no frame time
        Sound::SetPaused(soundWasPaused);
        Paused(false);
    }
}

void App::SetFocused(bool on) {
    if (on == focused) return;
    focused = on;
    if (!on) CancelInput();
    Focused(on);
}

bool App::Start(const AppOptions& options) {
    realTime = options.realTime;
    failure.clear();
    // What breaks while it is written to, a connection or the log's pipe, is one failure, not the end of the game. An
    // empty handler, since the programs that the game opens would inherit a signal that is ignored.
    std::signal(SIGPIPE, [](int) {});
    reloadWanted = quitWanted = paused = false;
    focused = true;
    Screen::Width = options.width;
    Screen::Height = options.height;
    if (options.graphics) {
        if (!Window::Open(options.title, options.width, options.height, options.hidden)) return false;
        if (!Renderer::Start()) {
            Window::Close();
            return false;
        }
        // Without a graphics card a game needs speed more than smooth edges; pictures keep them.
        RenderSettings::mostSamples = realTime && !options.hidden && Renderer::Software() ? 1 : 4;
        Opened();
        if (quitWanted) {
            Renderer::Stop();
            Window::Close();
            return false;
        }
    }
    running = true;
    if (options.graphics && realTime && !options.hidden) Sound::Start();
    for (auto& hook : std::exchange(launchHooks, {})) Guarded("launch", hook);
    frameBegan = nextFrame = Clock::Real();
    Scene::Load();
    return true;
}

bool App::Frame(float seconds) {
    double waited = 0;
    if (realTime) {
        if (Window::IsOpen()) Window::Poll();
        if (paused && !quitWanted) {
            Guarded("task", Tasks::Step);  // what was saved on the way out is written at once
            Window::Wait(0.1);
            return true;
        }
        double now = Clock::Real();
        SetTime(static_cast<float>(now - frameBegan));
        frameBegan = now;
    } else {
        Clock::Advance(seconds);
        SetTime(seconds);
    }

    Input::BeginFrame();
    Guarded("readback", Readback::Poll);
    Guarded("canvas", Pointers::Step);
    Scene::Update();
    Scene::LateUpdate();

    Guarded("render", [] { Renderer::Frame(Draws ? Screen::Width : 0, Screen::Height); });
    Rendered();
    if (Window::IsOpen() && realTime) {
        Renderer::Present(Screen::Width, Screen::Height);
        waited = Clock::Real();
        Window::Swap();
        waited = Clock::Real() - waited;
    }

    Guarded("task", Tasks::Step);
    Scene::CollectDestroyed();
    if (std::exchange(reloadWanted, false)) ChangeScene();
    if (realTime) {
        WorkMs = static_cast<float>((Clock::Real() - frameBegan - waited) * 1000);
        Pace();
    }
    return !quitWanted;
}

void App::Stop() {
    if (!std::exchange(running, false)) return;
    Window::Hide();  // a slow disk keeps the game for a while, but not in the player's sight
    Store::Ending();
    Quitting();
    Scene::UnloadAll();
    Draw::Forget();
    Store::Flush();
    Sound::Stop();
    if (Window::IsOpen()) {
        Renderer::Stop();
        Window::Close();
    }
}

int App::Run(const AppOptions& options) {
    if (Start(options)) {
        while (!quitWanted) Frame();
        Stop();
    } else if (!quitWanted) {
        failure = Log::LastError();
    }
    if (failure.empty()) return 0;
    Desktop::Say(options.title, failure);
    return 1;
}

}  // namespace vantorel
