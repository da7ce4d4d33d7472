// What the add-ons keep to themselves.
#pragma once

#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct KaijuGear {};

}  // namespace vantorel
