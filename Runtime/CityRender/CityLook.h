// How a city looks at the hour that `Tod` tells: light, fog and exposure in the tint of its theme.
#pragma once

#include "Engine/Camera.h"
#include "Engine/Light.h"
#include "Runtime/City/CityDef.h"
#include "Runtime/Render/Tod.h"

namespace vantorel {

struct CityLook {
    // For all shaders, the sun and the camera's clear colour; both may be missing. `time` in seconds drives what moves
    // in shaders. Gives the tinted hour.
    static const TodState& Apply(const CityDef& def, Light* sun, Camera* camera, float time);
};

}  // namespace vantorel
