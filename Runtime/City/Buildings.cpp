// Buildings: a rectangle cut into a grid of chunks, the shape of its footprint, its colour and roof props.
#include <algorithm>
#include <cmath>
#include <cstdint>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"

namespace vantorel {

namespace {

int CellsAcross(float side) { return side >= 21 ? 3 : side >= 9 ? 2 : 1; }

int Band(int levels) { return levels > 7 ? 0 : levels > 4 ? 1 : levels > 2 ? 2 : 3; }

const Styles& DefaultStyles() {
    using enum Fam;
    static const Styles styles = {{
        {{Curtain, 0.34f}, {Office, 0.55f}, {Metal, 0.77f}, {Deco, 1}},
        {{Office, 0.2f}, {Metal, 0.38f}, {Curtain, 0.56f}, {Brutal, 0.74f}, {Deco, 0.88f}, {Res, 1}},
        {{Res, 0.34f}, {Brick, 0.58f}, {Brutal, 0.8f}, {Office, 1}},
        {{Brick, 0.6f}, {Res, 1}},
    }};
    return styles;
}

float Scatter(std::uint32_t h) {
    h ^= h >> 13;
    h *= 1540483477u;
    return static_cast<float>((h & 0xFFFFFF) ^ (h >> 15)) * 0x1p-24f;
}

// Roof props of a building whose chunks stand.
struct RoofPlanner {
    City& city;
    std::vector<Chunk*> tops;  // of the columns that have any chunk
    Chunk* crown = nullptr;    // the first of the highest tops

    RoofPlanner(City& city, const Building* b) : city(city) {
        for (int iz = 0; iz < b->nz; ++iz)
            for (int ix = 0; ix < b->nx; ++ix)
                for (int l = b->levels - 1; l >= 0; --l)
                    if (Chunk* c = b->At(ix, iz, l)) {
                        tops.push_back(c);
                        if (!crown || c->lvl > crown->lvl) crown = c;
                        break;
                    }
    }

    void Put(RoofPlan::Kind kind, Chunk* c, float spread) {
        float x = R::Range(-c->hx, c->hx) * spread;
        float z = R::Range(-c->hz, c->hz) * spread;
        float yaw = R::Pick({0.0f, M3::PI / 2, M3::PI, -M3::PI / 2});
        yaw += R::Range(-0.08f, 0.08f);
        city.roofPlan.push_back({kind, c, {x, c->hy, z}, yaw});
    }

    void PutAnywhere(RoofPlan::Kind kind, float spread) {
        Chunk* top = R::Pick(tops);
        Put(kind, top, spread);
    }
};

void PlanRoof(City& city, const Building* b) {
    Fam fam = b->fam;
    int levels = b->levels;
    RoofPlanner roof(city, b);
    if (fam <= Fam::Civil) {
        if (levels >= 8 && (fam == Fam::Office || fam == Fam::Curtain || fam == Fam::Deco)) {
            if (R::Chance(0.75f)) roof.Put(RoofPlan::spire, roof.crown, 0);
        } else if (levels >= 2 && (fam == Fam::Res || fam == Fam::Brick)) {
            if (R::Chance(0.5f)) roof.PutAnywhere(RoofPlan::tower, 0.3f);
        }
        if (fam != Fam::Curtain && R::Chance(0.7f))
            for (int n = R::Int(3) + 1; n > 0; --n) roof.PutAnywhere(RoofPlan::ac, 0.55f);
        if (levels >= 2 && levels <= 5 && R::Chance(0.18f)) roof.PutAnywhere(RoofPlan::board, 0.1f);
    } else if (fam == Fam::Painted) {
        if (levels >= 3 && R::Chance(0.3f)) roof.PutAnywhere(RoofPlan::tower, 0.3f);
    } else if (fam == Fam::Neon) {
        if (levels >= 10 && R::Chance(0.55f)) roof.Put(RoofPlan::spire, roof.crown, 0);
        if (levels >= 3 && R::Chance(0.5f)) roof.PutAnywhere(RoofPlan::board, 0.1f);
        if (R::Chance(0.55f))
            for (int n = R::Int(2) + 1; n > 0; --n) roof.PutAnywhere(RoofPlan::ac, 0.55f);
    }
}

}  // namespace

float City::Hash01(float x, float z, int salt) {
    auto snap = [](float w) { return static_cast<std::uint32_t>(M3::RoundEven(8 * w)); };
    return Scatter(snap(x) * 73856093u ^ static_cast<std::uint32_t>(salt) * 83492791u ^ snap(z) * 19349663u);
}

float City::H01(int a, int b, int c, int salt) {
    return Scatter(static_cast<std::uint32_t>(a) * 73856093u ^ static_cast<std::uint32_t>(b) * 19349663u ^
                   static_cast<std::uint32_t>(c) * 83492791u ^ static_cast<std::uint32_t>(salt) * 2654435761u);
}

Fam City::ChooseFam(int levels) { return FamOf(levels, R::Value()); }

Fam City::FamOf(int levels, float chance) const {
    const CityDef& town = tileDef ? *tileDef : def;
    const std::vector<FamShare>& band = (town.styles ? *town.styles : DefaultStyles())[Band(levels)];
    for (const FamShare& share : band)
        if (chance < share.below) return share.fam;
    return band.back().fam;
}

Building* City::MakeBuilding(float x0, float z0, float x1, float z1, int levels, Fam fam, bool shaped) {
    const FamDef& family = Families::Of(fam);
    Building* b = stock->NewBuilding();
    b->x = (x0 + x1) / 2;
    b->z = (z0 + z1) / 2;
    b->w = x1 - x0;
    b->d = z1 - z0;
    b->nx = CellsAcross(b->w);
    b->nz = CellsAcross(b->d);
    b->levels = levels;
    b->fam = fam;
    b->baseLvl = levels > 3 ? 1 : 0;
    b->grid.resize(b->nx * b->nz * levels);

    Color paint = Col::Hex(R::Pick(family.pal));
    float hue = R::Range(-0.01f, 0.01f);
    float saturation = R::Range(-0.03f, 0.03f);
    float lightness = R::Range(-0.04f, 0.04f);
    b->color = Col::OffsetHSL(paint, hue, saturation, lightness);

    if (def.shapes && shaped) {
        b->shape = PickShape(fam, b->nx, b->nz, levels, Hash01(b->x, b->z, 1));
        b->corner = static_cast<int>(Hash01(b->x, b->z, 2) * 4) & 3;
    }

    float cw = b->w / static_cast<float>(b->nx), cd = b->d / static_cast<float>(b->nz);
    for (int l = 0; l < levels; ++l)
        for (int iz = 0; iz < b->nz; ++iz)
            for (int ix = 0; ix < b->nx; ++ix) {
                if (Carved(fam, b->shape, b->corner, l, ix, iz, levels, b->nx, b->nz)) continue;
                Vec3 home(x0 + cw * (static_cast<float>(ix) + 0.5f), W::CH * static_cast<float>(l) + W::CH / 2,
                          z0 + cd * (static_cast<float>(iz) + 0.5f));
                b->grid[b->Cell(ix, iz, l)] = NewChunk(b, ix, iz, l, cw / 2, W::CH / 2, cd / 2, home, family.rate);
            }
    PlanRoof(*this, b);
    buildings.push_back(b);

    if (b->shape == Shape::Court && def.theme && def.theme->trees == TreeStyle::Palm)
        AddTree(b->x, b->z, R::Range(0.7f, 0.85f));
    return b;
}

Chunk* City::NewChunk(Building* b, int ix, int iz, int l, float hx, float hy, float hz, const Vec3& home, float rate) {
    Chunk* c = stock->NewChunk(b);
    c->ix = ix;
    c->iz = iz;
    c->lvl = l;
    c->hx = hx;
    c->hy = hy;
    c->hz = hz;
    c->r = c->pr = M3::Hypot(hx, hy, hz);
    c->home = c->pos = home;
    float volume = 8 * hx * hy * hz;
    c->value = volume * rate * R::Range(0.85f, 1.15f);
    c->mass = std::min(volume * 0.012f, 8.0f);
    b->chunks.push_back(c);
    b->total++;
    b->value += c->value;
    if (l <= b->baseLvl) b->baseTotal++;
    chunks.push_back(c);
    return c;
}

Shape City::PickShape(Fam fam, int nx, int nz, int L, float u) {
    if (nx < 2 || nz < 2) return Shape::None;
    bool square = nx == 3 && nz == 3;
    switch (fam) {
        case Fam::Office:
        case Fam::Curtain:
        case Fam::Metal:
        case Fam::Deco:
            if (square && L > 7) return Shape::None;
            if (L >= 5 && u < 0.3f) return Shape::Podium;
            if (L > 5 && square && u < 0.45f) return Shape::Setback;
            return u < 0.6f ? Shape::Notch : Shape::None;
        case Fam::Brutal:
        case Fam::Res:
        case Fam::Brick:
            if (square && u < 0.22f) return Shape::L;
            if (L >= 3 && u < 0.4f) return Shape::Stepped;
            return u < 0.62f ? Shape::Notch : Shape::None;
        case Fam::Adobe:
            if (square && L <= 3 && u < 0.75f) return Shape::Court;
            if (L >= 2 && u < 0.75f) return Shape::Stepped;
            if (u < 0.9f) return Shape::Notch;
            return square ? Shape::L : Shape::None;
        case Fam::Painted:
            return u < 0.2f ? Shape::Notch : Shape::None;
        case Fam::Neon:
            if (L >= 5 && u < 0.25f) return Shape::Podium;
            if (L > 2 && u < 0.4f) return Shape::Stepped;
            return u < 0.6f ? Shape::Notch : Shape::None;
        case Fam::Palazzo:
            if (square && L <= 3 && u < 0.4f) return Shape::Court;
            if (square && u < 0.55f) return Shape::L;
            return u < 0.7f ? Shape::Notch : Shape::None;
        case Fam::Isle:
            return u < 0.3f ? Shape::Notch : Shape::None;
        case Fam::Kiln:
            if (square && u < 0.5f) return Shape::L;
            return u < 0.4f ? Shape::Notch : Shape::None;
        default:
            return Shape::None;
    }
}

bool City::Carved(Fam fam, Shape shape, int corner, int l, int ix, int iz, int L, int nx, int nz) {
    int cx = corner & 1 ? nx - 1 : 0, cz = corner & 2 ? nz - 1 : 0;
    bool centre = ix == 1 && iz == 1;
    bool diagonal = ix != 1 && iz != 1;
    auto from = [L](float share) { return static_cast<int>(std::floor(share * static_cast<float>(L))); };
    switch (shape) {
        case Shape::Notch:
            return ix == cx && iz == cz;
        case Shape::L:
            return ix != cx && iz != cz;
        case Shape::Podium:
            return l >= (L > 7 ? 2 : 1) && !(nx == 3 ? centre : ix == cx && iz == cz);
        case Shape::Stepped: {
            int n = corner & 1 ? nz : nx;
            int p = corner & 1 ? iz : ix;
            if (corner & 2) p = n - 1 - p;
            return p != n - 1 && l >= std::max(1, L / n) * (p + 1);
        }
        case Shape::Setback:
            return l >= from(0.65f) && !centre;
        case Shape::Court:
            return centre;
        case Shape::None:
            break;
    }
    // Unshaped towers still have the crown of their family.
    if (nx == 3 && nz == 3) {
        if (fam == Fam::Office && L >= 8) return l >= L - 2 && !centre;
        if (fam == Fam::Deco && L >= 6) return l >= from(0.85f) ? !centre : l >= from(0.6f) && diagonal;
        if (fam == Fam::Curtain && L >= 6) return (l >= 2 && iz == 0) || (ix == 0 && l >= from(0.75f));
        if (fam == Fam::Metal && L >= 6) return l >= from(0.7f) && diagonal;
        return false;
    }
    return (fam == Fam::Curtain || fam == Fam::Metal) && L >= 7 && nx >= 2 && nz >= 2 && ix == 0 && iz == 0 &&
           l >= from(0.7f);
}

void City::AddTree(float x, float z, float s) { trees.push_back({.x = x, .z = z, .s = s, .rot = R::Range(0, 6.28f)}); }

void City::DropRoofPlans(const Building* b) {
    std::erase_if(roofPlan, [b](const RoofPlan& plan) { return plan.chunk->bld == b; });
}

}  // namespace vantorel
