#include "Runtime/Sim/Core/Sight.h"

#include <algorithm>
#include <cmath>

#include "Runtime/City/City.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

// How high the roof is at a place on a building's uppermost storey. What stands on a flat one counts a little, too.
static float Roof(const Sim& sim, const Building& b, const Vec3& p) {
    const CityTheme* theme = sim.city.def.theme.get();
    const float ridge = b.pitched || (theme && theme->pitched) ? 0.45f : theme && theme->hips ? 0.26f : 0;
    const float across = b.w >= b.d ? std::abs(p.z - b.z) : std::abs(p.x - b.x);
    return std::max(1.0f, ridge * (std::min(b.w, b.d) - 2 * across));
}

bool BuiltAt(const Sim& sim, const Vec3& p) {
    const Building* b = sim.wreck.BuildingAt(p.x, p.z);
    return b && (StandingAt(sim, p) || StandingAt(sim, p - Vec3(0, Roof(sim, *b, p), 0)));
}

// Goes from the point to the eye: what hides a body mostly stands right before it.
bool Covered(const Sim& sim, const Vec3& eye, const Vec3& to) {
    constexpr float STEP = 2.5f;
    const float length = glm::distance(eye, to);
    const Vec3 step = STEP / std::max(length, STEP) * (eye - to);
    Vec3 p = to;
    for (float gone = STEP; gone < length; gone += STEP)
        if (BuiltAt(sim, p += step)) return true;
    return false;
}

bool Falls(const Sim& sim, const Vec3& eye, const Vec3& to, float margin) {
    const Vec3 way = to - eye;
    const float length = glm::length(way);
    const Vec3 along = way / std::max(length, 0.001f);
    return std::ranges::any_of(sim.wreck.dynList, [&](const Chunk* c) {
        const Vec3 off = c->pos - eye;
        const float depth = glm::dot(off, along);
        return depth > 0 && depth < length - margin && glm::distance(off, along * depth) < 0.6f * c->r;
    });
}

}  // namespace vantorel
