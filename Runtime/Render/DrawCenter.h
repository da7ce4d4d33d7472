// Where the endless city is drawn: there is no fixed box around it, so its draws are bounded by one around the camera.
#pragma once

#include "Engine/Bounds.h"

namespace vantorel {

struct DrawCenter {
    inline static bool Follow = false;  // the running city is endless; cleared at every start-up
    inline static Vec3 At{0};           // the camera

    static Bounds Around(float size) { return {At, Vec3(size)}; }
};

}  // namespace vantorel
