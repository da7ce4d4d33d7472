// The small records that a City and its tiles keep in lists. Metres on the ground, x and z.
#pragma once

#include "Engine/Math.h"
#include "Runtime/City/Chunk.h"

namespace vantorel {

// From corner to corner.
struct Area {
    float x0 = 0, z0 = 0, x1 = 0, z1 = 0;
};

struct Tree {
    float x = 0, z = 0;
    float s = 1;    // scale
    float rot = 0;  // yaw
    float y = 0;    // height of its foot
    bool down = false;
    Color col = {0, 0, 0, 0};  // of its crown; the renderer picks it
};

// A prop that stands on a roof.
struct RoofPlan {
    enum Kind { spire, tower, ac, board };

    Kind kind = ac;
    Chunk* chunk = nullptr;
    Vec3 rel = Vec3(0);  // from the chunk's centre
    float yaw = 0;
};

struct Slab {
    enum Type { Pavement = 0, Park = 1, Plaza = 2 };

    float cx = 0, cz = 0, w = 0, d = 0;
    int type = Pavement;
};

struct Plaza {
    float cx = 0, cz = 0, hw = 0, hd = 0;  // centre and half sizes
};

// A painted line between two parking bays.
struct LotLine {
    float x = 0, z = 0, w = 0, d = 0;
};

}  // namespace vantorel
