// The inside of a carved chunk: a coarse grid of cells, solid or gone.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

// One of the boxes that draw what is left.
struct VPart {
    int i = 0;                   // its place in the batch of parts
    std::array<float, 3> min{};  // corners, as fractions of the chunk's box
    std::array<float, 3> max{};
};

struct Vox {
    int nx = 0, ny = 0, nz = 0;
    std::vector<float> cx, cy, cz;  // where the cells meet, as fractions of the chunk's box: n + 1 from 0 to 1
    std::vector<std::uint8_t> occ;  // 1 where a cell is solid; cell (x, y, z) at x + nx * (z + nz * y)
    std::vector<std::uint8_t> tmp;  // the same size, for whoever works on it
    std::vector<VPart> parts;
    std::vector<Vec4> holes;  // the last bites: centre from the chunk's lowest corner, and radius; negative if burnt
    float solid = 1;          // share of the volume that is left
};

}  // namespace vantorel
