// Planning decorations, for the city and for single tiles.
#pragma once

#include <span>
#include <unordered_set>

#include "Runtime/City/City.h"
#include "Runtime/Sim/Dressing/DecoState.h"

namespace vantorel {

class Sim;

// `busy`: the chunks whose roofs are taken. None: those of the city's roof plan.
void DecosFor(Sim& sim, std::span<Building* const> buildings, DecoState::DecoLists& recs,
              const std::unordered_set<Chunk*>* busy = nullptr);
// Those that set pieces have planned, and the roofs of the region.
void ThemeDecosFor(Sim& sim, std::span<Building* const> buildings, std::span<const City::DressRec> dress,
                   DecoState::DecoLists& recs);
// Moves the decorations of chunks that were cut into columns onto these.
void MoveDecos(Sim& sim, const City::ColumnMap& columns, DecoState::DecoLists& recs);

}  // namespace vantorel
