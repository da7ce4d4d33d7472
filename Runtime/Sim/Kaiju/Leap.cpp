// The super move: its charge, its flight and its landing.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

void Sim::ChargeLeap(float) {}

float Sim::LeapGain(float shares, float S) {
    constexpr float SHARES = 87;  // destroyed buildings for a full charge at the smallest size
    return shares / (std::sqrt(S / SIZES_S[0]) * SHARES);
}

void Sim::Topple(const Vec3&, float, float, int) {}

}  // namespace vantorel
