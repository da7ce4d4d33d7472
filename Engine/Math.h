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

// The vector at length 1, or zero where it is too short to have a direction.
inline Vec3 Normalized(const Vec3& v) {
    float length = glm::length(v);
    return length > 1e-5f ? v / length : Vec3(0);
}

}  // namespace vantorel
