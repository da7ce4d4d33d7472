#pragma once

#include <array>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/Sim/Destruction/Piece.h"

namespace vantorel {

// A piece in flight or at rest.
struct Frag {
    int i = 0;  // its place in the batch
    Vec3 pos = Vec3(0), size = Vec3(0);
    Vec3 vel = Vec3(0), w = Vec3(0);  // w: spin about the world's axes
    Quat quat = Quat(1, 0, 0, 0);
    std::array<float, 3> min{}, max{};
    float cell = 0;
    Color color;
    FK kind = FK::Block;
    bool glass = false, rebar = false;
    bool dead = false;
    bool wet = false;
    bool sinking = false;
    std::vector<Vec4> cuts;
    int level = 0;  // 1: broken out of a chunk, 2: out of such a piece …
    int thin = 0;   // its thinnest axis
    bool rest = false;
    float restT = 0;
    float t = 0;  // since it started to fly or to rest
    float floor = 0, restY = 0;
    float crumbleAt = 0, sinkAt = 0;
    float big = 0;  // its longest edge
    float air = 0, fric = 0, spin = 0, bounce = 0;
    float amp = 0;                 // roughness in metres
    std::array<float, 6> inset{};  // how far the cuts keep it inside each face: +x, -x, +y, -y, +z, -z
};

}  // namespace vantorel
