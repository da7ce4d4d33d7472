#include "Runtime/App/W.h"

#include <algorithm>

namespace vantorel {

float W::GroundYFor(bool beach, float, float z) {
    if (!beach) return z <= SHORE ? 0 : -std::min(14.0f, (z - SHORE) * 0.32f);
    float d = z - (SHORE - BEACH_IN);
    if (d <= 0) return 0;
    constexpr float sand = BEACH_IN + BEACH_WL;  // from dry land down to the waterline
    if (d <= sand) return d * -0.7f / sand;
    return -0.7f - std::min(13.3f, (d - sand) * 0.32f);
}

}  // namespace vantorel
