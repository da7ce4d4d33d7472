#pragma once

#include "Engine/Math.h"

namespace vantorel {

// How one bite out of a chunk goes.
struct CarveOpts {
    Vec3 vel = Vec3(0);  // of the debris
    float energy = 5;    // with which it leaves the wall
    float sq = 1;        // height of the bite as a share of its width
    float keep = 1;      // chance that a removed piece flies
    bool heat = false;   // burnt out instead of bitten: the edge is charred
};

}  // namespace vantorel
