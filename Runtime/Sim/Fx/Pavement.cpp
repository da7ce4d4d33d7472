#include "Runtime/Sim/Fx/Pavement.h"

#include <algorithm>
#include <cmath>

#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"

namespace vantorel {

std::optional<float> Pavement::At(const City& city, float x, float z) {
    Sign now{city.tiles.size(), city.slabs.size(), city.lotSurfaces.size(), {}};
    if (!city.tiles.empty()) now.last = {city.tiles.back()->tx, city.tiles.back()->tz};
    if (now != sign) {
        sign = now;
        Build(city);
    }
    int ix = static_cast<int>(std::floor((x - x0) / CELL)), iz = static_cast<int>(std::floor((z - z0) / CELL));
    if (ix < 0 || iz < 0 || ix >= nx || iz >= nz) return {};
    int cell = ix + iz * nx;
    for (int i = first[cell]; i < first[cell + 1]; i++) {
        const Area& a = areas[i];
        if (std::abs(x - a.cx) <= a.hw && std::abs(z - a.cz) <= a.hd) return a.y;
    }
    return {};
}

void Pavement::Build(const City& city) {
    std::vector<Area> all;
    for (const Vec4& lot : city.lotSurfaces) all.push_back({lot.x, lot.y, lot.z / 2, lot.w / 2, 0.46f});
    for (const Slab& slab : city.slabs) all.push_back({slab.cx, slab.cz, slab.w / 2, slab.d / 2, 0.4f});
    nx = nz = 0;
    if (all.empty()) return;

    x0 = z0 = std::numeric_limits<float>::max();
    float x1 = -x0, z1 = -z0;
    for (const Area& a : all) {
        x0 = std::min(x0, a.cx - a.hw);
        z0 = std::min(z0, a.cz - a.hd);
        x1 = std::max(x1, a.cx + a.hw);
        z1 = std::max(z1, a.cz + a.hd);
    }
    auto cell = [](float from, float to) { return static_cast<int>((to - from) / CELL); };
    nx = cell(x0, x1) + 1;
    nz = cell(z0, z1) + 1;

    auto forCells = [&](const Area& a, auto&& fn) {
        for (int iz = cell(z0, a.cz - a.hd); iz <= cell(z0, a.cz + a.hd); iz++)
            for (int ix = cell(x0, a.cx - a.hw); ix <= cell(x0, a.cx + a.hw); ix++) fn(ix + iz * nx);
    };
    first.assign(nx * nz + 1, 0);
    for (const Area& a : all) forCells(a, [&](int c) { first[c + 1]++; });
    for (int c = 0; c < nx * nz; c++) first[c + 1] += first[c];
    areas.resize(first.back());
    std::vector<int> next(first.begin(), first.end() - 1);
    for (const Area& a : all) forCells(a, [&](int c) { areas[next[c]++] = a; });
}

}  // namespace vantorel
