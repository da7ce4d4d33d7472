#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Chunk.h"

namespace vantorel {

struct CityStock;
struct CityTile;
struct Prop;

enum class Shape { None = 0, Notch = 1, L = 2, Podium = 3, Stepped = 4, Setback = 5, Court = 6 };

// How a felled building goes down.
struct Doom {
    float t = 0, T = 0;  // seconds so far, and in all
    float ang = 0;       // radians
    float sag = 0, max = 0;
    Vec3 lean = Vec3(0);
    Vec3 axis = Vec3(0);
    Vec3 pivot = Vec3(0);
};

struct Building : Mortal {
    float x = 0, z = 0;  // centre
    float w = 0, d = 0;  // size along x and z
    int nx = 0, nz = 0;  // cells along x and z
    int levels = 0;      // storeys of 6 m
    Fam fam = Fam::Office;
    Color color;
    std::vector<Chunk*> chunks;  // in the order in which they were made
    std::vector<Chunk*> grid;    // cell (ix, iz) of level l at ix + nx * (iz + nz * l); null where nothing stands
    int total = 0;               // number of chunks
    int baseTotal = 0;           // those up to baseLvl, without which it falls
    int baseLvl = 0;
    float value = 0;        // dollars, the sum of its chunks
    int cell = 0;           // of the facade atlas
    int variant = -1;       // of its facade, 0 to 3; -1: finishing chooses
    int sx = 1, sz = 1;     // into how many pieces each chunk was cut
    std::string label;      // English name of a landmark; empty for any other building
    bool via = false;       // a span of the elevated road
    bool landmark = false;  // a set piece with a label
    bool custom = false;    // its chunks are placed freely and not in the grid
    bool noSplit = false;
    bool plain = false;    // no decorations on its walls
    bool mound = false;    // a solid mass, which never collapses
    bool awnings = false;  // over its ground floor, as shops have
    bool bells = false;
    bool rural = false;
    bool pitched = false;
    Shape shape = Shape::None;
    int corner = 0;              // at which the shape is cut: bit 0 the high x side, bit 1 the high z side
    CityTile* tile = nullptr;    // of the endless city
    CityStock* stock = nullptr;  // what keeps it and its chunks alive

    // From here on: the run's. Generation leaves all of it alone.
    int displaced = 0;  // chunks counted as destroyed
    int baseGone = 0;
    float baseHole = 0;  // share of the base carved away
    float hitT = 0;      // of the last hit that darkened it
    std::unique_ptr<Doom> doom;
    bool collapsed = false;
    bool leveled = false;
    bool affected = false;
    bool dark = false;
    std::vector<Prop*> roof;  // props that ride its fall

    float Height() const { return W::CH * static_cast<float>(levels); }
    // An ordinary house, and none that lies in ruins.
    bool Stands() const { return !via && !landmark && !collapsed && !leveled && !mound && !chunks.empty(); }
    // What is left of its base holds it no longer.
    bool BaseFails() const {
        return 0.85f * baseHole + static_cast<float>(baseGone) >= 0.5f * static_cast<float>(baseTotal);
    }

    // Null outside the grid and where nothing stands.
    Chunk* At(int ix, int iz, int l) const {
        if (l < 0 || ix < 0 || iz < 0 || l >= levels || ix >= nx || iz >= nz) return nullptr;
        return grid[Cell(ix, iz, l)];
    }
    int Cell(int ix, int iz, int l) const { return ix + nx * (iz + nz * l); }
};

inline Color Chunk::Paint() const { return tinted ? tint : bld->color; }
inline vantorel::Fam Chunk::Fam() const { return famX >= 0 ? static_cast<vantorel::Fam>(famX) : bld->fam; }

}  // namespace vantorel
