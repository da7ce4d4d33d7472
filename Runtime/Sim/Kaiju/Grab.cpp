// Aircraft in reach are caught and thrown.
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

Unit* Sim::GrabCandidate() const { return nullptr; }
void Sim::StartGrab(Unit&) {}
void Sim::UpdateGrab(float) {}
void Sim::ResetGrab() {}
void Sim::FrameThrow(float, Vec3&, float&, float&) {}

}  // namespace vantorel
