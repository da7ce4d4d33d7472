#include "Engine/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "Engine/App.h"
#include "Engine/Input.h"
#include "Engine/Scene.h"
#include "Engine/Screen.h"
#include "Tests/Support/Leaks.h"

using namespace vantorel;

// What the machine reports reaches the game in its own terms: pixels from the lower left, its own keys and ids.
TEST(Window, TranslatesTheMachinesEvents) {
    test::IgnoreLeaks();
    ASSERT_TRUE(Window::Open("test", 640, 480, true));
    EXPECT_EQ(Screen::Width, 640);
    Input::Reset();

    auto push = [](Uint32 type, auto&& fill) {
        SDL_Event event{};
        event.type = type;
        fill(event);
        SDL_PushEvent(&event);
    };
    push(SDL_FINGERDOWN,
         [](SDL_Event& e) { e.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 1LL << 40, .x = 0.5f, .y = 0.25f}; });
    push(SDL_MOUSEBUTTONDOWN, [](SDL_Event& e) {
        e.button.button = SDL_BUTTON_RIGHT;
        e.button.x = 10;
        e.button.y = 20;
    });
    push(SDL_MOUSEWHEEL, [](SDL_Event& e) { e.wheel.preciseY = 1; });
    // A French keyboard.
    push(SDL_KEYDOWN, [](SDL_Event& e) { e.key.keysym = {.scancode = SDL_SCANCODE_W, .sym = SDLK_z}; });
    push(SDL_KEYDOWN, [](SDL_Event& e) { e.key.keysym = {.scancode = SDL_SCANCODE_7, .sym = SDLK_e}; });
    push(SDL_KEYDOWN, [](SDL_Event& e) { e.key.keysym.scancode = SDL_SCANCODE_AC_BACK; });
    Window::Poll();
    Input::BeginFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].position, Vec2(320, 360));
    EXPECT_EQ(Input::MousePosition(), Vec2(10.5f, 459.5f));
    EXPECT_TRUE(Input::MousePressed(MouseButton::Right));
    EXPECT_EQ(Input::Wheel().y, 1);
    EXPECT_TRUE(Input::KeyHeld(KeyCode::W) && Input::KeyHeld(KeyCode::Digit7));
    EXPECT_TRUE(Input::BackPressed());

    // Alt-tab: the finger never comes back up, as far as this window knows.
    App::SetFocused(true);
    push(SDL_WINDOWEVENT, [](SDL_Event& e) { e.window.event = SDL_WINDOWEVENT_FOCUS_LOST; });
    Window::Poll();
    Input::BeginFrame();
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Cancelled);
    EXPECT_FALSE(Input::KeyHeld(KeyCode::W));
    App::SetFocused(true);
    Window::Close();
    Input::Reset();
}

// Who hears of the end may have to wait for a slow disk.
TEST(Window, IsGoneBeforeTheGameTakesItsLeave) {
    test::IgnoreLeaks();
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    int scenes = 0;
    Scene::Build = [&] { ++scenes; };
    const AppOptions options = {.realTime = false};
    ASSERT_TRUE(App::Start(options));
    const auto seen = [] { return (SDL_GetWindowFlags(SDL_GL_GetCurrentWindow()) & SDL_WINDOW_SHOWN) != 0; };
    EXPECT_TRUE(seen());
    Subscription quitting = App::Quitting.Subscribe([&] { EXPECT_FALSE(seen()); });
    App::Stop();

    Subscription opened = App::Opened.Subscribe(App::Quit);
    EXPECT_FALSE(App::Start(options));
    EXPECT_FALSE(Window::IsOpen());
    EXPECT_EQ(scenes, 1) << "none for who is gone as soon as the window is open";
    Scene::Build = nullptr;
}
