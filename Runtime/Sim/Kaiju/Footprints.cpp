// Where the kaiju's feet pressed the ground down.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

void Sim::InitFootprints() {}
void Sim::AddPrint(const Vec3&, float) {}
void Sim::ResetFootprints() {}
void Sim::DrawFootprints() {}

}  // namespace vantorel
