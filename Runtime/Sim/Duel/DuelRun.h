// What the duels' own files do for each other.
#pragma once

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

DuelRec::Key KeyNow(const Sim& sim);
void RecordStep(Sim& sim, float rdt, float dt);
void ReplayStep(Sim& sim);
int DuelChunkCount(const Sim& sim);
Vec3 WithinArena(const Sim& sim, const Vec3& place);  // where a recording says the kaiju is

}  // namespace vantorel
