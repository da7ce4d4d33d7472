// From the lit scene to the picture: ambient occlusion, bloom, the tilt-shift blur that makes the city look like a
// miniature, and tone mapping. Others steer it through these values and "_VantExposure", "_VantBloom", "_VantVignette".
#pragma once

#include "Engine/Camera.h"
#include "Engine/PostPass.h"

namespace vantorel {

struct VantPostFeature {
    static void Install();  // once per process

    inline static float TiltAmount = 1;      // strength of the tilt-shift, eased by the game's camera
    inline static float CanvasHeight = 390;  // the interface's height in its own units; the blur grows with them
    inline static bool Bloom = true;         // allowed at all
    inline static bool AO = false;           // both by the quality tier
    inline static int AOSamples = 12;
    inline static float AOScale = 0.6f;  // of the picture's size
    inline static Ref<Camera> MapCam;    // the world map's: a tilt of its own, no occlusion
    inline static float MapTilt = 0.4f;

    static void Draw(PostFrame& frame);
};

}  // namespace vantorel
