#pragma once

#include <deque>

#include "Runtime/City/Building.h"
#include "Runtime/City/Chunk.h"

namespace vantorel {

// Owns the buildings and chunks that were generated together: a city's, or an endless tile's. Nothing in it moves or
// dies before the whole does, also not what clearing and splitting took out of the lists.
struct CityStock {
    std::deque<Building> buildings;
    std::deque<Chunk> chunks;

    Building* NewBuilding() {
        Building* b = &buildings.emplace_back();
        b->stock = this;
        return b;
    }
    Chunk* NewChunk(Building* b) {
        Chunk* c = &chunks.emplace_back();
        c->bld = b;
        return c;
    }
};

}  // namespace vantorel
