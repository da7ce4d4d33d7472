// Hands one time-of-day look to all shaders, and to the scene's sun.
#pragma once

#include <span>
#include <string_view>

#include "Engine/Light.h"
#include "Engine/Math.h"
#include "Runtime/Render/Tod.h"

namespace vantorel {

struct Lighting {
    // `time` in seconds drives what moves in shaders. Roof and concrete are the theme's colours, hexadecimal; empty:
    // the plain ones.
    static void Apply(const TodState& n, Light* sun, float time, std::string_view roof = {},
                      std::string_view concrete = {});

    // The ambient light from all sides as spherical harmonics with y up, ready for a normal: nine colours.
    static std::span<const Vec4> EnvIrradianceSH(const TodState& n);

    static const Color& WinTint();  // the warm light of windows
};

}  // namespace vantorel
