// Looks along its node's forward axis. Cameras without a target draw into the window, lower `order` first.
#pragma once

#include <cstdint>
#include <optional>

#include "Engine/Component.h"
#include "Engine/Math.h"
#include "Engine/Texture.h"

namespace vantorel {

class Camera : public Component {
public:
    float fieldOfView = 60;  // vertical, degrees
    float near = 0.3f, far = 1000;
    Vec2 center{0};  // where the picture shows what lies straight ahead: 0 in its middle, 1 at its right and upper edge
    bool orthographic = false;
    float halfHeight = 5;         // orthographic: metres from the middle to the upper edge
    std::optional<float> aspect;  // width over height; none: that of what it draws into
    Color clear{0, 0, 0, 1};      // sRGB
    uint32_t layers = ~0u;        // one bit for each layer that it sees
    float order = 0;
    TextureRef target;  // none: the window

    float Aspect() const;

    // From the world to the camera's space: x right, y up, z the distance in front.
    Mat4 View() const;
    Vec3 ToCamera(const Vec3& world) const;
    // To the picture: 0 to 1 from the lower left, z the distance in front (negative behind).
    Vec3 ToViewport(const Vec3& world) const;
    // The ray's direction through a point of the picture, length 1.
    Vec3 Ray(const Vec2& viewport) const;
    // The projection's first and sixth number: the picture's halves for a slope of 1 to the right and up.
    Vec2 Zoom() const;
};

}  // namespace vantorel
