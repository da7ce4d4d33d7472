// Easing curves over [0, 1], whose t is not clamped, and steps toward a goal.
#pragma once

#include <algorithm>
#include <cmath>

namespace vantorel {

struct Ease {
    using Curve = float (*)(float);

    static float Lin(float t) { return t; }
    static float InQ(float t) { return t * t; }
    static float OutQ(float t) { return (2 - t) * t; }
    static float InC(float t) { return t * t * t; }
    static float OutC(float t) {
        float u = 1 - t;
        return 1 - u * u * u;
    }
    static float InOutS(float t) { return 0.5f - std::cos(3.1415927f * t) / 2; }

    // One step, `most` at a time.
    static float Toward(float value, float goal, float most) { return value + std::clamp(goal - value, -most, most); }
};

}  // namespace vantorel
