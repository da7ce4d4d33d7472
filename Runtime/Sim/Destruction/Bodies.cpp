// Chunks that move: their bodies, and the steps of physics.
#include "Engine/Physics.h"
#include "Runtime/Sim/Destruction/BodyPool.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::InitPhysics() { physics = std::make_shared<Physics>(); }

void Sim::Materialize(Chunk*, bool) {}

void Sim::Kick(Chunk*, float, float, float, float) {}

void Sim::Freeze(Chunk*) {}

void Sim::Settle(Chunk*) {}

void Sim::KillChunk(Chunk* c) {
    if (c->body) {
        ReleaseBody(c);
        DropFromDyn(c);
    }
    hash.Remove(c);
    c->state = CState::Gone;
    WriteChunk(c);
}

void Sim::ReleaseBody(Chunk* c) {
    if (!c->body) return;
    bodies->Release(c->body);
    c->body = nullptr;
}

void Sim::DropFromDyn(Chunk* c) {
    dynList[c->di] = dynList.back();
    dynList[c->di]->di = c->di;
    dynList.pop_back();
    c->di = -1;
}

void Sim::Unanchor(Chunk*) {}

void Sim::SimulateOnce(float, int, int) {}

}  // namespace vantorel
