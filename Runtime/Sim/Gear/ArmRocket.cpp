// One heavy rocket a run, from a launcher on the left forearm.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Ease.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Meta/SkinDef.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/VantAssets.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float ARM_RAISE = 0.22f, ARM_LOWER = 0.4f;         // seconds
constexpr float ARM_KICK_UP = 0.16f, ARM_KICK_BEND = 0.25f;  // of the recoil, on shoulder and elbow

// Where the launcher sits, in the elbow's own space: along the forearm, and turned about it.
struct ArmFitDef {
    Vec3 axis{0, -1, 0}, dorsal{0, 0, 1};
    float length = 4.6f, along = 0.58f, lift = 2.42f, roll = 60, scale = 7.74f;
};
const ArmFitDef ArmFitBuilt;
const ArmFitDef ArmFitGauntlet{.lift = 2.87f, .roll = 90};

// Of the launcher's mesh.
const Vec3 ArmMouth(0.445f, 0, 0.081f);
constexpr float ARM_BORE = 0.107f;
constexpr float LOADED = ARM_BORE * 0.92f / 0.16f;  // the rocket fills the bore

const ArmFitDef& FitOf(const Sim& sim) {
    return sim.kaiju.skin && Has(sim.kaiju.skin->extras, SkinExtra::Gauntlets) ? ArmFitGauntlet : ArmFitBuilt;
}

// From its value at level 1 to that at level 10.
float Blend(int lv, float first, float last) {
    return first + (last - first) * static_cast<float>(std::clamp(lv, 1, 10) - 1) / 9;
}

Vec3 ArmTarget(const Sim& sim) {
    float height = 0;
    if (const Building* best = sim.gear.TallestAhead(height)) {
        const float a = R::Value();
        const float b = R::Value();
        return sim.gear.OnFace(*best, (0.1f * a - 0.05f) * best->w, (0.3f + 0.2f * b) * height);
    }
    return sim.gear.OpenGround(0);
}

// Turns the shoulder until the upper arm, `u` in its own space, points along `d`.
void AimShoulder(const Vec3& d, const Vec3& u, float& x, float& y) {
    auto arm = [&](float ax, float ay) { return M3::EulerYXZ(ax, ay, 0) * u; };
    for (int round = 0; round < 10; round++) {
        const Vec3 now = arm(x, y), off = d - now;
        if (glm::dot(off, off) < 1e-7f) return;
        constexpr float STEP = 0.001f;
        const Vec3 j1 = (arm(x + STEP, y) - now) / STEP, j2 = (arm(x, y + STEP) - now) / STEP;
        const float a = glm::dot(j1, j1), b = glm::dot(j2, j2), c = glm::dot(j1, j2), det = a * b - c * c;
        if (std::abs(det) < 1e-9f) return;
        const float p = glm::dot(off, j1), q = glm::dot(off, j2);
        x = std::clamp(x + std::clamp((p * b - c * q) / det, -0.5f, 0.5f), -2.6f, -0.3f);
        y = std::clamp(y + std::clamp((a * q - p * c) / det, -0.5f, 0.5f), -1.1f, 1.1f);
    }
}

// The elbow's angle at which the forearm, `f` in its own space, points best along `d`.
float AimElbow(Joint& elbow, const Vec3& f, const Vec3& d) {
    float best = elbow.x, score = -2;
    auto sweep = [&](float from, float to, float step) {
        for (int i = 0; from + static_cast<float>(i) * step <= to; i++) {
            elbow.x = from + static_cast<float>(i) * step;
            elbow.Apply();
            const float s = glm::dot(d, Normalized(elbow.t->DirectionToWorld(f)));
            if (s > score) score = s, best = elbow.x;
        }
    };
    sweep(-1.6f, 0.8001f, 0.1f);
    const float coarse = best;
    sweep(coarse - 0.1f, coarse + 0.1001f, 0.01f);
    return best;
}

}  // namespace

float Gear::ArmBlastAt(int lv) { return Blend(lv, 11, 16); }
float Gear::ArmForceAt(int lv) { return Blend(lv, 38, 55); }
float Gear::ArmReachAt(int lv) { return Blend(lv, 12, 18); }
int Gear::ArmTopples(int lv) { return M3::RoundEven(Blend(lv, 3, 6)); }

void Gear::BuildArmGear() {
    GearWork::Arm& arm = work->arm;
    arm = {};
    Node* body = sim.kaiju.monster.Get();
    if (!body) return;
    const int count = static_cast<int>(sim.kaiju.arms.size());
    for (int i = 0; i < count && arm.armAi < 0; i++)
        if (sim.kaiju.arms[i].shoulder.t && body->PointToLocal(sim.kaiju.arms[i].shoulder.t->Position()).x < 0)
            arm.armAi = i;
    if (arm.armAi < 0) return;
    Node* elbow = sim.kaiju.arms[arm.armAi].elbow.t.Get();
    const MeshRef mesh = Mats::Assets ? Mats::Assets->Extra<Mesh>("ArmLauncher") : nullptr;
    const MaterialRef material = Mats::Assets ? Mats::Assets->Extra<Material>("ArmLauncher") : nullptr;
    if (!elbow || !mesh || !material) return;

    const ArmFitDef& fit = FitOf(sim);
    const Vec3 axis = glm::normalize(fit.axis);
    const Vec3 back = glm::normalize(fit.dorsal - axis * glm::dot(fit.dorsal, axis));
    const Vec3 up = M3::AxisAngle(axis, glm::radians(fit.roll)) * back;
    Node& launcher = Node::Make("arm launcher", elbow);
    launcher.layer = body->layer;
    launcher.SetLocal(axis * (fit.length * fit.along) + up * fit.lift, LookRotation(up, glm::cross(up, axis)));
    launcher.SetLocalScale(fit.scale);
    Node& model = Node::Make("model", &launcher);
    model.layer = body->layer;
    model.Add<MeshRenderer>(mesh, material);
    Node& tube = Node::Make("tube", &model);
    tube.SetLocal(ArmMouth, LookRotation({1, 0, 0}, {0, 0, 1}));
    Node& loaded = RocketObject("loaded");
    loaded.SetParent(&tube);
    loaded.SetLocalScale(LOADED);
    loaded.SetLocalPosition({0, 0, -0.28f * LOADED});
    launcher.SetActive(false);
    arm.armGear = &launcher;
    arm.armInst = &model;
    arm.armTube = &tube;
    arm.armLoaded = &loaded;
}

void Gear::UpdateArmGear(float dt) {
    GearWork::Arm& arm = work->arm;
    Node* launcher = arm.armGear.Get();
    if (!launcher) return;
    const bool shows = GearLevel(AddOn::ArmRocket) > 0 && sim.kaiju.monster && sim.kaiju.monster->Active();
    launcher->SetActive(shows);
    if (!shows) return;
    const float back = work->spine.gearClock - arm.armBack;
    arm.armLoaded->SetActive(back >= 0);
    if (back >= 0) {  // it slides into its tube
        const float left = 1 - std::clamp(back / 0.35f, 0.0f, 1.0f);
        arm.armLoaded->SetLocalPosition({0, 0, (-0.28f - left * left * 0.9f) * LOADED});
    }
    arm.armKick = std::max(0.0f, arm.armKick - 6 * dt);
    arm.armInst->SetLocalPosition({-0.06f * arm.armKick * arm.armKick, 0, 0});
}

void Gear::FireArmShot(int lv) {
    const Vec3 to = ArmTarget(sim);
    LaunchArm(to, lv);
    if (sim.duel.duelRec) sim.duel.duelRec->addonEvs.push_back(DuelRec::AddOnEv::Arm(sim.duel.duelTr, to, lv));
}

void Gear::LaunchArm(const Vec3& to, int lv) {
    Rocket r{.simFrom = sim.kaiju.ToWorld(-4.5f, 15, 3), .to = to};
    r.T = glm::distance(r.simFrom, to) / 120 + 0.8f;
    r.Rr = ArmBlastAt(lv) * std::sqrt(sim.M.S);
    r.F = ArmForceAt(lv);
    r.delay = ARM_RAISE;
    r.live = r.arm = r.first = true;
    r.lv = lv;
    r.of = 1;
    work->arm.armAimT = 0;
    work->arm.armAimTo = to;
    work->arm.armAimHold = std::max(r.T + 0.12f, 0.52f);
    work->rockets.push_back(std::move(r));
}

bool Gear::ArmAiming() const { return work->arm.armAimT >= 0; }

void Gear::ArmAimPose(float dt) {
    GearWork::Arm& arm = work->arm;
    if (arm.armAimT < 0) return;
    const float t = arm.armAimT += dt;
    if (arm.armAi < 0 || arm.armAi >= static_cast<int>(sim.kaiju.arms.size()) || !sim.M.alive ||
        t >= arm.armAimHold + ARM_LOWER) {
        arm.armAimT = -1;
        return;
    }
    const float w = t < ARM_RAISE        ? Ease::InOutS(t / ARM_RAISE)
                    : t < arm.armAimHold ? 1
                                         : 1 - Ease::InOutS((t - arm.armAimHold) / ARM_LOWER);
    const float s = t - ARM_RAISE, kick = s < 0 ? 0 : std::exp(-6 * s) * std::min(1.0f, 20 * s);

    auto& [shoulder, elbow, side] = sim.kaiju.arms[arm.armAi];
    if (!shoulder.t || !elbow.t) return;
    const float x0 = shoulder.x, y0 = shoulder.y, e0 = elbow.x;
    Vec3 d = arm.armAimTo - shoulder.t->Position();
    if (const Node* parent = shoulder.t->Parent()) d = parent->DirectionToLocal(d);
    float x = std::min(x0, -1.2f), y = y0;
    AimShoulder(Normalized(d), Normalized(elbow.t->LocalPosition()), x, y);
    shoulder.x = x0 + w * (x - kick * ARM_KICK_UP - x0);
    shoulder.y = y0 + w * (y - y0);
    shoulder.Apply();
    const float best = AimElbow(elbow, Normalized(FitOf(sim).axis), Normalized(arm.armAimTo - elbow.t->Position()));
    elbow.x = e0 + w * (best + (Joint::ELBOW_REST - best) * kick * ARM_KICK_BEND - e0);
    elbow.Apply();
}

void Gear::ArmBurst(const GearState::Rocket& r) {
    sim.wreck.Explode(r.to, r.Rr, r.F);
    sim.kaiju.Topple(r.to, Gear::ArmReachAt(r.lv) * sim.M.S, 1e9f, Gear::ArmTopples(r.lv));
    RocketBlast(r.to, r.Rr);
    sim.AddShake(0.8f, r.to);
    sim.CamJolt(2.4f, r.to);
    sim.G.stop = std::max(sim.G.stop, 0.08f);
    sim.sound.Sfx("bigboom", 1.2f, r.to);
    sim.sound.Sfx("crunch", 0.9f, r.to);
}

}  // namespace vantorel
