// Mounds of rubble where buildings stood. A mound follows from the building's place and size alone, so it is the same
// whenever that building is down.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <unordered_map>
#include <vector>

#include "Engine/RenderSettings.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/Building.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Remains.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float RUIN_RISE = 2.2f;  // seconds

struct Ruin {
    std::vector<int> slots;  // of its lumps in the batch
    std::vector<Mat4> m;     // their poses at full height
    std::vector<int> brokenSlots;
    std::vector<float> brokenY;  // heights of the pieces on top, in the end
    float ground = 0;
    float t = 0;
};

// A lump of crumbled walls, a stone for each facet.
Geo RockGeo() {
    Geo geo = Shapes::Ico(0.62f, RenderSettings::ProcessorDraws() ? 1 : 2);
    for (int i = 0; i < geo.V(); i++) {
        Vec3& p = geo.pos[i];
        p *= 0.95f + 0.09f * std::sin(37 * p.x + 21 * p.y) + 0.08f * std::sin(43 * p.z - 17 * p.x);
        const float chance = M3::Hash01(static_cast<float>(i / 3)), light = 0.24f + 0.36f * chance;
        geo.col.push_back({light, light, light, 1});
    }
    return geo;
}

template <class T>
int TakeSlot(InstanceBatch<T>& batch, std::vector<int>& free) {
    if (free.empty()) {
        batch.Grow(batch.count + 1);
        return batch.count++;
    }
    const int slot = free.back();
    free.pop_back();
    return slot;
}

}  // namespace

struct RuinState {
    std::unordered_map<const Building*, Ruin> ruins;
    std::vector<const Building*> rising;
    std::vector<const Building*> bare;  // without their pieces yet
    std::vector<int> free, brokenFree;  // slots given back
};

// The mound comes up out of the ground.
static void Pose(Wreck& wreck, const Ruin& ruin) {
    const float below = 1 - Ease::OutC(M3::Clamp(ruin.t / RUIN_RISE, 0, 1));
    float deepest = 0;
    for (size_t i = 0; i < ruin.slots.size(); i++) {
        Mat4 m = ruin.m[i];
        const float depth = below * (0.8f * glm::length(m[1]) + 0.2f * glm::length(m[0]));
        deepest = std::max(deepest, depth);
        m[3].y -= depth;
        wreck.ruinBatch->data[ruin.slots[i]].SetMatrix(m);
        wreck.ruinBatch->Mark(ruin.slots[i]);
    }
    for (size_t i = 0; i < ruin.brokenSlots.size(); i++) {
        wreck.brokenBatch->data[ruin.brokenSlots[i]].posCell.y = ruin.brokenY[i] - deepest;
        wreck.brokenBatch->Mark(ruin.brokenSlots[i]);
    }
}

static void Hide(Wreck& wreck, const Ruin& ruin) {
    for (int slot : ruin.slots) {
        wreck.ruinBatch->data[slot].Hide();
        wreck.ruinBatch->Mark(slot);
    }
    for (int slot : ruin.brokenSlots) {
        wreck.brokenBatch->data[slot].size = Vec4(0);
        wreck.brokenBatch->Mark(slot);
    }
}

void Wreck::InitRuins() {
    MeshRef rock = Mats::Mesh("ruinrock", RockGeo);
    ruinBatch = std::make_shared<InstanceBatch<InstData>>(
        rock, Mats::Inst("ruin", {.rough = 0.95f, .flat = true, .vertexColors = true}), 512, true, true);
    ruinBatch->group = BatchGroup::Debris;
    // Where the processor draws, without steel rods.
    const MeshRef piece = RenderSettings::ProcessorDraws() ? Mats::UnitBox() : fragBatch->mesh;
    brokenBatch = std::make_shared<InstanceBatch<FragInst>>(piece, sim.render.fragMat, 2048, true, true);
    brokenBatch->group = BatchGroup::Debris;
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
        auto chance = [&](int j) { return ChanceAt(b->x, b->z, 7 * i + j); };
        const float x = chance(1) - 0.5f, z = chance(2) - 0.5f;  // across the lot; lower towards its edge
        Vec3 size;
        size.x = (0.36f + 0.34f * chance(3)) * std::min(b->w, b->d);
        size.y = height * (1 - 1.2f * std::max(std::abs(x), std::abs(z))) * (0.5f + 0.6f * chance(4)) * 1.6f;
        size.z = size.x * (0.7f + 0.6f * chance(5));
        const Vec3 at(b->x + 0.85f * x * b->w, ground + 0.18f * size.y, b->z + 0.85f * z * b->d);
        ruin.m.push_back(TRS(at, EulerDegrees((chance(6) - 0.5f) * 30, chance(7) * 360, 0), size));

        const int slot = TakeSlot(*ruinBatch, ruins->free);
        ruin.slots.push_back(slot);
        ruinBatch->data[slot].SetColor(
            Col::Lerp(Col::Mul(b->color, 0.72f), chance(4) < 0.5f ? grey : dark, 0.35f + 0.4f * chance(3)), 1);
    }
    ruin.ground = ground;
    ruins->bare.push_back(b);
    Pose(*this, ruin);
    if (!instant) ruins->rising.push_back(b);
}

// A mound shows when most of what falls on it has broken.
static bool StillFalls(const Building& b) {
    const auto falling = std::ranges::count_if(b.chunks, [](const Chunk* c) { return c->counted && c->body; });
    return 6 * falling > b.total;
}

// A tile of the endless city may come back with many mounds at once: each gets its pieces a little later.
static void Dress(Wreck& wreck) {
    constexpr int A_FRAME = 2;
    RuinState& state = *wreck.ruins;
    for (int i = 0; i < A_FRAME && !state.bare.empty(); i++) {
        const Building* b = state.bare.back();
        state.bare.pop_back();
        Ruin& ruin = state.ruins.at(b);
        for (const FragInst& piece : RemainsOf(*b, ruin.m, ruin.ground, RenderSettings::ProcessorDraws())) {
            const int slot = TakeSlot(*wreck.brokenBatch, state.brokenFree);
            wreck.brokenBatch->data[slot] = piece;
            ruin.brokenSlots.push_back(slot);
            ruin.brokenY.push_back(piece.posCell.y);
        }
        Pose(wreck, ruin);
    }
}

void Wreck::UpdateRuins(float dt) {
    Dress(*this);
    std::erase_if(ruins->rising, [&](const Building* b) {
        if (StillFalls(*b)) return false;
        Ruin& ruin = ruins->ruins[b];
        ruin.t += dt;
        Pose(*this, ruin);
        return ruin.t >= RUIN_RISE;
    });
}

void Wreck::RemoveRuin(Building* b) {
    auto found = ruins->ruins.find(b);
    if (found == ruins->ruins.end()) return;
    Hide(*this, found->second);
    std::ranges::copy(found->second.slots, std::back_inserter(ruins->free));
    std::ranges::copy(found->second.brokenSlots, std::back_inserter(ruins->brokenFree));
    std::erase(ruins->rising, b);
    std::erase(ruins->bare, b);
    ruins->ruins.erase(found);
}

void Wreck::ResetRuins() {
    for (const auto& [building, ruin] : ruins->ruins) Hide(*this, ruin);
    ruins->ruins.clear();
    ruins->rising.clear();
    ruins->bare.clear();
    ruins->free.clear();
    ruins->brokenFree.clear();
    ruinBatch->count = brokenBatch->count = 0;
}

}  // namespace vantorel
