// The rocket launcher on the kaiju's back, and the rockets that it shows.
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

void Sim::BuildGear() {}
bool Sim::GearShowing() const { return false; }

}  // namespace vantorel
