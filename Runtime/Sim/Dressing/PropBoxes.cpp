// Stands in until the props have their shapes, canals their props and searchlights their beams: plain boxes.
#include "Runtime/App/Col.h"
#include "Runtime/Render/BatchGroup.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Dressing/LampTextures.h"
#include "Runtime/Sim/Dressing/PropWork.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void MakePropMats(Sim& sim) {
    PropState::PropWork& work = *sim.propWork;
    const auto glow = [](const char* name) { return Sim::UnlitMat(name, {1, 1, 1, 1}, true, true, true); };
    work.propMat = work.paintMat = Mats::Inst("prop", 0.75f, 0.15f, false, true);
    sim.headLampMat = glow("headlamp");
    work.lightGlowMat = work.headWinMat = work.sigMat = work.spireBlinkMat = work.adMat = sim.headLampMat;
    sim.headBeamMat = Sim::UnlitMat("headbeam", {1, 1, 1, 0}, true, false, true, BeamTex());
}

void Sim::MakePropKind(int k, int cap) {
    Prop probe;
    probe.k = static_cast<PKind>(k);
    const PDef& def = PK(&probe);
    const MeshRef mesh = Mats::Mesh("prop_" + std::to_string(k), [&] {
        const float wide = def.bend ? 0.3f : 0.9f * def.r;
        return Shapes::Box(wide, 2 * def.h, def.bend ? 0.3f : 2 * def.r).Translate(0, def.h, 0);
    });
    propBatch[k] = std::make_shared<InstanceBatch<InstData>>(mesh, propWork->propMat, cap, def.shadow, true);
    propBatch[k]->group = BatchGroup::Props;
}

void LagoonProps(Sim&) {}
void LagoonVillageProps(Sim&) {}
void LagoonTileProps(Sim&, const CityTile&) {}
void InitSearchlights(Sim&) {}
void DrawSearchlights(Sim&) {}
void Sim::UpdateSearchlights(float) {}

}  // namespace vantorel
