// Where the kaiju's feet pressed the ground down: a ring of marks, of which the oldest goes.
#include <algorithm>

#include "Engine/Cosmetic.h"
#include "Runtime/App/W.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

namespace {

constexpr int PRINTS = 140;

}  // namespace

struct Prints {
    Prints(MeshRef mesh, MaterialRef material) : batch(std::move(mesh), std::move(material), PRINTS, false, false) {
        batch.group = BatchGroup::Marks;
    }
    InstanceBatch<InstData> batch;
    int next = 0;
};

void Kaiju::InitFootprints() {
    const std::array corners{Vec3(-0.5f, 0, -0.5f), Vec3(0.5f, 0, -0.5f), Vec3(0.5f, 0, 0.5f), Vec3(-0.5f, 0, 0.5f)};
    const std::array uv{Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)};
    const std::array<uint32_t, 6> triangles{0, 2, 1, 0, 3, 2};
    MeshRef quad = Mesh::Make("printquad");
    quad->SetPositions(corners);
    quad->SetUv(uv);
    quad->SetIndices(triangles);
    quad->bounds = {Vec3(0), Vec3(2)};
    moves->prints = std::make_shared<Prints>(quad, Material::Make(Mats::Find("Vantorel/Footprint"), "footprints"));
}

void Kaiju::AddPrint(const Vec3& p, float depth) {
    const float shore = W::Shore(p.x, p.z);
    if (shore > -1 || sim.M.airY > 0) return;
    Prints& prints = *moves->prints;
    const int i = prints.next;
    prints.next = (i + 1) % PRINTS;

    const float size = 0.9f + 0.1f * depth;
    const float damp = std::clamp(1 + shore / (W::Wet ? 10.0f : 35.0f), 0.0f, 1.0f);
    InstData& print = prints.batch.data[i];
    print.Set({p.x, sim.fx.SurfaceY(p.x, p.z) + 0.035f, p.z}, M3::EulerXYZ(0, sim.M.heading, 0),
              {4.2f * sim.M.S * size, size, 6.4f * sim.M.S * size});
    print.color = {sim.fx.scarClock, Cosmetic::Value(), std::min(0.75f * depth, 1.0f),
                   std::max(damp, 0.85f * sim.M.wet)};
    print.extra = {W::Beach && p.z > 153 ? 1 : 0, 0, 0, 0};
    prints.batch.Mark(i);
    prints.batch.count = std::max(prints.batch.count, i + 1);
}

void Kaiju::ResetFootprints() { moves->prints->batch.count = moves->prints->next = 0; }

void Kaiju::DrawFootprints() { moves->prints->batch.Draw(); }

}  // namespace vantorel
