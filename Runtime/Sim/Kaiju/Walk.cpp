// The kaiju's controller: stick, walk, and what runs in every frame.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

MotionState::MotionState() : moves(std::make_shared<KaijuMoves>()) {}

void Sim::UpdateMonster(float) {}

void Sim::Drive(Ch, float) {}

}  // namespace vantorel
