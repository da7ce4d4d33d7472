// The window, its graphics context and what the machine tells it: input and application events.
#pragma once

#include <string>

namespace vantorel {

struct Image;

struct Window {
    // With a current OpenGL ES 3.2 context. False, and one log line, where there is none to be had. A hidden window
    // needs no screen at all.
    static bool Open(const std::string& title, int width, int height, bool hidden);
    static void Close();
    static bool IsOpen();

    // Hands over what came since the last call: input to Input, sizes to Screen, the rest to the events of App.
    static void Poll();
    // Sleeps until something comes, at most that long.
    static void Wait(double seconds);
    static void Swap();
    static void Minimise();
    static void Hide();  // for good, while the game ends
    static void SetIcon(const Image& icon);

    static bool FillsScreen();  // F11 changes it, too
    static void FillScreen(bool on);
};

}  // namespace vantorel
