/*
 * Rectangle, colour curve and rotation helpers on top of glm, all free of shared state. Directions
 * go through Normalized first, so one too short to use becomes zero and is answered with no turn
 * instead of a division by zero.
 */
#include "Engine/Math.h"

#include <algorithm>
#include <cmath>

#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

namespace vantorel {

// Spans 0 to 10 and 15 to 20 give left 15 and right 10; the limit at 0 makes that width 0 instead
// of -5.
PixelRect PixelRect::Common(const PixelRect& other) const {
    const float left = std::max(x, other.x), bottom = std::max(y, other.y);
    const float right = std::min(x + width, other.x + other.width), top = std::min(y + height, other.y + other.height);
    return {left, bottom, std::max(right - left, 0.0f), std::max(top - bottom, 0.0f)};
}

// Rounds the edges, not the size: x 1.5 with width 2 ends at 3.5, so it becomes 1 to 4 with width
// 3.
PixelRect PixelRect::Outwards() const {
    const float left = std::floor(x), bottom = std::floor(y);
    return {left, bottom, std::ceil(x + width) - left, std::ceil(y + height) - bottom};
}

float DecodeSrgb(float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); }
float EncodeSrgb(float c) { return c <= 0.0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f; }

Quat TurnFromTo(const Vec3& from, const Vec3& to) {
    Vec3 a = Normalized(from), b = Normalized(to);
    if (a == Vec3(0) || b == Vec3(0)) return Quat(1, 0, 0, 0);
    float cosine = glm::dot(a, b);
    // Near half a turn both 1 + cosine and the cross product approach zero, and the formula below
    // would have nothing to normalize.
    if (cosine < -0.999999f) {  // half a turn, about any axis across
        Vec3 axis = glm::cross(Vec3(0, 1, 0), a);
        if (glm::length(axis) < 1e-3f) axis = glm::cross(Vec3(1, 0, 0), a);
        return glm::angleAxis(glm::pi<float>(), Normalized(axis));
    }
    Vec3 axis = glm::cross(a, b);
    // This is the wanted quaternion times a factor, which normalizing removes. At a right angle w
    // and the axis both have length 1, so each becomes 0.707: the cosine and sine of 45 degrees,
    // half the turn.
    return glm::normalize(Quat(1 + cosine, axis.x, axis.y, axis.z));
}

Quat LookRotation(const Vec3& forward, const Vec3& up) {
    Vec3 z = Normalized(forward);
    if (z == Vec3(0)) return Quat(1, 0, 0, 0);
    Vec3 x = Normalized(glm::cross(up, z));
    if (x == Vec3(0)) return TurnFromTo(Vec3(0, 0, 1), z);
    // The second cross product replaces up by one at right angles to x and z, so a slanted up
    // still gives a pure rotation.
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

Quat EulerDegrees(float x, float y, float z) {
    Quat aboutX = glm::angleAxis(glm::radians(x), Vec3(1, 0, 0));
    Quat aboutY = glm::angleAxis(glm::radians(y), Vec3(0, 1, 0));
    Quat aboutZ = glm::angleAxis(glm::radians(z), Vec3(0, 0, 1));
    return aboutY * aboutX * aboutZ;
}

Quat Slerp(const Quat& a, const Quat& b, float t) {
    return glm::normalize(glm::slerp(a, b, glm::clamp(t, 0.0f, 1.0f)));
}

Mat4 TRS(const Vec3& position, const Quat& rotation, const Vec3& scale) {
    glm::mat3 turn = glm::mat3_cast(rotation);
    // Scaling the columns equals multiplying by a scale matrix on the right, so the scale acts
    // before the turn.
    return Mat4(Vec4(turn[0] * scale.x, 0), Vec4(turn[1] * scale.y, 0), Vec4(turn[2] * scale.z, 0), Vec4(position, 1));
}

}  // namespace vantorel
