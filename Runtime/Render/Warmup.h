// During the first frames of a scene every batch and particle system draws at least one dummy instance, so that all
// shaders are compiled before play begins.
#pragma once

namespace vantorel {

struct Warmup {
    inline static bool On = false;
};

}  // namespace vantorel
