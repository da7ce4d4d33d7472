// The inside of a carved chunk: a coarse grid of cells, solid or gone.
#pragma once

#include <cstdint>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

// One of the boxes that draw what is left.
struct VPart {
    int i = 0;                          // its place in the batch of parts
    Vec3 min = Vec3(0), max = Vec3(0);  // corners, as fractions of the chunk's box
};

struct Vox {
    int nx = 0, ny = 0, nz = 0;
    std::vector<float> cx, cy, cz;  // where the cells meet, as fractions of the chunk's box: n + 1 from 0 to 1
    std::vector<std::uint8_t> occ;  // 1 where a cell is solid
    std::vector<std::uint8_t> tmp;  // the same size, for whoever works on it
    std::vector<VPart> parts;
    std::vector<Vec4> holes;  // the last bites: centre from the chunk's lowest corner, and radius; negative if burnt
    float solid = 1;          // share of the volume that is left
    bool shaped = false;      // the parts are what is left: only the rims of bites around may have changed

    int VI(int x, int y, int z) const { return x + nx * (z + nz * y); }
    float CellVol(int x, int y, int z) const { return (cx[x + 1] - cx[x]) * (cy[y + 1] - cy[y]) * (cz[z + 1] - cz[z]); }
};

}  // namespace vantorel
