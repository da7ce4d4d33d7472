// The armoured train circles the town and shoots as it goes. After each barrage it stands still and reloads: then the
// weak point on its locomotive opens.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Bosses/Rails.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

enum Act { Running = 0, Barrage = 1 };
enum class Role { Engine, Cannon, Flak, Mortar };

struct Car {
    Role role;
    NodeRef t, turret, muzzle;  // of the locomotive: its chimney
    float cd = 0;               // of its gun
    float s = 0;                // metres along the loop
    Vec3 slide{0};
};
using Cars = std::vector<Car>;
struct TrainData : BossData {
    Cars cars;
    float along = 0;  // metres along the loop
    float speed = 0;
    float ramCd = 0;  // until it rams the kaiju again
};

constexpr float SPACING = 18.5f;

void BuildGun(Sim& sim, Car& car, const MaterialRef& armour, const MaterialRef& dark) {
    Node& turret = Grp(*car.t, "turret", {0, 6.9f, 0});
    car.turret = &turret;
    BBox(sim, turret, armour, {0, 0.9f, 0}, {3.8f, 1.8f, 4.6f});
    Vec3 muzzle;
    if (car.role == Role::Cannon) {
        BCyl(sim, turret, dark, {0, 1.1f, 4.6f}, 0.35f, 6, AlongZ());
        muzzle = {0, 1.1f, 7.8f};
    } else if (car.role == Role::Flak) {
        for (float x : {-0.8f, 0.8f})
            for (float y : {0.6f, 1.6f}) BCyl(sim, turret, dark, {x, y, 2.8f}, 0.15f, 3, AlongZ());
        muzzle = {0, 1.1f, 4.4f};
    } else {
        BCyl(sim, turret, dark, {0, 2.2f, 1.2f}, 0.9f, 3.4f, Pitch(50));
        muzzle = {0, 3.6f, 2.4f};
    }
    car.muzzle = &Grp(turret, "muzzle", muzzle);
}

void BuildCar(Sim& sim, Boss& b, Car& car, const MaterialRef& dark, const MaterialRef& red) {
    Node& t = *car.t;
    BBox(sim, t, dark, {0, 1.2f, 0}, {4.6f, 1.6f, 17});
    BBox(sim, t, b.bodyMat, {0, 4, 0}, {5.2f, 4.2f, 16.4f});
    BBox(sim, t, red, {0, 2.6f, 0}, {5.3f, 0.5f, 16.5f});
    b.body.push_back({&t, {0, 4, 0}, 7.5f});
    if (car.role != Role::Engine) return BuildGun(sim, car, b.bodyMat, dark);
    BBox(sim, t, b.bodyMat, {0, 7, -3}, {4.4f, 2.4f, 8});
    BCyl(sim, t, dark, {0, 8.4f, 4.5f}, 0.9f, 3.4f);
    BBox(sim, t, dark, {0, 1.6f, 9.2f}, {5, 2.2f, 1.8f}, Pitch(30));
    BBox(sim, t, b.glowMat, {0, 5.2f, 8.25f}, {1.4f, 1, 0.2f});
    car.muzzle = &Grp(t, "stack", {0, 10.2f, 4.5f});
}

void Pose(Boss& b) {
    TrainData& d = b.Data<TrainData>();
    Cars& cars = d.cars;
    for (std::size_t i = 0; i < cars.size(); i++) {
        cars[i].s = d.along - SPACING * static_cast<float>(i);
        Vec3 dir;
        const Vec3 p = RailPoint(cars[i].s, dir);
        cars[i].t->SetPose(p, LookRotation(dir));
    }
    b.pos = cars[0].t->Position();
    const Vec3 ahead = cars[0].t->Forward();
    b.heading = std::atan2(ahead.x, ahead.z);
}

void Build(Sim& sim, Boss& b) {
    b.name = L::N("Armoured train");
    b.title = L::N("Warning: armoured train on the line");
    b.maxHp = 260;
    b.bodyMat = Own(BossMat("trainArmour", "#56604e", 0.7f, 0.2f));
    b.bodyMat->Set("_Recv", 0.0f);
    b.glowMat = GlowMat("trainGlow", "#ffd27a");
    b.glowEmis = Col::Hex("#ffd27a");
    const MaterialRef dark = BossMat("trainDark", "#23262a", 0.6f, 0.2f), red = BossMat("trainRed", "#b2382a", 0.7f, 0);

    auto data = std::make_shared<TrainData>();
    Cars& cars = data->cars;
    for (Role role : {Role::Engine, Role::Cannon, Role::Flak, Role::Cannon, Role::Flak, Role::Mortar}) {
        Car car{role};
        car.t = &Grp(*b.root, "car" + std::to_string(cars.size()));
        car.cd = 2 * R::Value() + 1;
        BuildCar(sim, b, car, dark, red);
        cars.push_back(car);
    }
    b.data = data;
    MakeCore(sim, b, *cars.front().t, {0, 8.4f, 1.5f}, 2.2f);

    float most = -1;
    for (float s = 0; s < RAIL_LENGTH; s += 20) {  // from the far side
        Vec3 dir;
        const float d = M3::GroundDistance(RailPoint(s, dir), sim.M.pos);
        if (d <= most) continue;
        most = d;
        data->along = s;
    }
    b.greatCd = 8;
    Pose(b);
}

void LayBarrage(Sim& sim, const Boss& b) {
    const Cars& cars = b.Data<TrainData>().cars;
    for (int i = 0; i < 5; i++) {
        const float a = M3::TAU * R::Value();
        const float off = i == 0 ? 0 : 14 * R::Value() + 12;
        const Vec3 c = sim.M.pos + off * Vec3(std::cos(a), 0, std::sin(a));
        TeleCircle(sim, c, 11, 1.3f + 0.25f * static_cast<float>(i), 9,
                   [&sim, muzzle = cars[static_cast<std::size_t>(1 + i % 5)].muzzle](const Tele& q) {
                       if (muzzle) sim.fx.FireBurst(muzzle->Position(), 2.5f, 6);
                       const Vec3 p = q.a + Vec3(0, 1, 0);
                       sim.wreck.Explode(p, 7, 12, {.noUnits = true});
                       sim.fx.FireBurst(p, 3, 10);
                       sim.sound.Sfx("cannon", 1, p);
                       sim.AddShake(0.3f, p);
                   });
    }
}

void FireCar(Sim& sim, const Boss& b, Car& car, const Vec3& chest) {
    const Vec3 muzzle = car.muzzle->Position();
    const float d = glm::length(car.turret->Position() - chest);
    if (car.role == Role::Cannon && d < 170) {
        car.cd = b.enraged ? 2.4f : 3.4f;
        const Vec3 aim = chest + Scatter({6, 8, 6}) + 0.4f * sim.M.vel;
        sim.army.FireShot(ShotDef::TRAIN, muzzle, aim);
        sim.fx.FireBurst(muzzle, 2.5f, 6);
        sim.sound.Sfx("cannon", 0.9f, muzzle);
    } else if (car.role == Role::Flak && d < 130) {
        car.cd = 0.18f;
        sim.fx.Tracer(muzzle, chest + Scatter({10, 12, 10}), Army::TracerCol());
        if (R::Chance(0.35f)) sim.kaiju.Hurt(0.06f);
        sim.sound.Sfx("shot", 0.5f, muzzle);
    } else if (car.role == Role::Mortar && d < 240) {
        constexpr float SPEED = 38;
        car.cd = b.enraged ? 5 : 7;
        const Vec3 target(sim.M.pos.x + sim.M.vel.x, sim.M.vel.y, sim.M.pos.z + sim.M.vel.z);
        sim.army.FireShot(ShotDef::MORTAR, muzzle, {}, Lob(muzzle, target, SPEED));
        sim.sound.Sfx("cannon", 1, muzzle);
        TeleCircle(sim, target, 12, std::max(M3::GroundDistance(muzzle, target) / SPEED, 0.6f), 0);
    }
}

void UpdateGuns(Sim& sim, Boss& b, float dt) {
    const Vec3 chest = sim.kaiju.Chest();
    for (Car& car : b.Data<TrainData>().cars) {
        if (car.role == Role::Engine) continue;
        const Vec3 ahead = car.t->Forward();
        const float want = Toward(car.turret->Position(), chest) - std::atan2(ahead.x, ahead.z);
        car.turret->SetLocalRotation(Slerp(car.turret->LocalRotation(), Yaw(M3::WrapA(want)), M3::Damp(3, dt)));
        car.cd -= dt;
        if (Engaged(sim) && car.cd <= 0 && b.act != Barrage) FireCar(sim, b, car, chest);
    }
}

void Ram(Sim& sim, Boss& b, float dt) {
    float& cd = b.Data<TrainData>().ramCd;
    cd -= dt;
    if (cd > 0) return;
    cd = 0.8f;
    const Vec3 p = b.pos + 9.0f * M3::Forward(b.heading) + Vec3(0, 4, 0);
    sim.fx.FireBurst(p, 2, 6);
    sim.sound.Sfx("cannon", 1, p);
    sim.kaiju.Hurt(0.8f);
}

void Smoke(Sim& sim, const Vec3& stack) {
    if (!R::Chance(0.5f)) return;
    const float vx = R::Value() - 0.5f;
    const float vz = R::Value() - 0.5f;
    const float r = 0.9f * R::Value() + 1.5f;
    const float life = R::Value() + 2;
    sim.fx.Puff(stack.x, stack.y, stack.z, vx, 5, vz, r, life, C::smokePuff,
                {.c1 = C::smokeFar, .drag = 0.8f, .lift = 1, .wind = 0.4f});
}

void Update(Sim& sim, Boss& b, float dt) {
    TrainData& d = b.Data<TrainData>();
    const Cars& cars = d.cars;
    const float S = sim.M.S;
    const Vec3 bumper = b.pos + (4 * S + 12) * M3::Forward(b.heading);
    const bool blocked = M3::GroundDistance(bumper, sim.M.pos) < 7 * S + 8;
    float nearest = 1e9f;
    for (const Car& car : cars) nearest = std::min(nearest, M3::GroundDistance(car.t->Position(), sim.M.pos));

    if (b.act == Running && nearest < 160 && Engaged(sim)) {
        b.greatCd -= dt;
        if (b.greatCd <= 0) {
            b.act = Barrage;
            b.actT = 0;
            sim.sound.Sfx("groan", 0.7f);
            sim.sound.Sfx("whistle", 0.9f, b.pos);
        }
    }
    if (b.act == Barrage) {
        const float before = b.actT;
        b.actT += dt;
        if (before < 0.8f && b.actT >= 0.8f) LayBarrage(sim, b);
        if (b.actT > 3.4f) {
            b.act = Running;
            b.greatCd = b.enraged ? 9 : 12;
            sim.bosses.StaggerBoss(2.4f, L::T("Reloading: <em>weak point!</em>"));
            return;
        }
    }

    const float speed = blocked || b.act == Barrage ? 0 : nearest < 70 ? (b.enraged ? 9 : 6) : b.enraged ? 20 : 16;
    const float most = (blocked ? 30 : 8) * dt;
    d.speed += M3::Clamp(speed - d.speed, -most, most);
    d.along += d.speed * dt;
    Pose(b);
    sim.render.FlattenTrees(b.pos + 9.0f * M3::Forward(b.heading), 4);
    KeepOutOfSpheres(sim, b);
    Smoke(sim, cars.front().muzzle->Position());
    UpdateGuns(sim, b, dt);
    if (blocked && Engaged(sim)) Ram(sim, b, dt);
}

// The cars leave the track and tip over, left and right.
void Derail(Sim&, Boss& b, float e, float) {
    Cars& cars = b.Data<TrainData>().cars;
    for (std::size_t i = 0; i < cars.size(); i++) {
        Car& car = cars[i];
        const float side = i % 2 == 0 ? 1 : -1;
        if (car.slide == Vec3(0)) car.slide = car.t->Right() * (side * (6 * R::Value() + 6));
        Vec3 dir;
        const Vec3 p = RailPoint(car.s, dir);
        car.t->SetPose(p + car.slide * e + Vec3(0, 2.3f * e, 0),
                       LookRotation(dir) * EulerDegrees(0, 25 * side * e, -80 * side * e));
    }
}

}  // namespace

const BossType TRAIN = {Build, Update, Derail, nullptr};

}  // namespace vantorel
