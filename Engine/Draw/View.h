// From where something is drawn: a camera, or the sun for a piece of its shadow map.
#pragma once

#include <array>

#include "Engine/Bounds.h"
#include "Engine/Math.h"

namespace vantorel {

class Camera;

// What is in sight: everything on the inner side of all planes. A plane holds a normal of length 1 and a distance.
struct Volume {
    std::array<Vec4, 6> planes;
    int count = 0;

    void Add(const Vec3& normal, const Vec3& point) { planes[count++] = Vec4(normal, -glm::dot(normal, point)); }
    bool Touches(const Bounds& bounds) const;
};

// The camera's side of the block "View" in Common.glsl.
struct View {
    Mat4 worldToClip{1}, worldToCamera{1}, cameraToWorld{1};
    Vec3 position{0};
    bool orthographic = false;
    Vec2 zoom{1}, center{0};
    float near = 0.3f, far = 1000;
    Volume volume;

    static View Of(const Camera& camera, float aspect);
    // To the right and up, for each metre ahead, of what the picture shows at a place from -1 to 1. An orthographic
    // camera shows the same metres at any depth.
    Vec2 Slope(const Vec2& place) const { return (place - center) / zoom; }
    // How far in front the picture's lower edge meets the ground (y = 0); near, where it doesn't.
    float GroundAhead() const;
};

// One piece of the sun's shadow map. As the camera moves and turns, it moves by whole pixels and keeps its size, so
// that the edges of shadows stand still.
struct Cascade {
    Mat4 worldToClip{1};
    Mat4 worldToMap{1};  // texture coordinates and depth, 0 to 1
    float texel = 0;     // metres
    Volume volume;       // of what can throw a shadow into it

    // For what the camera sees between two distances.
    static Cascade Around(const View& view, float from, float to, const Vec3& toSun, int resolution);
};

}  // namespace vantorel
