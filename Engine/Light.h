// The sun: one light for the whole scene, shining along its node's forward axis. Fires, lamps and beams are plain
// global values (see Assets/Shaders/Lit.glsl).
#pragma once

#include "Engine/Component.h"
#include "Engine/Math.h"

namespace vantorel {

class Light : public Component {
public:
    enum class Shadows { None, Hard, Soft };

    Color color{1, 1, 1, 1};  // sRGB
    float intensity = 1;
    Shadows shadows = Shadows::Soft;
};

}  // namespace vantorel
