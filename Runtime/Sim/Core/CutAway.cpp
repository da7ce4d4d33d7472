#include "Runtime/Sim/Core/CutAway.h"

#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Globals.h"
#include "Engine/Material.h"
#include "Engine/Node.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Destruction/Standing.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Military/BossStage.h"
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

bool Covered(const Sim& sim, const Vec3& eye, const Vec3& to) {
    constexpr int STEPS = 24;
    for (int i = 0; i < STEPS; i++)
        if (StandingAt(sim, glm::mix(eye, to, static_cast<float>(i) / STEPS))) return true;
    return false;
}

// Where a part of the kaiju is, which may have fallen on its side.
Vec3 PartAt(const Sim& sim, const Vec3& part) {
    if (sim.M.alive) return sim.ToWorld(part.x, part.y, part.z);
    const float roll = sim.monRoot.z, c = std::cos(roll), s = std::sin(roll);
    return sim.ToWorld(c * part.x - s * part.y, s * part.x + c * part.y + LieY(roll, 1), part.z);
}

// How many of the kaiju's four ends are hidden.
int Hidden(const Sim& sim) {
    const Vec3 eye = sim.camera->GetNode().Position();
    int hidden = 0;
    for (const Vec3& end : {Vec3(0, 26, 0), Vec3(5, 15, -2), Vec3(-5, 15, -2), Vec3(0, 8, -4)}) {
        const Vec3 to = PartAt(sim, end);
        hidden += Covered(sim, eye, to) || Falls(sim, eye, to);
    }
    return hidden;
}

// The same of a boss: head, feet and both sides.
int HiddenBoss(const Sim& sim, const Vec3& c, float size) {
    const Vec3 eye = sim.camera->GetNode().Position(), right = sim.camera->GetNode().Right();
    int hidden = 0;
    for (const Vec3& end : {Vec3(0, 0.7f, 0), Vec3(0, -0.5f, 0), 0.4f * right, -0.4f * right})
        hidden += Covered(sim, eye, c + size * end);
    return hidden;
}

void Approach(float& open, int hidden, float dt) {
    const float way = hidden > 1 ? 4 : hidden == 1 ? 0 : -3;
    open = std::clamp(open + way * dt, 0.0f, 1.0f);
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
    Approach(sim.cam.cut, staged ? 0 : Hidden(sim), dt);

    const Vec3 boss = sim.BossCenter();
    const float size = std::clamp(boss.y, 12.0f, 45.0f);  // half its height
    const bool near = sim.boss && sim.boss->deadT < 2 && glm::distance(boss, sim.Chest()) < 130;
    float& bossCut = sim.bossStage->frameCut;
    Approach(bossCut, staged || !near ? 0 : HiddenBoss(sim, boss, size), dt);

    Open(sim, sim.cam.cut > 0 || bossCut > 0 || sim.warmFrames == 2);
    static const PropertyId PLACE("_CutAway"), SIZE("_CutAwayR"), BOSS("_CutBoss"), BOSS_SIZE("_CutBossR");
    Globals::Set(PLACE, Vec4(PartAt(sim, {0, 18, 3}), sim.cam.cut));
    Globals::Set(SIZE, 16 * sim.M.S);
    Globals::Set(BOSS, Vec4(boss, bossCut));
    Globals::Set(BOSS_SIZE, size);
}

}  // namespace vantorel
