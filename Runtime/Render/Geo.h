// A mesh under construction: what every builder of trees, ground, props, units and monsters puts together.
// Positions and normals go together; colours and the second channel count only when there is one for each vertex.
// The front of triangle (a, b, c) is the side to which (b - a) x (c - a) points.
#pragma once

#include <string>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Mesh.h"

namespace vantorel {

class Geo {
public:
    std::vector<Vec3> pos, nrm;
    std::vector<Vec2> uv;
    std::vector<Color> col;  // linear
    std::vector<Vec4> uv1;   // free for shader data
    std::vector<int> idx;    // three a triangle

    int V() const { return static_cast<int>(pos.size()); }

    // One vertex, without a colour: builders that keep colours add theirs right after.
    void Add(const Vec3& p, const Vec3& n, const Vec2& t) {
        pos.push_back(p);
        nrm.push_back(n);
        uv.push_back(t);
    }
    // Appends a transformed copy of `g`, all of it in one colour. The colours and second channel of `g` stay behind.
    void Merge(const Geo& g, const Mat4& m, const Color& c);

    // In place; each returns this, so that calls can follow a freshly made shape.
    Geo& Translate(float x, float y, float z);
    Geo& Transform(const Mat4& m);
    Geo& RotateX(float angle);

    // The same in pieces, one for each square of the ground that has some of it: a wide land is seen a part at a time,
    // and only that part needs to be drawn.
    std::vector<Geo> Squares(float side) const;

    // The mesh, with bounds of 10 km so that nobody loses sight of it by accident: Mats::FitBounds gives the real ones.
    MeshRef ToMesh(const std::string& name) const;
};

}  // namespace vantorel
