// What became of the bodies after the steps of physics.
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::AfterPhysics(float) { FlushVox(); }

void Sim::CountChunk(Chunk* c) { c->counted = true; }

}  // namespace vantorel
