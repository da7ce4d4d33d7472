#include "Runtime/Sim/Dressing/Decos.h"

#include "Runtime/Sim/Sim.h"

namespace vantorel {

void DecosFor(Sim&, std::span<Building* const>, DecoState::DecoLists&, const std::unordered_set<Chunk*>*) {}
void ThemeDecosFor(Sim&, std::span<Building* const>, std::span<const City::DressRec>, DecoState::DecoLists&) {}
void MoveDecos(Sim&, const City::ColumnMap&, DecoState::DecoLists&) {}

void Sim::InitDecos() {}
void Sim::ThemeDecos() {}
void Sim::BuildDecos() {}
void Sim::SeatDeco(DecoRec*) {}
void Sim::WriteDecos(Chunk*, const Vec3&, const Quat&) {}
void Sim::UpdateLooseDecos(float) {}
void Sim::ResetLooseDecos() {}
void Sim::UpdateThemeFX(float) {}
void Sim::DrawChunkExtras() {}

}  // namespace vantorel
