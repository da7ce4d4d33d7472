// The road from a definition to a whole city, and the grid of 6 × 6 blocks.
#include <algorithm>
#include <cmath>
#include <vector>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"

namespace vantorel {

namespace {

constexpr float BLOCK_INSET = 2.5f;  // from a block's edge to its lots
constexpr float LOT_GAP = 3;

float Middle(float a, float b) { return (a + b) / 2; }

// Cuts a rectangle into nx × nz lots with gaps between them, column by column.
std::vector<Area> Cut(const Area& a, int nx, int nz, float gap) {
    float w = (a.x1 - a.x0 - gap * static_cast<float>(nx - 1)) / static_cast<float>(nx);
    float d = (a.z1 - a.z0 - gap * static_cast<float>(nz - 1)) / static_cast<float>(nz);
    std::vector<Area> lots;
    for (int i = 0; i < nx; ++i)
        for (int j = 0; j < nz; ++j) {
            float x = a.x0 + (w + gap) * static_cast<float>(i), z = a.z0 + (d + gap) * static_cast<float>(j);
            lots.push_back({x, z, x + w, z + d});
        }
    return lots;
}

std::vector<Area> CutWaterBlock(const Area& a, float t, bool waterside) {
    float k = R::Value();
    if (waterside) return Cut(a, 3, 3, LOT_GAP);
    int nx = t < 0.18f ? 1 : t < 0.68f ? 2 : 3;
    int nz = t < 0.18f && k < 0.6f ? 1 : k < 0.55f ? 2 : 3;
    return Cut(a, nx, nz, LOT_GAP);
}

std::vector<Area> CutBlock(const Area& a, float t, float density) {
    if (density > 6.5f && t < 0.45f) return {a};
    if (t < 0.72f) {
        if (R::Chance(0.5f)) {
            float m = Middle(a.x0, a.x1) + R::Range(-3, 3);
            return {{a.x0, a.z0, m - LOT_GAP / 2, a.z1}, {m + LOT_GAP / 2, a.z0, a.x1, a.z1}};
        }
        float m = Middle(a.z0, a.z1) + R::Range(-3, 3);
        return {{a.x0, a.z0, a.x1, m - LOT_GAP / 2}, {a.x0, m + LOT_GAP / 2, a.x1, a.z1}};
    }
    float mx = Middle(a.x0, a.x1), mz = Middle(a.z0, a.z1), half = LOT_GAP / 2;
    return {{a.x0, a.z0, mx - half, mz - half},
            {mx + half, a.z0, a.x1, mz - half},
            {a.x0, mz + half, mx - half, a.z1},
            {mx + half, mz + half, a.x1, a.z1}};
}

// A share of the density, drawn as v in [0, 1), as whole levels.
int Levels(float density, float low, float span, float v, int cap) {
    int levels = static_cast<int>(std::floor(density * (low + span * v) + 0.5f));
    return std::max(1, std::min(levels, cap));
}

}  // namespace

City::City(CityDef def)
    : def(std::move(def)),
      AtlasFams(Families::Classic.begin(), Families::Classic.end()),
      stock(std::make_shared<CityStock>()) {}

City::City() : City(Cities()[1]) {}

City::~City() = default;

void City::Generate() {
    if (def.endless && !tileMode) {
        GenerateEndless();
        return;
    }
    if (def.layout == Layout::Village) {
        GenerateVillage();
        if (def.canals && !tileMode) VillageWater();
        if (def.theme) GenerateTheme();
        if (water) FinishWater();
        Finish();
        return;
    }
    if (def.avenue) LayAvenue();
    if (def.canals) {
        if (tileMode)
            water = EndlessWater();
        else
            PlanWater();
    }
    for (int i = 0; i < W::NB; ++i)
        for (int j = 0; j < W::NB; ++j) GenerateBlock(i, j);
    if (def.via) LayVia();
    if (!water) PlantStreets();
    LayBorder();
    if (def.theme) GenerateTheme();
    if (def.countryside) GenerateCountryside();
    if (water) FinishWater();
    Finish();
}

void City::GenerateBlock(int i, int j) {
    constexpr float street = W::STREET / 2;
    Area block{W::ROADS[i] + street, W::ROADS[j] + street, W::ROADS[i + 1] - street, W::ROADS[j + 1] - street};
    float cx = Middle(block.x0, block.x1), cz = Middle(block.z0, block.z1);
    Density here;
    if (density) {
        here = density(cx + tileOrigin.x, cz + tileOrigin.y);
    } else {
        here.dist = M3::Hypot(cx - def.dt.x, cz - def.dt.y);
        float q = here.dist / def.spread;
        here.levels = def.bse0 + def.peak * std::exp(-(q * q));
    }

    // Every city has a park in the middle of its waterfront and at least one plaza; a tile needs neither.
    bool park = (here.dist > 70 && R::Chance(def.park)) || (i == 2 && j == 5 && !tileMode);
    bool plaza = !park && ((here.dist < 100 && std::ssize(plazas) < def.plazaMax && R::Chance(def.plaza)) ||
                           (i == 3 && j == 3 && !tileMode && plazas.empty()));

    bool waterside = BlockCut(block.x0, block.z0, block.x1, block.z1);
    if (!waterside) {
        slabs.push_back({cx, cz, W::BLOCK, W::BLOCK, park ? Slab::Park : plaza ? Slab::Plaza : Slab::Pavement});
        if (plaza) {
            plazas.push_back({cx, cz, W::BLOCK / 2, W::BLOCK / 2});
            for (int n = 0; n < 10; ++n) {
                float a = static_cast<float>(n) / 10 * M3::TAU + 0.3f;
                AddTree(cx + 13 * std::sin(a), cz + 13 * std::cos(a), R::Range(0.7f, 0.9f));
            }
            return;
        }
        if (park) {
            for (int n = 0; n < 26; ++n) {
                float x = R::Range(block.x0 + 3, block.x1 - 3);
                float z = R::Range(block.z0 + 3, block.z1 - 3);
                AddTree(x, z, R::Range(0.8f, 1.35f));
            }
            return;
        }
    }
    Area lots{block.x0 + BLOCK_INSET, block.z0 + BLOCK_INSET, block.x1 - BLOCK_INSET, block.z1 - BLOCK_INSET};
    float t = R::Value();
    if (def.industrial && here.levels < 6)
        BuildIndustry(lots);
    else if (def.loose)
        BuildLoose(lots, t, here.levels);
    else
        BuildLots(water ? CutWaterBlock(lots, t, waterside) : CutBlock(lots, t, here.levels), here.levels);
}

void City::BuildIndustry(Area a) {
    if (water) {
        if (!DryRect(a.x0, a.z0, a.x1, a.z1, def.canals->docks ? 9 : def.canals->quay)) return;
        if (a.x1 - a.x0 < 26 || a.z1 - a.z0 < 26) {
            int levels = R::Int(2) + 1;
            MakePlain(a.x0, a.z0, a.x1, a.z1, levels, R::Chance(0.6f) ? Fam::Metal : Fam::Brutal);
            return;
        }
    }
    IndustrialBlock(a.x0, a.z0, a.x1, a.z1);
}

void City::BuildLoose(const Area& a, float t, float density) {
    int n = t < 0.4f ? 1 : t < 0.7f ? 2 : 3;
    int cap = n == 2 ? def.maxLv : 3;
    std::vector<Area> lots = Cut(a, n, n, n == 2 ? 3.5f : 3);
    if (n == 3) std::erase_if(lots, [](const Area&) { return R::Chance(0.14f); });
    for (const Area& lot : lots) {
        if (!lanes.empty() && OffAvenue(lot.x0, lot.z0, lot.x1, lot.z1)) continue;
        int levels = Levels(density, 0.5f, 0.6f, R::Value(), cap);
        Fam fam = ChooseFam(levels);
        Building* b = MakeBuilding(lot.x0, lot.z0, lot.x1, lot.z1, levels, fam, true);
        if (fam == Fam::Adobe && levels == 1) b->awnings = R::Chance(0.5f);
    }
}

void City::BuildLots(std::vector<Area> lots, float density) {
    std::erase_if(lots, [this](const Area& lot) {
        return (!lanes.empty() && OffAvenue(lot.x0, lot.z0, lot.x1, lot.z1)) ||
               (water && water->Near(lot.x0, lot.z0, lot.x1, lot.z1, def.canals->quay));
    });
    for (const Area& lot : lots) {
        int levels = Levels(density, 0.5f, 0.7f, R::Value(), def.maxLv);
        if (density < 6 && lots.size() > 1 && R::Chance(def.parking) && lot.x1 - lot.x0 > 9 && lot.z1 - lot.z0 > 13) {
            MakeLot(lot.x0, lot.z0, lot.x1, lot.z1);
            continue;
        }
        bool shop = !water && levels <= 2 && R::Chance(0.5f);
        if (shop) levels = 1;
        Fam fam = shop ? Fam::Shop : ChooseFam(levels);
        MakeBuilding(lot.x0, lot.z0, lot.x1, lot.z1, levels, fam, true);
    }
}

void City::PlantStreets() {
    constexpr float kerb = 7.6f;  // from the road line
    auto plant = [this](float x, float z, float s) {
        if (lanes.empty() || LaneGap(x, z) > 1) AddTree(x, z, 0.55f + 0.17f * s);
    };
    for (float road : W::ROADS)
        for (float side : {-1.0f, 1.0f})
            for (float p = side < 0 ? -114 : -126; p <= 132; p += 24) {
                if (std::ranges::any_of(W::ROADS, [p](float crossing) { return std::abs(p - crossing) < 10; }))
                    continue;
                float o1 = R::Value();
                float s1 = R::Value();
                float o2 = R::Value();
                float s2 = R::Value();
                plant(road + kerb * side, p + 2 * o1 - 1, s1);
                plant(p + 2 * o2 - 1, road + kerb * side, s2);
            }
}

// The pavement around the blocks; where there is another tile, only the quay. Canals must stay open to the sea.
void City::LayBorder() {
    if (water) return;
    if (tileMode) {
        if (tileOrigin.y == 0) slabs.push_back({0, 152, TILE, 16, Slab::Pavement});
        return;
    }
    slabs.push_back({0, -146, 288, 4, Slab::Pavement});
    slabs.push_back({-146, -2, 4, 292, Slab::Pavement});
    slabs.push_back({146, -2, 4, 292, Slab::Pavement});
    slabs.push_back({0, 152, 296, 16, Slab::Pavement});
}

}  // namespace vantorel
