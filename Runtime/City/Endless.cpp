// The endless city: tiles of one grid city each, every one from its own seed.
#include <algorithm>
#include <cmath>
#include <limits>
#include <string>

#include "Engine/Log.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"

namespace vantorel {

namespace {

// The child stands around the origin: what of it lies in the tile moves there.
void Take(City& child, CityTile& tile) {
    const Vec3 o = tile.origin;
    auto inside = [tz = tile.tz](float x, float z) { return CityTile::Inside(x, z, tz); };
    for (Building* b : child.buildings) {
        if (!inside(b->x, b->z)) continue;
        b->tile = &tile;
        b->x += o.x;
        b->z += o.z;
        for (Chunk* c : b->chunks) {
            c->home += o;
            c->pos += o;
        }
        tile.buildings.push_back(b);
        tile.chunks.insert(tile.chunks.end(), b->chunks.begin(), b->chunks.end());
    }
    auto take = [&](const auto& from, auto& to, auto x, auto z) {
        for (auto item : from) {
            if (!inside(item.*x, item.*z)) continue;
            item.*x += o.x;
            item.*z += o.z;
            to.push_back(item);
        }
    };
    take(child.trees, tile.trees, &Tree::x, &Tree::z);
    take(child.slabs, tile.slabs, &Slab::cx, &Slab::cz);
    take(child.plazas, tile.plazas, &Plaza::cx, &Plaza::cz);
    take(child.lotSurfaces, tile.lotSurfaces, &Vec4::x, &Vec4::y);
    take(child.lotLines, tile.lotLines, &LotLine::x, &LotLine::z);
    take(child.parkCars, tile.parkCars, &City::ParkCar::x, &City::ParkCar::z);
    for (const RoofPlan& plan : child.roofPlan)
        if (plan.chunk->bld->tile) tile.roofPlan.push_back(plan);
    for (City::DressRec& rec : child.dress)
        if (rec.host->bld->tile) {
            rec.m[3] += Vec4(o, 0);
            tile.dress.push_back(std::move(rec));
        }
    auto taken = [](const Building* b) { return b->tile != nullptr; };
    std::ranges::copy_if(child.landmarks, std::back_inserter(tile.landmarks), taken);
    std::ranges::copy_if(child.bazaars, std::back_inserter(tile.bazaars), taken);
    tile.stock = child.stock;
}

}  // namespace

void City::GenerateEndless() {
    const RegionDef& home = Regions()[def.region];
    tileDef = Cities()[def.duel ? home.first + 1 : home.Capital()];
    tileDef->countryside = false;
    tileDef->via = false;
    tileDef->avenue = false;
    tileDef->industrial = false;
    tileDef->layout = Layout::Grid;
    tileDef->farmland = Farmland::Edge;
    tileDef->theme = def.theme;
    tileDef->endless = true;
    tileDef->seed = def.seed;
    tileDef->region = def.region;

    AtlasFams = {Fam::Shop, Fam::Civil};
    if (tileDef->styles) {
        for (const auto& band : *tileDef->styles)
            for (const FamShare& share : band) AtlasFams.push_back(share.fam);
    } else {
        AtlasFams.insert(AtlasFams.end(), Families::Classic.begin(), Families::Classic.end());
    }
    std::string_view region = RegionKey();
    if (region == "neon") AtlasFams.insert(AtlasFams.end(), {Fam::Lattice, Fam::Steel, Fam::Neon});
    if (region == "bay") AtlasFams.push_back(Fam::Office);
    if (region == "alpine") AtlasFams.push_back(Fam::Stone);
    if (region == "lagoon") AtlasFams.push_back(Fam::Tower);
    for (std::size_t i = 0, n = AtlasFams.size(); i < n; ++i)
        if (auto base = GroundRow(AtlasFams[i])) AtlasFams.push_back(*base);
    std::ranges::sort(AtlasFams);
    AtlasFams.erase(std::unique(AtlasFams.begin(), AtlasFams.end()), AtlasFams.end());

    if (tileDef->canals) water = EndlessWater();

    constexpr float far = 1'000'000, inset = TILE / 2 - 6;
    bx0 = -far;
    bx1 = far;
    bz0 = -far;
    bz1 = 230;
    if (int n = def.arena; n > 0) {
        bz0 = -inset;
        bx0 = static_cast<float>(ArenaTx0()) * TILE - inset;
        bx1 = static_cast<float>(ArenaTx0() + n - 1) * TILE + inset;
    }
    net.emplace();
}

City::Density City::EndlessDensity(float x, float z) const {
    const CityDef& town = tileDef ? *tileDef : def;
    float most = 0, nearest = std::numeric_limits<float>::max();
    auto downtown = [&](float cx, float cz, float peak, float spread) {
        float d = M3::Hypot(x - cx, z - cz);
        float q = d / spread;
        most = std::max(most, peak * std::exp(-(q * q)));
        nearest = std::min(nearest, d);
    };
    int column = static_cast<int>(std::floor(x / DT_CELL)), row = static_cast<int>(std::floor(z / DT_CELL));
    for (int i = column - 1; i <= column + 1; ++i)
        for (int j = row - 1; j <= row + 1; ++j) {
            auto h = [&](int k) { return H01(def.seed, i, j, k); };
            downtown((static_cast<float>(i) + 0.2f + 0.6f * h(1)) * DT_CELL,
                     (static_cast<float>(j) + 0.2f + 0.6f * h(2)) * DT_CELL, town.peak * (0.6f + 0.5f * h(3)),
                     town.spread * (0.85f + 0.4f * h(4)));
        }
    if (def.arena > 0) downtown(ArenaMidX(), -18, town.peak, town.spread * 1.5f);
    return {town.bse0 + most, nearest};
}

std::vector<std::string> City::LandmarksFor(int tx, int tz) const {
    const std::vector<std::string>& keys = TILE_LANDMARKS(RegionKey());
    if (keys.empty() || H01(def.seed, tx, tz, 7) > 0.22f) return {};
    int n = static_cast<int>(keys.size());
    return {keys[static_cast<int>(H01(def.seed, tx, tz, 8) * static_cast<float>(n)) % n]};
}

int City::TileSeed(int tx, int tz) const {
    return static_cast<int>(static_cast<std::uint32_t>(tx) * 73856093u ^ static_cast<std::uint32_t>(tz) * 19349663u ^
                            static_cast<std::uint32_t>(def.seed) * 2654435761u);
}

std::shared_ptr<CityTile> City::MakeTile(int tx, int tz) {
    auto tile = std::make_shared<CityTile>();
    tile->tx = tx;
    tile->tz = tz;
    tile->origin = {static_cast<float>(tx) * TILE, 0, static_cast<float>(tz) * TILE};

    R::Words before = R::State();
    R::Seed(TileSeed(tx, tz));
    City child(*tileDef);
    child.tileMode = true;
    child.tileOrigin = {tile->origin.x, tile->origin.z};
    child.density = [this](float x, float z) { return EndlessDensity(x, z); };
    child.AtlasFams = AtlasFams;
    child.tileLandmarks = LandmarksFor(tx, tz);
    child.Generate();
    R::State(before);
    Take(child, *tile);
    for (Fam fam : child.missingFams)
        Log::Info("[endless] tile (" + std::to_string(tx) + "," + std::to_string(tz) +
                  "): " + std::string(Families::Of(fam).name) + " isn't in the facade atlas");
    return tile;
}

void City::AddTile(const std::shared_ptr<CityTile>& t) {
    tiles.push_back(t);
    t->live = true;
    auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    append(buildings, t->buildings);
    append(slabs, t->slabs);
    append(lotSurfaces, t->lotSurfaces);
    append(landmarks, t->landmarks);
    append(bazaars, t->bazaars);
    for (const Chunk* c : t->chunks) MaxR = std::max(MaxR, c->r);
    constexpr float half = TILE / 2;
    const Vec3& o = t->origin;
    net->EnsureGrid(o.x - half, o.x + half, o.z - half, o.z + half, water ? 2 : 1);
}

void City::RemoveTile(const std::shared_ptr<CityTile>& t) {
    auto own = [&](const Building* b) { return b->tile == t.get(); };
    std::erase_if(buildings, own);
    std::erase_if(landmarks, own);
    std::erase_if(bazaars, own);
    std::erase_if(slabs, [&](const Slab& s) { return t->Contains(s.cx, s.cz); });
    std::erase_if(lotSurfaces, [&](const Vec4& lot) { return t->Contains(lot.x, lot.y); });
    t->live = false;
    std::erase_if(tiles, [gone = t.get()](const auto& tile) { return tile.get() == gone; });
}

}  // namespace vantorel
