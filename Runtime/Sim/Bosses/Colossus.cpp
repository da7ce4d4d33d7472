// The sand colossus: it rises out of the ground, crushes its way to the kaiju, slams and throws. Its weak point opens
// while its fists are stuck in the sand. The worse it fares, the fewer rocks it wears.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

enum Act { Rising = -1, Walking = 0, Slamming = 1, Throwing = 2 };

struct ColossusData : BossData {
    std::vector<NodeRef> rocks;  // still on its body; the last one goes first
    float throwCd = 5;           // until it throws again
    float stormCd = 0;           // until its storm hurts again
    float stride = 0;            // how far its limbs swing, from 0 to 1
};

float Room(const Sim& sim, const Boss& b) { return 14 * b.scale + 8 * sim.M.S; }

const Color& Sand() {
    static const Color color = Col::Hex("#d9c08a");
    return color;
}

void BuildLeg(Sim& sim, Boss& b, Node& hips, int side, const MaterialRef& dark) {
    const float s = static_cast<float>(side);
    const std::string letter = side < 0 ? "L" : "R";
    Node& hip = *BGrp(b, hips, "hip" + letter, {5.5f * s, -3, 0});
    BBox(sim, hip, b.bodyMat, {0, -6, 0}, {6, 12, 6.5f});
    BBox(sim, hip, dark, {2.2f * s, -4, 1.5f}, {2.4f, 3, 2.4f});
    Node& knee = *BGrp(b, hip, "knee" + letter, {0, -12, 0});
    BBox(sim, knee, b.bodyMat, {0, -5.5f, 0.3f}, {6.5f, 11, 6.8f});
    BBox(sim, knee, dark, {0, -10.4f, 1.5f}, {8, 2.6f, 10});
    BGrp(b, knee, "foot" + letter, {0, -11, 1.5f});
    b.body.push_back({&knee, {0, -2, 0}, 4.6f});
    b.body.push_back({&hip, {0, -6, 0}, 4.2f});
}

void BuildArm(Sim& sim, Boss& b, Node& torso, int side, const MaterialRef& dark) {
    const float s = static_cast<float>(side);
    const std::string letter = side < 0 ? "L" : "R";
    BBox(sim, torso, b.bodyMat, {11.5f * s, 13.5f, 0}, {7, 6, 7.5f});
    Node& shoulder = *BGrp(b, torso, "shoulder" + letter, {12 * s, 12, 0});
    BBox(sim, shoulder, b.bodyMat, {0, -6, 0}, {5.2f, 12, 5.2f});
    Node& elbow = *BGrp(b, shoulder, "elbow" + letter, {0, -12, 0});
    BBox(sim, elbow, b.bodyMat, {0, -5.5f, 0}, {6, 11, 6});
    BBox(sim, elbow, dark, {0, -13, 0}, {8.5f, 7, 8.5f});
    BGrp(b, elbow, "fist" + letter, {0, -13, 0});
    b.body.push_back({&elbow, {0, -12, 0}, 4.8f});
}

void BuildModel(Sim& sim, Boss& b) {
    const MaterialRef dark = BossMat("colDark", "#9b7a4a", 0.9f, 0);
    Node& hips = *BGrp(b, *b.root, "hips", {0, 26, 0});
    BBox(sim, hips, b.bodyMat, Vec3(0), {14, 8, 9});
    BuildLeg(sim, b, hips, -1, dark);
    BuildLeg(sim, b, hips, 1, dark);

    Node& torso = *BGrp(b, hips, "torso", {0, 4, 0});
    BBox(sim, torso, b.bodyMat, {0, 8, 0}, {18, 14, 11});
    BBox(sim, torso, dark, {-4, 11, 5.8f}, {5, 4, 1.2f});
    BBox(sim, torso, dark, {5, 5, 5.6f}, {4, 3, 1});
    BBox(sim, torso, b.bodyMat, {2, 15.5f, -2}, {8, 3, 6});
    Node& head = *BGrp(b, torso, "head", {0, 19, 1});
    BBox(sim, head, b.bodyMat, Vec3(0), {8, 7, 8});
    BBox(sim, head, dark, {0, 3.8f, -0.5f}, {6, 1.5f, 6});
    for (float x : {-1.8f, 1.8f}) BBox(sim, head, b.glowMat, {x, 0.6f, 4.05f}, {1.6f, 0.7f, 0.2f});
    b.body.push_back({&torso, {0, 8, 0}, 9.5f});
    b.body.push_back({&head, Vec3(0), 5});
    b.body.push_back({&hips, Vec3(0), 7});
    BuildArm(sim, b, torso, -1, dark);
    BuildArm(sim, b, torso, 1, dark);

    struct Rock {
        Node& parent;
        Vec3 at;
        float edge;
    };
    auto data = std::make_shared<ColossusData>();
    for (const Rock& rock :
         {Rock{torso, {-6, 13, -4}, 4}, Rock{torso, {7, 3, -4.5f}, 3.6f}, Rock{head, {0, 2.5f, 4}, 3.2f},
          Rock{torso, {4, 16, 3.5f}, 3.2f}, Rock{torso, {-7.5f, 5, 3}, 3.4f}}) {
        const float x = 30 * R::Value() - 15;
        const float y = 90 * R::Value();
        const float z = 30 * R::Value() - 15;
        data->rocks.push_back(&BBox(sim, rock.parent, dark, rock.at, Vec3(rock.edge), EulerDegrees(x, y, z)));
    }
    b.data = data;
    MakeCore(sim, b, torso, {0, 9, 5.8f}, 3.2f);
}

// On a circle around the kaiju, outside the town if it can.
Vec3 RisingPlace(const Sim& sim) {
    const City& city = sim.city;
    Vec3 best(sim.M.pos.x, 0, sim.M.pos.z - 110);
    float most = -1;
    for (int i = 0; i < 24; i++) {
        const float a = M3::TAU * static_cast<float>(i) / 24;
        const float x = sim.M.pos.x + 115 * std::sin(a), z = sim.M.pos.z + 115 * std::cos(a);
        if (x < city.bx0 + 25 || x > city.bx1 - 25 || z < city.bz0 + 25 || z > 135) continue;
        const float score = (z < -146 || std::abs(x) > 146 ? 100.0f : 0.0f) + 30 * R::Value();
        if (score <= most) continue;
        most = score;
        best = {x, 0, z};
    }
    return {M3::Clamp(best.x, city.bx0 + 20, city.bx1 - 20), 0, M3::Clamp(best.z, city.bz0 + 20, 130)};
}

void Build(Sim& sim, Boss& b) {
    b.name = L::N("Sand colossus");
    b.title = L::N("The desert wakes");
    b.maxHp = 350;
    b.bodyMat = Own(BossMat("colSand", "#d2b27a", 0.9f, 0));
    b.bodyMat->Set("_Recv", 0.0f);
    b.glowMat = GlowMat("colEye", "#ffb03a");
    b.glowEmis = Col::Hex("#ffb03a");
    BuildModel(sim, b);

    b.scale = 0.3f * sim.M.S + 1.15f;
    b.root->SetLocalScale(b.scale);
    b.pos = RisingPlace(sim);
    b.heading = Toward(b.pos, sim.M.pos);
    b.act = Rising;
    b.greatCd = 4;
    b.root->SetPose(b.pos - Vec3(0, 75 * b.scale, 0), Yaw(b.heading));
}

void Rise(Sim& sim, Boss& b, float dt) {
    const float sc = b.scale;
    b.actT += sim.bosses.BossCut() ? 2.5f * dt : dt;  // the cut is slow, and would end before it stands there
    const float e = M3::Clamp(b.actT / 3.5f, 0, 1);
    b.root->SetPosition(b.pos - Vec3(0, 75 * sc * (1 - Ease::OutC(e)), 0));
    if (R::Chance(0.9f)) {
        const float a = M3::TAU * R::Value();
        const float off = 22 * sc * R::Value();
        const float vy = 10 * R::Value() + 6;
        const float r = 4 * R::Value() + 4;
        const float life = 1.5f * R::Value() + 2;
        const float x = std::cos(a), z = std::sin(a);
        sim.fx.DustPuff(b.pos.x + off * x, 1, b.pos.z + off * z, 6 * x, vy, 6 * z, r, life, Sand(), 1);
    }
    if (R::Chance(4 * dt)) sim.AddShake(0.3f, b.pos);
    if (e < 1) return;
    b.act = Walking;
    b.actT = 0;
    sim.wreck.Shockwave(b.pos, 30 * sc, 1, NextHit(sim), 14);
    sim.sound.Sfx("bigboom", 1, b.pos);
}

void Footfall(Sim& sim, const Boss& b, const Vec3& foot) {
    const Vec3 at(foot.x, 0, foot.z);
    sim.wreck.Shockwave(at, 10 * b.scale, 0.7f, NextHit(sim), 8 * b.scale);
    sim.AddShake(0.3f, at);
    sim.sound.Sfx("stomp", 0.7f, at);
    sim.fx.DustBurst({at.x, 0.5f, at.z}, 8, 12);
}

void Walk(Sim& sim, Boss& b, float dist, float dt) {
    ColossusData& d = b.Data<ColossusData>();
    const float sc = b.scale, moving = dist > 34 * sc ? 1 : 0;
    b.pos += M3::Forward(b.heading) * (6 * sc * b.Fury() * dt * moving);
    b.pos = {M3::Clamp(b.pos.x, sim.city.bx0 + 10, sim.city.bx1 - 10), 0, M3::Clamp(b.pos.z, sim.city.bz0 + 10, 150)};
    const float before = b.walkPh;
    b.walkPh += 0.9f * dt * moving * b.Fury();
    d.stride += (moving - d.stride) * M3::Damp(4, dt);
    for (int side = 0; side < 2; side++) {
        const std::string letter = side == 0 ? "L" : "R";
        const float phase = b.walkPh + static_cast<float>(side) * M3::PI;
        Turn(b, "hip" + letter, Pitch(20 * std::sin(phase) * d.stride));
        Turn(b, "knee" + letter, Pitch(30 * std::max(0.0f, -std::cos(phase)) * d.stride));
        Turn(b, "shoulder" + letter, Pitch(-14 * std::sin(phase) * d.stride));
    }
    const int steps = static_cast<int>(std::floor(b.walkPh / M3::PI));
    if (steps != static_cast<int>(std::floor(before / M3::PI)))
        Footfall(sim, b, At(b, steps % 2 == 0 ? "footL" : "footR"));

    b.crushT -= dt;
    if (moving > 0 && b.crushT <= 0) {
        b.crushT = 0.3f;
        for (const char* knee : {"kneeL", "kneeR"})
            sim.wreck.HitSphere(At(b, knee), 6 * sc, 8.0f * M3::Forward(b.heading) + Vec3(0, 3, 0), NextHit(sim));
    }

    b.greatCd -= dt;
    d.throwCd -= dt;
    if (!Engaged(sim)) return;
    if (dist < 36 * sc + 6 * sim.M.S && b.greatCd <= 0) {
        b.act = Slamming;
        b.actT = 0;
        sim.sound.Sfx("groan", 0.8f);
        TeleCircle(sim, b.root->PointToWorld({0, 0, 16}), 28 * sc, 1.1f, 16);
    } else if (dist > 20 * sc && dist < 220 && d.throwCd <= 0) {
        b.act = Throwing;
        b.actT = 0;
    }
}

// An arm goes up until `top`, and comes down within `fall`.
float Swing(float t, float top, float fall) {
    return t < top ? Ease::OutC(t / top) : 1 - Ease::InC(M3::Clamp((t - top) / fall, 0, 1));
}

void Slam(Sim& sim, Boss& b, float dt) {
    const float sc = b.scale;
    b.actT += dt;
    const Quat raised = Pitch(-160 * Swing(b.actT, 0.9f, 0.2f));
    Turn(b, "shoulderL", raised);
    Turn(b, "shoulderR", raised);
    if (b.actT < 1.1f) return;
    const Vec3 p = b.root->PointToWorld({0, 0, 16}), at(p.x, 0, p.z);
    sim.wreck.Shockwave(at, 28 * sc, 1.1f, NextHit(sim), 14 * sc);
    sim.fx.DustBurst({at.x, 0.5f, at.z}, 16, 30);
    sim.AddShake(0.9f, at);
    sim.sound.Sfx("stomp", 1.3f, at);
    sim.sound.Sfx("bigboom", 0.7f, at);
    b.act = Walking;
    b.actT = 0;
    b.greatCd = 6 / b.Fury();
    sim.bosses.StaggerBoss(2.2f, L::T("Fists in the sand: <em>weak point!</em>"));
}

void Throw(Sim& sim, Boss& b, float dt) {
    constexpr float SPEED = 42;
    b.actT += dt;
    Turn(b, "shoulderR", Pitch(-120 * Swing(b.actT, 0.7f, 0.15f) - 40));
    if (b.actT < 0.85f) return;
    const Vec3 fist = At(b, "fistR"), lead = sim.M.pos + 0.8f * sim.M.vel, target(lead.x, 0.8f * sim.M.vel.y, lead.z);
    sim.army.FireShot(ShotDef::BOULDER, fist, {}, Lob(fist, target, SPEED));
    Node& boulder = *sim.army.shots.back().mesh;
    boulder.SetLocalScale(3.6f);
    boulder.Get<MeshRenderer>()->material = b.bodyMat;
    TeleCircle(sim, target, 12, std::max(M3::GroundDistance(fist, target) / SPEED, 0.6f), 0);
    sim.sound.Sfx("whoosh", 1.2f, fist);
    b.act = Walking;
    b.actT = 0;
    b.Data<ColossusData>().throwCd = 6 / b.Fury();
}

// Below half its health sand whirls around it and scours whoever comes near.
void Storm(Sim& sim, Boss& b, float dist, float dt) {
    for (float half : {0.0f, M3::PI}) {
        const float a = half + 1.4f * b.t + (0.8f * R::Value() - 0.4f);
        const float off = b.scale * (26 * R::Value() + 18);
        const float y = 28 * R::Value() + 2;
        const float vy = 3 * R::Value();
        const float r = 3 * R::Value() + 4;
        const float life = R::Value() + 1.5f;
        const float x = std::cos(a), z = std::sin(a);
        sim.fx.DustPuff(b.pos.x + off * x, y, b.pos.z + off * z, -14 * z, vy, 14 * x, r, life, Sand(), 0.8f);
    }
    if (!Engaged(sim) || dist >= 46 * b.scale) return;
    float& cd = b.Data<ColossusData>().stormCd;
    cd -= dt;
    if (cd > 0) return;
    cd = 0.5f;
    sim.kaiju.Hurt(0.3f);
}

void Crumble(Sim& sim, Boss& b) {
    std::vector<NodeRef>& rocks = b.Data<ColossusData>().rocks;
    const auto keep = static_cast<std::size_t>(std::max(0.0f, std::ceil(5 * b.hp / b.maxHp)));
    while (rocks.size() > keep) {
        const Vec3 p = rocks.back()->Position();
        rocks.back()->SetActive(false);
        rocks.pop_back();
        sim.fx.DustBurst(p, 6, 14);
        sim.sound.Sfx("crumble", 1, p);
        sim.fx.SpawnBits(p, 10, Col::Hex("#b89760"), 16);
    }
}

void Update(Sim& sim, Boss& b, float dt) {
    if (b.act == Rising) return Rise(sim, b, dt);
    const float dist = M3::GroundDistance(b.pos, sim.M.pos);
    b.heading += M3::Clamp(M3::WrapA(Toward(b.pos, sim.M.pos) - b.heading), -0.5f * dt, 0.5f * dt);
    if (b.act == Slamming)
        Slam(sim, b, dt);
    else if (b.act == Throwing)
        Throw(sim, b, dt);
    else
        Walk(sim, b, dist, dt);

    KeepApart(sim, b, Room(sim, b));
    b.part.at("hips")->SetLocalPosition({0, 26 + 0.7f * std::abs(std::sin(b.walkPh)), 0});
    b.root->SetPose(b.pos, Yaw(b.heading));
    if (b.enraged) Storm(sim, b, dist, dt);
    Crumble(sim, b);
}

// Forward into the sand.
void Collapse(Sim& sim, Boss& b, float e, float) {
    PlaceRoot(b, {b.pos.x, -22 * e, b.pos.z}, Yaw(b.heading) * Pitch(60 * e));
    if (!R::Chance(0.6f)) return;
    const Vec3 p = BossPoint(b);
    const float vx = 8 * R::Value() - 4;
    const float vy = 5 * R::Value() - 2;
    const float vz = 8 * R::Value() - 4;
    const float r = 3 * R::Value() + 3;
    const float life = 1.5f * R::Value() + 2;
    sim.fx.DustPuff(p.x, p.y, p.z, vx, vy, vz, r, life, Sand(), 1.2f);
}

}  // namespace

const BossType COLOSSUS = {Build, Update, Collapse, Room};

}  // namespace vantorel
