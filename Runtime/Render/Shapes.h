// Primitive shapes. The order of vertices and triangles, the normals and the texture coordinates are fixed: builders
// address vertices by number, and shaders read the coordinates. Angles are radians; no segment count may be 0.
#pragma once

#include "Runtime/App/M3.h"
#include "Runtime/Render/Geo.h"

namespace vantorel {

struct Shapes {
    // Centred on the origin: sizes and segments along x, y, z. Faces +x, -x, +y, -y, +z, -z.
    static Geo Box(float w, float h, float d, int ws = 1, int hs = 1, int ds = 1);
    // Around the y axis, centred; with caps where a radius isn't 0, unless `open`.
    static Geo Cylinder(float rTop, float rBot, float height, int radial, int hSegs = 1, bool open = false,
                        float thetaStart = 0, float thetaLen = M3::TAU);
    // Apex up.
    static Geo Cone(float r, float h, int radial, int hSegs = 1) { return Cylinder(0, r, h, radial, hSegs); }
    // 20 * (detail + 1)^2 triangles with vertices of their own and the sphere's normals.
    static Geo Ico(float radius, int detail);
    static Geo Sphere(float r, int ws, int hs, float phiStart = 0, float phiLen = M3::TAU, float thStart = 0,
                      float thLen = M3::PI);

    // In the x-y plane; the flat ones look toward +z.
    static Geo Torus(float radius, float tube, int radial, int tubular, float arc = M3::TAU);
    static Geo Ring(float inner, float outer, int thetaSegs, int phiSegs = 1);
    static Geo Plane(float w, float h, int gx = 1, int gy = 1);
    static Geo Circle(float r, int segs);

    // Places a part: scale, then M3::EulerXYZ, then translation.
    static Mat4 TRS(float x, float y, float z, float sx = 1, float sy = 1, float sz = 1, float rx = 0, float ry = 0,
                    float rz = 0);
};

}  // namespace vantorel
