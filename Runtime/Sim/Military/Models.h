// The pieces that units and bosses are put together from. They bear no name: nobody looks for a hull.
#pragma once

#include <string>

#include "Runtime/Sim/Sim.h"

namespace vantorel {

// A box of that size.
Node& UBox(Sim& sim, float w, float h, float d, const MaterialRef& material, float x, float y, float z, Node& parent);
// An empty node.
Node& Grp(Node& parent, const std::string& name, const Vec3& pos = Vec3(0));

}  // namespace vantorel
