// What the facade shader reads first of everything that is a piece of a building: a whole chunk, a part of a carved
// one, a flying fragment. Each has a record of its own that begins with this.
#pragma once

#include "Engine/Math.h"

namespace vantorel {

struct FacadeInst {
    Vec4 posCell;  // centre; w: cell of the facade atlas, + 100 where the building is dark
    Vec4 rot;      // quaternion x, y, z, w
    Vec4 size;     // full size, all zero while hidden; w: 1 where the top face shows the facade instead of a roof
    Vec4 color;    // linear paint; w: 0 to 1, what the building's flat roofs are covered with
    Vec4 aMin;     // the part of the unsplit chunk's box that this covers: lower corner, 0..1 per axis;
                   // w: 1 above the street where the cell's lower storey has its doors: the upper one is shown twice;
                   // -1 on the elevated road, whose top is concrete and no roof
    Vec4 aMax;     // upper corner; w: 0 to 1, the same for all pieces of the unsplit chunk, scatters who sleeps
};
static_assert(sizeof(FacadeInst) == 96);

}  // namespace vantorel
