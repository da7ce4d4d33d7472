// What the outside services know the game by. A service without its key stays away; this game has none yet.
#pragma once

#include <array>
#include <string>

namespace vantorel {

struct ServiceKeys {
    inline static std::string Store;  // address of the game's page in a store

    inline static std::string AdPlatform, AdApp, RewardedUnit;

    inline static std::array<std::string, 6> Boards;  // of the daily cities, by region
};

}  // namespace vantorel
