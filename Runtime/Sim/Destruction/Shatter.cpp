// How a chunk breaks into pieces.
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::Shatter(Chunk* c, float, const Vec3&) {
    if (c->state == CState::Gone) return;
    if (!c->counted) CountChunk(c);
    Blackout(c->bld);
    KillChunk(c);
}

}  // namespace vantorel
