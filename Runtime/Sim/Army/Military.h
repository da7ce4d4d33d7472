// What the military does among itself. A replay uses some of it to bring recorded units back.
#pragma once

#include "Runtime/Sim/Army/UType.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// How many units of a type the city's region sends, as a factor; 0: none ever.
float Mix(const Sim& sim, UType type);
// How many of them the alert level means by `n`.
int Want(const Sim& sim, float n, UType type);
int CountUnits(const Sim& sim, UType type);  // alive
// A banner for the first of its kind in a run.
void Announce(Sim& sim, UType type);

void SpawnUnit(Sim& sim, UType type);
void SpawnTroop(Sim& sim, const Vec3& at);
// The next crossing of a car's way: nearer to the kaiju, more or less.
void PickNext(Sim& sim, Unit& unit);

// One step of a unit's life, or of its wreck; false when it is over.
struct UnitStep {
    float dt;
    Vec3 aim;     // the kaiju's chest
    bool combat;  // there is somebody to shoot at
};
bool UpdateCar(Sim& sim, Unit& u, const UnitStep& step);
bool UpdateTroop(Sim& sim, Unit& u, const UnitStep& step);
bool UpdateAircraft(Sim& sim, Unit& u, const UnitStep& step);
bool UpdateGroundWreck(Sim& sim, Unit& u, const UnitStep& step);
bool UpdateAirWreck(Sim& sim, Unit& u, const UnitStep& step);
void UpdatePendingRockets(Sim& sim, const UnitStep& step);

// The heading from one to the other, seen from above.
float Toward(const Vec3& from, const Vec3& to);
// A random offset within a box of that size around the origin. Three draws.
Vec3 Scatter(const Vec3& size);
// A bullet hits the kaiju there.
void BulletSpark(Sim& sim, const Vec3& at);

}  // namespace vantorel
