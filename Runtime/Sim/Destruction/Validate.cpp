#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::Validate() const {}

std::uint64_t Sim::Hash() const { return 0; }

}  // namespace vantorel
