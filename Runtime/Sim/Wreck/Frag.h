#pragma once

#include <array>

#include "Engine/Math.h"
#include "Runtime/Sim/Wreck/Piece.h"

namespace vantorel {

// A piece in flight or at rest.
struct Frag {
    int i = 0;            // its place in the batch
    unsigned serial = 0;  // tells it from whoever used this memory before
    Vec3 pos = Vec3(0), size = Vec3(0);
    Vec3 vel = Vec3(0), w = Vec3(0);  // w: spin about the world's axes
    Quat quat = Quat(1, 0, 0, 0);
    Vec4 min = Vec4(0), max = Vec4(0);  // as in Piece
    float cell = 0;
    Color color;
    FK kind = FK::Block;
    bool glass = false, rebar = false;
    bool dead = false;     // the next update drops it
    bool wet = false;      // has splashed
    bool sinking = false;  // into the ground
    bool rest = false;
    Cuts cuts;            // two at most
    int level = 0;        // 1: broken out of a chunk, 2: out of such a piece …
    int thin = 0;         // its thinnest axis
    float restT = 0;      // seconds in which it has been slow
    float t = 0;          // seconds since it started to fly or to rest
    float floor = 0;      // height of what it lies on or last touched
    float restY = 0;      // to which its centre settles
    float crumbleAt = 0;  // 0: never
    float sinkAt = 0;
    float big = 0;  // its longest edge
    float air = 0, fric = 0, spin = 0, bounce = 0;
    float amp = 0;                 // roughness in metres
    std::array<float, 6> inset{};  // CutInsets
};

}  // namespace vantorel
