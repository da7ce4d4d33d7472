// Draws without nodes. The game asks for them anew every frame; they are kept in a list that the renderer culls, sorts
// and draws at the end of the frame. Everything here works, and costs next to nothing, without a renderer. How it is
// done lies in the folder Draw, which only the engine uses.
#pragma once

#include <cstdint>

#include "Engine/Bounds.h"
#include "Engine/GpuBuffer.h"
#include "Engine/Material.h"
#include "Engine/Mesh.h"

namespace vantorel {

enum class ShadowMode : uint8_t { Off, On, Only };

// What all forms share. Cheap to copy.
struct DrawParams {
    MaterialRef material;
    const Properties* values = nullptr;  // win over the material's; the draw copies them
    Bounds bounds;                       // in the world; outside of a camera's view nothing is drawn
    int layer = 0;
    ShadowMode shadows = ShadowMode::Off;
    bool receiveShadows = true;
};

struct Draw {
    // One mesh where `toWorld` puts it. The bounds are those of `params`, not the mesh's.
    static void Single(const DrawParams& params, const MeshRef& mesh, const Mat4& toWorld = Mat4(1), int submesh = 0);
    // The mesh once for each of the first `count` records: 3 to 9 vectors of 4 floats, which the shader reads as
    // inst0, inst1 … (strides 80, 96, 112 and 144 are the game's).
    static void Instances(const DrawParams& params, const MeshRef& mesh, const GpuBufferRef& records, int count,
                          int submesh = 0);
    // A quad facing the camera for each of the first `count` records of 32 bytes: position and size, colour.
    static void Quads(const DrawParams& params, const GpuBufferRef& records, int count);

    // The game has asked for all of this frame's draws: a camera rendered from here on in mid-frame shows them. Before
    // it shows the last frame's.
    static void Finished();
    // Forgets what this frame has asked for so far.
    static void Discard();
    // Forgets both lists and all they refer to; the loop calls it when a scene goes.
    static void Forget();
};

}  // namespace vantorel
