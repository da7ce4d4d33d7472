// A move as a table: a row a moment, a column a channel.
#pragma once

#include <array>
#include <cmath>
#include <cstddef>
#include <limits>
#include <vector>

#include "Runtime/App/Track.h"

namespace vantorel {

template <std::size_t N>
struct MoveRow {
    float t;
    Ease::Curve e;  // leads to this row
    std::array<float, N> v;
};

constexpr float NO_KEY = std::numeric_limits<float>::quiet_NaN();  // the channel passes this moment by

// One track for each column.
template <std::size_t N>
std::array<std::vector<Key>, N> Columns(const std::vector<MoveRow<N>>& rows) {
    std::array<std::vector<Key>, N> tracks;
    for (const MoveRow<N>& row : rows)
        for (std::size_t i = 0; i < N; i++)
            if (!std::isnan(row.v[i])) tracks[i].push_back({row.t, row.v[i], row.e});
    return tracks;
}

}  // namespace vantorel
