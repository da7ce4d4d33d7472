#include "Runtime/Sim/Core/CutAway.h"

#include <algorithm>

#include "Engine/Camera.h"
#include "Engine/Globals.h"
#include "Engine/Material.h"
#include "Engine/Node.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Destruction/Standing.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

// Whether something that falls passes before the kaiju's back.
bool Falls(const Sim& sim, const Vec3& eye, const Vec3& to) {
    const Vec3 way = to - eye;
    const float length = glm::length(way);
    const Vec3 along = way / std::max(length, 0.001f);
    return std::ranges::any_of(sim.dynList, [&](const Chunk* c) {
        const Vec3 off = c->pos - eye;
        const float depth = glm::dot(off, along);
        return depth > 0 && depth < length - 8 * sim.M.S && glm::distance(off, along * depth) < 0.6f * c->r;
    });
}

// How many of the kaiju's four ends are hidden.
int Hidden(const Sim& sim) {
    const Vec3 eye = sim.camera->GetNode().Position();
    int hidden = 0;
    for (const Vec3& end : {Vec3(0, 26, 0), Vec3(5, 15, -2), Vec3(-5, 15, -2), Vec3(0, 8, -4)}) {
        const Vec3 to = sim.ToWorld(end.x, end.y, end.z);
        constexpr int STEPS = 24;
        bool hides = false;
        for (int i = 0; i < STEPS && !hides; i++)
            hides = StandingAt(sim, glm::mix(eye, to, static_cast<float>(i) / STEPS));
        hidden += hides || Falls(sim, eye, to);
    }
    return hidden;
}

void Open(const Sim& sim, bool open) {
    constexpr const char* KEYWORD = "CUTAWAY";
    if (sim.render.facadeMat->HasKeyword(KEYWORD) == open) return;
    for (const MaterialRef& material : {sim.render.facadeMat, sim.render.partMat, sim.render.fragMat})
        material->Keyword(KEYWORD, open);
    for (const auto& batch : sim.decoBatch)
        if (batch) batch->material->Keyword(KEYWORD, open);
    for (const auto& batch : sim.propBatch)
        if (batch && batch->material->shader == Mats::Find("Vantorel/Inst")) batch->material->Keyword(KEYWORD, open);
}

}  // namespace

void CutAway(Sim& sim, float dt) {
    const bool staged = sim.G.state == GS::Title || sim.kaijuGone || sim.Arriving() || sim.BossCut();
    const int hidden = staged ? 0 : Hidden(sim);
    const float way = hidden > 1 ? 4 : hidden == 1 ? 0 : -3;
    sim.cam.cut = std::clamp(sim.cam.cut + way * dt, 0.0f, 1.0f);
    Open(sim, sim.cam.cut > 0 || sim.warmFrames == 2);
    static const PropertyId PLACE("_CutAway"), SIZE("_CutAwayR");
    Globals::Set(PLACE, Vec4(sim.Chest(), sim.cam.cut));
    Globals::Set(SIZE, 16 * sim.M.S);
}

}  // namespace vantorel
