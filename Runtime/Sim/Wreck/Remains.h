// What is left of a house, on the mound where it stood: pieces of its own walls with their windows, of floors and of
// columns. They follow from the building's place alone.
#pragma once

#include <vector>

#include "Engine/Math.h"
#include "Runtime/Sim/Wreck/FragInst.h"

namespace vantorel {

struct Building;

// `lumps`: the poses of the ellipsoids that the mound is made of; `ground`: the height on which it lies; `coarse`:
// fewer and larger pieces.
std::vector<FragInst> RemainsOf(const Building& b, const std::vector<Mat4>& lumps, float ground, bool coarse);

// Chance in [0, 1) from a place, to a quarter of a metre, and a number.
float ChanceAt(float x, float z, int k);

}  // namespace vantorel
