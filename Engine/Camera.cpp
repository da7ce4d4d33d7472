#include "Engine/Camera.h"

#include <cmath>

#include "Engine/Node.h"
#include "Engine/Screen.h"

namespace vantorel {

float Camera::Aspect() const {
    if (aspect) return *aspect;
    if (target) return static_cast<float>(target->width) / static_cast<float>(target->height);
    return Screen::Height > 0 ? static_cast<float>(Screen::Width) / static_cast<float>(Screen::Height) : 1;
}

Mat4 Camera::View() const {
    const Node& node = GetNode();
    Quat turn = glm::conjugate(node.Rotation());
    Mat4 view = glm::mat4_cast(turn);
    view[3] = Vec4(turn * -node.Position(), 1);
    return view;
}

Vec3 Camera::ToCamera(const Vec3& world) const {
    return glm::conjugate(GetNode().Rotation()) * (world - GetNode().Position());
}

Vec2 Camera::Zoom() const {
    float up = orthographic ? 1 / halfHeight : 1 / std::tan(glm::radians(fieldOfView) * 0.5f);
    return {up / Aspect(), up};
}

Vec3 Camera::ToViewport(const Vec3& world) const {
    Vec3 p = ToCamera(world);
    Vec2 on = Vec2(p) * Zoom();
    if (!orthographic) on /= p.z != 0 ? p.z : 1e-6f;
    return {(on + center) * 0.5f + 0.5f, p.z};
}

Vec3 Camera::Ray(const Vec2& viewport) const {
    if (orthographic) return GetNode().Forward();
    Vec2 slope = (viewport * 2.0f - 1.0f - center) / Zoom();
    return GetNode().Rotation() * Normalized(Vec3(slope, 1));
}

}  // namespace vantorel
