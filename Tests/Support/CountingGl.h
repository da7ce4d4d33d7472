// OpenGL without a graphics card: every function only counts. For measuring what drawing costs the processor.
#pragma once

#include <atomic>
#include <cstdint>

namespace vantorel::test {

struct CountingGl {
    // For the rest of the process, before the renderer starts.
    static void Install();
    static inline int64_t Calls = 0;
    // Of memory, in the whole program.
    static inline std::atomic<int64_t> Allocations{0};
    static inline std::atomic<int64_t> Fails{0};  // the one with this number does
};

}  // namespace vantorel::test
