// What the machine says of itself. Every answer is neutral where it says nothing.
#pragma once

#include <cstdint>
#include <string>

namespace vantorel {

struct DeviceStats {
    static int Thermal();  // 2 while a part is so hot that the system slows it down, else 0
    // In bytes; -1: unknown.
    static int64_t Footprint();  // memory of this process
    static int64_t Available();  // what all programs could still have
    static int64_t Memory();     // what the machine has
    // Empty: unknown.
    static std::string Processor();
    static std::string System();
    static std::string Build();  // when this program was built, in UTC
};

}  // namespace vantorel
