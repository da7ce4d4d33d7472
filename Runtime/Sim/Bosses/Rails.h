// The railway around the town: a closed loop on the ground.
#pragma once

#include "Engine/Math.h"

namespace vantorel {

constexpr float RAIL_LENGTH = 1158.2301f;

// The place after s metres, and the way that the track leads there. Any s will do.
Vec3 RailPoint(float s, Vec3& dir);

}  // namespace vantorel
