// Turns an outline into a signed distance field: for each pixel, how far its centre lies inside the shape.
#pragma once

#include <cstdint>
#include <span>

#include "Engine/Math.h"

namespace vantorel {

// A closed outline as straight pieces. What lies inside has a winding number other than 0.
struct OutlinePiece {
    Vec2 from, to;
};

struct DistanceField {
    // Writes width x height bytes, the bottom row first. The outline is in pixels from the lower left corner. 127.5 is
    // the edge, 255 is `spread` pixels or more inside, 0 as far outside.
    static void Draw(std::span<const OutlinePiece> outline, int width, int height, float spread, uint8_t* bytes,
                     size_t rowLength);
};

}  // namespace vantorel
