// The process: start, frame loop, level change, application events. A frame runs in this order: input, updates of
// all behaviours, routines, late updates, drawing, App::Rendered, routines that wait for the end of the frame,
// presenting, destroyed nodes, and then a new scene if one was asked for.
#pragma once

#include <functional>
#include <string>

#include "Engine/Event.h"
#include "Engine/Scene.h"

namespace vantorel {

struct Image;

struct AppOptions {
    std::string title = "Vantorel";
    int width = 1280, height = 720;
    bool graphics = true;  // false: no window and no renderer at all
    bool hidden = false;   // a window that nobody sees, for pictures
    bool realTime = true;  // false: the caller gives each frame its time and feeds the input; no sleeping
};

struct App {
    // Runs once, before the next scene that Start builds.
    static void AtLaunch(std::function<void()> hook);

    // Destroys the scene and builds a new one, after this frame has been drawn and presented.
    static void Reload();

    // Shows a picture at once, while the first scene isn't there yet.
    static void ShowImage(const Image& image);

    // Waits a moment in a handler of Opened, with the window alive. False: the player has closed it.
    static bool Idle(double seconds);

    // Application events. Opened: the window is there, and nothing else; who quits then sees no scene. Paused: the
    // window was minimised or hidden (true), or is back (false).
    static inline Event<> Opened{"app"};
    static inline Event<bool> Paused{"app"};
    static inline Event<bool> Focused{"app"};
    static inline Event<> Quitting{"app"};
    static inline Event<> Rendered{"render"};  // the frame is drawn, before it is presented

    static inline int TargetFrameRate = 60;  // 0: as fast as it goes
    static inline float WorkMs = 0;          // what the last frame took the processor, without waiting; 0: unknown
    static inline bool Draws = true;         // false: frames are played, but not drawn
    static inline bool Development = false;  // the game runs in its development environment

    // What raises Paused and Focused; for the window, and for tests that play one.
    static void SetPaused(bool paused);
    static void SetFocused(bool focused);

    static void Quit();                        // after this frame
    static void Fail(const std::string& why);  // the same where the game can't go on; the player is told why
    static void ToBackground();                // minimises the window

    // The whole life of the program; returns its exit code.
    static int Run(const AppOptions& options);

    // The same step by step, for drivers: Start, then Frame as often as wanted, then Stop. False: it can't go on.
    static bool Start(const AppOptions& options);
    static bool Frame(float seconds = 1.0f / 60);  // the frame's time counts only when realTime is off
    static void Stop();
    static bool RealTime();
};

}  // namespace vantorel
