// The size of what the player sees, in pixels.
#pragma once

#include <optional>

#include "Engine/Math.h"

namespace vantorel {

struct Screen {
    static inline int Width = 1280, Height = 720;

    // The part that no notch or rounded corner hides, from the lower left: the whole window on a PC.
    static PixelRect Safe() {
        return SafeOverride.value_or(PixelRect{0, 0, static_cast<float>(Width), static_cast<float>(Height)});
    }
    static inline std::optional<PixelRect> SafeOverride;  // set by tests
};

}  // namespace vantorel
