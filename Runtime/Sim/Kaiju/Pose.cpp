// From the simulated kaiju to its body: joints, place in the world, and contact with the city.
#include <algorithm>
#include <cmath>

#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float PUSH_MAX = 0.9f;  // metres a step that walls push it back

void SetLocalY(const Ref<Node>& t, float y) {
    if (Node* node = t.Get()) node->SetLocalPosition({node->LocalPosition().x, y, node->LocalPosition().z});
}

void PoseArms(Sim& sim, float dt, float roar) {
    const KaijuRigParts& rig = sim.kaiju.rig;
    const Pose& pose = sim.M.pose;
    for (std::size_t i = 0; i < sim.kaiju.arms.size(); i++) {
        BodyState::ArmJoints& arm = sim.kaiju.arms[i];
        const bool left = i == 0;
        // It roars with its arms spread, which also shows from behind.
        const float a = pose[left ? Ch::aL : Ch::aR] - 0.35f * roar;
        const float yaw = pose[left ? Ch::yL : Ch::yR] + 0.75f * roar * static_cast<float>(arm.side);
        const float e = pose[left ? Ch::eL : Ch::eR];
        // A model that was made with its arms at its sides keeps them clear of its body.
        const float raise = M3::SmoothStep(0.25f, 0.6f, -0.7f - a);
        const float out = rig.armScale * yaw * static_cast<float>(arm.side);
        const float back = M3::SmoothStep(0.5f, 1.3f, out), up = M3::SmoothStep(0.2f, 0.8f, out);
        const float lift = rig.armScale * (a + 0.7f) - 0.7f - raise * (1 - 0.5f * back) * rig.armBack;
        const float most = -(rig.armLift - 0.4f * up);
        arm.shoulder.x = std::max(lift, most);
        arm.shoulder.y = rig.armScale * yaw;
        arm.elbow.x =
            rig.armScale * (e + 0.9f) - 0.9f + raise * rig.elbowBend - std::max(0.0f, most - lift) * rig.liftElbow;
    }
    sim.gear.ArmAimPose(dt);
    for (BodyState::ArmJoints& arm : sim.kaiju.arms) {
        arm.shoulder.Apply();
        arm.elbow.Apply();
    }
}

// What touches a sphere of its body gives way, or pushes it back.
void Touch(Sim& sim, Chunk* o) {
    KaijuMoves::Contact& on = sim.kaiju.moves->contact;
    const float speed = sim.M.speed;
    if (!sim.wreck.TooBig(o) && sim.wreck.WalkCrush(o->bld)) {
        if (glm::distance(o->pos, on.syW) >= on.syR + 0.55f * o->r) return;
        sim.wreck.Materialize(o, true);
        if (!o->body || speed <= 1) return;
        const float a = R::Range(-2, 2);
        const float b = R::Range(0, 2);
        const float c = R::Range(-2, 2);
        sim.wreck.Kick(o, 0.9f * speed * on.syF.x + a, b, 0.9f * speed * on.syF.z + c, 0.6f);
        return;
    }
    if (on.sySi > 4) return;
    const Vec3 half(o->hx, o->hy, o->hz);
    const Vec3 q = glm::clamp(on.syW, o->pos - half, o->pos + half);
    const Vec3 d = on.syW - q;
    const float pen = on.syMr - glm::length(d);
    if (pen <= 0) return;
    const float flat = M3::Hypot(d.x, d.z);
    const Vec3 push = (flat > 0.001f ? Vec3(d.x, 0, d.z) / flat : -on.syF) * pen;
    if (push.x > on.syPx)
        on.syPx = push.x;
    else if (push.x < on.syNx)
        on.syNx = push.x;
    if (push.z > on.syPz)
        on.syPz = push.z;
    else if (push.z < on.syNz)
        on.syNz = push.z;
    if (!on.syScrO || pen > on.syScrPen) {
        on.syScrO = o;
        on.syScrP = q;
        on.syScrPen = pen;
    }
}

void TouchProp(Sim& sim, Prop* p) {
    const KaijuMoves::Contact& on = sim.kaiju.moves->contact;
    if (p->pos.y > 8 * sim.M.S) return;
    if (sim.M.speed <= 2) return sim.props.PropCrush(p, on.syW);
    const float a = R::Value();
    const float b = R::Value();
    const Vec3 along = on.syF * (1.5f * sim.M.speed);
    sim.props.PropImpact(p, on.syW, {along.x + 6 * a - 3, 5, along.z + 6 * b - 3}, false);
}

// Anchored bodies that it touches stand still, so that it can't sweep them along.
void FreezeAnchored(Sim& sim) {
    const MState& M = sim.M;
    Wreck::ChunkList held(sim.wreck.lists);
    for (Chunk* c : sim.wreck.dynList) {
        if (!c->anchored) continue;
        for (std::size_t i = 0; i < Kaiju::MS.size(); i++) {
            if (glm::distance(c->pos, sim.kaiju.MW[i]) >= Kaiju::MS[i].w * M.S + c->r + 1) continue;
            held.push_back(c);
            break;
        }
    }
    for (Chunk* c : held) sim.wreck.Freeze(c);
}

// Grinds along the wall that it presses hardest, until that gives way.
void Scrape(Sim& sim, float speed) {
    MState& M = sim.M;
    const KaijuMoves::Contact& on = sim.kaiju.moves->contact;
    Chunk* o = on.syScrO.Get();
    if (!o || speed <= 1.5f || M.clock < M.scrapeAt || sim.wreck.carveBudget <= 0) return;
    M.scrapeAt = M.clock + 0.3f;
    const float s = std::sin(M.heading), c = std::cos(M.heading);
    const float bite = sim.wreck.Carve(o, on.syScrP, 2 * std::sqrt(M.S), {.vel = {6 * s, 2, 6 * c}, .energy = 3});
    if (bite > 0) {
        sim.AddShake(0.05f, on.syScrP);
        o->stall = 0;
    } else {
        o->stall++;
    }
    if (o->state != CState::Home || !((o->vox && o->vox->solid <= 0.38f) || o->stall > 5)) return;
    o->stall = 0;
    sim.wreck.Materialize(o, true);
    if (o->body) sim.wreck.Kick(o, 7 * s, 1.5f, 7 * c, 0.8f);
}

void MeetCity(Sim& sim) {
    MState& M = sim.M;
    KaijuMoves::Contact& on = sim.kaiju.moves->contact;
    FreezeAnchored(sim);
    on = {.syF = sim.kaiju.Fwd()};
    for (std::size_t i = 0; i < Kaiju::MS.size(); i++) {
        on.sySi = static_cast<int>(i);
        on.syW = sim.kaiju.MW[i];
        on.syMr = Kaiju::MS[i].w * M.S;
        on.syR = on.syMr + 1.6f;
        sim.wreck.QueryHash(on.syW, on.syR + sim.city.MaxR, [&](Chunk* o) {
            Touch(sim, o);
            return false;
        });
        if (on.syW.y - on.syMr >= 6 * M.S) continue;
        const Vec3 along = M.speed > 1.5f ? on.syF * (1.3f * M.speed) : Vec3(0);
        sim.wreck.FragsNear(on.syW, on.syMr + 0.8f, 3, 3, along);
        sim.props.PropsNear(on.syW, on.syMr + 1, [&](Prop* p) { TouchProp(sim, p); });
    }

    Vec3 push(on.syPx + on.syNx, 0, on.syPz + on.syNz);
    const float length = glm::length(push);
    if (length > PUSH_MAX) push *= PUSH_MAX / length;
    M.pos += push;
    const float speed = M.speed;
    if (glm::dot(push, on.syF) < 0) M.speed *= std::pow(0.6f, sim.kaiju.moves->dt * 60);
    Scrape(sim, speed);
}

}  // namespace

void Kaiju::PoseRig(float dt, float neckX, float jawV) {
    MState& M = sim.M;
    const Pose& pose = M.pose;
    const KaijuMoves& own = *moves;
    const KaijuMoves::Life& life = own.life;
    const Vec2 gaze = own.idle.gaze;
    const float m = M.moveAmt, ph = M.phase, t = sim.G.t;
    const float roar = M.breath || M.act == Act::Leap ? 0 : RoarW() * M.roarK;
    const float flinch = FlinchW(), shake = IdleShake();
    if (M.roarT >= 0 && (M.roarT += dt) >= M.roarDur) M.roarT = -1;

    // The body sinks onto each foot that comes down.
    const float sink = 1.1f * m * m * std::sin(ph) * std::sin(ph);
    SetLocalY(hips.t, rig.hipY - sink + M.bobY + pose[Ch::hy] + 0.12f * std::sin(1.7f * t));
    hips.x = pose[Ch::hx];
    hips.Apply();

    // A blow rocks it so far that one sees it from behind.
    monRoot.z = 0.045f * m * std::sin(ph - 0.5f) + M.bank + pose[Ch::roll] + 0.16f * flinch * life.flinchSide;
    torso.y = 0.12f * gaze.x + 0.18f * M.look + 0.07f * m * std::sin(ph) + pose[Ch::tw];
    torso.x =
        0.1f * m + 0.3f + M.lean - 0.1f * M.bobY + pose[Ch::tp] - 0.13f * roar - 0.34f * flinch * life.flinchFront;
    torso.Apply();
    if (Node* chest = chestBlob.Get())
        chest->SetLocalScale({chest->LocalScale().x, 7.4f + 0.12f * std::sin(1.8f * t), chest->LocalScale().z});

    for (std::size_t i = 0; i < tail.size(); i++) {
        const float k = static_cast<float>(i);
        float yaw = 0.06f * m * std::sin(ph - 0.8f - 0.35f * k) + 0.05f * std::sin(1.5f * t - 0.55f * k);
        if (i > 0) yaw += M.tailTurn - 0.1f * pose[Ch::tw] + (k / 9 + 0.3f) * 0.07f * pose[Ch::tl];
        tail[i].y = yaw + TailExtra(static_cast<int>(i));
        tail[i].Apply();
    }
    // A blow takes the arms of a roar, and gives them back; neither may jerk them.
    moves->spread += M3::Damp(14, dt) * ((M.act == Act::None && rageT < 0 ? roar : 0) - moves->spread);
    PoseArms(sim, dt, moves->spread);

    neckX -= 0.5f * roar;
    neck.x += M3::Damp(14, dt) * (neckX - 0.6f * gaze.y - neck.x);
    neck.y = 0.42f * M.look + 0.45f * gaze.x + 0.5f * shake;
    neck.Apply();
    head.x += M3::Damp(12, dt) * (-0.3f * roar - 0.35f * gaze.y + pose[Ch::hp] - head.x);
    head.y = 0.3f * M.look + 0.35f * gaze.x + shake + pose[Ch::hw];
    head.Apply();
    ApplyIdle(dt);
    BreathUp(dt);
    if (roar > 0) jawV = std::max(jawV, 0.85f * roar + 0.04f * roar * std::sin(38 * t));
    jaw.x += M3::Damp(16, dt) * (jawV * rig.jawScale - jaw.x);
    jaw.Apply();
    UpdateSkinFx(dt, roar);
}

void Kaiju::EscapePose(float dt) {
    const float k = M3::Damp(5, dt), wave = 0.12f * std::sin(2.3f * sim.portal.escapeT);
    auto to = [&](Ch ch, float v) {
        sim.M.pose[ch] += (v - sim.M.pose[ch]) * k;
        moves->_drv[static_cast<std::size_t>(ch)] = true;
    };
    to(Ch::aL, wave - 2.7f);
    to(Ch::aR, -2.7f - wave);
    to(Ch::yL, -0.35f);
    to(Ch::yR, 0.35f);
    to(Ch::eL, -0.3f);
    to(Ch::eR, -0.3f);
    to(Ch::tp, -0.26f);
    to(Ch::nk, -0.34f);
    to(Ch::jw, 0.55f);
    to(Ch::roll, 0);
    to(Ch::tw, 0);
}

void Kaiju::SyncMonster() {
    if (std::abs(sim.M.S - sim.M.bodyS) > 0.03f || (sim.M.S == sim.M.St && sim.M.S != sim.M.bodyS)) BuildMBody();
    UpdateMonsterSpheres();
    sim.wreck.kTargetPos = {sim.M.pos.x, sim.M.y, sim.M.pos.z};
    sim.wreck.kTargetRot = M3::EulerXYZ(0, sim.M.heading, 0);
    const bool dropping = sim.portal.dropT >= 0 && sim.portal.dropT < 1;
    if (sim.M.alive && !dropping) MeetCity(sim);

    // Its body stands where the city has let it.
    Node* body = monster.Get();
    if (!body) return;
    float y = sim.M.alive ? sim.M.y : body->Position().y;
    const float roll = monRoot.z;
    if (sim.M.alive && sim.goals.reviveT >= 0) {  // it gets up the way it fell
        const float lying = sim.goals.ReviveLie() * 1.45f * sim.goals.reviveSide;
        monRoot.z += lying;
        y += LieY(lying, sim.M.S);
    }
    body->SetPosition({sim.M.pos.x, y, sim.M.pos.z});
    monRoot.y = sim.M.heading;
    monRoot.Apply();
    monRoot.z = roll;
    if (sim.M.alive) moves->feet.Pose(sim, moves->dt);
}

void Kaiju::ResetMotion() {
    sim.M.pose = sim.M.from = POSE0;
    sim.M.leapCharge = 0.4f;
    EndRipple();
    hurtFrom.reset();
    rageT = rageWait = -1;
    *moves = {.prints = moves->prints, .stand = moves->stand};
}

}  // namespace vantorel
