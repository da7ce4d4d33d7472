// The vector types of the whole game. Space is left-handed: x right, y up, z forward; metres and radians.
// Matrices are column-major and act on column vectors: (parent * child) * point.
#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace vantorel {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;  // constructed as (w, x, y, z)
using Mat4 = glm::mat4;

// A colour of four floats. Whether it is linear or sRGB is said where it is stored; values may exceed 1.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    explicit Color(const Vec4& v) : r(v.x), g(v.y), b(v.z), a(v.w) {}
    operator Vec4() const { return {r, g, b, a}; }
    bool operator==(const Color&) const = default;
};

// The sRGB curve, one channel: to linear light, and back.
float DecodeSrgb(float srgb);
float EncodeSrgb(float linear);
// A colour likewise; alpha stays as it is.
inline Color ToLinear(const Color& c) { return {DecodeSrgb(c.r), DecodeSrgb(c.g), DecodeSrgb(c.b), c.a}; }
inline Color ToSrgb(const Color& c) { return {EncodeSrgb(c.r), EncodeSrgb(c.g), EncodeSrgb(c.b), c.a}; }

// The vector at length 1, or zero where it is too short to have a direction.
inline Vec3 Normalized(const Vec3& v) {
    float length = glm::length(v);
    return length > 1e-5f ? v / length : Vec3(0);
}

// The rotation that turns forward (0, 0, 1) to `forward` and up as near to `up` as that allows. A zero direction
// gives no rotation, one parallel to `up` the shortest turn from forward to it.
Quat LookRotation(const Vec3& forward, const Vec3& up = {0, 1, 0});

// The shortest turn that brings the direction `from` to `to`.
Quat TurnFromTo(const Vec3& from, const Vec3& to);

// Turns about z, then x, then y by angles in degrees.
Quat EulerDegrees(float x, float y, float z);
inline Quat EulerDegrees(const Vec3& angles) { return EulerDegrees(angles.x, angles.y, angles.z); }

// From a (t = 0) to b (t = 1) along the short arc; t is clamped.
Quat Slerp(const Quat& a, const Quat& b, float t);

// Scale first, then rotation, then translation.
Mat4 TRS(const Vec3& position, const Quat& rotation, const Vec3& scale = Vec3(1));

inline Vec3 TransformPoint(const Mat4& m, const Vec3& point) { return Vec3(m * Vec4(point, 1)); }
inline Vec3 TransformDirection(const Mat4& m, const Vec3& direction) { return Vec3(m * Vec4(direction, 0)); }

// A rectangle in pixels or canvas units, measured from the lower left.
struct PixelRect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const PixelRect&) const = default;
    bool Contains(const Vec2& p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    PixelRect Common(const PixelRect& other) const;  // with a size of 0 where they don't meet
    PixelRect Outwards() const;                      // to whole pixels
};

}  // namespace vantorel
