#include "Runtime/Sim/Core/CutAway.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "Engine/Camera.h"
#include "Engine/Globals.h"
#include "Engine/Material.h"
#include "Engine/Node.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Core/Sight.h"
#include "Runtime/Sim/Decos/Decos.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

// The crowns around a small kaiju, as balls. A larger one stands above them.
struct Crowns {
    std::array<Vec4, 32> balls;
    std::size_t count = 0;

    explicit Crowns(const Sim& sim) {
        if (sim.M.S >= 1) return;
        Add(sim, sim.city.trees);
        for (const auto& tile : sim.city.tiles) Add(sim, tile->trees);
    }
    void Add(const Sim& sim, const std::vector<Tree>& trees) {
        constexpr float NEAR = 18;
        for (const Tree& t : trees) {
            const float x = t.x - sim.M.pos.x, z = t.z - sim.M.pos.z;
            if (x * x + z * z > NEAR * NEAR || t.down || count == balls.size()) continue;
            balls[count++] = Vec4(t.x, t.y + 3.7f * t.s, t.z, 1.8f * t.s);
        }
    }
    bool Cover(const Vec3& eye, const Vec3& to) const {
        const Vec3 way = Normalized(eye - to);
        return std::any_of(balls.begin(), balls.begin() + count, [&](const Vec4& ball) {
            const Vec3 off = Vec3(ball) - to;
            const float before = glm::dot(off, way);
            return before > 0 && glm::distance(off, before * way) < ball.w;
        });
    }
};

// How much of somebody the eye doesn't see, by some points of the body.
struct Sight {
    const Sim& sim;
    float margin;  // what is nearer than this is part of the body, or falls upon it
    Vec3 eye = sim.camera->GetNode().Position();
    int points = 0, hidden = 0;

    void Look(const Vec3& to, const Crowns* crowns = nullptr, int weight = 1) {
        points += weight;
        if (Covered(sim, eye, to) || Falls(sim, eye, to, margin) || (crowns && crowns->Cover(eye, to)))
            hidden += weight;
    }
    float Hidden() const { return static_cast<float>(hidden) / static_cast<float>(std::max(points, 1)); }
};

float HiddenKaiju(const Sim& sim) {
    Sight sight{sim, 8 * sim.M.S};
    const Crowns crowns(sim);
    const auto look = [&](const Joint& joint, int weight = 1) {
        if (joint.t) sight.Look(joint.t->Position(), &crowns, weight);
    };
    look(sim.kaiju.head, 2);  // a house that hides it opens for one arm more
    for (const Joint* joint : {&sim.kaiju.torso, &sim.kaiju.hips}) look(*joint);
    for (const auto& arm : sim.kaiju.arms) look(arm.elbow);
    for (const auto& leg : sim.kaiju.legs) look(leg.knee);
    if (sim.kaiju.tail.size() > 1) look(sim.kaiju.tail[1]);
    return sight.Hidden();
}

float HiddenBoss(const Sim& sim) {
    Sight sight{sim, 12};
    float r;
    for (std::size_t i = 0; i < sim.bosses.boss->body.size(); i++) sight.Look(BossSphere(*sim.bosses.boss, i, r));
    return sight.Hidden();
}

// Opens where much is hidden, and closes where little is. In between it goes on to the nearer end: half open, a
// building would be a grey veil over the kaiju. `held`: for so many seconds it stays open, lest it flickers.
void Approach(float& open, float& held, float hidden, float dt) {
    const bool opens = hidden > 0.3f || (hidden > 0.15f && open > 0.5f);
    held = opens && open == 1 ? 0.6f : held - dt;
    open = std::clamp(open + (opens || held > 0 ? 6.0f : -3.0f) * dt, 0.0f, 1.0f);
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
    for (const auto& batch : {sim.render.trunks, sim.render.treeSnow})  // crowns are full of holes
        if (batch) let(*batch->material);
}

void CutAway(Sim& sim, float dt) {
    const bool staged = sim.G.state == GS::Title || sim.portal.kaijuGone || sim.portal.Arriving();
    Approach(sim.cam.cut, sim.cam.cutHeld, staged || sim.bosses.BossCut() ? 0 : HiddenKaiju(sim), dt);

    const Boss* b = sim.bosses.boss.get();
    Vec3 boss = sim.bosses.BossCenter(), along(0);
    float size = std::clamp(boss.y, 18.0f, 45.0f);  // half its height
    if (b && b->kind == BossKind::Train) {
        const Vec3 first = BossSphere(*b, 0, size), last = BossSphere(*b, b->body.size() - 1, size);
        boss = (first + last) / 2.0f;
        along = (first - last) / 2.0f;
        size = 16;
    }
    const bool fights = b && b->deadT < 2;
    float& bossCut = sim.bosses.work->frameCut;
    Approach(bossCut, sim.bosses.work->frameCutHeld, staged || !fights ? 0 : HiddenBoss(sim), dt);

    OpenBuildings(sim, sim.cam.cut > 0 || bossCut > 0);
    static const PropertyId PLACE("_CutAway"), SIZE("_CutAwayR"), BOSS("_CutBoss"), BOSS_SIZE("_CutBossR"),
        BOSS_ALONG("_CutBossAlong");
    Globals::Set(PLACE, Vec4(sim.kaiju.SeenChest(), sim.cam.cut));
    Globals::Set(SIZE, 16 * sim.M.S);
    Globals::Set(BOSS, Vec4(boss, bossCut));
    Globals::Set(BOSS_SIZE, size);
    Globals::Set(BOSS_ALONG, Vec4(along, 0));
}

}  // namespace vantorel
