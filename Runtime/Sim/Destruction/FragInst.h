#pragma once

#include "Engine/Math.h"

namespace vantorel {

// A fragment as the facade shader reads it.
struct FragInst {
    Vec4 posCell;  // centre; cell of the facade atlas + 100
    Vec4 rot;      // quaternion x, y, z, w
    Vec4 size;
    Vec4 color;
    Vec4 aMin;  // the part of the unsplit chunk's box that it was: lower corner, 0..1 per axis
    Vec4 aMax;  // upper corner
    Vec4 jag;   // seed and height of its roughness; -1: glass, 0: no steel rods, else 1 to 3 rods + 4 * faces
    Vec4 cutA;  // planes (normal, distance) from its centre beyond which nothing is left
    Vec4 cutB;
};
static_assert(sizeof(FragInst) == 144);

}  // namespace vantorel
