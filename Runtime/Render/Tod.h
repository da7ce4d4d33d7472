// The time of day: four looks, blended by the hour into the one that lights the level. A level either begins at a fixed
// hour and moves on slowly, or follows the wall clock, a day an hour.
#pragma once

#include <array>
#include <string>

#include "Engine/Event.h"
#include "Engine/Math.h"

namespace vantorel {

// All colours are linear.
struct TodState {
    std::string label;
    Color top, hor;      // sky at the zenith and at the horizon
    Color sunC;          // the sun for shaders and the ambient light
    Color sunL;          // the sun as a light
    Color hemiS, hemiG;  // ambient light from above and below
    Color fog;           // also what lies behind everything
    Color deep, cloud, dust, ground;
    Vec3 sun{0};  // unit direction toward the sun
    float sunI = 0, hemiI = 0;
    float near = 0, far = 0;  // fog, metres
    float exp = 0;            // exposure
    float win = 0;            // glow of windows
    float lamps = 0, bloom = 0;
    float night = 0;  // 0 by day, 1 at night

    TodState Clone() const { return *this; }
    static void Lerp(const TodState& a, const TodState& b, float k, TodState& out);  // all but the label
};

struct Tod {
    static constexpr std::array<const char*, 4> Names = {"dawn", "day", "dusk", "night"};
    static const std::array<TodState, 4>& Presets();

    static TodState& Now();  // the live look; always the same object

    // Starts a level's clock at an hour; below 0 it follows the wall clock.
    static void Begin(float hour);
    // `advance` false holds a running clock still, as on the title screen.
    static void Update(float dt, bool advance);
    // Stops the clock and shows one preset, at once or faded in.
    static void Set(int preset, bool instant);
    static void Pin(int preset);  // every start shows this preset

    // Writes the look of an hour and returns its stronger preset.
    static int Eval(float hour, TodState& out);
    static bool IsNight(float hour) { return hour < 4.6f || hour >= 20.9f; }

    inline static int Current = 1;  // the stronger preset
    inline static int Pinned = -1;
    inline static float Hour = 12;
    inline static float Rate = 1.0f / 60;  // hours a second
    inline static bool Running = false;
    inline static Event<> Changed{"tod"};  // another preset is the stronger one, or a fade has ended

    static void ResetStatics();
};

}  // namespace vantorel
