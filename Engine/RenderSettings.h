// How well the scene is drawn. The quality tiers write these values; they count from the next frame on.
#pragma once

#include <cstdint>

namespace vantorel {

// What frames show of the scene behind the interface.
enum class Scenery : uint8_t {
    Live,
    Renewed,  // the same, and the picture is kept
    Still,    // the picture that was kept; the first such frame takes one
    Hidden,   // nothing: an opaque screen covers it
};

struct RenderSettings {
    static inline float scale = 1;              // the scene's size as a part of the window's, 0.4 to 1
    static inline int samples = 4;              // multisampling of the scene: 1, 2 or 4
    static inline int mostSamples = 4;          // whatever `samples` says; 1 where the processor draws a game
    static inline int shadowResolution = 2048;  // pixels of the sun's shadow map on a side
    static inline int shadowCascades = 2;       // 1 or 2
    static inline float shadowDistance = 260;   // metres from where the view meets the ground
    static inline Scenery scenery = Scenery::Live;

    // A game without a graphics card: every pixel and every triangle counts.
    static bool ProcessorDraws() { return mostSamples == 1; }
};

}  // namespace vantorel
