// Pieces in flight and at rest.
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::InitFrags() {}

Frag* Sim::AddFrag(const Piece&, const Vec3&, const Vec3&, int) { return nullptr; }

void Sim::FragsNear(const Vec3&, float, float, float, const Vec3&) {}

void Sim::UpdateFrags(float) {}

void Sim::ResetFrags() {}

}  // namespace vantorel
