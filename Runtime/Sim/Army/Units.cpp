// What the units do: the pass over all of them, and those on the ground.
#include <algorithm>
#include <cmath>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

constexpr float AFLOAT = -0.7f;  // height of a boat

Vec3 Right(float heading) { return {std::cos(heading), 0, -std::sin(heading)}; }
bool Drives(const Unit& u) { return u.def.by == Travel::Road; }

// Somebody who was here first stands in its way.
bool Crowded(const Sim& sim, const Unit& u) {
    const Vec3 at = u.mesh->Position();
    return std::any_of(sim.army.units.begin(), sim.army.units.end(), [&](const auto& other) {
        if (other->id >= u.id || !other->alive || !Drives(*other)) return false;
        const float room = u.type == UType::Police && other->type == UType::Police ? 5 : 8;
        return M3::GroundDistance(at, other->mesh->Position()) < room;
    });
}

// Along the road, from crossing to crossing.
void FollowRoad(Sim& sim, Unit& u, float dt) {
    const Vec3 way = (*sim.city.net)[u.toN] - u.pos;
    const float left = M3::Hypot(way.x, way.z), step = u.def.speed * dt;
    if (left > 0.01f) u.heading += M3::Damp(6, dt) * M3::WrapA(std::atan2(way.x, way.z) - u.heading);
    if (left > step) {
        u.pos += way * (step / left);
        return;
    }
    u.pos = (*sim.city.net)[u.toN];
    sim.army.PickNext(u);
}

void BowWave(Sim& sim, const Unit& u, float dt) {
    if (R::Value() >= 9 * dt) return;
    const Vec3 node = u.mesh->Position();
    const float b = u.type == UType::Tank ? 7 : 4.5f;
    const float x = 1.2f * R::Value() - 0.6f;
    const float z = 1.2f * R::Value() - 0.6f;
    const float vx = 3 * R::Value() - 1.5f;
    const float vy = 1.2f + 1.4f * R::Value();
    const float vz = 3 * R::Value() - 1.5f;
    const float size = 1 + 0.7f * R::Value();
    const float life = 0.5f + 0.4f * R::Value();
    sim.fx.dust->Spawn({node.x - std::sin(u.heading) * b + x, -0.5f, node.z - std::cos(u.heading) * b + z},
                       {vx, vy, vz}, size, life, C::spray, {.grow = 3, .alpha = 0.5f, .drag = 0.5f, .gravity = -14});
}

void Place(const Unit& u) {
    if (!u.boat) {
        const Vec3 at = u.pos + u.lane * Right(u.heading);
        u.mesh->SetPose({at.x, 0, at.z}, M3::EulerYXZ(0, u.heading, 0));
        return;
    }
    const float swell = std::sin(3 * u.lane + 2.3f * u.t);
    const Vec3 at = u.pos + 0.45f * u.lane * Right(u.heading);
    u.mesh->SetPose({at.x, AFLOAT + 0.1f * swell, at.z},
                    EulerDegrees(1.5f * std::sin(1.7f * u.t), glm::degrees(u.heading), 2.5f * swell));
}

void Blink(const Unit& u) {
    static const Color RED = Col::Hex("#ff3030"), BLUE = Col::Hex("#3a66ff");
    const bool odd = static_cast<int>(6 * u.t) % 2 == 1;
    if (u.lights[0]) u.lights[0]->SetEnabled(odd);
    if (u.lights[1]) u.lights[1]->SetEnabled(!odd);
    if (u.pool) u.pool->Set("_Color", Col::V4(odd ? RED : BLUE, 0.5f * M3::Clamp(Tod::Now().lamps, 0, 1)));
}

void AimTurret(const Sim& sim, const Unit& u, float dt) {
    const Quat turned = u.turret->LocalRotation();
    const float yaw = 2 * std::atan2(turned.y, turned.w);
    const float off = M3::WrapA(Toward(u.mesh->Position(), sim.M.pos) - (u.heading + yaw));
    u.turret->SetLocalRotation(M3::EulerYXZ(0, yaw + M3::Damp(3, dt) * off, 0));
}

void FireCannon(Sim& sim, Unit& u, const Vec3& aim) {
    u.cd = 3 + 1.2f * R::Value();
    const Vec3 muzzle = u.turret->PointToWorld({0, 0.1f, 5.2f});
    const Vec3 target = aim + Scatter({6, 9, 6}) + Vec3(0, 0.5f, 0) + 0.5f * sim.M.vel;
    sim.army.FireShot(ShotDef::TANK, muzzle, target);
    sim.fx.FireBurst(muzzle, 2.5f, 6);
    sim.sound.Sfx("cannon", 0.9f, muzzle);
}

void FirePistols(Sim& sim, Unit& u, const Vec3& aim) {
    u.cd = 0.3f + 0.35f * R::Value();
    const Vec3 muzzle = u.mesh->Position() + Vec3(0, 1.8f, 0);
    const Vec3 end = aim + Scatter({10, 12, 10});
    sim.fx.Tracer(muzzle, end, Army::TracerCol());
    sim.fx.fire->Spawn(muzzle, Vec3(0), 1.6f, 0.06f, C::flash);
    if (R::Chance(0.55f)) {
        sim.kaiju.Hurt(0.1f);
        sim.army.BulletSpark(end);
    }
    sim.sound.Sfx("shot", 0.7f, muzzle);
}

void FireRifles(Sim& sim, Unit& u, const Vec3& aim) {
    const Vec3 from = u.pos + Vec3(0, 2.2f, 0);
    if (u.bombT <= 0) {
        u.cd = 0.8f;
        u.bombT = 5 + 2.5f * R::Value();
        sim.army.FireShot(ShotDef::TROOP, from, aim + Scatter(Vec3(6)));
        sim.sound.Sfx("rocket", 0.6f, from);
        return;
    }
    u.cd = 0.35f + 0.35f * R::Value();
    sim.fx.Tracer(from, aim + Scatter({10, 12, 10}), Army::TracerCol());
    if (R::Chance(0.5f)) sim.kaiju.Hurt(0.07f);
    sim.sound.Sfx("shot", 0.5f, from);
}

void WreckSmoke(Sim& sim, const Unit& u, float dt) {
    if (R::Value() >= 3.5f * dt) return;
    const float vx = R::Value() - 0.5f;
    const float vz = R::Value() - 0.5f;
    const float r = 1.4f + 0.6f * R::Value();
    const float life = 3 + R::Value();
    sim.fx.Puff(u.pos.x, u.pos.y + 1.5f, u.pos.z, vx, 3, vz, r, life, C::smokePuff,
                {.c1 = C::smokeFar, .drag = 0.6f, .lift = 1, .wind = 0.3f, .heat = u.wreckT < 4 ? 0.5f : 0.0f});
}

void Tumble(Unit& u, float dt) {
    u.vel.y += W::GRAV * dt;
    u.pos += u.vel * dt;
    u.mesh->SetPose(u.pos, u.mesh->Rotation() * M3::EulerXYZ(u.spin.x * dt, 0, u.spin.z * dt));
}

// On its wheels or on its roof, whatever is nearer, and all of it above the street.
void LieFlat(const Unit& u) {
    const Vec3 ahead = u.mesh->Forward();
    const bool onRoof = u.mesh->Up().y < 0;
    u.mesh->SetPose(u.pos, M3::EulerYXZ(0, std::atan2(ahead.x, ahead.z), onRoof ? M3::PI : 0));
    float lowest = u.pos.y;
    for (const Ref<MeshRenderer>& part : u.renderers)
        if (part && part->Live()) lowest = std::min(lowest, part->WorldBounds().Min().y);
    u.mesh->SetPosition(u.pos + Vec3(0, u.pos.y - lowest, 0));
}

bool UpdateBoatWreck(Sim& sim, Unit& u, float dt) {
    if (u.vel.y != 0 || u.pos.y > AFLOAT) {
        Tumble(u, dt);
        if (u.pos.y <= AFLOAT && u.vel.y <= 0) {
            u.pos.y = AFLOAT;
            u.vel = Vec3(0);
            sim.fx.Splash(u.pos, 5, 0.8f, true);
        }
    } else {
        u.pos.y -= (0.12f * u.wreckT + 0.25f) * dt;
        u.mesh->SetPose(u.pos, u.mesh->Rotation() * EulerDegrees(9 * dt, 0, 14 * dt));
    }
    if (u.pos.y > -1.7f) WreckSmoke(sim, u, dt);
    return u.wreckT <= 9 && u.pos.y >= -5.7f;
}

// The lamps of police cars are lit like those of everybody else.
void LightPoliceLamps(const ArmyWork& stage) {
    const float lamps = Tod::Now().lamps, lit = 2.6f * M3::Clamp(lamps, 0, 1);
    if (stage.policeLamp) stage.policeLamp->Set("_Color", Vec4(lit, lit, lit, 1));
    if (stage.policeLampBeam) stage.policeLampBeam->Set("_Color", Col::V4(Col::Hex("#ffeccc"), 0.3f * lamps));
}

}  // namespace

void Army::BulletSpark(const Vec3& at) {
    const Vec3 v = Scatter(Vec3(6));
    sim.fx.fire->Spawn(at, v, 1.2f, 0.12f, C::flash, {.drag = 3});
}

bool Army::UpdateCar(Unit& u, const UnitStep& step) {
    const float d = M3::GroundDistance(u.pos, sim.M.pos);
    if (d < u.def.range) u.engaged = true;
    if (d > u.def.range + 16) u.engaged = false;

    const bool fights = step.combat && u.engaged;
    const bool drives = !fights || (d > 14 * sim.M.S && Crowded(sim, u));
    if (drives) FollowRoad(sim, u, step.dt);
    Place(u);
    if (u.boat && drives) BowWave(sim, u, step.dt);
    if (u.type == UType::Police) Blink(u);
    if (u.turret) AimTurret(sim, u, step.dt);

    u.cd -= step.dt;
    if (fights && u.cd <= 0) (u.turret ? FireCannon : FirePistols)(sim, u, step.aim);
    return true;
}

bool Army::UpdateTroop(Unit& u, const UnitStep& step) {
    const Vec3 way = sim.M.pos - u.pos;
    const float d = M3::Hypot(way.x, way.z);
    u.engaged = d < u.def.range;
    if (d > 0.01f) {
        u.heading = std::atan2(way.x, way.z);
        const Vec3 next = u.pos + Vec3(way.x, 0, way.z) * (u.def.speed * step.dt / d);
        const bool dry = !sim.city.water || W::Shore(next.x, next.z) < -0.6f;
        if (step.combat && !u.engaged && dry) u.pos = next;
    }
    u.pos.y = W::GroundY(u.pos.x, u.pos.z);
    u.mesh->SetPose(u.pos, M3::EulerYXZ(0, u.heading, 0));

    u.cd -= step.dt;
    u.bombT -= step.dt;
    if (step.combat && u.engaged && u.cd <= 0) FireRifles(sim, u, step.aim);
    return true;
}

bool Army::UpdateGroundWreck(Unit& u, const UnitStep& step) {
    if (u.boat) return UpdateBoatWreck(sim, u, step.dt);
    if (u.pos.y > 0 || u.vel.y > 0) {
        Tumble(u, step.dt);
        if (u.pos.y <= 0) {
            u.pos.y = 0;
            u.vel = Vec3(0);
            LieFlat(u);
        }
    }
    WreckSmoke(sim, u, step.dt);
    constexpr float GONE = 14, SINKS = 1.5f, DEPTH = 4.5f;  // seconds, and metres: a tank on its wheels
    if (u.wreckT > GONE - SINKS) u.mesh->SetPosition(u.mesh->Position() - Vec3(0, DEPTH / SINKS * step.dt, 0));
    return u.wreckT <= GONE;
}

void Army::UpdateUnits(float dt) {
    const UnitStep step{dt, sim.kaiju.Chest(), sim.M.alive && sim.G.state == GS::Play};
    LightPoliceLamps(*work);
    for (std::size_t i = units.size(); i-- > 0;) {
        Unit& u = *units[i];  // squads that get out on the way are appended
        const bool air = IsAir(u.type);
        u.t += dt;
        if (!u.alive) u.wreckT += dt;
        const bool stays = !u.alive    ? air ? UpdateAirWreck(u, step) : UpdateGroundWreck(u, step)
                              : air ? UpdateAircraft(u, step)
                           : Drives(u) ? UpdateCar(u, step)
                                       : UpdateTroop(u, step);
        if (stays) continue;
        u.mesh->DestroyNow();
        units.erase(units.begin() + static_cast<std::ptrdiff_t>(i));
    }
    UpdatePendingRockets(step);
}

}  // namespace vantorel
