// The few solids that the whole world map is made of. Every triangle faces outward.
#pragma once

#include <cstdint>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

struct MapShape {
    std::vector<Vec3> v;
    std::vector<uint32_t> t;
};

struct MapShapes {
    // Sides are 1 long and radii 1, unless said otherwise.
    static const MapShape Box;    // stands on the ground
    static const MapShape CBox;   // around the origin
    static const MapShape Plate;  // a square at height 1 that faces up
    static const MapShape Cyl, Cone;
    static const MapShape Cyl6, Cone6;  // six sides, radius 0.5
    static const MapShape Cone4;        // a pyramid on a square of side 1
    static const MapShape Ico;          // a lump of radius 0.5 that stands on the ground
    static const MapShape Puff;         // a ball around the origin
    static const MapShape Dome;         // open below
    static const MapShape Prism;        // a gable roof with its ridge along x

    // Turns every triangle away from a point inside.
    static MapShape Orient(std::vector<Vec3> v, std::vector<uint32_t> t, const Vec3& inside);
};

}  // namespace vantorel
