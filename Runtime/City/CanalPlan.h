#pragma once

#include <vector>

#include "Engine/Math.h"

namespace vantorel {

// The canals of a lagoon city, as its definition wants them.
struct CanalPlan {
    int xRii = 0;  // bit k: road line k along z carries a canal (k = 1 to 5)
    int zRii = 0;  // the same for the road lines along x
    float width = 9;
    float quay = 2.5f;        // lots keep this far from the water
    float fill = 0;           // share of the inner canal segments that stay dry
    bool island = true;       // the town stands in the lagoon, not on its shore
    bool avenue = false;      // the avenue's lanes are canals
    bool lanes = false;       // one or two lanes of a village are canals
    bool docks = false;       // two dock basins in the waterfront
    std::vector<Vec2> grand;  // the grand canal, from point to point
    float grandW = 26;
    std::vector<Vec4> paved;  // rectangles (x0, z0, x1, z1) that stay dry
};

}  // namespace vantorel
