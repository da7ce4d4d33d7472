// The great square of the lagoon's capital: its paving, the arcades and the library, the domed exchange, the ducal
// palace and the towers.
#include <algorithm>
#include <cmath>
#include <vector>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/SetPieces.h"

namespace vantorel {
namespace {

struct Block {
    int column, row;

    Vec2 Centre() const { return {W::ROADS[column] + W::PITCH / 2, W::ROADS[row] + W::PITCH / 2}; }
};

// What is left of the slabs around a rectangle: two surfaces at one height would flicker.
void CutSlabs(City& city, const Area& r) {
    std::vector<Slab> rest;
    for (const Slab& slab : city.slabs) {
        const float x0 = slab.cx - slab.w / 2, x1 = slab.cx + slab.w / 2;
        const float z0 = slab.cz - slab.d / 2, z1 = slab.cz + slab.d / 2;
        const auto keep = [&](float xa, float xb, float za, float zb) {
            if (xa < xb && za < zb) rest.push_back({(xa + xb) / 2, (za + zb) / 2, xb - xa, zb - za, slab.type});
        };
        const float left = M3::Clamp(r.x0, x0, x1), right = M3::Clamp(r.x1, x0, x1);
        keep(x0, left, z0, z1);
        keep(right, x1, z0, z1);
        keep(left, right, z0, std::min(r.z0, z1));
        keep(left, right, std::max(r.z1, z0), z1);
    }
    city.slabs = std::move(rest);
}

void Pave(City& city, const Area& r) {
    CutSlabs(city, r);
    city.slabs.push_back({(r.x0 + r.x1) / 2, (r.z0 + r.z1) / 2, r.x1 - r.x0, r.z1 - r.z0, Slab::Plaza});
    city.squares.push_back({r.x0, r.z0, r.x1, r.z1});
    city.ClearTrees(r.x0, r.z0, r.x1, r.z1);
}

// The square has taken the plazas that bell towers stand on; one dry block becomes a plaza for them.
void OpenPlazaElsewhere(City& city) {
    for (Block block : {Block{4, 2}, Block{1, 0}, Block{4, 0}, Block{2, 2}}) {
        Vec2 c = block.Centre();
        constexpr float HALF = W::BLOCK / 2;
        if (city.water->Near(c.x - HALF + 1, c.y - HALF + 1, c.x + HALF - 1, c.y + HALF - 1, 0)) continue;
        city.ClearBlock(c.x, c.y);
        for (Slab& slab : city.slabs)
            if (std::abs(slab.cx - c.x) < 1 && std::abs(slab.cz - c.y) < 1) slab.type = Slab::Plaza;
        city.plazas.push_back({c.x, c.y, HALF, HALF});
        return;
    }
}

}  // namespace

void City::Piazza() {
    for (Block block : {Block{2, 4}, Block{3, 4}, Block{3, 5}, Block{4, 4}, Block{4, 5}}) {
        Vec2 c = block.Centre();
        Area r = ClearBlock(c.x, c.y);
        auto inside = [&](const auto& item) {
            return item.cx > r.x0 && item.cx < r.x1 && item.cz > r.z0 && item.cz < r.z1;
        };
        std::erase_if(plazas, inside);
        if (block.column <= 3) std::erase_if(slabs, inside);
    }
    Pave(*this, {-41.5f, 50.5f, 52, 98});
    Pave(*this, {4.5f, 98, 52, 160});

    GridBuilding(L::N("Arcades"), Fam::Arcade, -40, 52.5f, 40, 62, 3, 10, false)->variant = 0;
    GridBuilding(L::N("Library"), Fam::Arcade, 6.5f, 99.5f, 18, 131, 2, 10.5f, false)->variant = 3;
    ClockTower(46, 57.2f, 5, 4);
    Exchange(69, 69);
    DucalPalace(52.5f, 99.5f, 86, 143);
    BellTower(23, 91, 12, L::N("Great bell tower"), 0, 5)->bld->color = Col::Hex("#9a5a46");
    if (plazas.empty()) OpenPlazaElsewhere(*this);
}

// A full ground floor under a cross, with a great dome over the middle and a smaller one over each arm.
void City::Exchange(float cx, float cz) {
    constexpr float CELL = 10.67f, TOP = 12;
    constexpr const char *LEAD = "#7b8791", *PLASTER = "#eadfc9";
    Building* b = GridBuilding(L::N("Exchange"), Fam::Arcade, cx - 16, cz - 16, cx + 16, cz + 16, 2, CELL, true,
                               [](int ix, int iz, int l) { return l == 0 || ix == 1 || iz == 1; });
    b->color = Col::Hex("#efe3cc");
    b->variant = 3;
    for (Chunk* c : b->chunks) Stone(c, c->lvl == 0 ? 3 : 2);

    auto dome = [&](float x, float z, float r) {
        std::vector<Chunk*> roof = TopsUnder(b, x, z, r, r);
        if (roof.empty()) return;
        auto put = [&](DK kind, float y, const Vec3& size, const char* color) {
            Dress(kind, roof[0], {x, y, z}, size, color, Quat(1, 0, 0, 0), roof);
        };
        put(DK::drum, TOP, {0.94f * r, 0.45f * r, 0.94f * r}, PLASTER);
        put(DK::dome, TOP + 0.45f * r, {r, 1.3f * r, r}, LEAD);
        put(DK::drum, TOP + 1.75f * r - 0.2f, {0.16f * r, 0.34f * r, 0.16f * r}, PLASTER);
        put(DK::cap, TOP + 2.09f * r - 0.2f, {0.2f * r, 0.26f * r, 0.2f * r}, LEAD);
        put(DK::ball, TOP + 2.35f * r, Vec3(0.22f + 0.05f * r), "#e2bf57");
    };
    dome(cx, cz, 5.4f);
    dome(cx - CELL, cz, 4.2f);
    dome(cx + CELL, cz, 4.2f);
    dome(cx, cz - CELL, 4.2f);
    dome(cx, cz + CELL, 4.2f);

    for (Chunk* c : b->chunks) {
        float x = c->home.x, z = c->home.z;
        if (c->lvl == 1)
            Dress(DK::ledge, c, {x, 12.12f, z}, {2 * c->hx + 0.3f, 0.24f, 2 * c->hz + 0.3f}, LEAD);
        else if (!b->At(c->ix, c->iz, 1))
            Dress(DK::hip, c, {x, 6, z}, {2 * c->hx + 0.4f, 2.2f, 2 * c->hz + 0.4f}, LEAD);
    }
}

// Four wings around a courtyard, with merlons along the eaves.
void City::DucalPalace(float x0, float z0, float x1, float z1) {
    constexpr float TOP = 18;
    Building* b = GridBuilding(L::N("Ducal palace"), Fam::Ducal, x0, z0, x1, z1, 3, 11, true,
                               [](int ix, int iz, int) { return ix != 1 || (iz != 1 && iz != 2); });
    b->variant = 0;
    for (Chunk* c : b->chunks) {
        if (c->lvl == 0) c->varX = 3;
        if (c->lvl == 2) c->varX = c->ix == b->nx / 2 && c->iz == b->nz - 1 ? 1 : 2;  // the great balcony
    }

    auto wingRoof = [&](const Area& r) {
        float cx = (r.x0 + r.x1) / 2, cz = (r.z0 + r.z1) / 2, w = r.x1 - r.x0, d = r.z1 - r.z0;
        std::vector<Chunk*> roof = TopsUnder(b, cx, cz, w / 2 - 0.5f, d / 2 - 0.5f);
        if (roof.empty()) return;
        Dress(DK::hip, roof[0], {cx, TOP, cz}, {w + 0.6f, 0.24f * std::min(w, d), d + 0.6f}, "#8e949a",
              Quat(1, 0, 0, 0), roof);
    };
    float f = (x1 - x0) / b->nx, g = (z1 - z0) / b->nz;
    wingRoof({x0, z0, x0 + f, z1});
    wingRoof({x0 + f, z1 - g, x1, z1});
    wingRoof({x1 - f, z0, x1, z1 - g});
    wingRoof({x0 + f, z0, x1 - f, z0 + g});

    auto merlons = [&](Vec2 from, Vec2 to) {
        Vec2 way = to - from;
        int count = static_cast<int>(std::floor(glm::length(way) / 1.9f));
        bool alongX = std::abs(way.x) > std::abs(way.y);
        for (int i = 0; i <= count; i++) {
            Vec2 p = from + way * ((i + 0.5f) / (count + 1));
            std::vector<Chunk*> roof = TopsUnder(b, p.x, p.y, 0.35f, 0.35f);  // whatever the point lies on
            if (roof.empty()) continue;
            Vec3 size = alongX ? Vec3(0.8f, 1.1f, 0.3f) : Vec3(0.3f, 1.1f, 0.8f);
            Dress(DK::merlon, roof[0], {p.x, TOP + 0.55f, p.y}, size, "#f7f3ec");
        }
    };
    Area eaves = {x0 + 0.15f, z0 + 0.15f, x1 - 0.15f, z1 - 0.15f};
    merlons({eaves.x0, eaves.z1}, {eaves.x1, eaves.z1});
    merlons({eaves.x0, eaves.z0}, {eaves.x0, eaves.z1});
    merlons({eaves.x0, eaves.z0}, {eaves.x1, eaves.z0});
    merlons({eaves.x1, eaves.z0}, {eaves.x1, eaves.z1});
}

}  // namespace vantorel
