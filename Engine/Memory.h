#pragma once

#include <cstddef>

namespace vantorel {

// Makes sure that the game can use so many more bytes without asking the system, which takes a frame milliseconds for
// every few megabytes. From then on, what was used once stays with the game.
void KeepMemoryReady(std::size_t bytes);

}  // namespace vantorel
