#pragma once

#include "Engine/Math.h"

namespace vantorel {

// How one bite out of a chunk goes.
struct CarveOpts {
    Vec3 vel = Vec3(0);  // of the debris
    float energy = 0;    // with which it leaves the wall; 5 unless given
    float sq = 0;        // height of the bite as a share of its width; 1 unless given
    float keep = 0;      // chance that a removed piece flies; all do unless `keepSet`
    bool heat = false;   // burnt out instead of bitten: the edge is charred
    bool keepSet = false;
};

}  // namespace vantorel
