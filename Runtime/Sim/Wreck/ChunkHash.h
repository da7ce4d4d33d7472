// The chunks at rest, by place: what makes a hit cost only as much as the chunks near it.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <unordered_map>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/City/Chunk.h"

namespace vantorel {

struct ChunkHash {
    static constexpr float CELL = 10;                                               // metres
    static constexpr std::int64_t NONE = std::numeric_limits<std::int64_t>::min();  // Chunk::hk of those not in here

    static int Cell(float x) { return static_cast<int>(std::floor(x / CELL)); }
    static std::int64_t Key(int x, int y, int z) {
        return (std::int64_t{x + (1 << 20)} << 33) | (std::int64_t{y + 2048} << 21) | std::int64_t{z + (1 << 20)};
    }
    static std::int64_t Key(const Vec3& p) { return Key(Cell(p.x), Cell(p.y), Cell(p.z)); }

    // The chunk is not in here yet.
    void Add(Chunk* c) {
        c->hk = Key(c->pos);
        cells[c->hk].push_back(c);
    }
    void Remove(Chunk* c) {
        if (c->hk == NONE) return;
        std::vector<Chunk*>& list = cells[c->hk];
        list.erase(std::find(list.begin(), list.end(), c));
        c->hk = NONE;
    }
    // Forgets all chunks, whose `hk` the caller sets anew.
    void Clear() {
        for (auto& [key, list] : cells) list.clear();
    }

    // Calls `visit` for the chunks of every cell that the cube p ± r touches, until it answers true. It may take out
    // the chunk that it is given, others too, and put chunks in.
    template <class Visit>
    bool Query(const Vec3& p, float r, Visit&& visit) const {
        for (int x = Cell(p.x - r); x <= Cell(p.x + r); x++)
            for (int y = Cell(p.y - r); y <= Cell(p.y + r); y++)
                for (int z = Cell(p.z - r); z <= Cell(p.z + r); z++) {
                    auto found = cells.find(Key(x, y, z));
                    if (found == cells.end()) continue;
                    const std::vector<Chunk*>& list = found->second;  // stays where it is while others are made
                    for (int i = static_cast<int>(list.size()) - 1; i >= 0; i--)
                        if (i < static_cast<int>(list.size()) && visit(list[i])) return true;
                }
        return false;
    }

    std::unordered_map<std::int64_t, std::vector<Chunk*>> cells;
};

}  // namespace vantorel
