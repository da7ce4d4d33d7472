#include "Runtime/App/M3.h"

namespace vantorel {

float M3::WrapA(float a) {
    if (!std::isfinite(a)) return 0;
    float b = std::fmod(a + PI, TAU);
    if (b < 0) b += TAU;
    return b - PI;
}

namespace {

struct HalfAngles {
    float cx, sx, cy, sy, cz, sz;

    HalfAngles(float x, float y, float z)
        : cx(std::cos(x / 2)),
          sx(std::sin(x / 2)),
          cy(std::cos(y / 2)),
          sy(std::sin(y / 2)),
          cz(std::cos(z / 2)),
          sz(std::sin(z / 2)) {}
};

}  // namespace

Quat M3::EulerXYZ(float x, float y, float z) {
    auto [cx, sx, cy, sy, cz, sz] = HalfAngles(x, y, z);
    return Quat(cx * cy * cz - sx * sy * sz,   // w
                sx * cy * cz + cx * sy * sz,   // x
                cx * sy * cz - sx * cy * sz,   // y
                cx * cy * sz + sx * sy * cz);  // z
}

Quat M3::EulerYXZ(float x, float y, float z) {
    auto [cx, sx, cy, sy, cz, sz] = HalfAngles(x, y, z);
    return Quat(cx * cy * cz + sx * sy * sz,   // w
                sx * cy * cz + cx * sy * sz,   // x
                cx * sy * cz - sx * cy * sz,   // y
                cx * cy * sz - sx * sy * cz);  // z
}

Quat M3::AxisAngle(const Vec3& axis, float angle) {
    Vec3 v = axis * std::sin(angle / 2);
    return Quat(std::cos(angle / 2), v.x, v.y, v.z);
}

Quat M3::FromTo(const Vec3& a, const Vec3& b) {
    float r = a.z * b.z + (a.x * b.x + a.y * b.y) + 1;
    Vec3 axis;
    if (r < 0.000001f) {  // opposite vectors: half a turn about anything across them
        r = 0;
        axis = std::abs(a.x) > std::abs(a.z) ? Vec3(-a.y, a.x, 0) : Vec3(0, -a.z, a.y);
    } else {
        axis = glm::cross(a, b);
    }
    float length = std::sqrt(axis.x * axis.x + axis.y * axis.y + axis.z * axis.z + r * r);
    return Quat(r / length, axis.x / length, axis.y / length, axis.z / length);
}

}  // namespace vantorel
