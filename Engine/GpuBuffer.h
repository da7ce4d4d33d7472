// Records for instances and quads: a fixed number of equal records, rewritten range by range. Writing is safe at any
// time, also while the graphics card still draws from the buffer, and works without a renderer.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Engine/GpuHandle.h"

namespace vantorel {

class GpuBuffer;
using GpuBufferRef = std::shared_ptr<GpuBuffer>;

class GpuBuffer {
public:
    // `stride` is the size of one record in bytes, a multiple of 16 (4 for compute programs). All records begin as
    // zero.
    GpuBuffer(int count, int stride);
    static GpuBufferRef Make(int count, int stride) { return std::make_shared<GpuBuffer>(count, stride); }

    // Replaces records first .. first + count - 1.
    void Write(int first, int count, const void* records);
    // Gives the memory back before the owner dies; twice is harmless. A released buffer draws nothing.
    void Release();

    const int count, stride;

private:
    friend struct GpuRecords;

    std::vector<uint8_t> bytes;
    size_t changedFrom = 0, changedTo = 0;  // bytes that the graphics card doesn't have yet
    GpuHandle gpu{GpuKind::Buffer};
};

}  // namespace vantorel
