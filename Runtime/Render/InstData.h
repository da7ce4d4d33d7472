// The general record of one instance; shaders read it as inst0 to inst4.
#pragma once

#include "Engine/Math.h"

namespace vantorel {

struct InstData {
    Vec4 r0{0}, r1{0}, r2{0};  // rows of the 3x4 matrix from the mesh to the world; all zero hides the instance
    Vec4 color{0};             // linear
    Vec4 extra{0};             // free for the batch's shader

    // These leave colour and extra alone.
    void Set(const Vec3& p, const Quat& q, const Vec3& s) { SetMatrix(TRS(p, q, s)); }
    void SetMatrix(const Mat4& m) {
        r0 = {m[0].x, m[1].x, m[2].x, m[3].x};
        r1 = {m[0].y, m[1].y, m[2].y, m[3].y};
        r2 = {m[0].z, m[1].z, m[2].z, m[3].z};
    }
    void Hide() { r0 = r1 = r2 = Vec4(0); }

    void SetColor(const Color& c, float a) { color = {c.r, c.g, c.b, a}; }  // the colour's own alpha doesn't count
};
static_assert(sizeof(InstData) == 80);

}  // namespace vantorel
