// Where decorations may stand.
#pragma once

#include <span>
#include <unordered_set>
#include <vector>

#include "Runtime/City/City.h"
#include "Runtime/Sim/Decos/DecoState.h"
#include "Runtime/Sim/Decos/Decos.h"

namespace vantorel {

// The chunks of a building under the open sky.
struct RoofTops {
    explicit RoofTops(const Building& b);

    std::vector<Chunk*> all, highest;
    int level = 0;  // of the highest
    bool Flat() const { return !all.empty() && all.size() == highest.size(); }
};

// Whether one ridged roof covers the whole building, so that nothing else belongs on top of it.
bool GetsPitch(const Building& b, const CityTheme* theme);

}  // namespace vantorel
