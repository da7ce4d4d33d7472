// What is burnt into the ground, and how high that ground lies.
#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Engine/Globals.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Fx/Pavement.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {
namespace {

constexpr float IDLE = 0.3f;  // seconds without the beam that end a trail

}  // namespace

void Fx::InitScars() {
    MeshRef quad = Mesh::Make("scarquad");
    quad->SetPositions(
        std::array{Vec3(-0.5f, 0, -0.5f), Vec3(0.5f, 0, -0.5f), Vec3(0.5f, 0, 0.5f), Vec3(-0.5f, 0, 0.5f)});
    quad->SetUv(std::array{Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)});
    quad->SetIndices(std::array<uint32_t, 6>{0, 2, 1, 0, 3, 2});
    quad->bounds = {Vec3(0), Vec3(2)};
    MaterialRef mat = Material::Make(Mats::Find("Vantorel/Scar"), "scars");
    Look::Queue(mat, Look::Marks);
    pools->scars = std::make_unique<InstanceBatch<InstData>>(quad, mat, Pools::SCARS, false, false);
    pools->scars->group = BatchGroup::Marks;
}

int Fx::AddScar(const Vec3& a, const Vec3& b, float w, bool flatStart, bool flatEnd) {
    float length = M3::GroundDistance(a, b);
    float yaw = length > 0.001f ? std::atan2(a.z - b.z, b.x - a.x) : Cosmetic::Range(0, M3::TAU);
    InstanceBatch<InstData>& batch = *pools->scars;
    int slot = pools->scarNext;
    pools->scarNext = (slot + 1) % Pools::SCARS;
    // Half its width beyond each end: there a round end is drawn.
    InstData& mark = batch.data[slot];
    mark.Set((a + b) * 0.5f, M3::AxisAngle({0, 1, 0}, yaw), {length + w, 1, w});
    mark.color = {scarClock, Cosmetic::Value(), w, length};
    mark.extra = {flatStart, flatEnd, 0, 0};
    batch.count = std::max(batch.count, slot + 1);
    batch.Mark(slot);
    if (slot == scarSeg) scarSeg = -1;
    return slot;
}

void Fx::CapScar() {
    if (scarSeg < 0) return;
    pools->scars->data[scarSeg].extra.y = 0;
    pools->scars->Mark(scarSeg);
    scarSeg = -1;
}

// One step of the beam over the ground: it leaves a trail of strokes that join, and a spot where it lingers.
void Fx::ScarAt(const Vec3& h) {
    if (W::Shore(h.x, h.z) > -1) return;
    Vec3 at(h.x, SurfaceY(h.x, h.z) + 0.03f, h.z);
    float gap = scarClock - scarLastAt;
    scarLastAt = scarClock;
    Vec3& path = pools->scarPath;
    if (gap >= IDLE || M3::GroundDistance(path, h) > 14 * sim.M.S || std::abs(at.y - path.y) > 0.1f) {
        CapScar();
        path = pools->scarLast = at;
        pools->scarFirst = true;
        pools->scarSpotAt = scarClock;
        return;
    }
    path += (at - path) * 0.35f;
    float w = 4.5f * std::sqrt(sim.M.S);
    if (M3::GroundDistance(pools->scarLast, path) >= 0.6f * w) {
        scarSeg = AddScar(pools->scarLast, path, w, !pools->scarFirst, true);
        pools->scarFirst = false;
        pools->scarLast = path;
        pools->scarSpotAt = scarClock;
    } else if (scarClock - pools->scarSpotAt > 0.6f) {
        AddScar(path, path, 1.1f * w, false, false);
        pools->scarSpotAt = scarClock;
    }
}

void Fx::UpdateScars(float dt) {
    scarClock += dt;
    if (scarSeg >= 0 && scarClock - scarLastAt > IDLE) CapScar();
}

void Fx::ResetScars() {
    InstanceBatch<InstData>& batch = *pools->scars;
    for (InstData& mark : batch.data) mark.Hide();
    batch.MarkAll();
    batch.count = pools->scarNext = 0;
    scarSeg = -1;
    scarLastAt = pools->scarSpotAt = -99;
}

void DrawScars(Sim& sim) {
    static const PropertyId CLOCK("_VantScarT");
    Globals::Set(CLOCK, sim.fx.scarClock);
    sim.fx.pools->scars->Draw();
}

float Fx::SurfaceY(float x, float z) { return pools->pavement.At(sim.city, x, z).value_or(W::GroundY(x, z)); }

}  // namespace vantorel
