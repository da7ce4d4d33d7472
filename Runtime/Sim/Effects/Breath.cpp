#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::UpdateBreath(float, float&, float&) {}
Vec3 Sim::BreathMuzzle(const Vec3& end) { return end; }
void Sim::BreathShow(const Vec3&, bool, float, float) {}
void Sim::HideBeam(bool) {}
void Sim::UpdateBreathLook(float) {}
void Sim::ApplyBreathColour() {}
void Sim::BreathWarm(BreathFx&, const Vec3&) {}
void Sim::MakeRivalFire(Boss&) {}
void Sim::EndPump() {}

}  // namespace vantorel
