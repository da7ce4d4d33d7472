// Scalars, vectors and rotations as the game computes them: single precision, radians, y up.
#pragma once

#include <cmath>

#include "Engine/Math.h"

namespace vantorel {

struct M3 {
    static constexpr float PI = 3.1415927f, TAU = 6.2831855f;

    // To the nearest whole number; halves go up, below zero too (-2.5 gives -2).
    static int RoundHalfUp(float x) { return static_cast<int>(std::floor(x + 0.5f)); }
    // To the nearest whole number; halves go to the even one.
    static int RoundEven(float x) { return static_cast<int>(std::nearbyint(x)); }

    static float Clamp(float v, float a, float b) { return v < a ? a : v > b ? b : v; }
    static float Clamp01(float v) { return Clamp(v, 0, 1); }
    static float Lerp(float a, float b, float t) { return (b - a) * t + a; }  // t is not clamped
    static float SmoothStep(float a, float b, float x) {
        float t = (x - a) / (b - a);
        return t < 0 ? 0 : t > 1 ? 1 : t * t * (3 - 2 * t);
    }
    // The blend factor of one frame when something approaches its goal with rate k, whatever the frame rate.
    static float Damp(float k, float dt) { return 1 - std::exp(-k * dt); }
    static float WrapA(float a);    // the angle in [-pi, pi); 0 when it isn't finite
    static float Hash01(float n) {  // scattered in [0, 1)
        float y = std::sin(n * 12.9898f + 78.233f) * 43758.547f;
        return y - std::floor(y);
    }
    static float Hypot(float x, float y) { return std::sqrt(x * x + y * y); }
    static float Hypot(float x, float y, float z) { return std::sqrt(x * x + y * y + z * z); }
    static Vec3 Flat(const Vec3& v) { return {v.x, 0, v.z}; }
    static Vec3 Forward(float heading) { return {std::sin(heading), 0, std::cos(heading)}; }
    static float GroundDistance(const Vec3& a, const Vec3& b) { return Hypot(a.x - b.x, a.z - b.z); }  // from above
    static float Cbrt(float x) { return x < 0 ? -std::pow(-x, 0.33333334f) : std::pow(x, 0.33333334f); }

    static float Comp(const Vec3& v, int i) { return i == 0 ? v.x : i == 1 ? v.y : v.z; }
    static Vec3 Axis(int i) { return i == 0 ? Vec3(1, 0, 0) : i == 1 ? Vec3(0, 1, 0) : Vec3(0, 0, 1); }

    static Quat EulerXYZ(float x, float y, float z);       // matrix Rx * Ry * Rz
    static Quat EulerYXZ(float x, float y, float z);       // matrix Ry * Rx * Rz
    static Quat AxisAngle(const Vec3& axis, float angle);  // the axis has length 1
    static Quat FromTo(const Vec3& a, const Vec3& b);      // shortest turn of one unit vector onto another
};

}  // namespace vantorel
