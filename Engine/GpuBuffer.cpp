/*
 * Keeps the records in main memory and notes one span around all changed bytes; equal ends mean
 * that nothing changed.
 */
#include "Engine/GpuBuffer.h"

#include <algorithm>
#include <cassert>
#include <cstring>

namespace vantorel {

GpuBuffer::GpuBuffer(int count, int stride) : count(std::max(count, 1)), stride(stride) {
    assert(stride > 0 && stride % 4 == 0);
    bytes.resize(static_cast<size_t>(this->count) * stride);
    changedTo = bytes.size();
}

void GpuBuffer::Write(int first, int number, const void* records) {
    assert(first >= 0 && first + number <= count);
    first = std::max(first, 0);
    number = std::min(number, count - first);
    if (number <= 0 || bytes.empty()) return;
    size_t from = static_cast<size_t>(first) * stride, length = static_cast<size_t>(number) * stride;
    std::memcpy(bytes.data() + from, records, length);
    // An empty span starts afresh, or its old start would be included.
    changedFrom = changedFrom == changedTo ? from : std::min(changedFrom, from);
    changedTo = std::max(changedTo, from + length);
}

void GpuBuffer::Release() {
    // The swap really frees the memory, and Write does nothing from then on.
    std::vector<uint8_t>().swap(bytes);
    changedFrom = changedTo = 0;
    gpu.Release();
}

}  // namespace vantorel
