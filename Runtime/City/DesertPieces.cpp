// The pyramids, the sphinx and the bazaars of the desert, and the white tower of the bay.
#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"

namespace vantorel {

// n cells a side at the foot, one less on every side with each level.
void City::Pyramid(float cx, float cz, int n, std::string_view label) {
    constexpr float CELL = 5.9f;
    float side = CELL * n;
    int levels = (n + 1) / 2, middle = n / 2;
    Building* b = Landmark(label, Fam::Sand, cx, cz, side, side, n, n, levels, false);
    b->mound = true;
    for (int l = 0; l < levels; l++) {
        for (int iz = 0; iz < n; iz++) {
            for (int ix = 0; ix < n; ix++) {
                if (std::max(std::abs(ix - middle), std::abs(iz - middle)) > middle - l) continue;
                Vec3 home = {cx - side / 2 + (ix + 0.5f) * CELL, 6 * l + 3, cz - side / 2 + (iz + 0.5f) * CELL};
                Piece(b, ix, iz, l, home, {CELL / 2, 3, CELL / 2});
            }
        }
    }
}

// Lies along z and looks toward the water.
void City::Sphinx(float cx, float cz) {
    Building* b = Landmark(L::N("Sphinx"), Fam::Sand, cx, cz + 2, 14, 38, 1, 1, 4, true);
    b->mound = true;
    Chunk* body[2][4];
    for (int ix = 0; ix < 2; ix++)
        for (int iz = 0; iz < 4; iz++)
            body[ix][iz] = Piece(b, ix, iz, 0, {cx - 2.6f + 5.2f * ix, 2.6f, cz - 12 + 5.6f * iz}, {2.6f, 2.6f, 2.8f});
    for (int ix = 0; ix < 2; ix++)
        for (int iz = 0; iz < 2; iz++)
            Piece(b, ix, iz, 1, {cx - 2.4f + 4.8f * ix, 6.8f, cz - 12 + 5.4f * iz}, {2.4f, 1.6f, 2.7f}, body[ix][iz]);
    for (int ix = 0; ix < 2; ix++) Piece(b, ix, 4, 0, {cx - 3.3f + 6.6f * ix, 1.2f, cz + 13.2f}, {1.5f, 1.2f, 3.6f});
    Chunk* chest = Piece(b, 0, 3, 1, {cx, 7.6f, cz + 4.6f}, {3.6f, 2.4f, 2.6f}, body[0][3]);
    Chunk* head = Piece(b, 0, 3, 2, {cx, 12.2f, cz + 5.2f}, {2.4f, 2.2f, 2.3f}, chest);
    Piece(b, 0, 3, 3, {cx, 15.1f, cz + 4.6f}, {3.1f, 0.7f, 2.2f}, head);
}

// The last two plazas each become a lane between two market halls.
void City::Bazaars() {
    size_t count = std::min<size_t>(2, plazas.size());
    for (size_t i = 0; i < count; i++) {
        Plaza p = plazas.back();
        plazas.pop_back();
        ClearTrees(p.cx - p.hw, p.cz - p.hd, p.cx + p.hw, p.cz + p.hd);
        for (int side = -1; side <= 1; side += 2) {
            float z0 = side < 0 ? p.cz - 13 : p.cz + 2.5f;
            Building* hall = MakeBuilding(p.cx - 14, z0, p.cx + 14, z0 + 10.5f, 2, Fam::Adobe, false);
            hall->plain = true;
            hall->label = L::N("Bazaar");
            hall->variant = 0;
            hall->awnings = true;
            bazaars.push_back(hall);
            float s = R::Range(0.9f, 1.05f);
            AddTree(p.cx + 15.5f * side, p.cz, s);
        }
    }
}

// A slender white spire of a tower, with fewer and smaller cells the higher it gets.
void City::PyramidTower() {
    constexpr int LEVELS = 18;
    Area r = ClearBlock(def.dt.x, def.dt.y);
    float cx = (r.x0 + r.x1) / 2, cz = (r.z0 + r.z1) / 2;
    float foot = std::min(r.x1 - r.x0, r.z1 - r.z0) / 2 - 3;
    Building* b = Landmark(PyramidTowerLabel, Fam::Office, cx, cz, 2 * foot, 2 * foot, 1, 1, LEVELS, true);
    b->baseLvl = 1;
    b->variant = 2;
    b->color = Col::Hex("#eceff1");

    std::vector<Chunk*> below, level;
    for (int l = 0; l < LEVELS; l++) {
        float half = foot + (2.2f - foot) * (static_cast<float>(l) / (LEVELS - 1));
        int cells = std::max(1, static_cast<int>(std::ceil(half / 3.7f)));
        float w = half / cells;  // half size of a cell
        level.clear();
        for (int iz = 0; iz < cells; iz++) {
            for (int ix = 0; ix < cells; ix++) {
                Vec3 home = {cx - half + w * (2 * ix + 1), 6 * l + 3, cz - half + w * (2 * iz + 1)};
                Chunk* support = nullptr;
                float best = std::numeric_limits<float>::max();
                for (Chunk* c : below) {
                    float distance = std::abs(c->home.x - home.x) + std::abs(c->home.z - home.z);
                    if (distance >= best) continue;
                    best = distance;
                    support = c;
                }
                level.push_back(Piece(b, ix, iz, l, home, {w - 0.01f, 3, w - 0.01f}, support));
            }
        }
        below = level;
    }
    roofPlan.push_back({RoofPlan::spire, below[0], {0, below[0]->hy, 0}, 0});
}

}  // namespace vantorel
