// One heavy rocket a run, from a launcher on the left forearm.
#include <algorithm>

#include "Runtime/App/M3.h"
#include "Runtime/Sim/Kaiju/Gear.h"

namespace vantorel {

namespace {

// From its value at level 1 to that at level 10.
float Blend(int lv, float first, float last) {
    const float k = static_cast<float>(std::clamp(lv, 1, 10) - 1) / 9;
    return first + (last - first) * k;
}

}  // namespace

float Sim::ArmBlastAt(int lv) { return Blend(lv, 11, 16); }
float Sim::ArmForceAt(int lv) { return Blend(lv, 38, 55); }
float Sim::ArmReachAt(int lv) { return Blend(lv, 12, 18); }
int Sim::ArmTopples(int lv) { return M3::RoundEven(Blend(lv, 3, 6)); }

void Sim::LaunchArm(const Vec3&, int) {}
void Sim::BuildArmGear() {}

}  // namespace vantorel
