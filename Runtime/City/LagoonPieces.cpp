// The landmarks of the lagoon: towers, columns, the covered bridge, the customs house, the lighthouse, the fish
// market and the harbour cranes. The great square with its palaces is in Piazza.cpp.
#include <array>
#include <cmath>
#include <optional>
#include <string_view>
#include <vector>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/City/SetPieces.h"

namespace vantorel {
namespace {

constexpr const char* GOLD = "#e2bf57";
constexpr const char* WHITE_STONE = "#f4f0e8";
constexpr const char* PALE_STONE = "#e8e2d6";
constexpr const char* ROOF = "#b5563d";

}  // namespace

Chunk* City::BellTower(float cx, float cz, int L, std::string_view label, float lean, float half) {
    Building* b = Landmark(label, Fam::Tower, cx, cz, 2 * half + std::abs(lean) * L, 2 * half, 1, 1, L, true);
    b->bells = true;
    b->variant = 0;  // a plain shaft of brick below the belfry
    ClearTrees(cx - half - 4, cz - half - 4, cx + half + 4 + std::abs(lean) * L, cz + half + 4);
    Chunk* top = nullptr;
    for (int l = 0; l < L; l++) {
        top = Piece(b, 0, 0, l, {cx + l * lean, 6 * l + 3, cz}, {half, 3, half}, top);
        if (l >= L - 2) top->varX = l == L - 2 ? 1 : 2;  // the belfry, and the storey above it
    }
    float x = cx + (L - 1) * lean, y = 6 * L;
    Dress(DK::ledge, top, {x, y + 0.3f, cz}, {2 * half + 1.2f, 0.6f, 2 * half + 1.2f}, WHITE_STONE);
    Dress(DK::hip, top, {x, y + 0.6f, cz}, {2 * half + 0.2f, 2.7f * half, 2 * half + 0.2f}, "#6f9384");
    Dress(DK::ball, top, {x, y + 0.9f + 2.7f * half, cz}, Vec3(0.75f), GOLD);
    return top;
}

void City::BellTowers(int n, int L) {
    for (int i = 0; i < n; i++) {
        std::optional<Plaza> plaza = TakePlaza(*this);
        if (!plaza) return;
        BellTower(plaza->cx + 10, plaza->cz - 10, i == 0 ? L : L - 2, BellTowerLabel, 0, 4.5f);
    }
}

void City::ClockTowerOnSquare() {
    if (std::optional<Plaza> plaza = TakePlaza(*this)) ClockTower(plaza->cx - 10, plaza->cz + 10, 4.5f, 4);
}

Chunk* City::ClockTower(float cx, float cz, float half, int L) {
    Building* b = Landmark(ClockTowerLabel, Fam::Tower, cx, cz, 2 * half, 2 * half, 1, 1, L, true);
    b->bells = true;
    b->variant = 0;
    b->color = Col::Hex("#eee6d6");
    ClearTrees(cx - half - 3, cz - half - 3, cx + half + 3, cz + half + 3);
    Chunk* top = nullptr;
    for (int l = 0; l < L; l++) {
        top = Piece(b, 0, 0, l, {cx, 6 * l + 3, cz}, {half, 3, half}, top);
        if (l >= L - 2) top->varX = l == L - 2 ? 3 : 2;  // the clock, and the storey above it
    }
    float y = 6 * L;
    Dress(DK::ledge, top, {cx, y + 0.3f, cz}, {2 * half + 1, 0.6f, 2 * half + 1}, WHITE_STONE);
    Dress(DK::ledge, top, {cx - 2.2f, y + 2.4f, cz}, {0.5f, 4.2f, 0.5f}, PALE_STONE);
    Dress(DK::ledge, top, {cx + 2.2f, y + 2.4f, cz}, {0.5f, 4.2f, 0.5f}, PALE_STONE);
    Dress(DK::ledge, top, {cx, y + 4.6f, cz}, {5.4f, 0.4f, 0.8f}, PALE_STONE);
    Dress(DK::dome, top, {cx, y + 1.6f, cz}, {1.9f, 2.6f, 1.9f}, "#6e5c3c");
    Dress(DK::ball, top, {cx, y + 5.3f, cz}, Vec3(0.6f), GOLD);
    return top;
}

void City::Columns(float cx, float cz, float gap) {
    for (int side = -1; side <= 1; side += 2) {
        float x = cx + side * gap / 2;
        const char* label = side < 0 ? L::N("Globe column") : L::N("Lion column");
        Building* b = Landmark(label, Fam::Arcade, x, cz, 5.4f, 5.4f, 1, 1, 6, true);
        ClearTrees(x - 5, cz - 5, x + 5, cz + 5);
        Chunk* top = Piece(b, 0, 0, 0, {x, 0.9f, cz}, {2.6f, 0.9f, 2.6f}, nullptr);
        Stone(top, 1);
        top = Piece(b, 0, 0, 1, {x, 2.2f, cz}, {1.8f, 0.4f, 1.8f}, top);
        Stone(top, 1);
        for (int l = 2; l < 5; l++) {
            top = Piece(b, 0, 0, l, {x, 5.2f * (l - 1), cz}, {0.95f, 2.6f, 0.95f}, top);
            Stone(top, 0);
            Tint(top, Col::Hex("#948c85"));
            Dress(DK::trim, top, top->home, {1.2f, 5.2f, 1.2f}, "#8f8781");
        }
        top = Piece(b, 0, 0, 5, {x, 18.9f, cz}, {1.6f, 0.7f, 1.6f}, top);
        Stone(top, 0);
        Dress(DK::ledge, top, {x, 19.6f, cz}, {3.6f, 0.3f, 3.6f}, "#f2eee6");
        if (side > 0) continue;  // the lion comes as the city's boss
        Dress(DK::drum, top, {x, 19.6f, cz}, {0.7f, 1.2f, 0.7f}, "#d6b04e");
        Dress(DK::ball, top, {x, 22.4f, cz}, Vec3(1.9f), GOLD);
    }
}

// A covered bridge: two abutments, a deck of ten segments that lean on each other toward the middle, shops on
// either side of the deck and a house over its crown.
void City::MerchantsBridge(float cx, float z0, float z1, float width) {
    Building* b = Landmark(L::N("Merchants' bridge"), Fam::Arcade, cx, (z0 + z1) / 2, width, z1 - z0, 1, 1, 8, true);
    b->mound = true;
    ClearTrees(cx - width / 2 - 2, z0 - 2, cx + width / 2 + 2, z1 + 2);

    constexpr int SEGMENTS = 10;
    float hw = width / 2, s = (z1 - z0 - 11) / SEGMENTS;
    auto deckTop = [](int k) { return 1.6f + 4.6f * std::sin((k + 0.5f) * M3::PI / SEGMENTS); };
    auto deckZ = [&](int k) { return z0 + 5.5f + s * (k + 0.5f); };

    Chunk* abutments[2];
    abutments[0] = Piece(b, 0, 0, 0, {cx, 1.1f, z0 + 2.75f}, {hw, 1.1f, 2.75f}, nullptr);
    abutments[1] = Piece(b, 0, 0, 0, {cx, 1.1f, z1 - 2.75f}, {hw, 1.1f, 2.75f}, nullptr);
    for (Chunk* c : abutments) Stone(c, 1);
    std::array<Chunk*, SEGMENTS> deck;
    for (int end = 0; end < 2; end++) {
        Chunk* support = abutments[end];
        for (int step = 1; step <= SEGMENTS / 2; step++) {
            int k = end == 0 ? step - 1 : SEGMENTS - step;
            support = Piece(b, 0, 0, step, {cx, deckTop(k) - 0.7f, deckZ(k)}, {hw, 0.7f, s / 2}, support);
            Stone(support, 0);
            deck[k] = support;
        }
    }

    std::string_view roof = PickRoofTile(*this, ROOF);
    Quat quarterTurn = M3::AxisAngle({0, 1, 0}, M3::PI / 2);
    for (int k = 0; k < SEGMENTS; k++) {
        if (k == 4 || k == 5) continue;
        for (int side = -1; side <= 1; side += 2) {
            float x = cx + side * (hw - 1.7f);
            Chunk* shop = Piece(b, 0, 0, 6, {x, deckTop(k) + 1.6f, deckZ(k)}, {1.7f, 1.6f, s / 2 - 0.05f}, deck[k]);
            Face(shop, Fam::ArcadeBase, 0);
            Dress(DK::pitch, shop, {x, deckTop(k) + 3.2f, deckZ(k)}, {s + 0.2f, 1.3f, 3.9f}, roof, quarterTurn);
        }
    }
    float middle = z0 + 5.5f + 5 * s, top = deckTop(4);
    Chunk* house = Piece(b, 0, 0, 7, {cx, top + 2.4f, middle}, {hw - 0.6f, 2.4f, s - 0.3f}, deck[4]);
    Face(house, Fam::Arcade, 3);
    Dress(DK::pitch, house, {cx, top + 4.8f, middle}, {width + 0.4f, 2.4f, 2 * s + 0.4f}, roof);
}

void City::CustomsHouse(float x0, float z0, float x1, float z1) {
    float cx = (x0 + x1) / 2, cz = (z0 + z1) / 2, w = x1 - x0, d = z1 - z0;
    Building* b = Landmark(L::N("Customs house"), Fam::Arcade, cx, cz, w, d, 1, 1, 3, true);
    ClearTrees(x0 - 2, z0 - 2, x1 + 2, z1 + 2);
    std::vector<Chunk*> hall;
    for (int ix = 0; ix < 3; ix++) {
        for (int iz = 0; iz < 2; iz++) {
            Vec3 home = {x0 + (ix + 0.5f) * w / 3, 3, z0 + (iz + 0.5f) * d / 2};
            hall.push_back(Piece(b, ix, iz, 0, home, {w / 6, 3, d / 4}, nullptr));
            Face(hall.back(), Fam::ArcadeBase, 0);
        }
    }
    Dress(DK::pitch, hall[2], {cx, 6, cz}, {w + 1, 3.4f, d + 1.2f}, PickRoofTile(*this, ROOF), Quat(1, 0, 0, 0), hall);

    float tx = x1 - 3.6f, tz = z1 - 3.6f;
    Chunk* tower = hall[5];
    for (int l = 1; l <= 2; l++) {
        tower = Piece(b, 2, 1, l, {tx, 6 * l + 3, tz}, {3.2f, 3, 3.2f}, tower);
        Stone(tower, 0);
    }
    Dress(DK::ledge, tower, {tx, 18.25f, tz}, {7.4f, 0.5f, 7.4f}, "#f2eee6");
    Dress(DK::drum, tower, {tx, 18.5f, tz}, {1.4f, 1.6f, 1.4f}, PALE_STONE);
    Dress(DK::ball, tower, {tx, 22.3f, tz}, Vec3(2.3f), GOLD);
    Dress(DK::merlon, tower, {tx + 0.9f, 25.6f, tz}, {1.8f, 1.1f, 0.12f}, GOLD);
    Dress(DK::cap, tower, {tx, 24.4f, tz}, {0.12f, 2.2f, 0.12f}, "#3d3a36");
}

// Stands out in the water at the end of a mole.
void City::Lighthouse(float cx, float cz) {
    constexpr float QUAY = 158;
    water->landBoxes.push_back({cx, (cz + QUAY) / 2, 4.5f, (cz - QUAY) / 2});
    water->landDiscs.push_back({cx, cz, 8});
    Building* b = Landmark(L::N("Lighthouse"), Fam::Tower, cx, cz, 9, 9, 1, 1, 5, true);
    b->color = Col::Hex("#f1ede4");
    Chunk* top = Piece(b, 0, 0, 0, {cx, 2, cz}, {4.2f, 2, 4.2f}, nullptr);
    Stone(top, 1);
    constexpr float HALF_SIZES[] = {3.4f, 3.1f, 2.8f, 2.5f};
    for (int l = 1; l < 5; l++) {
        float half = HALF_SIZES[l - 1];
        top = Piece(b, 0, 0, l, {cx, 6 * l + 1, cz}, {half, 3, half}, top);
        Stone(top, 0);
        if (l == 3) Tint(top, Col::Hex("#b8483a"));
    }
    Dress(DK::ledge, top, {cx, 28.2f, cz}, {7.2f, 0.4f, 7.2f}, PALE_STONE);
    for (float side : {3.5f, -3.5f}) Dress(DK::rail, top, {cx, 29, cz + side}, {7.2f, 1.2f, 0.12f}, "#3a3d3f");
    for (float side : {3.5f, -3.5f}) Dress(DK::rail, top, {cx + side, 29, cz}, {0.12f, 1.2f, 7.2f}, "#3a3d3f");
    Dress(DK::drum, top, {cx, 28.4f, cz}, {1.9f, 0.5f, 1.9f}, "#3a3d3f");
    Dress(DK::lantern, top, {cx, 30.1f, cz}, {1.6f, 1.5f, 1.6f}, "#ffe7a8");
    Dress(DK::dome, top, {cx, 31.3f, cz}, {2.1f, 1.5f, 2.1f}, "#5f8f7c");
    Dress(DK::ball, top, {cx, 33, cz}, Vec3(0.4f), GOLD);
}

// An open hall: two rows of posts under six roof beams.
void City::FishMarket(float cx, float cz) {
    constexpr float BAY = 13 / 3.0f;
    Building* b = Landmark(FishMarketLabel, Fam::Arcade, cx, cz, 28, 13, 1, 1, 2, true);
    ClearTrees(cx - 16, cz - 8.5f, cx + 16, cz + 8.5f);
    Chunk* posts[7][2];
    for (int i = 0; i < 7; i++) {
        for (int row = 0; row < 2; row++) {
            float z = row == 0 ? cz - 5.5f : cz + 5.5f;
            posts[i][row] = Piece(b, 0, 0, 0, {cx - 13 + i * BAY, 2.6f, z}, {0.5f, 2.6f, 0.5f}, nullptr);
            Stone(posts[i][row], 0);
        }
    }
    std::vector<Chunk*> beams;
    for (int j = 0; j < 6; j++) {
        Vec3 home = {cx - 13 + (j + 0.5f) * BAY, 5.65f, cz};
        beams.push_back(Piece(b, 0, 0, 1, home, {BAY / 2, 0.45f, 6.3f}, posts[j][j % 2]));
        Stone(beams.back(), 0);
    }
    Dress(DK::pitch, beams[2], {cx, 6.1f, cz}, {27.6f, 3.2f, 13.6f}, PickRoofTile(*this, ROOF), Quat(1, 0, 0, 0),
          beams);
}

void City::Cranes() {
    struct Site {
        float x, z;
        int dir;  // to which side along x the jib reaches
    };
    constexpr Site SITES[] = {{61.5f, 10, -1}, {61.5f, 92, -1}, {-61.5f, 52, 1}, {-61.5f, 128, 1}};
    const Color yellow = Col::Hex("#e0aa3c"), dark = Col::Hex("#4a4c50"), pale = Col::Hex("#dcd8cf");
    for (const auto& [x, z, dir] : SITES) {
        Building* b = Landmark(L::N("Crane"), Fam::Lattice, x + 6 * dir, z, 30, 9, 1, 1, 4, true);
        ClearTrees(x - 5, z - 5, x + 5, z + 5);
        auto part = [&](int level, const Vec3& home, const Vec3& half, Chunk* support, const Color& color) {
            Chunk* c = Piece(b, 0, 0, level, home, half, support);
            Tint(c, color);
            return c;
        };
        Chunk* firstLeg = nullptr;
        for (int sx = -1; sx <= 1; sx += 2) {
            for (int sz = -1; sz <= 1; sz += 2) {
                Chunk* leg = part(0, {x + 3 * sx, 5, z + 3.5f * sz}, {0.5f, 5, 0.5f}, nullptr, yellow);
                if (!firstLeg) firstLeg = leg;
            }
        }
        Chunk* portal = part(1, {x, 10.75f, z}, {3.8f, 0.75f, 4.2f}, firstLeg, yellow);
        Chunk* turret = part(2, {x, 13.5f, z}, {2.8f, 2, 3}, portal, yellow);
        part(2, {x + 3.3f * dir, 12.6f, z + 2.6f}, {1, 1.1f, 1}, portal, pale);
        Chunk* jib = part(3, {x + 14.5f * dir, 15.2f, z}, {11.5f, 0.6f, 0.8f}, turret, yellow);
        part(3, {x - 4.6f * dir, 14.4f, z}, {1.6f, 1.3f, 2.2f}, turret, dark);
        part(3, {x, 18.8f, z}, {0.4f, 3.3f, 0.4f}, turret, yellow);
        Dress(DK::rail, jib, {x + 24.5f * dir, 11.2f, z}, {0.08f, 7.4f, 0.08f}, "#2a2b2d");
        Dress(DK::ledge, jib, {x + 24.5f * dir, 7.2f, z}, {0.9f, 0.7f, 0.6f}, "#d63a2c");
    }
}

}  // namespace vantorel
