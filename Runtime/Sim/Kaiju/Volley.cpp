// The volley from the spine launcher, and the flight of every rocket.
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

void Sim::Launch(const std::vector<Vec3>&, int) {}

}  // namespace vantorel
