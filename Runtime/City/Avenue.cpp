// The avenue that cuts through the grid, and the elevated road behind the city.
#include <algorithm>
#include <cmath>
#include <limits>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"

namespace vantorel {

namespace {

constexpr float LANE_WIDTH = 11;
constexpr float ROUNDABOUT = 23.5f;  // radius of the roundabout's lane
constexpr float GREEN = 17;

// From a to b in a bend, but for the points within the roundabout.
City::Lane Spoke(const Vec3& a, const Vec3& b, const Vec3& green) {
    City::Lane lane;
    lane.w = LANE_WIDTH;
    float k = R::Value();
    Vec3 way = b - a;
    float length = glm::length(way);
    int n = static_cast<int>(std::ceil(length / City::LANE_STEP));
    float bend = length * (0.36f * k - 0.18f);
    Vec3 side = Vec3(way.z, 0, -way.x) / length;
    for (int j = 0; j <= n; ++j) {
        float t = static_cast<float>(j) / static_cast<float>(n);
        Vec3 p = a + way * t + side * (bend * std::sin(M3::PI * t));
        if (glm::length(p - green) >= ROUNDABOUT) lane.pts.push_back(p);
    }
    return lane;
}

}  // namespace

void City::LayAvenue() {
    Vec3 g(0);
    g.x = def.dt.x + R::Range(-40, 40);
    g.z = def.dt.y + R::Range(10, 50);
    greens.push_back({g.x, g.z, GREEN});
    plazas.push_back({g.x, g.z, GREEN_SEATS, GREEN_SEATS});

    Lane ring;
    ring.w = LANE_WIDTH;
    ring.loop = true;
    for (int i = 0; i <= 28; ++i) {
        float a = M3::TAU * static_cast<float>(i) / 28;
        ring.pts.push_back({g.x + ROUNDABOUT * std::sin(a), 0, g.z + ROUNDABOUT * std::cos(a)});
    }
    lanes.push_back(std::move(ring));

    float front = std::clamp(def.dt.x + R::Range(-70, 70), -118.0f, 118.0f);
    float back = std::clamp(def.dt.x + R::Range(-90, 90), -224.0f, 224.0f);
    Lane toWater = Spoke({front, 0, 156}, g, g);
    Lane inland = Spoke(g, {back, 0, -224}, g);
    for (Lane* spoke : {&toWater, &inland})
        if (spoke->pts.size() > 2) lanes.push_back(std::move(*spoke));
}

bool City::OffAvenue(float x0, float z0, float x1, float z1) const {
    if (RectOnLane(x0, z0, x1, z1, 2)) return true;
    return std::ranges::any_of(greens, [&](const Vec3& green) {
        float dx = std::clamp(green.x, x0, x1) - green.x, dz = std::clamp(green.y, z0, z1) - green.y;
        return M3::Hypot(dx, dz) < green.z + 14;
    });
}

float City::LaneGap(float x, float z) const {
    float gap = std::numeric_limits<float>::max();
    for (const Lane& lane : lanes)
        for (std::size_t i = 1; i < lane.pts.size(); ++i) {
            const Vec3 &a = lane.pts[i - 1], &b = lane.pts[i];
            gap = std::min(gap, WaterMap::SdSeg(x, z, {a.x, a.z}, {b.x, b.z}) - lane.w / 2);
        }
    return gap;
}

void City::LayVia() {
    const FamDef& civil = Families::Of(Fam::Civil);
    for (float off = VIA_X0; off < VIA_X1; off += VIA_SPAN) {
        Building* b = stock->NewBuilding();
        b->color = Col::OffsetHSL(Col::Hex("#c9c6bf"), 0, 0, R::Range(-0.02f, 0.02f));
        b->x = off + VIA_SPAN / 2;
        b->z = VIA_Z;
        b->w = VIA_SPAN;
        b->d = 16;
        b->nx = 4;
        b->nz = 2;
        b->levels = 3;
        b->fam = Fam::Civil;
        b->via = true;
        b->grid.resize(b->nx * b->nz * b->levels);
        auto add = [&](int ix, int iz, int l, const Vec3& half, const Vec3& home, Chunk* support) {
            Chunk* c = NewChunk(b, ix, iz, l, half.x, half.y, half.z, home, civil.rate);
            c->support = support;
            return b->grid[b->Cell(ix, iz, l)] = c;
        };
        constexpr float deckY = 13.1f;  // which brings its top to VIA_TOP
        Vec3 pier(1.3f, 3, 2.2f), deck(3, 1.1f, 4);
        add(1, 0, 0, pier, {b->x, 3, VIA_Z}, nullptr);
        Chunk* head = add(1, 0, 1, pier, {b->x, 9, VIA_Z}, nullptr);
        for (int ix = 0; ix < 4; ++ix) {
            float x = off + 3 + 6 * static_cast<float>(ix);
            add(ix, 0, 2, deck, {x, deckY, VIA_Z - 4}, head);
            add(ix, 1, 2, deck, {x, deckY, VIA_Z + 4}, head);
        }
        buildings.push_back(b);
        viaSpans.push_back(b);
    }
}

Chunk* City::DeckAt(float x, float z) const {
    int k = static_cast<int>(std::floor((x - VIA_X0) / VIA_SPAN));
    if (k < 0 || k >= std::ssize(viaSpans)) return nullptr;
    float along = x - (VIA_X0 + VIA_SPAN * static_cast<float>(k));
    int column = std::clamp(static_cast<int>(std::floor(along / 6)), 0, 3);
    return viaSpans[k]->At(column, z < VIA_Z ? 0 : 1, 2);
}

}  // namespace vantorel
