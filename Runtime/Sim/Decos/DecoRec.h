// One decoration, seated on a chunk.
#pragma once

#include <vector>

#include "Engine/Math.h"
#include "Runtime/City/DK.h"

namespace vantorel {

struct Chunk;

struct DecoRec {
    Chunk* c = nullptr;  // its host
    DK kind = DK::trim;
    Mat4 L = Mat4(1);  // from the kind's unit shape to the host's frame
    Color col{1, 1, 1, 1};
    bool hasCol = false;       // `col` instead of the kind's colour
    bool strict = false;       // vanishes instead of falling
    bool loose = false;        // knocked off
    int i = 0;                 // its instance in the kind's batch
    std::vector<Chunk*> span;  // all it rests on, host included; empty when that is the host alone
    float atlas = 0;           // picture of a neon sign
};

}  // namespace vantorel
