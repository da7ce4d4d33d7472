// The water of a lagoon city: from the canal plan to the baked map, and what is left to do once everything stands.
#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"

namespace vantorel {

namespace {

constexpr float FAR_END = 224;  // where canals leave the map

Vec2 Flat(const Vec3& p) { return {p.x, p.z}; }

// A canal along a road line: from the open water to the first crossing, from crossing to crossing, and out again.
void AddCanal(WaterMap& water, const CanalPlan& plan, float line, bool alongZ) {
    for (int k = 0; k <= W::NB + 1; ++k) {
        float from = k == 0 ? -FAR_END : W::ROADS[k - 1];
        float to = k <= W::NB ? W::ROADS[k] : alongZ ? 200 : FAR_END;
        bool inner = k > 0 && k <= W::NB;
        if (inner && City::Hash01(3 * line + (alongZ ? 0.0f : 1000.0f), from, 7) < plan.fill) continue;
        float middle = (from + to) / 2, half = (to - from + plan.width) / 2;
        water.canalBoxes.push_back(alongZ ? Vec4(line, middle, plan.width / 2, half)
                                          : Vec4(middle, line, half, plan.width / 2));
    }
}

}  // namespace

void City::PlanWater() {
    const CanalPlan& plan = *def.canals;
    water = std::make_shared<WaterMap>();
    water->island = plan.island;
    water->landBoxes.push_back(plan.island ? Vec4(0, 3, 154, 157) : Vec4(-423, 3, 577, 157));
    for (bool alongZ : {true, false})
        for (int j = 1; j < W::NB; ++j)
            if ((alongZ ? plan.xRii : plan.zRii) >> j & 1) AddCanal(*water, plan, W::ROADS[j], alongZ);
    for (std::size_t i = 1; i < plan.grand.size(); ++i)
        water->canalSegs.push_back({plan.grand[i - 1], plan.grand[i], plan.grandW / 2});
    if (plan.avenue)
        for (const Lane& lane : lanes)
            for (std::size_t i = 1; i < lane.pts.size(); ++i)
                water->canalSegs.push_back({Flat(lane.pts[i - 1]), Flat(lane.pts[i]), lane.w / 2 + 1.5f});
    for (const Vec4& p : plan.paved)
        water->pavedBoxes.push_back({(p.x + p.z) / 2, (p.y + p.w) / 2, (p.z - p.x) / 2, (p.w - p.y) / 2});
    if (plan.docks)
        for (float x : {-46.0f, 46.0f}) water->canalBoxes.push_back({x, 77, 11, 123});
    water->Bake();
}

const std::shared_ptr<WaterMap>& City::EndlessWater() {
    static const std::shared_ptr<WaterMap> water = std::make_shared<WaterMap>(WaterMap::Periodic(4.5f));
    return water;
}

bool City::DryRect(float& x0, float& z0, float& x1, float& z1, float margin) const {
    constexpr float least = 12;
    constexpr int steps = 40;
    for (int n = 0; n < steps && x1 - x0 > least && water->Near(x0, z0, x0 + 1, z1, margin); ++n) x0 += 1;
    for (int n = 0; n < steps && x1 - x0 > least && water->Near(x1 - 1, z0, x1, z1, margin); ++n) x1 -= 1;
    for (int n = 0; n < steps && z1 - z0 > least && water->Near(x0, z0, x1, z0 + 1, margin); ++n) z0 += 1;
    for (int n = 0; n < steps && z1 - z0 > least && water->Near(x0, z1 - 1, x1, z1, margin); ++n) z1 -= 1;
    return x1 - x0 > least && z1 - z0 > least && !water->Near(x0, z0, x1, z1, margin);
}

bool City::BlockCut(float x0, float z0, float x1, float z1) const {
    return water && water->Near(x0 + 1, z0 + 1, x1 - 1, z1 - 1, 0);
}

void City::FinishWater() {
    if (water->periodic) {  // every tile shares this water
        DrainTrees();
        return;
    }
    // What stands outside the town gets an islet of its own; a ship floats.
    bool island = def.canals->island;
    auto outside = [&](float x, float z) {
        return island ? std::abs(x) > ISLAND_HALF || z < -ISLAND_HALF : water->InWater(x, z);
    };
    for (const Field& field : fields)
        if (outside(field.cx, field.cz))
            water->islets.push_back({field.cx, field.cz, field.w / 2 + 3, field.d / 2 + 3});
    for (const Building* b : buildings)
        if (!b->via && b->fam != Fam::Hull && outside(b->x, b->z))
            water->islets.push_back({b->x, b->z, b->w / 2 + 4, b->d / 2 + 4});
    for (const Vec3& green : greens)
        if (def.canals->avenue) water->pavedDiscs.push_back({green.x, green.y, green.z + 2});  // amid its round canal
    if (island && def.layout == Layout::Grid) {
        water->Bake();
        Barene(0, 0, 0);
    }
    water->Bake();
    DrainTrees();
}

void City::DrainTrees() {
    std::erase_if(trees, [this](const Tree& tree) { return water->Shore(tree.x, tree.z) > -1.2f; });
}

RoadNet City::WaterNet(bool boats) const {
    constexpr int side = W::NB + 1;
    auto open = [&](float x, float z) { return boats ? water->Shore(x, z) > 1.5f : !water->InWater(x, z); };
    auto way = [&](const Vec3& a, const Vec3& b) {
        for (int i = 1; i < 8; ++i) {
            Vec3 p = a + (b - a) * (static_cast<float>(i) / 8);
            if (!open(p.x, p.z)) return false;
        }
        return true;
    };

    RoadNet grid = RoadNet::Grid(), net;
    std::vector<int> taken(grid.Count(), -1);  // crossing -> node
    for (int i = 0; i < grid.Count(); ++i)
        if (open(grid[i].x, grid[i].z)) taken[i] = net.Add(grid[i], !boats && grid.rim[i]);
    for (int i = 0; i < grid.Count(); ++i)
        for (int next : grid.links[i])
            if (next > i && taken[i] >= 0 && taken[next] >= 0 && way(grid[i], grid[next]))
                net.Link(taken[i], taken[next]);
    if (!boats) return net;

    for (int i = 0; i < grid.Count(); ++i) {
        if (taken[i] < 0 || !grid.rim[i]) continue;
        int column = i % side, row = i / side;
        Vec3 out = column == side - 1 ? Vec3(1, 0, 0) : column == 0 ? Vec3(-1, 0, 0) : Vec3(0, 0, row == 0 ? -1 : 1);
        Vec3 exit = grid[i] + out * W::PITCH;
        if (water->Shore(exit.x, exit.z) > 2 && way(grid[i], exit)) net.Link(taken[i], net.Add(exit, true));
    }
    return net;
}

}  // namespace vantorel
