// The draws that the game asked for in one frame, with all they refer to.
#pragma once

#include <array>
#include <vector>

#include "Engine/Draw.h"

namespace vantorel {

// A matrix from the mesh to the world as shaders get it: its first three rows.
using MatrixRows = std::array<Vec4, 3>;
inline MatrixRows Rows(const Mat4& m) {
    return {Vec4(m[0].x, m[1].x, m[2].x, m[3].x), Vec4(m[0].y, m[1].y, m[2].y, m[3].y),
            Vec4(m[0].z, m[1].z, m[2].z, m[3].z)};
}

struct DrawCall {
    MaterialRef material;
    MeshRef mesh;          // none: camera-facing quads
    GpuBufferRef records;  // none: once, at `rows`
    MatrixRows rows;
    Bounds bounds;
    int count = 1;
    int submesh = 0;
    int values = -1;  // in DrawList::values
    int layer = 0;
    ShadowMode shadows = ShadowMode::Off;
    bool receiveShadows = true;
};

struct DrawList {
    std::vector<DrawCall> calls;
    std::vector<Properties> values;  // the first `valuesUsed` count; the rest keeps its memory for later
    int valuesUsed = 0;

    void Clear();

    // What a camera shows that is rendered now.
    static DrawList& Current();
    // The frame ends: the recorded list becomes the finished one.
    static void NextFrame();
};

}  // namespace vantorel
