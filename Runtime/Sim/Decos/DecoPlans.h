// Planning decorations, for the city and for single tiles.
#pragma once

#include <span>
#include <unordered_set>
#include <vector>

#include "Runtime/City/City.h"
#include "Runtime/Sim/Decos/DecoState.h"
#include "Runtime/Sim/Decos/Decos.h"

namespace vantorel {

class Sim;

// The chunks of a building under the open sky.
struct RoofTops {
    explicit RoofTops(const Building& b);

    std::vector<Chunk*> all, highest;
    int level = 0;  // of the highest
    bool Flat() const { return !all.empty() && all.size() == highest.size(); }
};

// Whether one ridged roof covers the whole building, so that nothing else belongs on top of it.
bool GetsPitch(const Building& b, const CityTheme* theme);

// `busy`: the chunks whose roofs are taken. None: those of the city's roof plan.
void DecosFor(Sim& sim, std::span<Building* const> buildings, DecoState::DecoLists& recs,
              const std::unordered_set<Chunk*>* busy = nullptr);
// Those that set pieces have planned, and the roofs of the region.
void ThemeDecosFor(Sim& sim, std::span<Building* const> buildings, std::span<const City::DressRec> dress,
                   DecoState::DecoLists& recs);
// Moves the decorations of chunks that were cut into columns onto these.
void MoveDecos(Sim& sim, const City::ColumnMap& columns, DecoState::DecoLists& recs);

}  // namespace vantorel
