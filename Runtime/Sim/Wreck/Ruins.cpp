// Mounds of rubble where buildings stood. A mound follows from the building's place and size alone, so it is the same
// whenever that building is down.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/Building.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float RUIN_RISE = 2.2f;  // seconds

struct Ruin {
    std::vector<int> slots;  // of its rocks in the batch
    std::vector<Mat4> m;     // their poses at full height
    float t = 0;
};

// Chance in [0, 1) from a place, to a quarter of a metre, and a number.
float RH(float x, float z, int k) {
    auto snapped = [](float v) { return static_cast<std::uint32_t>(M3::RoundEven(4 * v)); };
    std::uint32_t h =
        (snapped(x) * 73856093u) ^ (static_cast<std::uint32_t>(k) * 2654435761u) ^ (snapped(z) * 19349663u);
    h ^= h >> 13;
    h *= 1540483477u;
    return static_cast<float>((h & 0xffffff) ^ (h >> 15)) * 0x1p-24f;
}

// A lump with slabs and blocks sticking in it askew: seen from the street, a mound of these is rubble and no hill.
Geo RockGeo() {
    Geo geo;
    geo.Merge(Shapes::Ico(0.62f, 0), Mat4(1), {0.8f, 0.8f, 0.8f, 1});
    constexpr int slabs = 16;
    for (int i = 0; i < slabs; i++) {
        auto chance = [&](int j) { return M3::Hash01(static_cast<float>(8 * i + j)); };
        const float around = M3::TAU * (static_cast<float>(i) * 0.382f + 0.1f * chance(0)), up = chance(1);
        const float across = std::sqrt(1 - up * up);
        const Vec3 out(std::cos(around) * across, up, std::sin(around) * across);
        const Vec3 size(0.16f + 0.3f * chance(2), 0.05f + 0.07f * chance(3), 0.14f + 0.22f * chance(4));
        const Quat turn = M3::EulerXYZ(1.6f * chance(5) - 0.8f, M3::TAU * chance(6), 1.2f * chance(7) - 0.6f);
        const float light = 0.75f + 0.5f * chance(8);
        geo.Merge(Shapes::Box(1, 1, 1), TRS(0.5f * out, turn, size), {light, light, light, 1});
    }
    return geo;
}

}  // namespace

struct RuinState {
    std::unordered_map<const Building*, Ruin> ruins;
    std::vector<const Building*> rising;
    std::vector<int> free;  // slots given back

    // The rocks come up out of the ground.
    void Pose(InstanceBatch<InstData>& batch, const Ruin& ruin) const {
        const float below = 1 - Ease::OutC(M3::Clamp(ruin.t / RUIN_RISE, 0, 1));
        for (size_t i = 0; i < ruin.slots.size(); i++) {
            Mat4 m = ruin.m[i];
            m[3].y -= below * (0.8f * glm::length(m[1]) + 0.2f * glm::length(m[0]));
            batch.data[ruin.slots[i]].SetMatrix(m);
            batch.Mark(ruin.slots[i]);
        }
    }
    void Hide(InstanceBatch<InstData>& batch, const Ruin& ruin) const {
        for (int slot : ruin.slots) {
            batch.data[slot].Hide();
            batch.Mark(slot);
        }
    }
};

void Wreck::InitRuins() {
    MeshRef rock = Mats::Mesh("ruinrock", RockGeo);
    ruinBatch =
        std::make_shared<InstanceBatch<InstData>>(rock, Mats::Inst("ruin", 0.95f, 0, true, true), 512, true, true);
    ruinBatch->group = BatchGroup::Debris;
    ruins = std::make_shared<RuinState>();
}

void Wreck::AddRuin(Building* b, bool instant) {
    if (ruins->ruins.contains(b) || b->via || b->w < 3 || b->d < 3) return;
    static const Color grey = Col::Hex("#8f8a82"), dark = Col::Hex("#5e5a55");
    const float ground = sim.fx.SurfaceY(b->x, b->z);
    const int rocks = std::clamp(M3::RoundEven(b->w * b->d / 28), 6, 24);
    const float height = M3::Clamp(0.7f * static_cast<float>(b->levels), 1.8f, 7);
    Ruin& ruin = ruins->ruins[b];
    ruin.t = instant ? RUIN_RISE : 0;
    for (int i = 0; i < rocks; i++) {
        auto chance = [&](int j) { return RH(b->x, b->z, 7 * i + j); };
        const float x = chance(1) - 0.5f, z = chance(2) - 0.5f;  // across the lot; lower towards its edge
        Vec3 size;
        size.x = (0.36f + 0.34f * chance(3)) * std::min(b->w, b->d);
        size.y = height * (1 - 1.2f * std::max(std::abs(x), std::abs(z))) * (0.5f + 0.6f * chance(4)) * 1.6f;
        size.z = size.x * (0.7f + 0.6f * chance(5));
        const Vec3 at(b->x + 0.85f * x * b->w, ground + 0.18f * size.y, b->z + 0.85f * z * b->d);
        ruin.m.push_back(TRS(at, EulerDegrees((chance(6) - 0.5f) * 30, chance(7) * 360, 0), size));

        int slot = ruinBatch->count;
        if (ruins->free.empty()) {
            ruinBatch->Grow(slot + 1);
            ruinBatch->count++;
        } else {
            slot = ruins->free.back();
            ruins->free.pop_back();
        }
        ruin.slots.push_back(slot);
        ruinBatch->data[slot].SetColor(
            Col::Lerp(Col::Mul(b->color, 0.72f), chance(4) < 0.5f ? grey : dark, 0.35f + 0.4f * chance(3)), 1);
    }
    ruins->Pose(*ruinBatch, ruin);
    if (!instant) ruins->rising.push_back(b);
}

// A mound shows when most of what falls on it has broken.
static bool StillFalls(const Building& b) {
    const auto falling = std::ranges::count_if(b.chunks, [](const Chunk* c) { return c->counted && c->body; });
    return 6 * falling > b.total;
}

void Wreck::UpdateRuins(float dt) {
    std::erase_if(ruins->rising, [&](const Building* b) {
        if (StillFalls(*b)) return false;
        Ruin& ruin = ruins->ruins[b];
        ruin.t += dt;
        ruins->Pose(*ruinBatch, ruin);
        return ruin.t >= RUIN_RISE;
    });
}

void Wreck::RemoveRuin(Building* b) {
    auto found = ruins->ruins.find(b);
    if (found == ruins->ruins.end()) return;
    ruins->Hide(*ruinBatch, found->second);
    for (int slot : found->second.slots) ruins->free.push_back(slot);
    std::erase(ruins->rising, b);
    ruins->ruins.erase(found);
}

void Wreck::ResetRuins() {
    for (const auto& [building, ruin] : ruins->ruins) ruins->Hide(*ruinBatch, ruin);
    ruins->ruins.clear();
    ruins->rising.clear();
    ruins->free.clear();
    ruinBatch->count = 0;
}

}  // namespace vantorel
