// The add-ons that work around the kaiju: shock roar, quake stomp, regrowth.
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

void Sim::RoarLook(float) {}
void Sim::QuakeAt(const Vec3&, float, int) {}
void Sim::RegrowPulse() {}

}  // namespace vantorel
