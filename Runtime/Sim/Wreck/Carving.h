// Bites out of standing chunks. A chunk that is bitten gets a grid of cells; what is left of them is drawn as a few
// boxes out of a common pool, and what went flies off.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/App/Platform.h"
#include "Runtime/Sim/Wreck/Piece.h"

namespace vantorel {

class Sim;
struct Chunk;
struct Vox;

constexpr float VOX_CELL = Platform::IsMobile ? 1.2f : 0.85f;  // metres across a cell, about
constexpr int VOX_NY = Platform::IsMobile ? 6 : 8;             // layers
constexpr int VOX_NMAX = 12;                                   // cells along a side
constexpr int CARVE_PER_FRAME = Platform::IsMobile ? 3 : 10;   // bites
constexpr float CARVE_MS = Platform::IsMobile ? 2.5f : 1.5f;   // time for them
constexpr int HOLE_FRAGS = Platform::IsMobile ? 20 : 48;       // fragments out of bites in one frame
constexpr int HOLE_FRAGS_PER_BITE = Platform::IsMobile ? 4 : 8;
constexpr int PART_MAX = Platform::IsMobile ? 3000 : 8000;  // boxes of all carved chunks together
constexpr int VOX_HEADROOM = 120;                           // free ones that a first bite asks for
constexpr int VOX_GROW_ROOM = 48;                           // … and a further one
constexpr int REMESH_PER_FRAME = Platform::IsMobile ? 4 : 10;
constexpr float FAIL_SOLID = 0.32f;  // a chunk with less of its volume breaks down
constexpr float FAIL_BASE = 0.3f;    // … or with less of its footprint

using VoxMask = std::vector<std::uint8_t>;

// Cells from `from` up to but without `to`, along x, y, z.
struct CellBox {
    std::array<int, 3> from, to;
    int Volume() const { return (to[0] - from[0]) * (to[1] - from[1]) * (to[2] - from[2]); }
};

// What makes a bite ragged: four waves over the directions from its centre.
struct BiteNoise {
    struct Lobe {
        Vec3 direction = Vec3(0);
        float frequency = 0, phase = 0, amplitude = 0;
    };
    std::array<Lobe, 4> lobes;
    int seed = 0;
    // Of the bite it was made for: the columns of one chunk share it.
    Vec3 p = Vec3(0);
    float radius = 0;
    long frame = -1;
};

struct CarveState {
    float carveMs = 0;  // spent in this frame
    int holeFragsLeft = HOLE_FRAGS;
    BiteNoise noise;

    std::vector<int> partFree;  // slots given back
    int partHigh = 0;           // slots ever handed out

    std::vector<std::shared_ptr<Vox>> grids;  // all that were made; no chunk has those that only this list holds
    size_t nextGrid = 0;

    // Scratch.
    struct Rim {
        int x, y, z;
        float chance;
    };
    std::vector<Rim> rim;  // cells around a bite that may go too
    std::vector<Chunk*> voxTmp;
    std::vector<std::array<int, 3>> islandQ;
    VoxMask gUsed;
    std::vector<CellBox> boxes, otherBoxes;
};

bool Voxelize(Sim& sim, Chunk& c);
void JCuts(std::vector<float>& cuts, int n, float jitter, bool mid);
void VoxLoss(Sim& sim, Chunk& c, float volume);
bool GroupOpen(const Sim& sim, const Chunk& c);  // another column of the same chunk can be got at

// Boxes that together are the marked cells, in order of discovery; they grow along `order` (0 x, 1 y, 2 z).
constexpr std::array<std::array<int, 3>, 2> G_ORDERS = {{{0, 2, 1}, {2, 0, 1}}};
void Greedy(CarveState& state, const Vox& v, const VoxMask& mask, const std::array<int, 3>& order,
            std::vector<CellBox>& boxes);

void DropIslands(Sim& sim, Chunk& c);
bool Remesh(Sim& sim, Chunk& c);  // false when the pool of parts ran out
int PartsAvail(const Sim& sim);
int AllocPart(Sim& sim);
void FreePart(Sim& sim, int i);

// The marked cells, gone from the grid already, fly off or turn to dust.
void VoxDebris(Sim& sim, Chunk& c, const VoxMask& mask, float energy, const Vec3& vel, float keep);
float VoxShare(const Chunk& c, const Piece& piece);  // how much of a piece of a carved chunk is solid, in eighths

}  // namespace vantorel
