#pragma once

#include <deque>
#include <memory>

#include "Runtime/City/Building.h"
#include "Runtime/City/Chunk.h"

namespace vantorel {

// Owns the buildings and chunks that were generated together: a city's, or an endless tile's. Nothing in it moves or
// dies before the whole does, also not what clearing and splitting took out of the lists.
struct CityStock : std::enable_shared_from_this<CityStock> {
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

// Holds a chunk or a building that may be unloaded with its tile, and answers null from then on.
template <class T>
class StockRef {
public:
    StockRef() = default;
    StockRef(T* item) : item(item) {
        if (item) stock = StockOf(*item)->weak_from_this();
    }
    T* Get() const { return stock.expired() ? nullptr : item; }
    explicit operator bool() const { return Get() != nullptr; }

private:
    static CityStock* StockOf(const Chunk& c) { return c.bld->stock; }
    static CityStock* StockOf(const Building& b) { return b.stock; }

    T* item = nullptr;
    std::weak_ptr<CityStock> stock;
};

using ChunkRef = StockRef<Chunk>;
using BuildingRef = StockRef<Building>;

}  // namespace vantorel
