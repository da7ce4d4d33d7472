// The suspension bridge and the container ship of the bay, and the footbridges over the streets of the neon city.
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/SetPieces.h"

namespace vantorel {
namespace {

// Runs along z from the waterfront out over the sea: anchorage, tower, tower, anchorage. Side 0 lies at low x.
class BridgeBuilder {
public:
    BridgeBuilder(City& city, float x) : city(city), x(x) {}

    void Build() {
        near = BuildAnchorage(ANCHOR_NEAR);
        far = BuildAnchorage(ANCHOR_FAR);
        for (Tower& tower : towers) BuildTower(tower);
        BuildDeck();
        for (int side = 0; side < 2; side++) HangDeck(side);
    }

private:
    static constexpr float ANCHOR_NEAR = 150, ANCHOR_FAR = 552;
    static constexpr float ANCHOR_CABLE = 18.8f, TOWER_CABLE = 83.5f, LOWEST_CABLE = 22.5f;
    static constexpr float DECK_TOP = 20.2f;
    static constexpr const char* RED = "#c9442e";

    struct Tower {
        float z;
        std::array<Chunk*, 2> bearers = {};  // what the deck rests on
        std::array<Chunk*, 2> tops = {};
    };

    City& city;
    float x;
    Building* near = nullptr;
    Building* far = nullptr;
    std::array<Tower, 2> towers = {Tower{256}, Tower{456}};
    std::array<std::vector<Chunk*>, 2> deck;

    Building* BuildAnchorage(float z);
    void BuildTower(Tower& tower);
    void BuildDeck();
    void HangDeck(int side);
    void Cable(float cableX, float z0, float z1, int count, Chunk* host, const std::vector<Chunk*>& span);

    static constexpr float ANCHOR_CELL = 20 / 3.0f;
    static Chunk* AnchorTop(const Building* anchorage, int side, float z) {
        int iz = static_cast<int>(std::floor((z - (anchorage->z - 10)) / ANCHOR_CELL));
        return anchorage->At(side, std::clamp(iz, 0, 2), 2);
    }

    float CableY(float z) const {
        if (z > towers[0].z && z < towers[1].z) {
            float m = (z - (towers[0].z + towers[1].z) / 2) / 100;
            return LOWEST_CABLE + m * m * (TOWER_CABLE - LOWEST_CABLE);
        }
        float from = z <= towers[0].z ? ANCHOR_NEAR : ANCHOR_FAR;
        float to = z <= towers[0].z ? towers[0].z : towers[1].z;
        float c = M3::Clamp((z - from) / (to - from), 0, 1);
        return ANCHOR_CABLE + (TOWER_CABLE - ANCHOR_CABLE) * c - 20 * c * (1 - c);
    }
};

Building* BridgeBuilder::BuildAnchorage(float z) {
    Building* b = city.Landmark(L::N("Anchorage"), Fam::Civil, x, z, 18, 20, 2, 3, 3, false);
    b->mound = true;
    for (int l = 0; l < 3; l++)
        for (int iz = 0; iz < 3; iz++)
            for (int ix = 0; ix < 2; ix++)
                city.Piece(b, ix, iz, l, {x + (ix == 0 ? -4.5f : 4.5f), 6 * l + 3, z - 10 + (iz + 0.5f) * ANCHOR_CELL},
                           {4.5f, 3, ANCHOR_CELL / 2});
    return b;
}

// Two legs, joined by beams at three heights.
void BridgeBuilder::BuildTower(Tower& tower) {
    Building* b = city.Landmark(L::N("Bridge tower"), Fam::Steel, x, tower.z, 23.6f, 5, 1, 1, 14, true);
    std::array<Chunk*, 2>& legs = tower.tops;
    for (int l = 0; l < 14; l++) {
        float hx = 1.8f - 0.03f * l, hz = 2.4f - 0.04f * l;
        for (int k = 0; k < 2; k++)
            legs[k] = city.Piece(b, k, 0, l, {x + (k == 0 ? -10 : 10), 6 * l + 3, tower.z}, {hx, 3, hz}, legs[k]);
        if (l == 3) tower.bearers = legs;
        if (l != 5 && l != 9 && l != 13) continue;
        float u = (10 - hx) / 2;
        for (int k = 0; k < 2; k++)
            city.Piece(b, k, 1, l, {x + (k == 0 ? -u : u), 6 * l + 4.5f, tower.z}, {u - 0.02f, 1.2f, 1.5f}, legs[k]);
    }
}

void BridgeBuilder::BuildDeck() {
    float z0 = ANCHOR_NEAR - 10, length = ANCHOR_FAR + 10 - z0;
    int count = M3::RoundEven(length / 8);
    float s = length / count;
    Building* b = city.Landmark(L::N("Bay Bridge"), Fam::Steel, x, z0 + length / 2, 16, length, 1, 1, 1, true);
    b->mound = true;
    for (int iz = 0; iz < count; iz++) {
        float z = z0 + s * (iz + 0.5f);
        for (int side = 0; side < 2; side++) {
            Chunk* support = nullptr;
            for (Chunk* c :
                 {AnchorTop(near, side, z), towers[0].bearers[side], towers[1].bearers[side], AnchorTop(far, side, z)})
                if (!support || std::abs(c->home.z - z) < std::abs(support->home.z - z)) support = c;
            Vec3 home = {x + (side == 0 ? -3.9f : 3.9f), DECK_TOP - 1.1f, z};
            deck[side].push_back(city.Piece(b, side, iz, 1, home, {3.88f, 1.1f, s / 2 - 0.02f}, support));
        }
    }
}

// The main cable of one side, and the hangers from it to the deck.
void BridgeBuilder::HangDeck(int side) {
    float cableX = x + (side == 0 ? -8.4f : 8.4f);
    Chunk *t0 = towers[0].tops[side], *t1 = towers[1].tops[side];
    Cable(cableX, ANCHOR_NEAR, towers[0].z, 12, t0, {t0, AnchorTop(near, side, ANCHOR_NEAR)});
    Cable(cableX, towers[0].z, towers[1].z, 24, t0, {t0, t1});
    Cable(cableX, towers[1].z, ANCHOR_FAR, 10, t1, {t1, AnchorTop(far, side, ANCHOR_FAR)});
    for (Chunk* c : deck[side]) {
        float z = c->home.z, y = CableY(z);
        if (z < ANCHOR_NEAR + 10 || z > ANCHOR_FAR - 10 || y - DECK_TOP < 1.5f) continue;
        city.Dress(DK::merlon, c, {cableX, (y + DECK_TOP) / 2, z}, {0.2f, y - DECK_TOP, 0.2f}, RED, Quat(1, 0, 0, 0),
                   {c, z < (towers[0].z + towers[1].z) / 2 ? t0 : t1}, true);
    }
}

void BridgeBuilder::Cable(float cableX, float z0, float z1, int count, Chunk* host, const std::vector<Chunk*>& span) {
    for (int i = 0; i < count; i++) {
        float za = M3::Lerp(z0, z1, static_cast<float>(i) / count);
        float zb = M3::Lerp(z0, z1, static_cast<float>(i + 1) / count);
        float ya = CableY(za), yb = CableY(zb);
        Vec3 way = {0, yb - ya, zb - za};
        city.Dress(DK::merlon, host, {cableX, (ya + yb) / 2, (za + zb) / 2}, {0.6f, 0.6f, glm::length(way) + 0.3f}, RED,
                   M3::FromTo({0, 0, 1}, glm::normalize(way)), span, true);
    }
}

}  // namespace

void City::Bridge(float x) { BridgeBuilder(*this, x).Build(); }

// Stern toward -x. The hull is cut lengthwise in two; every container stack stands on one half.
void City::Ship(float cx, float cz) {
    constexpr int SECTIONS = 12;
    constexpr float SECTION = 86.0f / SECTIONS;
    Building* b = Landmark(ShipLabel, Fam::Hull, cx, cz, 88, 16, 1, 1, 6, true);
    b->variant = 0;

    Chunk* hull[SECTIONS][2];
    for (int ix = 0; ix < SECTIONS; ix++) {
        float half = 3.5f * (ix == 0 ? 0.9f : ix == 10 ? 0.8f : ix == 11 ? 0.45f : 1);
        for (int side = 0; side < 2; side++) {
            Vec3 home = {cx - 43 + (ix + 0.5f) * SECTION, 1.6f, cz + (side == 0 ? -half : half)};
            hull[ix][side] = Piece(b, ix, side, 0, home, {SECTION / 2 - 0.02f, 3.8f, half - 0.02f});
        }
    }
    for (int iz = 0; iz < 2; iz++) {  // the bridge house
        Chunk* top = hull[1][iz];
        for (int i = 0; i < 4; i++) {
            Vec3 home = {cx - 32.3f, 4.6f * i + 7.7f, cz + (iz == 0 ? -3 : 3)};
            top = Piece(b, 1, iz, i + 1, home, {3.4f, 2.3f, 2.98f}, top);
            top->varX = 3;
            Tint(top, Col::Hex("#f4f4f2"));
        }
    }
    for (float u = 17; u < 68; u += 5.4f) {
        int section = std::min(static_cast<int>(std::floor(u / SECTION)), SECTIONS - 1);
        for (int row = 0; row < 4; row++) {
            Chunk* top = hull[section][row < 2 ? 0 : 1];
            int count = R::Int(3) + 2;
            for (int i = 0; i < count; i++) {
                Vec3 home = {cx - 43 + u, 2.62f * i + 6.7f, cz + (row - 1.5f) * 3.2f};
                top = Piece(b, 2, row, i + 1, home, {2.6f, 1.3f, 1.55f}, top);
                top->famX = static_cast<std::int8_t>(Fam::Box);
                Tint(top, Col::Hex(R::Pick(BoxPaint)));
            }
        }
    }
}

// Over the streets between two crossings, close to downtown but not to each other.
void City::Footbridges(int count) {
    struct Site {
        float score, x, z;
        bool spanX;
    };
    std::vector<Site> sites;
    for (int i = 1; i < W::NB; i++) {
        for (int j = 0; j < W::NB; j++) {
            float road = W::ROADS[i], middle = W::ROADS[j] + W::PITCH / 2;
            float score = M3::Hypot(road - def.dt.x, middle - def.dt.y) + R::Range(0, 20);
            sites.push_back({score, road, middle, true});
            score = M3::Hypot(middle - def.dt.x, road - def.dt.y) + R::Range(0, 20);
            sites.push_back({score, middle, road, false});
        }
    }
    std::stable_sort(sites.begin(), sites.end(), [](const Site& a, const Site& b) { return a.score < b.score; });
    std::vector<Site> built;
    for (const Site& site : sites) {
        if (static_cast<int>(built.size()) == count) break;
        auto close = [&](const Site& other) { return M3::Hypot(site.x - other.x, site.z - other.z) < 70; };
        if (std::any_of(built.begin(), built.end(), close)) continue;
        built.push_back(site);
        Footbridge(site.x, site.z, site.spanX);
    }
}

void City::Footbridge(float x, float z, bool spanX) {
    Vec3 along = spanX ? Vec3(1, 0, 0) : Vec3(0, 0, 1);
    Vec3 across = spanX ? Vec3(0, 0, 1) : Vec3(1, 0, 0);
    constexpr Vec3 UP = {0, 1, 0};
    Vec3 middle = {x, 0, z};
    Building* b = Landmark(L::N("Footbridge"), Fam::Steel, x, z, spanX ? 12 : 3.6f, spanX ? 3.6f : 12, 1, 1, 2, true);
    float clearX = spanX ? 8 : 3, clearZ = spanX ? 3 : 8;
    ClearTrees(x - clearX, z - clearZ, x + clearX, z + clearZ);

    const Color steel = Col::Hex("#5d7f8f");
    std::array<Chunk*, 2> deck;
    for (int ix = 0; ix < 2; ix++) {
        float s = ix == 0 ? -1 : 1;
        Chunk* post = Piece(b, ix, 0, 0, middle + 5.3f * s * along + 3.4f * UP, {0.55f, 3.4f, 0.55f});
        Tint(post, steel);
        deck[ix] =
            Piece(b, ix, 1, 1, middle + 3 * s * along + 7.3f * UP, 2.98f * along + 0.5f * UP + 1.6f * across, post);
        Tint(deck[ix], steel);
    }

    // On both edges a parapet, and lanterns on a wire between two posts.
    Quat turn = spanX ? Quat(1, 0, 0, 0) : M3::EulerYXZ(0, M3::PI / 2, 0);
    for (float c : {-1.5f, 1.5f}) {
        Vec3 edge = middle + c * across;
        for (int h = 0; h < 2; h++) {
            Vec3 out = (h == 0 ? -1.0f : 1.0f) * along;
            auto put = [&](DK kind, float t, float y, const Vec3& size, const char* color, const Quat& rot) {
                Dress(kind, deck[h], edge + t * out + y * UP, size, color, rot);
            };
            put(DK::merlon, 3, 8.25f, {5.96f, 0.9f, 0.14f}, "#d8dde0", turn);
            for (float t : {1.0f, 5.0f}) put(DK::merlon, t, 9.65f, {0.12f, 1.9f, 0.12f}, "#3a3f45", turn);
            put(DK::merlon, 3, 10.55f, {4, 0.05f, 0.05f}, "#2a2826", turn);
            for (int t = 2; t <= 4; t++)
                put(DK::lantern, t, 9.95f, {0.34f, 0.42f, 0.34f}, t == 3 ? "#ffb347" : "#ff4a3a", Quat(1, 0, 0, 0));
        }
    }
}

}  // namespace vantorel
