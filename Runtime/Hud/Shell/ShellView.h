// The frame around all screens: clock, safe area, the cover of the start-up and the way back.
#pragma once

#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Rect.h"
#include "Engine/Math.h"

namespace vantorel {

struct ShellView {
    float uiDt = 0, uiNow = 0;  // the interface's own clock: seconds of this frame, and all of them
    float showDt = 0;           // seconds by which what is told goes on: it waits while a frame hangs
    int runShown = -1;          // by Sim::RunNo

    Rect *calloutRoot = nullptr, *safe = nullptr, *runRoot = nullptr;  // `runRoot` holds what is seen in a run
    Rect* menuFloor = nullptr;  // empty; what belongs below the menu is put right before it

    RectRef cover;                     // from the start until the first pictures are ready
    RawGraphic* coverFrame = nullptr;  // a picture of the last scene on it
    float coverA = 1;

    // The safe area, as parts of the screen and in units.
    PixelRect lastSafe;
    int lastWidth = 0, lastHeight = 0;
    Vec2 safeMin{0}, safeMax{1}, safeUnits{844, 390};
    static constexpr float MIN_SAFE_WIDE = 750;  // units that a lying screen has at least

    double backAt = -1;  // on Clock::Real
    bool wasTitle = false;

    inline static bool TitleSeen = false;  // the title screen isn't shown again in this process
    inline static bool HomeIsMap = false;  // the menu returns to the map, else to the hub
};

}  // namespace vantorel
