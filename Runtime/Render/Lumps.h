// Bodies sculpted from rounded shapes that flow into each other: a field of distances, and the net over its skin.
#pragma once

#include <cstddef>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/Render/Geo.h"

namespace vantorel {

// One rounded shape: an ellipsoid, or a bar between two points whose thickness changes.
struct Lump {
    int bone;
    bool bar;
    Vec3 a, b;     // bar: its ends; ellipsoid: b holds the radii
    float ra, rb;  // bar: thickness at both ends
    float blend;   // metres over which it flows into what was there
    Mat4 toLocal;
    Vec3 middle;  // in the world, with `reach` a sphere around it
    float reach;

    // `frame` leads to the world and doesn't scale.
    static Lump Egg(int bone, const Mat4& frame, const Vec3& radii, float blend);
    static Lump Bar(int bone, const Mat4& frame, const Vec3& a, const Vec3& b, float ra, float rb, float blend);

    // From a place in the world to the surface; negative inside.
    float Distance(const Vec3& world) const;
    static float Distance(const std::vector<Lump>& all, const Vec3& world);
    static float Join(float a, float b, float blend);
};

// Values at the crossings of lines along x, y and z.
struct Lattice {
    std::vector<float> xs, ys, zs, values;

    // Places from a to b, `coarse` apart, and `fine` between c and d.
    static std::vector<float> Lines(float a, float b, float coarse, float fine, float c, float d);

    size_t At(size_t x, size_t y, size_t z) const { return (z * ys.size() + y) * xs.size() + x; }
    // Surface nets: a vertex in each cell where the values change sign, a quad around each edge. Only places and
    // triangles.
    Geo Surface() const;
};

}  // namespace vantorel
