// The lots and slabs of a city by place. Everything that falls asks for them, thousands of times a frame.
#pragma once

#include <optional>
#include <utility>
#include <vector>

namespace vantorel {

class City;

class Pavement {
public:
    // How high the paving lies at a place; none on bare ground. Follows the tiles of an endless city.
    std::optional<float> At(const City& city, float x, float z);

private:
    static constexpr float CELL = 16;  // metres
    struct Area {
        float cx, cz, hw, hd;  // centre and half sizes
        float y;
    };
    // What the lists of a city looked like.
    struct Sign {
        size_t tiles = 0, slabs = 0, lots = 0;
        std::pair<int, int> last;  // tile
        bool operator==(const Sign&) const = default;
    };

    void Build(const City& city);

    Sign sign;
    float x0 = 0, z0 = 0;
    int nx = 0, nz = 0;
    std::vector<int> first;   // of each cell, in `areas`; one more than there are cells
    std::vector<Area> areas;  // lots before slabs: they lie higher
};

}  // namespace vantorel
