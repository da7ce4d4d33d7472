// The tiles of an endless city around the kaiju, and what it left of those behind it.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace vantorel {

struct CityTile;
struct TileWork;

struct TileState {
    // A duel's chunk id is its tile's place in `arenaTiles` times this, and more.
    static constexpr int TILE_IDS = 100000;

    std::map<std::int64_t, std::shared_ptr<CityTile>> liveTiles;  // by Tiles::TK
    std::vector<std::shared_ptr<CityTile>> arenaTiles;            // by column

    std::shared_ptr<TileWork> work;  // the streaming's own matters
};

}  // namespace vantorel
