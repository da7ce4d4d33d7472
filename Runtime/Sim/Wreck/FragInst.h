#pragma once

#include "Runtime/CityRender/FacadeInst.h"

namespace vantorel {

// A fragment, as the facade shader reads it under JAGGED.
struct FragInst : FacadeInst {
    Vec4 jag;   // seed and depth of its roughness; -1: glass, 0: no steel rods, else 1 to 3 rods + 4 * faces that they
                // stick out of (bit 2a: the + side of axis a, 2a + 1: its - side); how much of the wall's colour shows
                // where it broke
    Vec4 cutA;  // planes (normal, distance) from its centre beyond which nothing is left
    Vec4 cutB;
};
static_assert(sizeof(FragInst) == 144);

}  // namespace vantorel
