// What the duels' own files do for each other.
#pragma once

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

DuelRec::Key KeyNow(const Sim& sim);
void RecordStep(Sim& sim, float rdt, float dt);
void ReplayStep(Sim& sim);
int DuelChunkCount(const Sim& sim);

}  // namespace vantorel
