#pragma once

#include "Engine/Math.h"

namespace vantorel {

// One box of a carved chunk, as the facade shader reads it. The first six are those of ChunkInst.
struct PartInst {
    Vec4 posCell;
    Vec4 rot;
    Vec4 size;
    Vec4 color;
    Vec4 aMin;
    Vec4 aMax;
    Vec4 hole;  // the bite nearest to it: metres from the lowest corner of the unsplit chunk, and radius; negative if
                // burnt
};
static_assert(sizeof(PartInst) == 112);

}  // namespace vantorel
