// The switches of all shaders, each one bit of a material's set.
#pragma once

#include <cstdint>
#include <string_view>

namespace vantorel {

struct Keywords {
    static uint64_t Bit(std::string_view keyword);
    static std::string_view Name(int bit);
};

}  // namespace vantorel
