// What stands or falls between an eye and a point.
#pragma once

#include "Engine/Math.h"

namespace vantorel {

class Sim;

// Whether a building stands at a place, with its roof.
bool BuiltAt(const Sim& sim, const Vec3& p);
// Whether a building stands between the eye and a point.
bool Covered(const Sim& sim, const Vec3& eye, const Vec3& to);
// Whether something that falls passes before a point, further than `margin` from it.
bool Falls(const Sim& sim, const Vec3& eye, const Vec3& to, float margin);

}  // namespace vantorel
