#include "Engine/Memory.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <memory>
#include <vector>

namespace vantorel {

void KeepMemoryReady(std::size_t bytes) {
    constexpr std::size_t MB = 1 << 20, BLOCK = 8 * MB, PAGE = 4096;
#ifdef __GLIBC__
    // Large blocks come from the common heap, too, and the heap never shrinks.
    static const bool kept = mallopt(M_MMAP_THRESHOLD, 32 * MB) && mallopt(M_TRIM_THRESHOLD, 1024 * MB);
    if (!kept) return;
#endif
    std::vector<std::unique_ptr<char[]>> blocks;
    for (std::size_t size = 0; size < bytes; size += BLOCK) {
        blocks.emplace_back(new char[BLOCK]);
        for (std::size_t i = 0; i < BLOCK; i += PAGE) static_cast<volatile char*>(blocks.back().get())[i] = 0;
    }
}

}  // namespace vantorel
