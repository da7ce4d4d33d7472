// Gradient noise for the shape of the land. Trees and buildings are counted by it, so it is one fixed function for all
// devices and versions: it never changes.
#pragma once

namespace vantorel {

struct Noise {
    // Smooth over the plane with features about 1 wide, around 0.5, almost always within [0, 1].
    static float Perlin(float x, float y);
};

}  // namespace vantorel
