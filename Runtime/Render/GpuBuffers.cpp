#include "Runtime/Render/GpuBuffers.h"

#include <unordered_map>

namespace vantorel {

static std::unordered_map<const GpuBuffer*, std::weak_ptr<GpuBuffer>> all;

GpuBufferRef GpuBuffers::Make(int count, int stride) {
    GpuBufferRef buffer = GpuBuffer::Make(count, stride);
    all.insert_or_assign(buffer.get(), buffer);
    return buffer;
}

void GpuBuffers::Release(const GpuBufferRef& buffer) {
    if (buffer && all.erase(buffer.get())) buffer->Release();
}

void GpuBuffers::ReleaseAll() {
    for (auto& [key, buffer] : all)
        if (GpuBufferRef alive = buffer.lock()) alive->Release();
    all.clear();
}

size_t GpuBuffers::Count() { return all.size(); }

}  // namespace vantorel
