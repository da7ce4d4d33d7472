#include "Runtime/Sim/Bosses/LionRig.h"

#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

MaterialRef LionRig::Bronze() { return BossMat("lionBronze", "#8a6a3e", 0.42f, 0.85f); }
MaterialRef LionRig::Eyes() { return Mats::Obj("lionEye", {0, 0, 0, 1}, {}); }

LionRig LionRig::Build(Sim& sim, Node& parent) {
    const MaterialRef bronze = Bronze(), eye = Eyes();
    const MaterialRef gold = BossMat("lionGold", "#d6b04e", 0.3f, 0.95f);
    const MaterialRef patina = BossMat("lionPatina", "#5f8f7c", 0.7f, 0.25f);
    const ArmyWork& s = *sim.army.work;
    auto ico = [&](Node& group, const MaterialRef& m, const Vec3& pos, const Vec3& size) {
        sim.Part(s.uIco, m, group, pos, size);
    };
    auto cone = [&](Node& group, const MaterialRef& m, const Vec3& pos, const Vec3& size, const Quat& turn) {
        sim.Part(s.uCone, m, group, pos, size, turn);
    };
    const Quat straight(1, 0, 0, 0);

    LionRig rig;
    rig.root = &Grp(parent, "Lion");
    Node& body = Grp(*rig.root, "body", {0, 10, 0});
    BBox(sim, body, bronze, {0, 0.3f, 0}, {7.4f, 6.6f, 15});
    ico(body, bronze, {0, 1.2f, 5}, {4.6f, 4.8f, 4.6f});
    ico(body, bronze, {0, 0.6f, -5}, {4.2f, 4.2f, 4.4f});

    Node& head = Grp(body, "head", {0, 4.4f, 8.6f});
    ico(head, gold, {0, 0.6f, 0.4f}, {5.2f, 5.4f, 4.6f});
    for (int i = 0; i < 9; i++) {
        const float a = 40 * static_cast<float>(i), x = std::cos(glm::radians(a)), y = std::sin(glm::radians(a));
        cone(head, i % 3 == 0 ? patina : gold, {4.6f * x, 4.6f * y + 0.6f, -0.6f}, {1.2f, 1.4f, 1.2f},
             EulerDegrees(0, 0, a - 90) * Pitch(-20));
    }
    BBox(sim, head, bronze, {0, 1.2f, 3.4f}, {4.2f, 4.2f, 5.2f});
    BBox(sim, head, bronze, {0, 0.4f, 6.6f}, {3.2f, 2.4f, 3});
    for (float x : {-1.0f, 1.0f}) {
        cone(head, bronze, {1.7f * x, 3.8f, 2.4f}, {0.8f, 0.7f, 0.8f}, straight);
        BBox(sim, head, eye, {1.25f * x, 2.2f, 6.05f}, {0.9f, 0.5f, 0.2f});
    }
    Node& jaw = Grp(head, "jaw", {0, -0.9f, 4.8f});
    BBox(sim, jaw, bronze, {0, 0, 1.6f}, {2.8f, 1, 3.4f});

    for (int n = 0; n < 4; n++) {
        Node& leg = Grp(body, "leg" + std::to_string(n), {n % 2 ? 2.8f : -2.8f, -1.6f, n < 2 ? 5.4f : -5.6f});
        BBox(sim, leg, bronze, {0, -3.2f, 0}, {2.4f, 6.4f, 2.6f});
        BBox(sim, leg, gold, {0, -7.2f, 0.8f}, {2.9f, 1.3f, 3.6f});
        rig.legs[static_cast<std::size_t>(n)] = &leg;
    }
    Node& tail = Grp(body, "tail", {0, 1.6f, -7.6f});
    BBox(sim, tail, bronze, {0, 0.8f, -2.6f}, {1, 1, 5.6f}, Pitch(24));
    BBox(sim, tail, bronze, {0, 3.2f, -6.2f}, {0.9f, 0.9f, 4.6f}, Pitch(52));
    ico(tail, gold, {0, 5.6f, -7.8f}, {1.5f, 1.8f, 1.5f});

    for (float x : {-1.0f, 1.0f}) {
        Node& wing = Grp(body, x < 0 ? "wingL" : "wingR", {3.2f * x, 3.2f, 3.4f});
        BBox(sim, wing, gold, {7.4f * x, 0.5f, 1.4f}, {15, 1.1f, 1.5f}, EulerDegrees(0, -6 * x, 0));
        for (int i = 0; i < 5; i++) {
            const float j = static_cast<float>(i);
            BBox(sim, wing, i % 2 ? gold : bronze, {(2.4f + 2.6f * j) * x, -0.1f * j, -2.6f - 0.9f * j},
                 {2.4f, 0.35f, 7 + 1.3f * j}, EulerDegrees(0, (8 + 7 * j) * x, 0));
        }
        for (float k : {0.0f, 1.0f, 2.0f})
            BBox(sim, wing, patina, {(4 + 3.6f * k) * x, 0.25f, -0.6f}, {2.8f, 0.3f, 2.6f});
        (x < 0 ? rig.wingL : rig.wingR) = &wing;
    }
    rig.body = &body;
    rig.head = &head;
    rig.jaw = &jaw;
    rig.tail = &tail;
    return rig;
}

void LionRig::PoseStill() const {
    wingL->SetLocalRotation(WingFoldL());
    wingR->SetLocalRotation(WingFoldR());
    head->SetLocalRotation(Pitch(-12));
    for (const NodeRef& leg : legs) leg->SetLocalRotation(Pitch(leg == legs[0] ? -18 : 0));
    tail->SetLocalRotation(Pitch(10));
}

void InitLion(Sim& sim) {
    sim.bosses.work->statue = std::make_shared<LionStatue>();
    LionStatue& statue = *sim.bosses.work->statue;
    const auto& landmarks = sim.city.landmarks;
    auto column =
        std::find_if(landmarks.begin(), landmarks.end(), [](const auto& b) { return b->label == "Lion column"; });
    if (column == landmarks.end() || (*column)->chunks.empty()) return;
    const auto& chunks = (*column)->chunks;
    Chunk& top = **std::max_element(chunks.begin(), chunks.end(),
                                    [](const auto& a, const auto& b) { return a->home.y < b->home.y; });
    const LionRig rig = LionRig::Build(sim, *sim.bosses.work->bossRoot);
    rig.PoseStill();
    rig.root->SetLocalScale(LION_STATUE);
    rig.root->SetLocalPosition(top.home + Vec3(0, top.hy - 0.4f, 0));
    statue.node = rig.root;
    statue.perch = &top;
}

void Bosses::ResetLion() {
    if (sim.city.def.boss != BossKind::Lion) return;
    if (work->statue && work->statue->node) work->statue->node->DestroyNow();
    InitLion(sim);
}

// It falls as soon as the top of its column does.
void UpdateLionStatue(Sim& sim, float dt) {
    if (!sim.bosses.work->statue || !sim.bosses.work->statue->node) return;
    LionStatue& s = *sim.bosses.work->statue;
    if (!s.fell) {
        if (!s.perch || s.perch->state == CState::Home) return;
        const Vec3 moved = s.perch->pos - s.perch->home;
        const float x = R::Range(-4, 4);
        const float z = R::Range(-4, 4);
        s.fell = true;
        s.vel = 2.0f * moved + Vec3(x, 4, z);
    }
    Vec3 p = s.node->Position();
    if (p.y <= 0.2f) return;
    s.vel.y += W::GRAV * dt;
    p += s.vel * dt;
    s.node->SetPose(p, s.node->Rotation() * EulerDegrees(90 * dt, 0, 140 * dt));
    if (p.y > 0.2f) return;

    p.y = std::max(W::GroundY(p.x, p.z), -2.5f) + 0.2f;
    const Vec3 ahead = s.node->Forward();
    s.node->SetPose(p, EulerDegrees(0, glm::degrees(std::atan2(ahead.x, ahead.z)), 90));
    if (W::InWater(p.x, p.z))
        sim.fx.Splash(p, 10, 1.2f, true);
    else
        sim.fx.DustBurst({p.x, 0.5f, p.z}, 8, 16);
    sim.sound.Sfx("crunch", 1, p);
    sim.AddShake(0.4f, p);
}

}  // namespace vantorel
