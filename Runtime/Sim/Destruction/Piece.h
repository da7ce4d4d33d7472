// What a chunk breaks into, before it flies.
#pragma once

#include <array>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

enum class FK { Block = 0, Slab = 1, Panel = 2, Glass = 3, Beam = 4, Shard = 5 };

struct Piece {
    std::array<float, 3> min{}, max{};  // the part of the unsplit chunk's box that it covers
    Vec3 size = Vec3(0);
    Vec3 off = Vec3(0);  // of its centre from that of the piece it was cut from
    Vec3 pos = Vec3(0);
    Quat quat = Quat(1, 0, 0, 0);
    float cell = 0;  // of the facade atlas, + 100
    Color color;
    FK kind = FK::Block;
    bool glass = false;
    bool rebar = false;      // steel rods may stick out of it
    bool skip = false;       // cuts leave nothing worth a fragment
    int side = -1;           // the open face of the chunk it belongs to: +x, -x, +z, -z
    std::vector<Vec4> cuts;  // planes from its centre: what lies at normal * p <= w stays
};

}  // namespace vantorel
