// What the steps of all units share.
#pragma once

#include "Runtime/Sim/Army/UType.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// One step of a unit's life, or of its wreck; false when it is over.
struct UnitStep {
    float dt;
    Vec3 aim;     // the kaiju's chest
    bool combat;  // there is somebody to shoot at
};

// The heading from one to the other, seen from above.
float Toward(const Vec3& from, const Vec3& to);
// A random offset within a box of that size around the origin. Three draws.
Vec3 Scatter(const Vec3& size);

}  // namespace vantorel
