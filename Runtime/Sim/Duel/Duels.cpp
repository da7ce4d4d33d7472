#include "Runtime/Sim/Sim.h"

namespace vantorel {

bool Sim::InDuel() const { return city.def.duel; }

void Sim::StartDuel() { G.state = GS::Play; }

void Sim::DuelEnd(bool) { G.state = GS::Over; }

void Sim::LeaveDuel() {}

void Sim::SkipReplay() {}

void Sim::DuelAfterStep(float, float) {}

void Sim::DuelActStarted(Act) {}

void Sim::DuelSpawned(const Unit&) {}

void Sim::DuelChunkCounted(const Chunk&) {}

int Sim::DuelChunkId(const Chunk&) const { return -1; }

Chunk* Sim::ChunkByDuelId(int) const { return nullptr; }

float Sim::ReplayBegin(float rdt, bool& slowmo) {
    slowmo = false;
    return rdt;
}

void Sim::ReplayPose() {}

Vec3 Sim::ReplayAim() const { return {0, 0, 1}; }

void Sim::ReplayAddOns() {}

bool Sim::ReplayMayKill(const Unit&) { return true; }

void Sim::InitField() {}

void Sim::UpdateField() {}

void Sim::FieldTouch(float, float) {}

}  // namespace vantorel
