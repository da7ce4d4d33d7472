// What the moves keep to themselves.
#pragma once

#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct KaijuMoves {};

}  // namespace vantorel
