#pragma once

#include "Runtime/CityRender/FacadeInst.h"

namespace vantorel {

// One box of a carved chunk, as the facade shader reads it under BRICK.
struct PartInst : FacadeInst {
    // The two bites nearest to it: metres from the lowest corner of the unsplit chunk, and radius; negative where it
    // was burnt, all zero without any. The second is the first again where there is only one.
    Vec4 hole, hole2;
    Vec4 rest;  // as in ChunkInst, for this box
};
static_assert(sizeof(PartInst) == 144);

}  // namespace vantorel
