// The lights that fires, the portal, the breath and searchlights throw on everything around.
#include <array>
#include <cmath>

#include "Engine/Globals.h"
#include "Runtime/App/Col.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void PushLights(Sim& sim) {
    static const PropertyId PL("_VantPL"), PLC("_VantPLC"), PLN("_VantPLN");
    static const PropertyId SL("_VantSL"), SLD("_VantSLD"), SLC("_VantSLC");
    static const Color FIRE = Col::Hex("#ff7a30"), SPOT = Col::Hex("#fff0d8");
    constexpr float FALL = 1.6f;  // power of the distance by which they fade

    std::array<Vec4, 6> at{}, color{};
    size_t n = 0;
    auto add = [&](const Vec3& p, float range, const Color& c, float strength) {
        if (n == at.size()) return;
        at[n] = {p, range};
        color[n++] = {c.r * strength, c.g * strength, c.b * strength, FALL};
    };
    for (const FireLight& light : sim.fx.pools->fireLights)
        if (light.intensity > 0.01f) add(light.pos, 38, FIRE, light.intensity);
    if (Vec4 p, c; n < at.size() && sim.portal.PortalLight(p, c)) {
        at[n] = p;
        color[n++] = c;
    }
    if (const float light = 900 * sim.fx.beamLight * (1 - 0.5f * Tod::Now().night); light > 0)
        add(sim.fx.beamLightPos, 60, sim.fx.BeamLightCol, light);
    Globals::Set(PL, at);
    Globals::Set(PLC, color);
    Globals::Set(PLN, static_cast<float>(n));

    std::array<Vec4, 2> from, dir, beam;
    for (size_t j = 0; j < from.size(); j++) {
        const SpotL& s = sim.fx.spots[j];
        if (s.intensity <= 0) {
            from[j] = {0, -1000, 0, 0};  // a range of 0: the shaders skip it
            dir[j] = {0, 1, 0, 1};
            beam[j] = Vec4(0);
            continue;
        }
        from[j] = {s.pos, s.distance};
        dir[j] = {Normalized(s.target - s.pos), std::cos(s.angle)};
        beam[j] = {SPOT.r * s.intensity, SPOT.g * s.intensity, SPOT.b * s.intensity, std::cos(0.3f * s.angle)};
    }
    Globals::Set(SL, from);
    Globals::Set(SLD, dir);
    Globals::Set(SLC, beam);
}

}  // namespace vantorel
