#include "Runtime/Sim/Core/CutAway.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "Engine/Camera.h"
#include "Engine/Globals.h"
#include "Engine/Material.h"
#include "Engine/Node.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Decos/Decos.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

// Whether something that falls passes before a point, further than `margin` from it.
bool Falls(const Sim& sim, const Vec3& eye, const Vec3& to, float margin) {
    const Vec3 way = to - eye;
    const float length = glm::length(way);
    const Vec3 along = way / std::max(length, 0.001f);
    return std::ranges::any_of(sim.wreck.dynList, [&](const Chunk* c) {
        const Vec3 off = c->pos - eye;
        const float depth = glm::dot(off, along);
        return depth > 0 && depth < length - margin && glm::distance(off, along * depth) < 0.6f * c->r;
    });
}

// How high the roof lies on a building's uppermost storey, on average; what stands on a flat one counts a little, too.
float Roof(const Sim& sim, const Building& b) {
    const CityTheme* theme = sim.city.def.theme.get();
    const bool ridge = b.pitched || (theme && (theme->pitched || theme->hips));
    return ridge ? 0.25f * std::min(b.w, b.d) : 1;
}

// Whether a building stands before a point. Seen from there: what hides a body mostly stands right before it.
bool Covered(const Sim& sim, const Vec3& eye, const Vec3& to) {
    constexpr float STEP = 2.5f;
    const float length = glm::distance(eye, to);
    const Vec3 step = STEP / std::max(length, STEP) * (eye - to);
    Vec3 p = to;
    for (float gone = STEP; gone < length; gone += STEP) {
        p += step;
        const Building* b = sim.wreck.BuildingAt(p.x, p.z);
        if (b && (StandingAt(sim, p) || StandingAt(sim, p - Vec3(0, Roof(sim, *b), 0)))) return true;
    }
    return false;
}

// The share of these points that the eye doesn't see.
float Hidden(const Sim& sim, std::span<const Vec3> points, float margin) {
    const Vec3 eye = sim.camera->GetNode().Position();
    const auto hidden = std::ranges::count_if(
        points, [&](const Vec3& to) { return Covered(sim, eye, to) || Falls(sim, eye, to, margin); });
    return static_cast<float>(hidden) / static_cast<float>(std::max<std::size_t>(points.size(), 1));
}

float HiddenKaiju(const Sim& sim) {
    std::vector<Vec3> points;
    const auto add = [&](const Joint& joint) {
        if (joint.t) points.push_back(joint.t->Position());
    };
    for (const Joint* joint : {&sim.kaiju.head, &sim.kaiju.torso, &sim.kaiju.hips}) add(*joint);
    for (const auto& arm : sim.kaiju.arms) add(arm.elbow);
    for (const auto& leg : sim.kaiju.legs) add(leg.knee);
    if (sim.kaiju.tail.size() > 1) add(sim.kaiju.tail[1]);
    return Hidden(sim, points, 8 * sim.M.S);
}

float HiddenBoss(const Sim& sim) {
    std::vector<Vec3> points;
    float r;
    for (std::size_t i = 0; i < sim.bosses.boss->body.size(); i++) points.push_back(BossSphere(*sim.bosses.boss, i, r));
    return Hidden(sim, points, 12);
}

// Opens where much is hidden, and closes where little is. In between it goes on to the nearer end: half open, a
// building would be a grey veil over the kaiju.
void Approach(float& open, float hidden, float dt) {
    const bool opens = hidden > 0.3f || (hidden > 0.15f && open > 0.5f);
    open = std::clamp(open + (opens ? 4.0f : -3.0f) * dt, 0.0f, 1.0f);
}

// Where a part of the kaiju is, which may have fallen on its side.
Vec3 PartAt(const Sim& sim, const Vec3& part) {
    if (sim.M.alive) return sim.kaiju.ToWorld(part.x, part.y, part.z);
    const float roll = sim.kaiju.monRoot.z, c = std::cos(roll), s = std::sin(roll);
    return sim.kaiju.ToWorld(c * part.x - s * part.y, s * part.x + c * part.y + LieY(roll, 1), part.z);
}

}  // namespace

// Cards draw what may have holes more slowly, so most of a city can't have any until it opens. What is rare always can,
// or there would be twice as many shaders.
void OpenBuildings(const Sim& sim, bool open) {
    constexpr const char* KEYWORD = "CUTAWAY";
    if (sim.render.facadeMat->HasKeyword(KEYWORD) == open && sim.render.partMat->HasKeyword(KEYWORD)) return;
    static const ShaderRef inst = Mats::Find("Vantorel/Inst");
    const auto let = [&](Material& material) {
        material.Keyword(KEYWORD, open || material.shader != inst || material.HasKeyword("_TEX"));
    };
    sim.render.facadeMat->Keyword(KEYWORD, open);
    let(*sim.render.partMat);
    let(*sim.render.fragMat);
    for (const auto& batch : sim.decos.decoBatch)
        if (batch) let(*batch->material);
    for (const auto& batch : sim.props.propBatch)
        if (batch && batch->material->shader == inst) let(*batch->material);
}

void CutAway(Sim& sim, float dt) {
    const bool staged =
        sim.G.state == GS::Title || sim.portal.kaijuGone || sim.portal.Arriving() || sim.bosses.BossCut();
    Approach(sim.cam.cut, staged ? 0 : HiddenKaiju(sim), dt);

    const Vec3 boss = sim.bosses.BossCenter();
    // Half its height; a train is low, but long.
    const float size =
        sim.bosses.boss && sim.bosses.boss->kind == BossKind::Train ? 24 : std::clamp(boss.y, 18.0f, 45.0f);
    const bool fights = sim.bosses.boss && sim.bosses.boss->deadT < 2;
    float& bossCut = sim.bosses.work->frameCut;
    Approach(bossCut, staged || !fights ? 0 : HiddenBoss(sim), dt);

    OpenBuildings(sim, sim.cam.cut > 0 || bossCut > 0);
    static const PropertyId PLACE("_CutAway"), SIZE("_CutAwayR"), BOSS("_CutBoss"), BOSS_SIZE("_CutBossR");
    Globals::Set(PLACE, Vec4(PartAt(sim, {0, 18, 3}), sim.cam.cut));
    Globals::Set(SIZE, 16 * sim.M.S);
    Globals::Set(BOSS, Vec4(boss, bossCut));
    Globals::Set(BOSS_SIZE, size);
}

}  // namespace vantorel
