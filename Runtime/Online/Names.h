// The display names of players: an adjective and a noun from two fixed lists, so that nobody types one and any other
// text that arrives as a name can be told.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace vantorel {

struct Names {
    static constexpr const char* K_NAME = "vantorel.online.name";
    static constexpr const char* K_SEED = "vantorel.online.nameseed";

    static std::string Current();  // this player's
    static std::string Reroll();   // another one
    static int Seed();

    static std::string Of(int seed);
    static int Pick(int seed, uint32_t salt, int count);
    static bool IsValid(std::string_view name);
};

}  // namespace vantorel
