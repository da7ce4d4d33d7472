// All the time the game knows. The frame loop writes the values of the frame before the update; a test or the
// picture driver may write every one of them, and may take real time and the calendar into its own hands.
#pragma once

#include <cstdint>

#include "Engine/DateTime.h"

namespace vantorel {

struct Clock {
    // The current frame, seconds.
    static inline float Step = 0;          // game time that passes in this frame, at most MAX_STEP
    static inline float UnscaledStep = 0;  // real time since the last frame; a load hitch shows in full
    static inline float CaptureStep = 0;   // above 0: a fixed frame time for captures, in place of the real one
    static inline float Scale = 1;         // speed of game time
    static inline double GameTime = 0;     // sum of all steps since the process started
    static inline double SceneTime = 0;    // sum of all steps since the scene began
    static inline std::int64_t Frame = 0;  // frames since the process started

    static constexpr float MAX_STEP = 1.0f / 3;

    // Seconds since the process started; moves on within a frame.
    static double Real();

    // The calendar: universal time, and the date and time of the player's time zone.
    static DateTime Utc();
    static DateTime Local();

    // Takes real time and the calendar away from the machine: they stand still until they are set anew or moved
    // on with Advance. Local time is `ahead` of universal time.
    static void SetReal(double seconds);
    static void SetUtc(DateTime utc, TimeSpan ahead = {});
    static void Advance(double seconds);
    // Hands both back to the machine.
    static void Release();
};

}  // namespace vantorel
