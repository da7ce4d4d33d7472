// The streaming's own matters.
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/Sim/Decos/Decos.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct CityTile;

// What a tile keeps of its damage while it is away, by the places in its lists: these come out alike every time.
struct TileMemory {
    std::map<int, std::pair<Vec3, Quat>> rubble;  // chunks that lie beside their places
    std::vector<int> goneChunks, goneProps, downTrees;
    std::vector<int> leveled, collapsed;  // buildings
};

TileMemory Remember(const CityTile& t);
void Recall(Sim& sim, CityTile& t, const TileMemory& memory);

// Loads a tile in small steps.
class TileLoad;

struct TileWork {
    std::map<std::int64_t, TileMemory> memory;
    std::shared_ptr<TileLoad> loading;
    int farX = std::numeric_limits<int>::min(), farZ = 0;          // the tile around which the far city stands
    bool farDirty = false;                                         // other tiles are live than when it was placed
    std::array<std::vector<int>, DecoState::DECO_KINDS> decoFree;  // places in the batches that tiles left
};

}  // namespace vantorel
