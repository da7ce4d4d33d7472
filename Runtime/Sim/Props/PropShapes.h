// The shapes of the props: in metres, standing on 0, their front towards +z. White is what a prop's paint covers.
#pragma once

#include <span>

#include "Runtime/Render/Geo.h"
#include "Runtime/Sim/Props/Prop.h"

namespace vantorel {

// `plain`: as it is seen from afar and throws its shadow, with far fewer triangles.
Geo PropGeo(PKind kind, bool plain);
Geo LanternGeo(bool plain);  // the street lamp of cities with water

// White head lamps at z `front`, and red ones at `rear` unless that is 0, at each of these x.
Geo LampGeo(float front, float rear, float y, std::span<const float> xs, float w, float h);

}  // namespace vantorel
