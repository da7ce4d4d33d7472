// The castle on its crag and the desert fortress, the town hall of the Alps, and the sky tower of the neon city.
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Noise.h"
#include "Runtime/City/City.h"
#include "Runtime/City/SetPieces.h"

namespace vantorel {
namespace {

constexpr const char* POLE = "#3d3a36";
constexpr std::array<Vec2, 4> CORNERS = {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)};

// A castle stands on a crag of rock, a fortress on the flat; the two share their plan.
class CastleBuilder {
public:
    CastleBuilder(City& city, float cx, float cz, bool onCrag)
        : city(city), cx(cx), cz(cz), onCrag(onCrag), rockLevels(onCrag ? 3 : 0), ground(6 * rockLevels) {}

    void Build() {
        if (onCrag) RaiseCrag();
        Fam fam = onCrag ? Fam::Stone : Fam::Sand;
        walls =
            city.Landmark(onCrag ? L::N("Castle") : L::N("Fortress"), fam, cx, cz, 32, 32, 1, 1, rockLevels + 4, true);
        walls->variant = 0;
        walls->baseLvl = rockLevels;
        keep = city.Landmark(onCrag ? L::N("Keep") : L::N("Citadel"), fam, cx, cz, 12, 12, 1, 1, rockLevels + 6, true);
        keep->variant = onCrag ? 1 : 0;
        keep->baseLvl = rockLevels;
        BuildTowers();
        BuildWalls();
        BuildKeep();
    }

private:
    static constexpr float CELL = 5.9f;  // of the crag
    static constexpr int CELLS = 9;
    static constexpr float CRAG = CELL * CELLS;
    static constexpr float RING = 12.5f;  // from the centre to the walls

    City& city;
    float cx, cz;
    bool onCrag;
    int rockLevels;
    float ground;
    Building* rock = nullptr;
    Building* walls = nullptr;
    Building* keep = nullptr;

    void RaiseCrag();
    void BuildTowers();
    void BuildWalls();
    void BuildKeep();

    Chunk* RockUnder(float x, float z) const {
        if (!rock) return nullptr;
        auto cell = [](float v) {
            return std::clamp(static_cast<int>(std::floor((v + CRAG / 2) / CELL)), 0, CELLS - 1);
        };
        return rock->At(cell(x - cx), cell(z - cz), rockLevels - 1);
    }

    // Returns the top chunk.
    Chunk* Column(Building* b, float x, float z, float half, int levels) {
        Chunk* top = RockUnder(x, z);
        for (int i = 0; i < levels; i++)
            top = city.Piece(b, 0, 0, rockLevels + i, {x, 6 * i + ground + 3, z}, {half, 3, half}, top);
        return top;
    }

    void Battlements(Chunk* c, float y, float half, int perSide) {
        for (int i = 0; i < perSide; i++) {
            float a = 2 * half / perSide * (i - (perSide - 1) / 2.0f);
            for (int s = -1; s <= 1; s += 2) {
                float d = (half - 0.4f) * s;
                city.Dress(DK::merlon, c, {c->home.x + a, y + 0.55f, c->home.z + d}, {0.95f, 1.1f, 0.8f});
                city.Dress(DK::merlon, c, {c->home.x + d, y + 0.55f, c->home.z + a}, {0.8f, 1.1f, 0.95f});
            }
        }
    }
};

// Flat in the middle, with a ragged skirt that is the same in every run.
void CastleBuilder::RaiseCrag() {
    rock = city.Landmark(L::N("Crag"), Fam::Rock, cx, cz, CRAG, CRAG, CELLS, CELLS, rockLevels, false);
    rock->mound = true;
    for (int iz = 0; iz < CELLS; iz++) {
        for (int ix = 0; ix < CELLS; ix++) {
            int dx = std::abs(ix - CELLS / 2), dz = std::abs(iz - CELLS / 2);
            int ring = std::max(dx, dz);
            float n = Noise::Perlin(3.3f + 0.9f * ix, 1.7f + 0.9f * iz);
            int height = rockLevels;
            if (ring == 3) height = n > 0.42f ? 2 : 1;
            if (ring == 4) height = n > 0.5f && std::min(dx, dz) < 3 ? 1 : 0;
            for (int l = 0; l < height; l++) {
                Vec3 home = {cx - CRAG / 2 + (ix + 0.5f) * CELL, 6 * l + 3, cz - CRAG / 2 + (iz + 0.5f) * CELL};
                city.Piece(rock, ix, iz, l, home, {CELL / 2, 3, CELL / 2});
            }
        }
    }
}

void CastleBuilder::BuildTowers() {
    int levels = onCrag ? 3 : 4;
    float y = 6 * levels + ground;
    for (Vec2 corner : CORNERS) {
        float x = cx + RING * corner.x, z = cz + RING * corner.y;
        Chunk* top = Column(walls, x, z, 2.9f, levels);
        if (onCrag) {
            city.Dress(DK::drum, top, {x, y, z}, {4.205f, 0.6f, 4.205f});
            city.Dress(DK::cap, top, {x, y + 0.6f, z}, {4.35f, 8.5f, 4.35f}, "#56627a");
            city.Dress(DK::cap, top, {x, y + 9, z}, {0.12f, 2.2f, 0.12f}, POLE);
        } else {
            Battlements(top, y, 2.9f, 3);
        }
    }
}

// Three stretches a side; the middle one toward the water is missing: the gate.
void CastleBuilder::BuildWalls() {
    float hy = onCrag ? 2.6f : 4.2f;
    for (int side = 0; side < 4; side++) {
        bool alongX = side < 2;
        float across = side % 2 == 0 ? -RING : RING;
        for (int j = -1; j <= 1; j++) {
            if (side == 1 && j == 0) continue;
            float along = 6.4f * j;
            Vec3 home =
                alongX ? Vec3(cx + along, hy + ground, cz + across) : Vec3(cx + across, hy + ground, cz + along);
            Vec3 half = alongX ? Vec3(3.18f, hy, 1.3f) : Vec3(1.3f, hy, 3.18f);
            Chunk* wall = city.Piece(walls, 0, 0, rockLevels, home, half, RockUnder(home.x, home.z));
            for (int k = 0; k < 4; k++) {
                float o = (k - 1.5f) * 1.6f, y = 2 * hy + ground + 0.55f;
                if (alongX)
                    city.Dress(DK::merlon, wall, {home.x + o, y, home.z}, {0.95f, 1.1f, 2.6f});
                else
                    city.Dress(DK::merlon, wall, {home.x, y, home.z + o}, {2.6f, 1.1f, 0.95f});
            }
        }
    }
}

void CastleBuilder::BuildKeep() {
    int levels = onCrag ? 5 : 6;
    float y = 6 * levels + ground;
    std::vector<Chunk*> tops;
    for (Vec2 corner : CORNERS) tops.push_back(Column(keep, cx + 2.9f * corner.x, cz + 2.9f * corner.y, 2.9f, levels));
    for (Chunk* top : tops) {
        const Vec3& h = top->home;
        float dx = h.x < cx ? -2.5f : 2.5f, dz = h.z < cz ? -2.5f : 2.5f;
        for (int j = -1; j <= 1; j++) {
            city.Dress(DK::merlon, top, {h.x + 1.9f * j, y + 0.55f, h.z + dz}, {0.95f, 1.1f, 0.8f});
            city.Dress(DK::merlon, top, {h.x + dx, y + 0.55f, h.z + 1.9f * j}, {0.8f, 1.1f, 0.95f});
        }
    }
    Chunk* last = tops.back();
    const Vec3& h = last->home;
    city.Dress(DK::cap, last, {h.x - 1.2f, y, h.z - 1.2f}, {0.14f, 8, 0.14f}, POLE);
    city.Dress(DK::merlon, last, {h.x + 0.2f, y + 6.9f, h.z - 1.2f}, {2.8f, 1.7f, 0.1f},
               onCrag ? "#c8452f" : "#3f5fa8");
}

}  // namespace

void City::Castle(float cx, float cz, bool crag) { CastleBuilder(*this, cx, cz, crag).Build(); }

void City::TownHall() {
    std::optional<Plaza> plaza = TakePlaza(*this);
    if (!plaza) return;
    float cx = plaza->cx, cz = plaza->cz;
    ClearTrees(cx - 13, cz - 13, cx + 13, cz + 12);
    Building* hall = Landmark(L::N("Town hall"), Fam::Stone, cx, cz, 22, 20, 1, 1, 6, true);
    hall->variant = 2;

    std::vector<Chunk*> tops;
    for (int ix = 0; ix < 3; ix++) {
        for (int iz = 0; iz < 2; iz++) {
            Chunk* top = nullptr;
            for (int l = 0; l < 3; l++) {
                Vec3 home = {cx - 10 + (ix + 0.5f) * 20 / 3, 6 * l + 3, cz - 3 + (iz + 0.5f) * 6};
                top = Piece(hall, ix, iz, l, home, {3.3233333f, 3, 2.99f}, top);
            }
            tops.push_back(top);
        }
    }
    float tz = cz - 6.1f;
    Chunk* tower = nullptr;
    for (int l = 0; l < 6; l++) tower = Piece(hall, 1, 2, l, {cx, 6 * l + 3, tz}, {3.1f, 3, 3.1f}, tower);

    Dress(DK::pitch, tops[2], {cx, 18, cz + 3}, {21.2f, 7.5f, 13.6f}, PickRoofTile(*this, "#8a3b2a"), Quat(1, 0, 0, 0),
          tops, true);
    Dress(DK::hip, tower, {cx, 36, tz}, {7, 7, 7}, "#4d5a6e");
    Dress(DK::cap, tower, {cx, 42.4f, tz}, {0.12f, 4.2f, 0.12f}, POLE);
    Dress(DK::merlon, tower, {cx + 1.4f, 45.6f, tz}, {2.6f, 1.5f, 0.1f}, "#d33a2c");

    // A clock on every side.
    for (const Vec3& out : {Vec3(0, 0, 1), Vec3(0, 0, -1), Vec3(1, 0, 0), Vec3(-1, 0, 0)}) {
        Vec3 face = Vec3(cx, 33, tz) + 3.1f * out;
        Quat look = M3::FromTo({0, 0, 1}, out);
        Quat turn = M3::AxisAngle(out, -M3::PI / 3);
        Dress(DK::drum, tower, face, {1.9f, 0.22f, 1.9f}, "#f3efe4", look * M3::EulerYXZ(M3::PI / 2, 0, 0));
        Dress(DK::merlon, tower, face + 0.3f * out + Vec3(0, 0.75f, 0), {0.16f, 1.5f, 0.1f}, "#2a2826", look);
        Dress(DK::merlon, tower, face + 0.32f * out + 0.5f * (turn * Vec3(0, 1, 0)), {0.2f, 1, 0.1f}, "#2a2826",
              turn * look);
    }
}

// Four legs that lean inward, a deck on them, a shaft with a pod, and a spire, in bands of red and white.
void City::SkyTower() {
    const Slab* park = nullptr;
    float best = 1e9f;
    for (const Slab& slab : slabs) {
        float distance = M3::Hypot(slab.cx - def.dt.x, slab.cz - def.dt.y);
        if (slab.type != Slab::Park || distance >= best) continue;
        best = distance;
        park = &slab;
    }
    float x, z;
    if (park) {
        x = park->cx;
        z = park->cz;
    } else {
        Area r = ClearBlock(def.dt.x + W::PITCH, def.dt.y);
        x = (r.x0 + r.x1) / 2;
        z = (r.z0 + r.z1) / 2;
    }
    ClearTrees(x - 13, z - 13, x + 13, z + 13);
    Building* tower = Landmark(L::N("Sky Tower"), Fam::Lattice, x, z, 24, 24, 1, 1, 20, true);

    const Color red = Col::Hex("#e8542e"), white = Col::Hex("#f2f0ea");
    auto part = [&](int ix, int iz, int level, const Vec3& home, const Vec3& half, Chunk* support) {
        Chunk* c = Piece(tower, ix, iz, level, home, half, support);
        Tint(c, level / 2 % 2 == 0 ? red : white);
        return c;
    };
    std::array<Chunk*, 4> legs = {};
    for (int l = 0; l < 6; l++) {
        float out = 8.4f - 1.2f * l, half = 1.9f - 0.1f * l;
        for (int k = 0; k < 4; k++) {
            Vec3 home = {x + out * CORNERS[k].x, 6 * l + 3, z + out * CORNERS[k].y};
            legs[k] = part(k, 0, l, home, {half, 3, half}, legs[k]);
        }
    }
    std::array<Chunk*, 4> deck;
    for (int k = 0; k < 4; k++) {
        Vec3 home = {x + 3.1f * CORNERS[k].x, 38.2f, z + 3.1f * CORNERS[k].y};
        deck[k] = part(k, 1, 6, home, {3.08f, 2.2f, 3.08f}, legs[k]);
        Face(deck[k], Fam::Neon, 0);
    }
    Chunk* top = deck[0];
    float y = 40.4f;
    for (int i = 0; i < 7; i++, y += 6) {
        float half = 2.8f - 0.17f * i;
        top = part(0, 2, 7 + i, {x, y + 3, z}, {half, 3, half}, top);
    }
    top = part(0, 3, 14, {x, y + 1.6f, z}, {3.2f, 1.6f, 3.2f}, top);
    Face(top, Fam::Neon, 0);
    y += 3.2f;
    for (int j = 0; j < 5; j++, y += 6) {
        float half = 0.75f - 0.1f * j;
        top = part(0, 4, 15 + j, {x, y + 3, z}, {half, 3, half}, top);
    }
    Dress(DK::cap, top, {x, y, z}, {0.12f, 5, 0.12f}, "#f2f0ea");
}

}  // namespace vantorel
