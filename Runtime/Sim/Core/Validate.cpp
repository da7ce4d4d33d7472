// Whether every structure is whole, and what state it is in: for tests.
#include <algorithm>
#include <bit>
#include <cassert>
#include <cmath>

#include "Runtime/App/R.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

template <class Use>
void ForEachBuilding(const City& city, Use&& use) {
    for (const Building* b : city.buildings) use(*b);
    for (const auto& tile : city.tiles)
        for (const Building* b : tile->buildings) use(*b);
}

template <class Use>
void ForEachChunk(const City& city, Use&& use) {
    for (const Chunk* c : city.chunks) use(*c);
    for (const auto& tile : city.tiles)
        for (const Chunk* c : tile->chunks) use(*c);
}

}  // namespace

void Sim::Validate() const {
    size_t resting = 0, moving = 0;
    ForEachChunk(city, [&](const Chunk& c) {
        const CityTile* tile = c.bld->tile;
        const bool loading =
            tile && !tiles.liveTiles.contains(Tiles::TK(tile->tx, tile->tz));  // hashed little by little
        const bool hashed = c.hk != ChunkHash::NONE;
        assert(hashed == (c.state == CState::Home) || loading);
        assert((c.body != nullptr) == (c.state == CState::Dyn));
        if (hashed) {
            const std::vector<Chunk*>& cell = wreck.hash.cells.at(c.hk);
            assert(std::count(cell.begin(), cell.end(), &c) == 1);
        }
        if (c.body) assert(c.di >= 0 && wreck.dynList[c.di] == &c);
        assert(std::isfinite(c.pos.x + c.pos.y + c.pos.z));
        resting += hashed;
        moving += c.body != nullptr;
    });
    assert(moving == wreck.dynList.size());
    size_t filed = 0;
    for (const auto& [key, cell] : wreck.hash.cells) filed += cell.size();
    assert(filed == resting);

    ForEachBuilding(city, [&](const Building& b) {
        assert(b.affected == (std::count(wreck.affected.begin(), wreck.affected.end(), &b) == 1));
        assert((b.doom != nullptr) == (std::count(wreck.doomed.begin(), wreck.doomed.end(), &b) == 1));
        assert(b.displaced <= b.total && b.baseGone <= b.baseTotal);
    });

    size_t standing = 0;
    for (const auto& p : props.props) {
        const bool hashed = p->hk != Prop::UNHASHED;
        assert(hashed == (p->st < PSt::fly));
        if (hashed) {
            const std::vector<Prop*>& cell = props.work->Near(p->hk);
            assert(std::count(cell.begin(), cell.end(), p.get()) == 1);
        }
        assert(props.work->byKind[static_cast<int>(p->k)][p->i] == p.get());
        standing += hashed;
    }
    filed = 0;
    for (const std::vector<Prop*>& cell : props.work->cells) filed += cell.size();
    assert(filed == standing);
}

std::uint64_t Sim::Hash() const {
    std::uint64_t sum = 0xcbf29ce484222325;
    auto mix = [&](std::uint64_t v) { sum = (sum ^ v) * 0x100000001b3; };
    auto mixAll = [&](const Vec3& v) {
        for (int i = 0; i < 3; i++) mix(std::bit_cast<std::uint32_t>(v[i]));
    };
    ForEachChunk(city, [&](const Chunk& c) {
        mix(static_cast<std::uint64_t>(c.state));
        mixAll(c.pos);
    });
    for (const auto& unit : army.units) mixAll(unit->pos);
    mixAll(M.pos);
    mix(std::bit_cast<std::uint32_t>(G.damage));
    mix(R::State().first);
    mix(R::State().second);
    return sum;
}

}  // namespace vantorel
