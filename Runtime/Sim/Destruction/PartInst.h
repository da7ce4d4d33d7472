#pragma once

#include "Runtime/CityRender/FacadeInst.h"

namespace vantorel {

// One box of a carved chunk, as the facade shader reads it under BRICK.
struct PartInst : FacadeInst {
    Vec4 hole;  // the bite nearest to it: metres from the lowest corner of the unsplit chunk, and radius; negative
                // where it was burnt, all zero without one
    Vec4 rest;  // as in ChunkInst, for this box
};
static_assert(sizeof(PartInst) == 128);

}  // namespace vantorel
