// Every record buffer of the scene, so that all of them can be given back at once when it goes.
#pragma once

#include <cstddef>

#include "Engine/GpuBuffer.h"

namespace vantorel {

struct GpuBuffers {
    static GpuBufferRef Make(int count, int stride);
    static void Release(const GpuBufferRef& buffer);  // none and twice are harmless
    static void ReleaseAll();
    static size_t Count();
};

}  // namespace vantorel
