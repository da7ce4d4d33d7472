// A box along the axes of the world (or of a mesh), by its middle and its full size.
#pragma once

#include <span>

#include "Engine/Math.h"

namespace vantorel {

struct Bounds {
    Vec3 center{0};
    Vec3 size{0};

    static Bounds MinMax(const Vec3& min, const Vec3& max) { return {(min + max) * 0.5f, max - min}; }
    // Just around the points; nothing at the origin where there are none.
    static Bounds Around(std::span<const Vec3> points) {
        if (points.empty()) return {};
        Vec3 min = points[0], max = min;
        for (const Vec3& point : points) min = glm::min(min, point), max = glm::max(max, point);
        return MinMax(min, max);
    }
    Vec3 Min() const { return center - size * 0.5f; }
    Vec3 Max() const { return center + size * 0.5f; }

    // The box along the axes around this one after a move, turn and stretch.
    Bounds Transformed(const Mat4& matrix) const {
        Vec3 half = size * 0.5f;
        Vec3 reach = glm::abs(Vec3(matrix[0])) * half.x + glm::abs(Vec3(matrix[1])) * half.y +
                     glm::abs(Vec3(matrix[2])) * half.z;
        return {Vec3(matrix * Vec4(center, 1)), reach * 2.0f};
    }
    bool operator==(const Bounds&) const = default;
};

}  // namespace vantorel
