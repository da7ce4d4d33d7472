// Keyframes: a value over time. The easing of a key shapes the stretch that ends at it.
#pragma once

#include <span>

#include "Runtime/App/Ease.h"

namespace vantorel {

struct Key {
    float t = 0;
    float v = 0;
    Ease::Curve e = nullptr;  // none: straight
};

struct Track {
    // The keys' times ascend, and there is at least one. Before the first and after the last the value stands still.
    static float Eval(float time, std::span<const Key> keys);
};

}  // namespace vantorel
