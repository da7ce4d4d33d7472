// Shaders are compiled before they are needed.
#pragma once

namespace vantorel {

struct Warmup {
    // Every batch and particle system draws at least one dummy instance.
    inline static bool On = false;
    // What is in sight can be drawn at once.
    inline static bool Ready = false;
};

}  // namespace vantorel
