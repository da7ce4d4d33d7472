// The military mech: a walker that sprays, launches, stomps and leaps. Below half its health a laser joins in.
// Its weak point opens after each leap, when it overheats, and while the laser cools.
#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

enum Act { Falling = -1, Walking = 0, Stomping = 1, Jumping = 2 };

constexpr float SHORE = 160;    // it stays out of the sea
constexpr float HIPS = 25;      // their height
constexpr float CROUCH = 5;     // by how much it lowers them before a jump
constexpr float FLIGHT = 1.5f;  // seconds from take-off to landing

struct MechData : BossData {
    TeleRef circle;                                            // where it comes down, from take-off on
    float laserT = 0;                                          // since the laser began to aim
    float gunCd = 3, missileCd = 6, stompCd = 4, laserCd = 5;  // until it uses them again
    int rounds = 0;                                            // left in its gun
    int missiles = 0;                                          // so far, six to a salvo
    float stride = 0;                                          // how far its legs swing, from 0 to 1
};

float Room(const Sim& sim, const Boss& b) { return 12 * b.scale + 8 * sim.M.S; }
void SetHips(const Boss& b, float height) { b.part.at("hips")->SetLocalPosition({0, height, 0}); }

void BuildLeg(Sim& sim, Boss& b, Node& hips, int side, const MaterialRef& dark, const MaterialRef& stripe) {
    const float s = static_cast<float>(side);
    const std::string letter = side < 0 ? "L" : "R";
    Node& hip = *BGrp(b, hips, "hip" + letter, {5.4f * s, -1, 0});
    BBox(sim, hip, b.bodyMat, {0, -6, 0}, {3.6f, 12, 4.2f});
    BBox(sim, hip, stripe, {1.85f * s, -5, 0}, {0.25f, 5, 3.6f});
    Node& knee = *BGrp(b, hip, "knee" + letter, {0, -12, 0});
    BBox(sim, knee, dark, Vec3(0), {4, 3, 4.6f});
    BBox(sim, knee, b.bodyMat, {0, -6, 0.5f}, {3.2f, 12, 3.6f});
    Node& ankle = *BGrp(b, knee, "ankle" + letter, {0, -12, 0});
    BBox(sim, ankle, dark, {0, -0.4f, 1.4f}, {4.8f, 1.8f, 8.4f});
    b.body.push_back({&knee, Vec3(0), 3.6f});
    b.body.push_back({&knee, {0, -8, 0}, 3.2f});
    b.body.push_back({&hip, {0, -6, 0}, 3.4f});
}

// The left one ends in a gun of six barrels, the right one in a pod of missiles.
Node& BuildArm(Sim& sim, Boss& b, Node& torso, int side, const MaterialRef& dark) {
    const float s = static_cast<float>(side);
    const std::string letter = side < 0 ? "L" : "R";
    BBox(sim, torso, b.bodyMat, {9 * s, 13, 0}, {5, 4.2f, 6.4f});
    Node& shoulder = *BGrp(b, torso, "shoulder" + letter, {9.4f * s, 11.5f, 0});
    BBox(sim, shoulder, b.bodyMat, {0, -4.5f, 0}, {3.2f, 9, 3.2f});
    Node& elbow = *BGrp(b, shoulder, "elbow" + letter, {0, -9, 0});
    elbow.SetLocalRotation(Pitch(90));  // forward
    if (side < 0) {
        BBox(sim, elbow, dark, {0, 3, 0}, {3.8f, 6, 3.8f});
        for (int j = 0; j < 6; j++) {
            const float a = M3::TAU / 6 * static_cast<float>(j);
            BCyl(sim, elbow, dark, {1.1f * std::cos(a), 9, 1.1f * std::sin(a)}, 0.32f, 6);
        }
        BGrp(b, elbow, "muzzleL", {0, 12.2f, 0});
    } else {
        BBox(sim, elbow, b.bodyMat, {0, 3.5f, 0}, {5.2f, 7, 5.2f});
        for (float i : {-1.6f, 0.0f, 1.6f})
            for (float j : {-1.6f, 0.0f, 1.6f}) BBox(sim, elbow, dark, {i, 7.05f, j}, {1.1f, 0.2f, 1.1f});
        BGrp(b, elbow, "pod", {0, 7.4f, 0});
    }
    return elbow;
}

void BuildModel(Sim& sim, Boss& b) {
    const MaterialRef dark = BossMat("mechDark", "#262b31", 0.6f, 0.3f);
    const MaterialRef stripe = BossMat("mechStripe", "#ff8a2a", 0.6f, 0);
    Node& hips = *BGrp(b, *b.root, "hips", {0, HIPS, 0});
    BBox(sim, hips, dark, Vec3(0), {12, 4, 6});
    BuildLeg(sim, b, hips, -1, dark, stripe);
    BuildLeg(sim, b, hips, 1, dark, stripe);

    Node& torso = *BGrp(b, hips, "torso", {0, 2, 0});
    BBox(sim, torso, dark, {0, 1.5f, 0}, {7, 3, 5});
    BBox(sim, torso, b.bodyMat, {0, 8.5f, 0}, {14, 11, 8.5f});
    BBox(sim, torso, b.bodyMat, {0, 9, 4.6f}, {11, 7, 1.2f});
    for (float x : {-4.0f, -2.0f, 0.0f, 2.0f, 4.0f})
        BBox(sim, torso, stripe, {x, 5.9f, 5.25f}, {0.9f, 0.6f, 0.2f}, EulerDegrees(0, 0, 35));
    BBox(sim, torso, dark, {0, 9, -6}, {9, 8, 4});
    for (float x : {-2.8f, 2.8f}) BCyl(sim, torso, dark, {x, 15.5f, -6.5f}, 0.9f, 4);

    Node& head = *BGrp(b, torso, "head", {0, 16, 1});
    BBox(sim, head, dark, Vec3(0), {6, 4.6f, 6});
    BBox(sim, head, b.glowMat, {0, 0.3f, 3.05f}, {4.6f, 1.1f, 0.2f});
    BCyl(sim, head, dark, {2.2f, 3.4f, -1}, 0.15f, 3.5f);
    b.body.push_back({&torso, {0, 8.5f, 0}, 8});
    b.body.push_back({&head, Vec3(0), 4});
    b.body.push_back({&hips, Vec3(0), 6});
    for (int side : {-1, 1}) b.body.push_back({&BuildArm(sim, b, torso, side, dark), {0, 4, 0}, 3.4f});
    MakeCore(sim, b, torso, {0, 9, 5.4f}, 2.6f);
}

// A crossing some 90 m away.
Vec3 LandingPlace(const Sim& sim) {
    const RoadNet& net = *sim.city.net;
    int best = net.Nearest(Vec3(0));
    float most = -1e9f;
    for (int i = 0; i < net.Count(); i++) {
        if (!net.cross[i]) continue;
        const float score = 20 * R::Value() - std::abs(M3::GroundDistance(net[i], sim.M.pos) - 90);
        if (score > most) {
            most = score;
            best = i;
        }
    }
    return net[best];
}

void Build(Sim& sim, Boss& b) {
    b.name = L::N("Military mech");
    b.title = L::N("Warning: bipedal weapon platform");
    b.maxHp = 250;
    b.bodyMat = Own(BossMat("mech", "#557796", 0.45f, 0.35f));
    b.bodyMat->Set("_Recv", 0.0f);
    b.glowMat = GlowMat("mechGlow", "#ff2a1a");
    b.glowEmis = Col::Hex("#ff2a1a");
    BuildModel(sim, b);
    MakeBeam(sim, b, "#ff3020");

    b.pos = LandingPlace(sim);
    b.heading = Toward(b.pos, sim.M.pos);
    b.data = std::make_shared<MechData>();
    b.act = Falling;
    b.greatCd = 5;
    b.scale = 0.28f * sim.M.S + 1.1f;
    b.root->SetLocalScale(b.scale);
    b.root->SetPose(b.pos + Vec3(0, 140, 0), Yaw(b.heading));
}

void Exhaust(Sim& sim, const Vec3& from, float speed) {
    const float vx = 6 * R::Value() - 3;
    const float vz = 6 * R::Value() - 3;
    const float size = 2 * R::Value() + 3;
    sim.fx.fire->Spawn({from.x, from.y + 1, from.z}, {vx, -speed, vz}, size, 0.3f, C::fire1);
}

void Land(Sim& sim, const Vec3& at, float radius, float strength, float height, float dust, int puffs) {
    sim.wreck.Shockwave(at, radius, strength, NextHit(sim), height);
    sim.fx.DustBurst({at.x, 0.5f, at.z}, dust, puffs);
}

void Fall(Sim& sim, Boss& b, float dt) {
    b.actT += dt;
    const float e = Ease::OutC(M3::Clamp(b.actT / 1.6f, 0, 1));
    b.root->SetPosition(b.pos + Vec3(0, 140 * (1 - e), 0));
    if (R::Chance(0.8f)) Exhaust(sim, b.root->Position(), 30);
    if (b.actT < 1.6f) return;
    b.act = Walking;
    b.actT = 0;
    Land(sim, b.pos, 26, 1.1f, 12, 14, 30);
    sim.AddShake(0.9f, b.pos);
    sim.CamJolt(1.8f, b.pos);
    sim.sound.Sfx("stomp", 1.2f, b.pos);
    sim.sound.Sfx("bigboom", 0.8f, b.pos);
}

void Crush(Sim& sim, Boss& b) {
    const float k = b.scale;
    const Vec3 ahead = 10.0f * M3::Forward(b.heading);
    for (const char* knee : {"kneeL", "kneeR"}) {
        const Vec3 p = At(b, knee);
        sim.wreck.HitSphere(p, 5 * k, ahead + Vec3(0, 3, 0), NextHit(sim));
        sim.wreck.HitSphere(p + Vec3(0, 9 * k, 0), 6 * k, ahead, NextHit(sim));
    }
}

void Footfall(Sim& sim, const Vec3& foot) {
    const Vec3 at(foot.x, 0, foot.z);
    Land(sim, at, 8, 0.5f, 7, 5, 8);
    sim.AddShake(0.18f);  // felt from anywhere
    sim.sound.Sfx("step", 1, at);
}

void Walk(Sim& sim, Boss& b, float dist, float angle, float dt) {
    MechData& d = b.Data<MechData>();
    const float k = b.scale, S = sim.M.S;
    const float drive = dist > 55 * k ? 1 : dist < 20 * k ? -0.6f : 0.35f;
    b.heading += M3::Clamp(M3::WrapA(angle - b.heading), -0.9f * dt, 0.9f * dt);
    const Vec3 ahead = M3::Forward(b.heading), right(ahead.z, 0, -ahead.x);
    const bool strafes = dist >= 20 * k && dist <= 55 * k;
    Vec3 v = drive * ahead;
    if (strafes) v += right * (0.8f * std::sin(0.5f * b.t));
    v *= 9 * k * b.Fury();
    b.pos = InBounds(sim, b.pos + v * dt, 10, SHORE);

    const float gait = glm::length(v) / (9 * k), before = b.walkPh;
    b.walkPh += b.Fury() * gait * 1.4f * dt;
    d.stride += (gait - d.stride) * M3::Damp(6, dt);
    for (int side = 0; side < 2; side++) {
        const std::string letter = side == 0 ? "L" : "R";
        const float phase = b.walkPh + static_cast<float>(side) * M3::PI;
        Turn(b, "hip" + letter, Pitch(d.stride * std::sin(phase) * 26));
        Turn(b, "knee" + letter, Pitch(d.stride * std::max(0.0f, -std::cos(phase)) * 38));
        Turn(b, "ankle" + letter, Pitch(d.stride * std::sin(phase) * -14));
    }
    const int steps = static_cast<int>(std::floor(b.walkPh / M3::PI));
    if (gait > 0.2f && steps != static_cast<int>(std::floor(before / M3::PI)))
        Footfall(sim, At(b, steps % 2 == 0 ? "ankleL" : "ankleR"));

    d.stompCd -= dt;
    b.greatCd -= dt;
    if (dist < 30 * k + 6 * S && d.stompCd <= 0 && sim.M.alive) {
        b.act = Stomping;
        b.actT = 0;
        sim.sound.Sfx("groan", 0.6f);
        TeleCircle(sim, At(b, "ankleL") + 3 * k * ahead, 22 * k, 0.88f, 14);
    } else if (b.greatCd <= 0 && Engaged(sim) && dist > 16 * k) {
        b.act = Jumping;
        b.actT = 0;
        b.from = b.pos;
        b.aim = b.lockAim = Vec3(0);  // the laser waits
        HideBossBeam(b);
        d.circle = nullptr;
    }
    b.crushT -= dt;
    if (gait > 0.1f && b.crushT <= 0) {
        b.crushT = 0.25f;
        Crush(sim, b);
    }
}

void Stomp(Sim& sim, Boss& b, float dt) {
    b.actT += dt;
    const float lift =
        b.actT < 0.7f ? Ease::OutC(b.actT / 0.7f) : 1 - Ease::InC(M3::Clamp((b.actT - 0.7f) / 0.18f, 0, 1));
    Turn(b, "hipL", Pitch(-60 * lift));
    Turn(b, "kneeL", Pitch(70 * lift));
    if (b.actT < 0.88f) return;
    const Vec3 foot = At(b, "ankleL"), at(foot.x, 0, foot.z);
    Land(sim, at, 24 * b.scale, 1, 12 * b.scale, 10, 24);
    sim.AddShake(0.8f, at);
    sim.sound.Sfx("stomp", 1.2f, at);
    b.act = Walking;
    b.actT = 0;
    b.Data<MechData>().stompCd = 6 / b.Fury();
}

// It comes down where its circle lay, unless it has died meanwhile.
void LandJump(Sim& sim, const Ref<Boss>& jumper) {
    if (!jumper || !sim.bosses.BossFight()) return;
    Boss& b = *jumper;
    const float k = b.scale;
    b.pos = b.to;
    b.root->SetPosition(b.pos);
    SetHips(b, HIPS);
    Land(sim, b.pos, 26 * k, 1.2f, 13 * k, 16, 34);
    sim.fx.Ring(b.pos, 50 * k, Col::Hex("#ffd9a0"));
    sim.AddShake(1, b.pos);
    sim.CamJolt(1.8f, b.pos);
    sim.sound.Sfx("stomp", 1.3f, b.pos);
    sim.sound.Sfx("bigboom", 0.8f, b.pos);
    b.act = Walking;
    b.greatCd = (b.enraged ? 9.0f : 12.0f) + 2 * R::Value();
    sim.bosses.StaggerBoss(2.6f, L::T("Overheated: <em>weak point!</em>"));
}

void Jump(Sim& sim, Boss& b, float dt) {
    b.actT += dt;
    if (b.actT < 0.45f) {
        SetHips(b, HIPS - CROUCH * Ease::OutC(b.actT / 0.45f));
        b.root->SetPosition(b.pos);
        return;
    }
    TeleRef& circle = b.Data<MechData>().circle;
    if (!circle) {
        const Vec3 lead = sim.M.pos + 0.35f * sim.M.vel;
        b.to = InBounds(sim, {lead.x, 0, lead.z}, 10, SHORE);
        circle = TeleCircle(sim, b.to, 20 * b.scale, FLIGHT, 16,
                            [&sim, jumper = Ref<Boss>(&b)](const Tele&) { LandJump(sim, jumper); });
        sim.sound.Sfx("rocket", 1.2f, b.pos);
        sim.sound.Sfx("whoosh", 1, b.pos);
    }
    const float u = M3::Clamp(circle->t / circle->dur, 0, 1);
    b.pos = glm::mix(b.from, b.to, M3::Clamp(Ease::InOutS(u), 0, 1));
    if (M3::GroundDistance(b.from, b.to) > 1) b.heading = Toward(b.from, b.to);
    b.root->SetPose(b.pos + Vec3(0, std::sin(M3::PI * u) * 55 * b.scale, 0), Yaw(b.heading));
    SetHips(b, HIPS - CROUCH * std::max(0.0f, 1 - circle->t / 0.12f));
    for (int i = 0; i < 2; i++) {
        const float x = 6 * R::Value() - 3;
        const float z = 6 * R::Value() - 3;
        Exhaust(sim, b.root->Position() + Vec3(x, 0, z), 34);
    }
}

void FireGun(Sim& sim, Boss& b, const Vec3& chest) {
    MechData& d = b.Data<MechData>();
    if (d.rounds < 1) d.rounds = 26;
    const Vec3 muzzle = At(b, "muzzleL"), target = chest + Scatter({8, 10, 8});
    sim.fx.Tracer(muzzle, target, Army::TracerCol());
    sim.fx.fire->Spawn(muzzle, Vec3(0), 2.2f, 0.06f, C::flash);
    if (R::Chance(0.4f)) {
        sim.kaiju.Hurt(0.1f);
        sim.army.BulletSpark(target);
    }
    sim.sound.Sfx("shot", 0.8f, muzzle);
    d.rounds--;
    d.gunCd = d.rounds > 0 ? 0.07f : 4.5f / b.Fury();
}

void FireMissile(Sim& sim, Boss& b, const Vec3& chest) {
    const Vec3 from = At(b, "pod") + 1.2f * Cosmetic::InBall();
    sim.army.FireShot(ShotDef::MECH, from, chest + Scatter(Vec3(8)));
    sim.sound.Sfx("rocket", 0.9f, from);
    MechData& d = b.Data<MechData>();
    d.missiles++;
    d.missileCd = d.missiles % 6 == 0 ? 8 / b.Fury() : 0.14f;
}

// A thin line follows the chest; then it stands still, and the beam burns along it.
void Laser(Sim& sim, Boss& b, const Vec3& chest, float dt) {
    constexpr float AIMING = 1.3f, BURNING = 1.36f, OVER = 1.75f;
    MechData& d = b.Data<MechData>();
    float& t = d.laserT;
    const Vec3 eye = b.part.at("head")->PointToWorld({0, 0.3f, 3.2f});
    d.laserCd -= dt;
    if (b.aim == Vec3(0)) {
        if (d.laserCd > 0) {
            HideBossBeam(b);
            return;
        }
        t = 0;
        b.aim = chest;
        sim.sound.SfxAt("laser", AIMING, 1.2f, eye);
    }
    t += dt;
    const bool aims = t <= AIMING;
    if (aims)
        b.aim += (chest - b.aim) * M3::Damp(2.2f, dt);
    else if (b.lockAim == Vec3(0)) {
        b.lockAim = b.aim;
        if (!sim.sound.HasSfx("laser")) {
            sim.sound.Sfx("whoosh", 1.2f, eye);
            sim.sound.Sfx("bigboom", 0.6f, eye);
        }
        sim.AddShake(0.4f, eye);
    }
    const Vec3 to = aims ? b.aim : b.lockAim;
    const Vec3 dir = (to - eye) / std::max(glm::length(to - eye), 0.01f);
    Vec3 end = eye + 260.0f * dir;
    if (end.y < 0) end = glm::mix(eye, end, M3::Clamp(eye.y / std::max(eye.y - end.y, 0.01f), 0, 1));
    if (aims) {
        BeamPose(b, eye, end, 0.18f, {1.2f, 0.12f, 0.08f, 1});
        return;
    }
    BeamPose(b, eye, end, 2.2f + 0.3f * std::sin(60 * b.t), {3, 1.4f, 1.1f, 1});

    if (sim.G.state == GS::Play && sim.M.alive && t < BURNING) {
        const float along = glm::dot(chest - eye, dir);
        const bool first = t - dt <= AIMING;
        if (first && along > 0 && along < glm::length(end - eye) &&
            glm::length(eye + along * dir - chest) < 3 * sim.M.S + 7) {
            sim.kaiju.Hurt(14);
            sim.CamJolt(1.2f, chest);
        }
        sim.wreck.Explode(end, 6, 12, {.noUnits = true});
    }
    if (R::Chance(0.5f)) {
        const float vx = 12 * R::Value() - 6;
        const float vy = 8 * R::Value() + 4;
        const float vz = 12 * R::Value() - 6;
        const float size = 2 * R::Value() + 2;
        sim.fx.fire->Spawn(end, {vx, vy, vz}, size, 0.4f, C::fire1, {.grow = 3, .drag = 1, .gravity = -6});
    }
    if (t <= OVER) return;
    b.aim = b.lockAim = Vec3(0);
    d.laserCd = 9;
    HideBossBeam(b);
    sim.bosses.StaggerBoss(1.8f, L::T("Laser cooling: <em>weak point!</em>"));
}

void Update(Sim& sim, Boss& b, float dt) {
    if (b.act == Falling) return Fall(sim, b, dt);
    if (b.act == Jumping) return Jump(sim, b, dt);
    const float dist = M3::GroundDistance(b.pos, sim.M.pos), angle = Toward(b.pos, sim.M.pos);
    if (b.act == Walking)
        Walk(sim, b, dist, angle, dt);
    else
        Stomp(sim, b, dt);

    KeepApart(sim, b, Room(sim, b), 0.6f);
    SetHips(b, HIPS + 0.8f * std::abs(std::sin(b.walkPh)));
    b.root->SetPose(b.pos, Yaw(b.heading));
    Node& torso = *b.part.at("torso");
    const float twist = M3::Clamp(M3::WrapA(angle - b.heading), -0.7f, 0.7f);
    torso.SetLocalRotation(Slerp(torso.LocalRotation(), Yaw(twist), M3::Damp(4, dt)));

    const Vec3 chest = sim.kaiju.Chest();
    MechData& d = b.Data<MechData>();
    d.gunCd -= dt;
    d.missileCd -= dt;
    if (Engaged(sim) && dist < 120 && d.gunCd <= 0) FireGun(sim, b, chest);
    if (Engaged(sim) && dist < 200 && d.missileCd <= 0) FireMissile(sim, b, chest);
    if (b.enraged && b.act != Jumping) Laser(sim, b, chest, dt);
}

// Onto its back.
void Topple(Sim&, Boss& b, float e, float) { PlaceRoot(b, b.root->Position(), Yaw(b.heading) * Pitch(-82 * e)); }

}  // namespace

const BossType MECH = {Build, Update, Topple, Room};

}  // namespace vantorel
