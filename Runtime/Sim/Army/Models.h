// The pieces that units and bosses are put together from. They bear no name: nobody looks for a hull.
#pragma once

#include <string>

#include "Runtime/Sim/Sim.h"

namespace vantorel {

// An empty node.
Node& Grp(Node& parent, const std::string& name, const Vec3& pos = Vec3(0));

}  // namespace vantorel
