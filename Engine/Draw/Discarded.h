// Copies on the graphics card whose owners have died. The renderer frees them at its next frame.
#pragma once

#include <vector>

#include "Engine/GpuHandle.h"

namespace vantorel {

struct Discarded {
    GpuKind kind;
    uint32_t id;

    static std::vector<Discarded>& All();
};

}  // namespace vantorel
