// What the sources of the decorations share.
#pragma once

#include <array>

#include "Engine/Bounds.h"
#include "Runtime/Sim/Decos/DecoState.h"
#include "Runtime/Sim/Decos/Decos.h"

namespace vantorel {

class Sim;

struct DecoState::DecoWork {
    std::array<Bounds, DECO_KINDS> bounds;  // of each kind's mesh
    float chimneyT = 0;                     // seconds to the next puff of smoke
};

// Knocks a decoration off. `world` is its matrix now, `from` its host; `weak` points from there to the chunks that no
// longer carry it, and is zero where it rests on one alone.
void Loosen(Sim& sim, DecoRec& d, const Mat4& world, const Chunk& from, const Vec3& weak);

}  // namespace vantorel
