// Cutting chunks into narrower columns, for destruction. Draws nothing.
#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/City/City.h"

namespace vantorel {

namespace {

// A hair's breadth of tolerance keeps a chunk that is just as wide as the cap in one piece.
int Pieces(float half, float cap) { return std::max(1, static_cast<int>(std::ceil(2 * half / cap - 0.001f))); }

// Cuts one column of the parent's full height out of an sx by sz raster. With ix 2, half width 3,
// home x 10 and sx 3, the columns get ix 6, 7 and 8, half width 1, and home x 8, 10 and 12.
Chunk* Column(const Chunk& parent, int i, int j, int sx, int sz) {
    Building* b = parent.bld;
    float fi = static_cast<float>(i), fj = static_cast<float>(j);
    float fx = static_cast<float>(sx), fz = static_cast<float>(sz);
    Chunk* c = b->stock->NewChunk(b);
    c->ix = parent.ix * sx + i;
    c->iz = parent.iz * sz + j;
    c->lvl = parent.lvl;
    c->hx = parent.hx / fx;
    c->hy = parent.hy;
    c->hz = parent.hz / fz;
    c->r = M3::Hypot(c->hx, c->hy, c->hz);
    c->pr = parent.r;
    c->home = c->pos = {parent.home.x - parent.hx + c->hx * (2 * fi + 1), parent.home.y,
                        parent.home.z - parent.hz + c->hz * (2 * fj + 1)};
    c->share = 1 / (fx * fz);
    c->value = parent.value / (fx * fz);
    c->mass = std::min(8 * c->hx * c->hy * c->hz * 0.012f, 8.0f);
    c->cell = parent.cell;
    c->tint = parent.tint;
    c->tinted = parent.tinted;
    c->famX = parent.famX;
    c->varX = parent.varX;
    c->fMin = {fi / fx, 0, fj / fz};
    c->fMax = {(fi + 1) / fx, 1, (fj + 1) / fz};
    // One bit for each side that faces a sibling: 1 and 2 for lower and higher x, 4 and 8 for
    // lower and higher z. The middle of three columns along x gets 3.
    c->seams = (i > 0) | (i < sx - 1) << 1 | (j > 0) << 2 | (j < sz - 1) << 3;
    return c;
}

}  // namespace

// A cap of 0 or less leaves the city as it is. Otherwise the chunk list is rebuilt, so idx and
// MaxR have to be set anew.
City::ColumnMap City::SplitChunks(float cap) {
    ColumnMap map;
    if (cap <= 0) return map;
    chunks.clear();
    SplitBuildings(buildings, cap, map, chunks);
    MaxR = 0;
    for (std::size_t i = 0; i < chunks.size(); ++i) {
        chunks[i]->idx = static_cast<int>(i);
        MaxR = std::max(MaxR, chunks[i]->r);
    }
    return map;
}

void City::SplitBuildings(std::span<Building* const> bs, float cap, ColumnMap& map, std::vector<Chunk*>& outChunks) {
    for (Building* b : bs) {
        int sx = 1, sz = 1;
        if (!b->via && !b->noSplit && !b->chunks.empty()) {
            // The first chunk sets the division for the whole building, so the grid stays regular.
            // Half width 5 with cap 4 gives 3 pieces.
            sx = Pieces(b->chunks[0]->hx, cap);
            sz = Pieces(b->chunks[0]->hz, cap);
        }
        if (sx * sz > 1) {
            std::vector<Chunk*> parents = std::move(b->chunks);
            b->chunks.clear();
            // Reserved in full because the spans in sibs and in the map point into this storage; a
            // reallocation, now or later, would leave them dangling.
            b->chunks.reserve(parents.size() * sx * sz);
            b->nx *= sx;
            b->nz *= sz;
            b->sx = sx;
            b->sz = sz;
            b->grid.assign(b->nx * b->nz * b->levels, nullptr);
            b->baseTotal = 0;
            for (Chunk* parent : parents) {
                for (int j = 0; j < sz; ++j)
                    for (int i = 0; i < sx; ++i) {
                        Chunk* c = Column(*parent, i, j, sx, sz);
                        b->chunks.push_back(c);
                        b->grid[b->Cell(c->ix, c->iz, c->lvl)] = c;
                        if (c->lvl <= b->baseLvl) b->baseTotal++;
                    }
                std::span<Chunk* const> columns(b->chunks.end() - sx * sz, b->chunks.end());
                for (Chunk* c : columns) c->sibs = columns;
                map[parent] = columns;
            }
            b->total = static_cast<int>(b->chunks.size());
        }
        outChunks.insert(outChunks.end(), b->chunks.begin(), b->chunks.end());
    }
}

// x and z count from the parent's middle. With half width 3 and three pieces, x -1.5 falls in
// piece 0, and x 3 is clamped from 3 to 2. The index matches SplitBuildings, where i runs fastest.
Chunk* City::ColumnAt(const Chunk& p, std::span<Chunk* const> columns, float x, float z) {
    auto place = [](float half, float w, int pieces) {
        return std::clamp(static_cast<int>(std::floor((half + w) / (2 * half) * static_cast<float>(pieces))), 0,
                          pieces - 1);
    };
    const Building* b = p.bld;
    return columns[place(p.hx, x, b->sx) + b->sx * place(p.hz, z, b->sz)];
}

}  // namespace vantorel
