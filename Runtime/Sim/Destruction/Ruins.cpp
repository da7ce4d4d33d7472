// Mounds of rubble where buildings stood.
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::InitRuins() {}

void Sim::AddRuin(Building*, bool) {}

void Sim::RemoveRuin(Building*) {}

void Sim::UpdateRuins(float) {}

void Sim::ResetRuins() {}

}  // namespace vantorel
