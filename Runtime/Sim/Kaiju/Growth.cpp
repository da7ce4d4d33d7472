// The kaiju grows through its sizes.
#include <algorithm>

#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

int Sim::TopTier() const { return std::min(static_cast<int>(SIZES_S.size()) - 1, city.def.maxSize); }
void Sim::UpdateGrowth(float) {}
void Sim::ResetGrowth() {}

}  // namespace vantorel
