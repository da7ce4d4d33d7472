#include "Runtime/CityRender/CityLook.h"

#include "Engine/Globals.h"
#include "Runtime/City/Themes.h"
#include "Runtime/Render/Lighting.h"
#include "Runtime/Render/Quality.h"

namespace vantorel {

const TodState& CityLook::Apply(const CityDef& def, Light* sun, Camera* camera, float time) {
    static const PropertyId exposure = "_VantExposure", bloom = "_VantBloom", neon = "_VantNeon";
    const TodState& now = Tod::Now();
    const CityTheme* theme = def.theme.get();
    const TodState& tinted = Themes::Tint(now, theme);
    Lighting::Apply(tinted, sun, time, theme ? theme->roof : "", theme ? theme->concrete : "");
    if (camera) camera->clear = ToSrgb(now.fog);
    Globals::Set(neon, theme && theme->neon ? 1.0f : 0.0f);
    Globals::Set(exposure, now.exp);
    Globals::Set(bloom, Vec4(now.bloom * Quality::BloomMul(), 0.6f, 0.85f, 0));
    return tinted;
}

}  // namespace vantorel
