// The battleship: it patrols the bay and never comes ashore. Its rail gun tears a line through the town, and has to
// be vented after each shot: that is when its weak point opens.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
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

constexpr int ARRIVING = -1;
constexpr float LANE = 204;  // z of its course

struct ShipData : BossData {
    int direction = -1;                             // along x
    float flakCd = 1, missileCd = 8, mortarCd = 7;  // until they fire again
    int missiles = 0;                               // so far, four to a salvo
};

void BuildModel(Sim& sim, Boss& b) {
    const MaterialRef deck = BossMat("shipDeck", "#7a8189", 0.7f, 0.1f);
    const MaterialRef dark = BossMat("shipDark", "#262a2f", 0.6f, 0.2f);
    const MaterialRef red = BossMat("shipRed", "#8a2a22", 0.8f, 0);
    const MaterialRef &hull = b.bodyMat, &coil = b.glowMat;
    Node& root = *b.root;
    BBox(sim, root, hull, {0, 1, 0}, {16, 9, 84});
    BBox(sim, root, hull, {0, 1, 42}, {11.3f, 9, 11.3f}, EulerDegrees(0, 45, 0));
    BBox(sim, root, red, {0, -1.6f, 0}, {16.3f, 1.4f, 84.3f});
    BBox(sim, root, deck, {0, 5.7f, 0}, {15, 0.4f, 82});
    BBox(sim, root, hull, {0, 9, -8}, {11, 7, 18});
    BBox(sim, root, hull, {0, 14, -10}, {8, 5, 10});
    BBox(sim, root, coil, {0, 14.6f, -4.9f}, {7, 0.9f, 0.25f});
    BCyl(sim, root, dark, {0, 18, -15}, 2, 7);
    BCyl(sim, root, dark, {0, 21, -7}, 0.3f, 14);
    BBox(sim, root, dark, {0, 27, -7}, {5, 0.6f, 1});

    Node& turret = *BGrp(b, root, "turret", {0, 7.5f, 20});
    BBox(sim, turret, hull, {0, 1.6f, 0}, {10, 4, 11});
    for (float x : {-1.5f, 1.5f}) {
        BCyl(sim, turret, dark, {x, 2.2f, 17}, 0.9f, 26, AlongZ());
        for (float z : {9.0f, 14.0f, 19.0f}) BCyl(sim, turret, coil, {x, 2.2f, z}, 1.3f, 0.9f, AlongZ());
    }
    BGrp(b, turret, "muzzle", {0, 2.2f, 30.5f});

    Node& rear = *BGrp(b, root, "rear", {0, 7.5f, -30});
    BBox(sim, rear, hull, {0, 1.4f, 0}, {8, 3.4f, 9});
    for (float x : {-1.1f, 1.1f}) BCyl(sim, rear, dark, {x, 1.8f, -8}, 0.6f, 10, AlongZ());

    for (int i = 0; i < 6; i++) {
        const Vec3 at(i % 2 ? 7.6f : -7.6f, 7, 16 * static_cast<float>(i / 2) - 20);
        Node& mount = *BGrp(b, root, "aa" + std::to_string(i), at);
        BBox(sim, mount, dark, Vec3(0), {1.6f, 1.4f, 1.6f});
        BCyl(sim, mount, dark, {0, 0.3f, 1.6f}, 0.18f, 2.2f, AlongZ());
    }

    for (float z = -36; z <= 36; z += 12) b.body.push_back({&root, {0, 2, z}, 9});
    b.body.push_back({&root, {0, 11, -8}, 8});
    b.body.push_back({&turret, {0, 2, 0}, 6});
    MakeCore(sim, b, turret, {0, 4.2f, 0}, 2.4f);
}

void Build(Sim& sim, Boss& b) {
    b.name = L::N("Battleship");
    b.title = L::N("Warning: warship in the bay");
    b.maxHp = 260;
    b.bodyMat = Own(BossMat("shipHull", "#566069", 0.55f, 0.25f));
    b.bodyMat->Set("_Recv", 0.0f);
    b.glowMat = GlowMat("shipCoil", "#5fd6ff");
    b.glowEmis = Col::Hex("#5fd6ff");
    BuildModel(sim, b);
    MakeBeam(sim, b, "#9fe8ff");

    b.data = std::make_shared<ShipData>();
    b.act = ARRIVING;
    b.greatCd = 5;
    b.pos = {184, 0, LANE};  // clear of the hills
    b.heading = -M3::PI / 2;
    b.root->SetPose(b.pos, Yaw(b.heading));
}

void Sail(Boss& b, float dt) {
    const float speed = b.act == ARRIVING ? 7 : b.enraged ? 8 : 6;
    int& dir = b.Data<ShipData>().direction;
    if (b.act == ARRIVING) {
        if (b.pos.x < 140) b.act = 0;
    } else if (static_cast<float>(dir) * b.pos.x > 110)
        dir = -dir;
    // The difference isn't wrapped: it turns out to sea, its stern clear of the quay.
    b.heading += M3::Damp(0.5f, dt) * (static_cast<float>(dir) * M3::PI / 2 - b.heading);
    b.pos += M3::Forward(b.heading) * (speed * dt);
    b.pos.z += (LANE - b.pos.z) * M3::Damp(0.3f, dt);
    b.root->SetPose({b.pos.x, 0.3f * std::sin(0.9f * b.t), b.pos.z},
                    Yaw(b.heading) * EulerDegrees(std::sin(0.4f * b.t), 0, 1.4f * std::sin(0.6f * b.t)));
}

void Wake(Sim& sim, const Boss& b) {
    if (!R::Chance(0.6f)) return;
    const Vec3 stern = b.root->PointToWorld({12 * R::Value() - 6, 0, -42});
    const float vx = 4 * R::Value() - 2;
    const float vy = 2 * R::Value() + 1;
    const float vz = 4 * R::Value() - 2;
    sim.fx.dust->Spawn({stern.x, 0.4f, stern.z}, {vx, vy, vz}, 3, 1.2f, C::spray,
                       {.grow = 3, .alpha = 0.5f, .drag = 1, .gravity = -6});
}

void EndCharge(Boss& b) {
    b.actT = 0;
    b.aim = b.lockAim = Vec3(0);
    HideBossBeam(b);
    b.glowMat->Set("_Emis", Vec4(b.glowEmis));
}

void FireRail(Sim& sim, const Vec3& muzzle, const Vec3& dir, const Vec3& end, const Vec3& chest) {
    const float reach = 3 * sim.M.S + 6;
    if (ChestOnLine(sim, muzzle, end, reach)) {
        sim.kaiju.Hurt(16, muzzle);
        sim.CamJolt(1.5f, chest);
    }
    for (int k = 0; k < 12; k++) {
        const Vec3 p = muzzle + dir * (40 + 34 * static_cast<float>(k));
        if (p.y > -2 && p.y < 40) sim.wreck.Explode({p.x, std::max(p.y, 2.0f), p.z}, 6, 14, {.noUnits = true});
    }
    const bool recorded = sim.sound.HasSfx("railgun");
    sim.sound.Sfx("bigboom", recorded ? 0.5f : 1, muzzle);
    if (!recorded) sim.sound.Sfx("whoosh", 1.4f, muzzle);
    sim.AddShake(0.8f, muzzle);
}

// Aims for 1.1 s, stands still for another half, and fires.
void ChargeRail(Sim& sim, Boss& b, const Vec3& chest, float dt) {
    constexpr float LOCK = 1.1f, FIRE = 1.6f, OVER = 1.95f;
    const Vec3 muzzle = At(b, "muzzle");
    if (b.actT == 0) sim.sound.SfxAt("railgun", FIRE, 1.2f, muzzle);
    b.actT += dt;
    b.glowMat->Set("_Emis", glm::mix(Vec4(b.glowEmis), Vec4(2.2f, 3.2f, 4, 1), M3::Clamp(b.actT / FIRE, 0, 1)));
    if (b.actT < LOCK)
        b.aim = chest;
    else if (b.lockAim == Vec3(0)) {
        b.lockAim = b.aim;
        const Vec3 way = Normalized({b.aim.x - muzzle.x, 0, b.aim.z - muzzle.z});
        TeleLine(sim, muzzle, muzzle + 300.0f * way, 3 * sim.M.S + 6, 0.5f, 0);
    }
    if (R::Chance(0.5f)) {
        const Vec3 v = Scatter(Vec3(8));
        sim.fx.fire->Spawn(muzzle, v, 1.2f, 0.2f, Col::Hex("#9fe8ff"), {.drag = 1});
    }
    const Vec3 dir = Normalized((b.lockAim != Vec3(0) ? b.lockAim : b.aim) - muzzle), end = muzzle + 420.0f * dir;
    if (b.actT < FIRE) {
        BeamPose(b, muzzle, end, 0.2f, {0.5f, 1.2f, 1.6f, 1});
        return;
    }
    if (b.actT - dt < FIRE) FireRail(sim, muzzle, dir, end, chest);
    BeamPose(b, muzzle, end, 2.6f, {3, 5, 6, 1});
    if (b.actT <= OVER) return;
    EndCharge(b);
    b.greatCd = b.enraged ? 6 : 8;
    sim.bosses.StaggerBoss(2.2f, L::T("Rail gun venting: <em>weak point!</em>"));
}

void FireFlak(Sim& sim, Boss& b, const Vec3& chest) {
    b.Data<ShipData>().flakCd = 0.15f;
    const Vec3 gun = At(b, "aa" + std::to_string(R::Int(6)));
    sim.fx.Tracer(gun, chest + Scatter({10, 12, 10}), Army::TracerCol());
    if (R::Chance(0.35f)) sim.kaiju.Hurt(0.07f);
    sim.sound.Sfx("shot", 0.5f, gun);
}

void FireMortars(Sim& sim, Boss& b) {
    b.Data<ShipData>().mortarCd = b.enraged ? 7 : 9;
    const Vec3 battery = b.root->PointToWorld({0, 9, -38});
    sim.fx.FireBurst(battery, 3, 8);
    sim.sound.Sfx("cannon", 1.2f, battery);
    for (int i = 0; i < 4; i++) {
        const float a = M3::TAU * R::Value();
        const float off = i == 0 ? 0 : 12 * R::Value() + 12;
        const Vec3 c = sim.M.pos + 0.6f * sim.M.vel + off * Vec3(std::cos(a), 0, std::sin(a));
        TeleCircle(sim, c, 11, 1.6f + 0.3f * static_cast<float>(i), 9, [&sim](const Tele& q) {
            const Vec3 p = q.a + Vec3(0, 1, 0);
            sim.wreck.Explode(p, 7, 12, {.noUnits = true});
            sim.fx.FireBurst(p, 3, 10);
            sim.sound.Sfx("boom", 1, p);
            sim.AddShake(0.3f, p);
        });
    }
}

// They rise first, and then turn after the kaiju.
void FireMissile(Sim& sim, Boss& b) {
    const float x = 8 * R::Value() - 4;
    const float z = 32 * R::Value() - 24;
    const Vec3 from = b.root->PointToWorld({x, 7, z});
    const float vx = 8 * R::Value() - 4;
    const float vz = 8 * R::Value() - 4;
    sim.army.FireShot(ShotDef::SHIP, from, {}, Vec3(vx, 42, vz));
    sim.sound.Sfx("rocket", 1, from);
    ShipData& d = b.Data<ShipData>();
    d.missiles++;
    d.missileCd = d.missiles % 4 ? 0.35f : b.enraged ? 8 : 11;
}

void Update(Sim& sim, Boss& b, float dt) {
    const bool arrives = b.act == ARRIVING;
    Sail(b, dt);
    Wake(sim, b);
    KeepOutOfSpheres(sim, b);
    if (arrives && b.act == ARRIVING) return;

    const Vec3 chest = sim.kaiju.Chest();
    const bool live = Engaged(sim);
    const float dist = M3::GroundDistance(b.pos, sim.M.pos);
    Node& turret = *b.part.at("turret");
    const float yaw = M3::Clamp(M3::WrapA(Toward(turret.Position(), chest) - b.heading), -2.5f, 2.5f);
    turret.SetLocalRotation(Slerp(turret.LocalRotation(), Yaw(yaw), M3::Damp(1.5f, dt)));

    b.greatCd -= dt;
    if (live && b.greatCd <= 0) {
        ChargeRail(sim, b, chest, dt);
        if (b.stagger > 0) return;
    } else if (b.actT > 0)
        EndCharge(b);
    ShipData& d = b.Data<ShipData>();
    d.flakCd -= dt;
    if (live && dist < 170 && d.flakCd <= 0) FireFlak(sim, b, chest);
    d.mortarCd -= dt;
    if (live && dist < 230 && d.mortarCd <= 0) FireMortars(sim, b);
    d.missileCd -= dt;
    if (live && d.missileCd <= 0) FireMissile(sim, b);
}

// It lists and goes down.
void Sink(Sim&, Boss& b, float e, float) {
    PlaceRoot(b, {b.pos.x, -16 * e, b.pos.z}, Yaw(b.heading) * EulerDegrees(-9 * e, 0, 24 * e));
}

}  // namespace

const BossType BATTLESHIP = {Build, Update, Sink, nullptr};

}  // namespace vantorel
