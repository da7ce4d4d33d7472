// Drawing the street props, and what lights up on them at night.
#include <cmath>
#include <utility>
#include <vector>

#include "Engine/Globals.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Props/PropView.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

void ApplyLamps(Sim& sim, const TodState& now) {
    static const PropertyId COLOR("_Color"), EMIS("_Emis"), HEAT("_PuffHeat"), AMB("_PuffAmb");
    static const Color ON = Col::Hex("#ffe6b0"), OFF = Col::Hex("#5d5c58"), BEAM = Col::Hex("#ffeccc"),
                       WINDOW = Col::Hex("#ffcf8a"), EMBER = Col::Hex("#ff6a1f");
    const PropState::PropWork& work = *sim.props.work;
    const float lit = M3::Clamp(now.lamps, 0, 1);
    work.lightGlowMat->Set(COLOR, Col::Lerp(OFF, ON, lit));
    sim.props.headLampMat->Set(COLOR, Vec4(2.6f * lit, 2.6f * lit, 2.6f * lit, 1));
    sim.props.headBeamMat->Set(COLOR, Col::V4(BEAM, 0.3f * now.lamps));
    work.headWinMat->Set(COLOR, Col::Mul(WINDOW, 0.55f * lit));
    for (const auto& batch : work.headExtras) batch->visible = now.lamps > 0.02f;

    // What else the night makes glow: smoke over fires, and the kaiju faintly, so that it stays in sight.
    Globals::Set(HEAT, Col::Mul(EMBER, 0.7f + 0.5f * now.night));
    Globals::Set(AMB, 0.2f * now.night);
    const float glow = 0.5f * now.night;
    for (const auto& mat : {sim.kaiju.skinMat.get(), sim.kaiju.hideMat.get(), sim.kaiju.bellyMat.get()})
        if (mat) mat->Set(EMIS, Vec4(0.05f * glow, 0.075f * glow, 0.12f * glow, glow));
}

// What stands lights its street; what has fallen leaves it dark.
void LightStreets(Sim& sim) {
    if (!std::exchange(sim.props.work->lampsChanged, false)) return;
    const bool lantern = sim.city.water != nullptr;
    const float arm = lantern ? 0 : 3.1f;  // from the post to the light
    std::vector<Skyline::Lamp> standing;
    for (const Prop* p : sim.props.work->byKind[static_cast<int>(PKind::light)])
        if (p && p->st == PSt::ok)
            standing.push_back({{p->pos.x + arm * std::sin(p->yaw), p->pos.z + arm * std::cos(p->yaw)}, lantern});
    sim.render.skyline.SetLamps(std::move(standing));
}

}  // namespace

void Props::WriteProp(Prop* p) {
    const int k = static_cast<int>(p->k);
    InstData& record = propBatch[k]->data[p->i];
    record.Set(p->pos, p->q, p->s);
    for (const Extra& extra : extras[k]) {
        InstData& own = extra.b->data[p->i];
        const bool dark = extra.lamp && own.color.r == 0;  // costs as much as a light that one sees
        if ((p->st == PSt::ok && !dark) || extra.atlas) {  // a billboard keeps its picture
            own.r0 = record.r0;
            own.r1 = record.r1;
            own.r2 = record.r2;
        } else {
            own.Hide();
        }
    }
}

void Props::DrawProps() {
    ApplyLamps(sim, Tod::Now());
    LightStreets(sim);
    const PropView view(*sim.camera, Tod::Now().sun);
    for (int k = 0; k < PROP_KINDS; k++)
        if (propBatch[k]) work->pictures[k]->Draw(view, *propBatch[k], extras[k]);
    DrawSearchlights(sim);
}

}  // namespace vantorel
