/*
 * Turns a camera into matrices, picture scale and six culling planes, and fits a box along the
 * sunlight around a slice of that view. View::Of comes first, because GroundAhead and
 * Cascade::Around read its zoom, center, near, far and cameraToWorld. Both kinds of box end as a
 * Volume, whose Touches rejects what lies outside. Space ahead of the camera, and along the light,
 * is +z.
 */
#include "Engine/Draw/View.h"

#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Draw/Gl.h"
#include "Engine/Node.h"

namespace vantorel {

// Adding the half size along the absolute normal takes the box's corner farthest inside; if even
// that is behind one plane, the box is out. With normal (1, 0, 0), distance -5, center x 3 and
// width 2: 3 - 5 + 1 = -1, so out. A box outside near an edge of the volume may still pass, which
// costs time but loses nothing.
bool Volume::Touches(const Bounds& bounds) const {
    Vec3 half = bounds.size * 0.5f;
    for (int i = 0; i < count; ++i) {
        Vec3 normal(planes[i]);
        if (glm::dot(normal, bounds.center) + planes[i].w + glm::dot(glm::abs(normal), half) < 0) return false;
    }
    return true;
}

// Depth is 1 at the near plane and falls towards 0 with the distance: floats are densest at 0, so far surfaces a few
// centimetres apart still differ. A perspective camera has no far end in depth, only in what is culled.
View View::Of(const Camera& camera, float aspect) {
    View view;
    view.worldToCamera = camera.View();
    view.cameraToWorld = glm::inverse(view.worldToCamera);
    view.position = Vec3(view.cameraToWorld[3]);
    view.orthographic = camera.orthographic;
    view.near = camera.near;
    // Keeps the orthographic division by far - near away from zero for a positive near.
    view.far = std::max(camera.far, camera.near * 1.001f);
    float up = camera.orthographic ? 1 / camera.halfHeight : 1 / std::tan(glm::radians(camera.fieldOfView) * 0.5f);
    view.zoom = {up / aspect, up};
    view.center = camera.center;

    Mat4 projection(0);
    projection[0][0] = view.zoom.x;
    projection[1][1] = view.zoom.y;
    // A perspective shift must survive the division by w, which is the distance, so it goes into
    // the z column; an orthographic one is a plain offset. Slope undoes exactly this.
    projection[view.orthographic ? 3 : 2] = Vec4(view.center, 0, 0);
    if (view.orthographic) {
        float depth = view.far - view.near;
        projection[2][2] = -1 / depth;
        projection[3][2] = view.far / depth;
        projection[3][3] = 1;
    } else {
        // Here w becomes the distance and z stays at near, so depth is near / distance: with near
        // 0.3, a point 30 m ahead gets 0.01.
        projection[2][3] = 1;
        projection[3][2] = view.near;
    }
    if (!Gl::ZeroToOneDepth) {
        // Clip space from -1 to 1: twice the depth less one.
        for (int column = 0; column < 4; ++column)
            projection[column][2] = 2 * projection[column][2] - projection[column][3];
    }
    view.worldToClip = projection * view.worldToCamera;

    glm::mat3 turn(view.cameraToWorld);
    Vec3 right = turn[0], upward = turn[1], forward = turn[2];
    view.volume.Add(forward, view.position + forward * view.near);
    view.volume.Add(-forward, view.position + forward * view.far);
    const Vec2 low = view.Slope({-1, -1}), high = view.Slope({1, 1});  // the picture's edges
    if (view.orthographic) {
        view.volume.Add(right, view.position + right * low.x);
        view.volume.Add(-right, view.position + right * high.x);
        view.volume.Add(upward, view.position + upward * low.y);
        view.volume.Add(-upward, view.position + upward * high.y);
    } else {
        // The side planes all pass through the eye. A point x to the right and z ahead is inside
        // the left one when x - low.x * z is not negative.
        view.volume.Add(glm::normalize(right - forward * low.x), view.position);
        view.volume.Add(glm::normalize(forward * high.x - right), view.position);
        view.volume.Add(glm::normalize(upward - forward * low.y), view.position);
        view.volume.Add(glm::normalize(forward * high.y - upward), view.position);
    }
    return view;
}

// Each lower corner's ray drops by `fall` for every metre ahead, so from a height of 10 and a fall
// of 0.5 it lands 20 m ahead. Both corners count, since a rolled camera lowers one side; the
// nearer hit wins.
float View::GroundAhead() const {
    if (orthographic) return near;
    float nearest = far;
    for (float side : {-1.0f, 1.0f}) {
        float fall = -(cameraToWorld * Vec4(Slope({side, -1}), 1, 0)).y;
        if (fall > 0) nearest = std::min(nearest, position.y / fall);
    }
    return nearest < far ? std::max(nearest, near) : near;
}

Cascade Cascade::Around(const View& view, float from, float to, const Vec3& toSun, int resolution) {
    // The smallest ball around that part of the view: its size doesn't depend on where the camera looks.
    const Vec2 half = 1.0f / view.zoom, aside = view.Slope({0, 0});
    float middle, radius;
    if (view.orthographic) {
        middle = (from + to) * 0.5f;
        radius = std::sqrt(glm::dot(half, half) + (to - from) * (to - from) * 0.25f);
    } else {
        // This point is equally far from the slice's near and far corners. With half (0.5, 0.5),
        // from 0 and to 10 it lies at 7.5, and so does the radius. For wide views it would pass
        // the far end, where the far corners alone decide.
        middle = std::min(to, (from + to) * 0.5f * (1 + glm::dot(half, half)));
        const auto corner = [&](float depth) {
            const float off = std::abs(depth - middle);
            return glm::length(Vec3(depth * half + off * glm::abs(aside), off));
        };
        radius = std::max(corner(from), corner(to));
    }
    // Rounding up to quarter metres hides float noise that would otherwise change the texel size
    // between frames.
    radius = std::ceil(radius * 4) / 4;

    Cascade cascade;
    cascade.texel = 2 * radius / static_cast<float>(resolution);
    const float away = view.orthographic ? 1 : middle;
    Vec3 center = Vec3(view.cameraToWorld * Vec4(away * aside, middle, 1));
    glm::mat3 sun = glm::mat3_cast(LookRotation(-toSun, {0, 1, 0}));
    Vec3 seen = glm::transpose(sun) * center;  // in the sun's own space
    // Snaps the center to the texel grid in the sun's space: with a texel of 0.25, 3.9 becomes
    // 3.75.
    seen.x = std::floor(seen.x / cascade.texel) * cascade.texel;
    seen.y = std::floor(seen.y / cascade.texel) * cascade.texel;
    center = sun * seen;

    // High towers throw long shadows in the evening: reach far towards the sun.
    const float reach = radius + 1000;
    // Depth runs from 0 on the sun's side to 1 behind the ball, the other way round than in View.
    float near = -reach, depth = reach + radius;
    Mat4 toLight(glm::transpose(sun));
    toLight[3] = Vec4(-seen, 1);
    Mat4 project(1);
    project[0][0] = project[1][1] = 1 / radius;
    project[2][2] = 1 / depth;
    project[3][2] = -near / depth;
    Mat4 toMap(1);
    toMap[0][0] = toMap[1][1] = 0.5f;
    toMap[3] = Vec4(0.5f, 0.5f, 0, 1);
    // Must come before the change below, since the map's depth stays 0 to 1 in either case.
    cascade.worldToMap = toMap * project * toLight;
    if (!Gl::ZeroToOneDepth) {
        project[2][2] *= 2;
        project[3][2] = 2 * project[3][2] - 1;
    }
    cascade.worldToClip = project * toLight;

    cascade.volume.Add(sun[0], center - sun[0] * radius);
    cascade.volume.Add(-sun[0], center + sun[0] * radius);
    cascade.volume.Add(sun[1], center - sun[1] * radius);
    cascade.volume.Add(-sun[1], center + sun[1] * radius);
    cascade.volume.Add(sun[2], center + sun[2] * near);
    cascade.volume.Add(-sun[2], center + sun[2] * radius);
    return cascade;
}

}  // namespace vantorel
