#include "Engine/Window.h"

#include <SDL.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <map>
#include <string_view>
#include <utility>

#include "Engine/App.h"
#include "Engine/Image.h"
#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Engine/Screen.h"

namespace vantorel {

namespace {

SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;
float density = 1;  // pixels to a unit of the window's own coordinates

// Small numbers for the machine's long finger numbers.
std::map<SDL_FingerID, int> fingers;
int nextFinger = 0;

KeyCode Translate(SDL_Scancode key) {
    auto counted = [key](SDL_Scancode first, KeyCode name) {
        return static_cast<KeyCode>(static_cast<int>(name) + key - first);
    };
    if (key >= SDL_SCANCODE_A && key <= SDL_SCANCODE_Z) return counted(SDL_SCANCODE_A, KeyCode::A);
    if (key >= SDL_SCANCODE_1 && key <= SDL_SCANCODE_9) return counted(SDL_SCANCODE_1, KeyCode::Digit1);
    if (key >= SDL_SCANCODE_F1 && key <= SDL_SCANCODE_F12) return counted(SDL_SCANCODE_F1, KeyCode::F1);
    static constexpr std::pair<SDL_Scancode, KeyCode> OTHERS[] = {
        {SDL_SCANCODE_0, KeyCode::Digit0},
        {SDL_SCANCODE_SPACE, KeyCode::Space},
        {SDL_SCANCODE_RETURN, KeyCode::Enter},
        {SDL_SCANCODE_KP_ENTER, KeyCode::KeypadEnter},
        {SDL_SCANCODE_ESCAPE, KeyCode::Escape},
        {SDL_SCANCODE_TAB, KeyCode::Tab},
        {SDL_SCANCODE_BACKSPACE, KeyCode::Backspace},
        {SDL_SCANCODE_LSHIFT, KeyCode::Shift},
        {SDL_SCANCODE_RSHIFT, KeyCode::Shift},
        {SDL_SCANCODE_LCTRL, KeyCode::Control},
        {SDL_SCANCODE_RCTRL, KeyCode::Control},
        {SDL_SCANCODE_LALT, KeyCode::Alt},
        {SDL_SCANCODE_RALT, KeyCode::Alt},
        {SDL_SCANCODE_LEFT, KeyCode::Left},
        {SDL_SCANCODE_RIGHT, KeyCode::Right},
        {SDL_SCANCODE_UP, KeyCode::Up},
        {SDL_SCANCODE_DOWN, KeyCode::Down},
        {SDL_SCANCODE_PAGEUP, KeyCode::PageUp},
        {SDL_SCANCODE_PAGEDOWN, KeyCode::PageDown},
    };
    for (const auto& [scancode, name] : OTHERS)
        if (scancode == key) return name;
    return KeyCode::Other;
}

void TakeSize() {
    int width = 0, height = 0, units = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    SDL_GetWindowSize(window, &units, nullptr);
    Screen::Width = width;
    Screen::Height = height;
    density = units > 0 ? static_cast<float>(width) / static_cast<float>(units) : 1;
}

// The middle of a pixel: a pointer pushed against the window's upper edge is still inside.
Vec2 FromWindow(int x, int y) {
    return {(static_cast<float>(x) + 0.5f) * density,
            static_cast<float>(Screen::Height) - (static_cast<float>(y) + 0.5f) * density};
}

void TakeFinger(const SDL_TouchFingerEvent& event) {
    Vec2 size(Screen::Width, Screen::Height);
    Vec2 position = glm::clamp(Vec2(event.x, 1 - event.y) * size, Vec2(0.5f), size - 0.5f);
    if (event.type == SDL_FINGERDOWN) fingers[event.fingerId] = nextFinger++;
    auto finger = fingers.find(event.fingerId);
    if (finger == fingers.end()) return;
    TouchPhase phase = event.type == SDL_FINGERDOWN ? TouchPhase::Down
                       : event.type == SDL_FINGERUP ? TouchPhase::Up
                                                    : TouchPhase::Move;
    Input::FeedTouch(finger->second, phase, position);
    if (phase == TouchPhase::Up) fingers.erase(finger);
}

void TakeButton(const SDL_MouseButtonEvent& event) {
    bool down = event.type == SDL_MOUSEBUTTONDOWN;
    Input::FeedMouse(FromWindow(event.x, event.y));
    if (event.button == SDL_BUTTON_LEFT) Input::FeedButton(MouseButton::Left, down);
    if (event.button == SDL_BUTTON_MIDDLE) Input::FeedButton(MouseButton::Middle, down);
    if (event.button == SDL_BUTTON_RIGHT) Input::FeedButton(MouseButton::Right, down);
}

void TakeWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            TakeSize();
            break;
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN:
            App::SetPaused(true);
            break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
        case SDL_WINDOWEVENT_SHOWN:
            App::SetPaused(false);
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            App::SetFocused(true);
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            App::SetFocused(false);
            break;
        default:
            break;
    }
}

// A notebook's touchpad is a touch device too, but none that is looked at.
bool FindTouchscreen() {
    for (int i = 0; i < SDL_GetNumTouchDevices(); ++i)
        if (SDL_GetTouchDeviceType(SDL_GetTouchDevice(i)) == SDL_TOUCH_DEVICE_DIRECT) return true;
    return false;
}

// As large as asked, but no larger than what the screen leaves beside its bars.
void FitScreen(int& width, int& height) {
    constexpr int FRAME = 40;  // of the window itself
    SDL_Rect free;
    if (SDL_GetDisplayUsableBounds(0, &free) != 0 || free.w <= FRAME || free.h <= FRAME) return;
    float scale = std::min({1.0f, static_cast<float>(free.w - FRAME) / static_cast<float>(width),
                            static_cast<float>(free.h - FRAME) / static_cast<float>(height)});
    width = static_cast<int>(static_cast<float>(width) * scale);
    height = static_cast<int>(static_cast<float>(height) * scale);
}

// F11, or Alt and Enter: the keys that players know for it. They never reach the game.
bool SwitchesFullScreen(const SDL_KeyboardEvent& event) {
    SDL_Scancode key = event.keysym.scancode;
    if (key != SDL_SCANCODE_F11 && !(key == SDL_SCANCODE_RETURN && (event.keysym.mod & KMOD_ALT))) return false;
    if (event.type == SDL_KEYDOWN && !event.repeat) Window::FillScreen(!Window::FillsScreen());
    return true;
}

// A function of Xlib; none where something else shows the window.
template <class Function>
Function FromXlib(const char* name) {
    if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11") return nullptr;
    void* xlib = SDL_LoadObject("libX11.so.6");
    return xlib ? reinterpret_cast<Function>(SDL_LoadFunction(xlib, name)) : nullptr;
}

using XHandler = int (*)(void* display, void* error);

// While it lives, Xlib doesn't end the program at an error, as it does where a graphics driver is missing: SDL notices
// the failure, too, and says so.
class OutliveXErrors {
public:
    OutliveXErrors() {
        if (set) before = set([](void*, void*) { return 0; });
    }
    ~OutliveXErrors() {
        if (set) set(before);
    }
    OutliveXErrors(const OutliveXErrors&) = delete;
    OutliveXErrors& operator=(const OutliveXErrors&) = delete;

private:
    XHandler (*const set)(XHandler) = FromXlib<XHandler (*)(XHandler)>("XSetErrorHandler");
    XHandler before = nullptr;
};

// Who logs out takes the screen from the game, and Xlib ends the program as soon as it notices. This comes before.
void LeaveWithTheScreen() {
    using Handler = int (*)(void* display);
    const auto set = FromXlib<Handler (*)(Handler)>("XSetIOErrorHandler");
    if (set)
        set([](void*) {
            App::Quitting();
            return 0;
        });
}

bool Fail(const char* what) {
    Log::Error(std::string("[window] ") + what + ": " + SDL_GetError());
    Window::Close();
    return false;
}

}  // namespace

bool Window::Open(const std::string& title, int width, int height, bool hidden) {
    SDL_SetMainReady();
    // A touch that also counted as a click, or a click as a touch, would act twice.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // A player who ends the program from outside gets the same farewell as one who closes the window.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, hidden ? "1" : "0");
    // So does one who closes the terminal, unless the game was told to outlive it.
    if (!hidden && std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    if (hidden) setenv("SDL_VIDEODRIVER", "offscreen", 0);
    bool chosen = std::getenv("SDL_VIDEODRIVER") != nullptr;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return Fail("there is no screen");
    if (!chosen && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen") {
        Log::Error("[window] there is no screen to open a window on");
        Close();
        return false;
    }

    LeaveWithTheScreen();
    const OutliveXErrors outlive;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_RESIZABLE;
    if (hidden) {
        flags |= SDL_WINDOW_HIDDEN;
    } else {
        FitScreen(width, height);
    }
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    if (!window) return Fail("the graphics driver opens no window");
    context = SDL_GL_CreateContext(window);
    if (!context) return Fail("the graphics driver has no OpenGL ES 3.2");
    SDL_GL_SetSwapInterval(1);
    SDL_StopTextInput();  // or the input method of a Japanese keyboard keeps the letters for itself
    TakeSize();
    Input::HasTouchscreen = FindTouchscreen();
    return true;
}

void Window::Close() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    context = nullptr;
    window = nullptr;
    fingers.clear();
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Window::IsOpen() { return window != nullptr; }

void Window::Poll() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT:
                App::Quit();
                break;
            case SDL_WINDOWEVENT:
                TakeWindow(event.window);
                break;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP:
                TakeFinger(event.tfinger);
                break;
            case SDL_MOUSEMOTION:
                Input::FeedMouse(FromWindow(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                TakeButton(event.button);
                break;
            case SDL_MOUSEWHEEL:
                Input::FeedWheel({event.wheel.preciseX, event.wheel.preciseY});
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                if (SwitchesFullScreen(event.key)) break;
                if (event.key.keysym.scancode != SDL_SCANCODE_AC_BACK)
                    Input::FeedKey(Translate(event.key.keysym.scancode), event.type == SDL_KEYDOWN);
                else if (event.type == SDL_KEYDOWN && !event.key.repeat)
                    Input::FeedBack();
                break;
            default:
                break;
        }
    }
}

void Window::Wait(double seconds) { SDL_WaitEventTimeout(nullptr, static_cast<int>(seconds * 1000)); }
void Window::Swap() { SDL_GL_SwapWindow(window); }
void Window::Minimise() {
    if (window) SDL_MinimizeWindow(window);
}

void Window::Hide() {
    if (window) SDL_HideWindow(window);
}

void Window::SetIcon(const Image& icon) {
    if (!window) return;
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, icon.width, icon.height, 32, SDL_PIXELFORMAT_RGBA32);
    if (!surface) return;
    for (int y = 0; y < icon.height; ++y)  // theirs begins at the top
        std::copy_n(icon.pixels.data() + static_cast<size_t>(icon.height - 1 - y) * icon.width * 4, icon.width * 4,
                    static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

bool Window::FillsScreen() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN; }
void Window::FillScreen(bool on) {
    if (!window) return;
    SDL_SetWindowFullscreen(window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    TakeSize();
}

}  // namespace vantorel
