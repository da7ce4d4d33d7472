// What the player's hands do. The window feeds it from the machine, tests and the picture driver feed it from a
// script, through the same functions; the game cannot tell them apart. Positions are pixels from the lower left.
#pragma once

#include <span>

#include "Engine/Event.h"
#include "Engine/Math.h"

namespace vantorel {

enum class TouchPhase { Down = 0, Move = 1, Still = 2, Up = 3, Cancelled = 4 };

struct Touch {
    int id;
    Vec2 position;
    TouchPhase phase;
};

enum class MouseButton { Left = 0, Middle = 1, Right = 2 };

// Keys by their place, named by what an American keyboard has there: W, A, S and D lie together on every keyboard, and
// digits need no Shift. Letters and digits are consecutive.
// clang-format off
enum class KeyCode {
    None = 0,
    A = 1, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit0 = 30, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    Space = 40, Enter, KeypadEnter, Escape, Tab, Backspace, Shift, Control, Alt,
    Left = 50, Right, Up, Down, PageUp, PageDown,
    F1 = 60, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Other = 80,  // any key without a name here
    Count = 81,
};
// clang-format on

struct Input {
    // This frame's touches in the order in which they went down. One that ended stays for the frame in which it
    // did. A touch changes its phase at most once a frame: a quick tap goes down in one frame and up in the next.
    static std::span<const Touch> Touches();
    // The machine has a touchscreen. Set by the window, and by whoever plays without one.
    static inline bool HasTouchscreen = false;

    static Vec2 MousePosition();
    static bool MouseHeld(MouseButton button);
    static bool MousePressed(MouseButton button);   // went down in this frame
    static bool MouseReleased(MouseButton button);  // went up in this frame
    static Vec2 Wheel();                            // notches in this frame; y > 0 is away from the player

    static bool KeyHeld(KeyCode key);
    static bool KeyPressed(KeyCode key);  // went down in this frame
    static bool AnyKeyPressed();

    // The back action: Escape, or the window's or the device's back key. True in the frame in which it came.
    static bool BackPressed();

    // Feeding. What is fed counts from the next frame on.
    static void FeedTouch(int id, TouchPhase phase, Vec2 position);
    static void FeedMouse(Vec2 position);
    static void FeedButton(MouseButton button, bool down);
    static void FeedWheel(Vec2 notches);
    static void FeedKey(KeyCode key, bool down);
    static void FeedBack();
    // The window lost the player's attention: all touches are cancelled, keys and buttons go up.
    static void FeedCancel();

    // For the frame loop: takes over what was fed since the last frame.
    static void BeginFrame();
    // Forgets everything, for tests.
    static void Reset();
};

}  // namespace vantorel
