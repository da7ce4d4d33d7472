// The landmarks of themed cities: which key builds what, and the toolkit that all builders share.
#include "Runtime/City/SetPieces.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <vector>

#include <glm/gtc/matrix_transform.hpp>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"

namespace vantorel {
namespace {

// Ties a key from a landmark list to the code that builds it. A plain function pointer can't hold
// captures, so the lambdas below work only with the city and constants.
struct SetPiece {
    std::string_view key;
    void (*build)(City&);
};

void Pyramids(City& c) {
    c.Pyramid(-262, -330, 11, L::N("Great Pyramid"));
    c.Pyramid(-168, -292, 9, L::N("Pyramid"));
    c.Pyramid(-338, -262, 7, L::N("Pyramid"));
}

void BellTowersBySlot(City& c) {
    int slot = c.def.slot;
    c.BellTowers(slot == 2 ? 2 : 1, slot == 2 || slot == 4 ? 8 : 7);
}

// The first green is the anchor, so greens must be laid before the landmarks; a city without one
// gets no tower. The y of a green is a world z.
void LeaningTower(City& c) {
    if (c.greens.empty()) return;
    c.BellTower(c.greens[0].x + 9, c.greens[0].y - 9, 7, L::N("Leaning tower"), 0.5f, 4.5f);
}

// GenerateTheme compares keys exactly, case included, and a key with no row here builds nothing
// and raises no error. Two rows with the same key would both build.
constexpr SetPiece SET_PIECES[] = {
    {"ship", [](City& c) { c.Ship(66, 173); }},
    {"tower", [](City& c) { c.SkyTower(); }},
    {"bazaar", [](City& c) { c.Bazaars(); }},
    {"bridge", [](City& c) { c.Bridge(-190); }},
    {"sphinx", [](City& c) { c.Sphinx(-214, -238); }},
    {"cranes", [](City& c) { c.Cranes(); }},
    {"castle", [](City& c) { c.Castle(232, -268, true); }},
    {"piazza", [](City& c) { c.Piazza(); }},
    {"columns", [](City& c) { c.Columns(35, 151, 22); }},
    {"customs", [](City& c) { c.CustomsHouse(-86, 136, -58, 156); }},
    {"fortress", [](City& c) { c.Castle(196, -236, false); }},
    {"pyramids", Pyramids},
    {"townhall", [](City& c) { c.TownHall(); }},
    {"belltower", BellTowersBySlot},
    {"clocktower", [](City& c) { c.ClockTowerOnSquare(); }},
    {"fishmarket", [](City& c) { c.FishMarket(-70, 151); }},
    {"lighthouse", [](City& c) { c.Lighthouse(140, 188); }},
    {"footbridges", [](City& c) { c.Footbridges(c.def.key == "lanternrow" ? 3 : 2); }},
    {"grandbridge", [](City& c) { c.MerchantsBridge(-25, -82, -44, 12); }},
    {"leaningtower", LeaningTower},
    {"pyramidTower", [](City& c) { c.PyramidTower(); }},
};

void PlantPalmsAlongWater(City& city) {
    for (float x = -208; x <= 208;) {
        // Each draw has its own statement because C++ doesn't fix the order in which arguments are
        // evaluated; drawn inside the call, the values could swap places between x, z and size.
        float a = R::Value();
        float b = R::Value();
        float c = R::Value();
        city.AddTree(x + 4 * a - 2, 154 + 3 * b - 1.5f, 0.85f + 0.25f * c);
        x += 11 + 6 * R::Value();
    }
}

// An empty building in the colour of its family, a little lighter or darker.
Building* AddBuilding(City& city, std::string_view label, Fam fam, float cx, float cz, float w, float d, int nx, int nz,
                      int levels) {
    Building* b = city.stock->NewBuilding();
    b->label = label;
    b->fam = fam;
    b->x = cx;
    b->z = cz;
    b->w = w;
    b->d = d;
    b->nx = nx;
    b->nz = nz;
    b->levels = levels;
    b->grid.resize(nx * nz * levels);
    Color picked = Col::Hex(R::Pick(Families::Of(fam).pal));
    b->color = Col::OffsetHSL(picked, 0, 0, 0.04f * R::Value() - 0.02f);
    city.buildings.push_back(b);
    return b;
}

}  // namespace

std::optional<Plaza> TakePlaza(City& city) {
    if (city.plazas.empty()) return std::nullopt;
    auto distance = [&](const Plaza& p) { return M3::Hypot(p.cx - city.def.dt.x, p.cz - city.def.dt.y); };
    auto nearest = std::min_element(city.plazas.begin(), city.plazas.end(),
                                    [&](const Plaza& a, const Plaza& b) { return distance(a) < distance(b); });
    // Copied out first, because the erase destroys the element that the iterator points to.
    Plaza taken = *nearest;
    city.plazas.erase(nearest);
    return taken;
}

std::string_view PickRoofTile(const City& city, std::string_view otherwise) {
    const std::vector<std::string>& tiles = city.def.theme->roofTiles;
    if (tiles.empty()) return R::Pick({otherwise});
    return R::Pick(tiles);
}

// Builds in the order of the key list, so a builder finds the city as the earlier ones left it.
// When tileLandmarks is set it replaces the theme's list altogether, even if it is empty. The
// bounds come last, once the landmarks are all listed.
void City::GenerateTheme() {
    for (const std::string& key : tileLandmarks ? *tileLandmarks : def.theme->landmarks)
        for (const SetPiece& piece : SET_PIECES)
            if (piece.key == key) piece.build(*this);

    // In tile mode only tiles with origin y 0 get the row; otherwise every tile would plant it
    // again.
    if (def.theme->trees == TreeStyle::Palm && (!tileMode || tileOrigin.y == 0)) PlantPalmsAlongWater(*this);

    // A landmark always stands inside the playfield, except for what lies far out on the water.
    for (const Building* b : landmarks) {
        bx0 = std::min(bx0, b->x - b->w / 2 - 12);
        bx1 = std::max(bx1, b->x + b->w / 2 + 12);
        bz0 = std::min(bz0, b->z - b->d / 2 - 12);
        // The cap applies to this landmark's reach before the maximum is taken, so it never pulls
        // bz1 back. At z 470 with depth 40 the reach is 502 and counts as 480.
        bz1 = std::max(bz1, std::min(b->z + b->d / 2 + 12, 480.0f));
    }
}

// Enters the building in both lists. The flags steer later steps: landmark keeps it from
// ClearBlock, noSplit keeps its chunks whole in SplitBuildings, and custom tells Piece to leave
// the grid alone.
Building* City::Landmark(std::string_view label, Fam fam, float cx, float cz, float w, float d, int nx, int nz,
                         int levels, bool custom) {
    Building* b = AddBuilding(*this, label, fam, cx, cz, w, d, nx, nz, levels);
    b->custom = custom;
    b->noSplit = true;
    b->plain = true;
    b->landmark = true;
    landmarks.push_back(b);
    return b;
}

// Fills a rectangle with equal cells, stretched to fit exactly: 21 wide with cell 4 gives 5 cells
// of 4.2. A side shorter than a cell still gets one.
Building* City::GridBuilding(std::string_view label, Fam fam, float x0, float z0, float x1, float z1, int L, float cell,
                             bool landmark, const std::function<bool(int ix, int iz, int l)>& keep) {
    float w = x1 - x0, d = z1 - z0;
    int nx = std::max(1, M3::RoundEven(w / cell)), nz = std::max(1, M3::RoundEven(d / cell));
    Building* b;
    if (landmark) {
        b = Landmark(label, fam, (x0 + x1) / 2, (z0 + z1) / 2, w, d, nx, nz, L, false);
        // The cells form a regular grid here, which is what SplitBuildings needs to cut them, so
        // the ban set by Landmark is lifted.
        b->noSplit = false;
    } else {
        b = AddBuilding(*this, label, fam, (x0 + x1) / 2, (z0 + z1) / 2, w, d, nx, nz, L);
        // The highest level that SplitBuildings counts into baseTotal: with four levels or more it
        // counts levels 0 and 1, with fewer only level 0.
        b->baseLvl = L > 3 ? 1 : 0;
    }
    ClearTrees(x0 - 2, z0 - 2, x1 + 2, z1 + 2);
    for (int l = 0; l < L; l++) {
        for (int iz = 0; iz < nz; iz++) {
            for (int ix = 0; ix < nx; ix++) {
                if (keep && !keep(ix, iz, l)) continue;
                // Levels are 6 high: level 2 has its middle at 15 and reaches from 12 to 18.
                Vec3 home = {x0 + (ix + 0.5f) * w / nx, 6 * l + 3, z0 + (iz + 0.5f) * d / nz};
                Piece(b, ix, iz, l, home, {w / (2 * nx), 3, d / (2 * nz)});
            }
        }
    }
    return b;
}

Chunk* City::Piece(Building* b, int ix, int iz, int l, const Vec3& home, const Vec3& half, Chunk* support) {
    Chunk* c = NewChunk(b, ix, iz, l, half.x, half.y, half.z, home, Families::Of(b->fam).rate);
    c->support = support;
    // For a custom building ix, iz and l are not used as an index, so they need not be cells of
    // its grid.
    if (!b->custom) b->grid[b->Cell(ix, iz, l)] = c;
    return c;
}

void City::Dress(DK kind, Chunk* host, const Vec3& pos, const Vec3& scale, std::string_view col, const Quat& rot,
                 const std::vector<Chunk*>& span, bool strict) {
    DressRec rec;
    rec.kind = kind;
    rec.host = host;
    // Applied from right to left: scale along the piece's own axes, then turn, then move. Another
    // order would skew the piece or swing it about the origin.
    rec.m = glm::translate(Mat4(1), pos) * glm::mat4_cast(rot) * glm::scale(Mat4(1), scale);
    rec.hasCol = !col.empty();
    if (rec.hasCol) rec.col = Col::Hex(col);
    rec.strict = strict;
    rec.span = span;
    dress.push_back(std::move(rec));
}

void City::Stone(Chunk* c, int v) { Face(c, Fam::Masonry, v); }

void City::ClearTrees(float x0, float z0, float x1, float z1) {
    std::erase_if(trees, [&](const Tree& t) { return t.x > x0 && t.x < x1 && t.z > z0 && t.z < z1; });
}

Area City::ClearBlock(float x, float z) {
    auto line = [](float v) {
        // A point beyond the grid takes the block at its edge, which also leaves room for the i +
        // 1 below.
        return std::clamp(static_cast<int>(std::floor((v + W::HALF) / W::PITCH)), 0, W::NB - 1);
    };
    int i = line(x), j = line(z);
    constexpr float MARGIN = W::STREET / 2;
    Area r = {W::ROADS[i] + MARGIN, W::ROADS[j] + MARGIN, W::ROADS[i + 1] - MARGIN, W::ROADS[j + 1] - MARGIN};

    auto cleared = [&r](const Building* b) {
        return !b->via && !b->landmark && b->x >= r.x0 && b->x <= r.x1 && b->z >= r.z0 && b->z <= r.z1;
    };
    // Chunks and roof plans go along with their buildings, or the city would keep pieces of
    // buildings it no longer lists.
    std::erase_if(chunks, [&](const Chunk* c) { return cleared(c->bld); });
    std::erase_if(roofPlan, [&](const RoofPlan& plan) { return cleared(plan.chunk->bld); });
    std::erase_if(buildings, cleared);

    auto inside = [&r](float px, float pz) { return px > r.x0 && px < r.x1 && pz > r.z0 && pz < r.z1; };
    std::erase_if(lotSurfaces, [&](const Vec4& lot) { return inside(lot.x, lot.y); });
    std::erase_if(lotLines, [&](const LotLine& line) { return inside(line.x, line.z); });
    std::erase_if(parkCars, [&](const ParkCar& car) { return inside(car.x, car.z); });
    ClearTrees(r.x0 + 1, r.z0 + 1, r.x1 - 1, r.z1 - 1);
    return r;
}

// Finds what a piece at x, z could rest on: chunks with nothing in the cell above whose footprint
// overlaps the rectangle, nearest first. Half widths of 2 and 3 need middles less than 4.7 apart.
// The list may be empty.
std::vector<Chunk*> City::TopsUnder(const Building* b, float x, float z, float hx, float hz) {
    constexpr float OVERLAP = 0.3f;  // less than this is only a touch
    std::vector<Chunk*> tops;
    for (Chunk* c : b->chunks)
        if (!b->At(c->ix, c->iz, c->lvl + 1) && std::abs(c->home.x - x) < c->hx + hx - OVERLAP &&
            std::abs(c->home.z - z) < c->hz + hz - OVERLAP)
            tops.push_back(c);
    auto distance = [&](const Chunk* c) { return M3::Hypot(c->home.x - x, c->home.z - z); };
    std::stable_sort(tops.begin(), tops.end(), [&](Chunk* a, Chunk* b) { return distance(a) < distance(b); });
    return tops;
}

}  // namespace vantorel
