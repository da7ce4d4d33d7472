// The rage move, with which the kaiju celebrates a won duel.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

void Sim::RageBegin() {}
void Sim::ResetRage() { rageT = rageWait = -1; }
std::string Sim::RageName() const { return "pound"; }
bool Sim::RageBreath() const { return false; }
Vec3 Sim::RageSky() const { return {0.6f * std::sin(M.heading), 0.8f, 0.6f * std::cos(M.heading)}; }
void Sim::RageCamera(Vec3&, float) {}

}  // namespace vantorel
