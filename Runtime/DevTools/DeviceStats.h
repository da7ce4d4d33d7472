// What the machine says of itself. Every answer is neutral where it says nothing.
#pragma once

#include <cstdint>

namespace vantorel {

struct DeviceStats {
    static int Thermal();        // 2 while a part is so hot that the system slows it down, else 0
    static int64_t Footprint();  // memory of this process in bytes; -1: unknown
};

}  // namespace vantorel
