// What flies: gunships circle, choppers make passes, transports land, the rest crosses the city once.
#include <algorithm>
#include <cmath>

#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Building.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

void Spin(const NodeRef& rotor, float angle) {
    rotor->SetLocalRotation(glm::normalize(rotor->LocalRotation() * M3::AxisAngle({0, 1, 0}, angle)));
}

// Toward the goal height, but never past it.
void Climb(Unit& u, float height, float rate, float dt) { u.pos.y += (height - u.pos.y) * M3::Damp(rate, dt); }

// Where it is drawn.
Vec3 Above(const Unit& u) { return u.pos + Vec3(0, u.lift, 0); }

// Leans into its flight, and never from one frame to the next.
void Lean(Unit& u, float pitch, float bank, float dt) {
    u.pitch += (pitch - u.pitch) * M3::Damp(4, dt);
    u.bank += (bank - u.bank) * M3::Damp(4, dt);
    u.mesh->SetPose(Above(u), M3::EulerYXZ(u.pitch, u.heading, u.bank));
}

// Courses know nothing of the city. An aircraft that one leads into a house rises in time, and sinks behind it.
void ClearRoofs(const Sim& sim, Unit& u, const Vec3& vel, float dt) {
    constexpr float CLIMB = 26;              // metres a second, at most
    constexpr float ROOM = 8;                // to the roofs, and to the walls
    constexpr float BEFORE = 4, BEHIND = 1;  // seconds of flight
    constexpr float EARLY = 0.7f;            // seconds that it needs to begin its climb
    const float speed = std::max(M3::Hypot(vel.x, vel.z), ROOM);
    const Vec3 aside = Vec3(vel.z, 0, -vel.x) * (ROOM / speed);
    float lift = 0;
    for (float t = -BEHIND; t <= BEFORE; t += ROOM / speed) {
        for (const float side : {-1.0f, 0.0f, 1.0f}) {
            const Vec3 p = u.pos + vel * t + aside * side;
            const Building* b = sim.wreck.BuildingAt(p.x, p.z);
            if (!b || b->collapsed || b->leveled) continue;
            const float top = b->custom ? BuildingTop(*b) : b->Height();
            lift = std::max(lift, top + ROOM - u.pos.y - CLIMB * std::max(std::abs(t) - EARLY, 0.0f));
        }
    }
    const float rate = M3::Clamp(1.5f * (lift - u.lift), -CLIMB, CLIMB);
    u.climb += (rate - u.climb) * M3::Damp(6, dt);
    u.lift = std::max(u.lift + u.climb * dt, 0.0f);
}

void GunshipRocket(Sim& sim, const Vec3& from, const Vec3& aim) {
    sim.army.FireShot(ShotDef::GUNSHIP, from, aim + Scatter(Vec3(6)));
    sim.sound.Sfx("rocket", 0.8f, from);
}

void UpdateGunship(Sim& sim, Unit& u, const UnitStep& step) {
    const Vec3& k = sim.M.pos;
    u.orbit += 0.22f * static_cast<float>(u.dir) * step.dt;
    const Vec3 goal(k.x + u.r * std::cos(u.orbit), u.alt + 2.5f * std::sin(0.8f * u.t), k.z + u.r * std::sin(u.orbit));
    const Vec3 way = goal - u.pos;
    const float left = glm::length(way), stride = u.def.speed * step.dt;
    u.pos = left > stride ? u.pos + way * (stride / left) : goal;

    const Vec3 sight = k - u.pos;
    u.heading += M3::Damp(2.5f, step.dt) * M3::WrapA(std::atan2(sight.x, sight.z) - u.heading);
    const bool hurries = left > 20 && left > stride;
    Lean(u, hurries ? 0.18f : 0.06f, 0.05f * std::sin(u.t), step.dt);
    Spin(u.rotor, 32 * step.dt);

    u.cd -= step.dt;
    const float range = u.def.range * std::max(1.0f, sim.M.S);  // it keeps further away from a big one
    if (!step.combat || u.cd > 0 || glm::length(sight) >= range) return;
    u.cd = 4 + 1.5f * R::Value();
    GunshipRocket(sim, u.mesh->PointToWorld({-2.6f, -0.8f, 1.5f}), step.aim);
    sim.army.work->pendingRockets.push_back({0.26f, &u, u.mesh->PointToWorld({2.6f, -0.8f, 1.5f})});
}

void Strafe(Sim& sim, Unit& u, const Vec3& aim) {
    u.cd = 0.08f;
    const Vec3 nose = u.mesh->PointToWorld({0, -0.85f, 3.2f});
    const Vec3 end = aim + Scatter({8, 10, 8});
    sim.fx.Tracer(nose, end, Army::TracerCol());
    if (R::Chance(0.4f)) {
        sim.kaiju.Hurt(0.1f);
        sim.army.BulletSpark(end);
    }
    sim.sound.Sfx("shot", 0.6f, nose);
    if (u.bombs <= 0) return;
    u.bombs--;
    const Vec3 pod = u.mesh->PointToWorld({u.bombs == 1 ? -1.7f : 1.7f, -0.4f, 1.2f});
    sim.army.FireShot(ShotDef::ATTACK, pod, aim + Scatter(Vec3(6)));
    sim.sound.Sfx("rocket", 0.8f, pod);
}

void UpdateAttack(Sim& sim, Unit& u, const UnitStep& step) {
    const Vec3 way = M3::Flat(sim.M.pos - u.pos);
    const float d = glm::length(way);
    float bank = 0;
    if (u.engaged) {
        if (glm::dot(way, M3::Forward(u.heading)) < -130) {
            u.engaged = false;
            u.dir = -u.dir;
        }
    } else {
        const float off = M3::WrapA(std::atan2(way.x, way.z) + 0.12f * static_cast<float>(u.dir) - u.heading);
        u.heading += M3::Clamp(off, -1.3f * step.dt, 1.3f * step.dt);
        bank = -M3::Clamp(off, -0.6f, 0.6f);
        if (d > 90 && std::abs(off) < 0.12f) {
            u.engaged = true;
            u.bombs = 2;
        }
    }
    const Vec3 ahead = M3::Forward(u.heading);
    u.pos += ahead * (u.def.speed * step.dt);
    Climb(u, u.alt, 1.2f, step.dt);
    Lean(u, u.engaged ? 0.16f : 0.05f, bank, step.dt);
    Spin(u.rotor, 34 * step.dt);

    u.cd -= step.dt;
    const float along = glm::dot(way, ahead);
    const bool aligned = along > 0 && d < u.def.range && along > d * std::cos(glm::radians(22.0f));
    if (step.combat && u.engaged && aligned && u.cd <= 0) Strafe(sim, u, step.aim);
}

void RotorWash(Sim& sim, const Unit& u) {
    if (Above(u).y >= 18 || !R::Chance(0.4f)) return;
    const float a = M3::TAU * R::Value();
    const float r = 1.4f + 0.8f * R::Value();
    const float life = 0.9f + 0.5f * R::Value();
    const float x = std::cos(a), z = std::sin(a);
    sim.fx.DustPuff(u.pos.x + 6 * x, 0.6f, u.pos.z + 6 * z, 8 * x, 0.5f, 8 * z, r, life, {}, 2);
}

// Comes, unloads and leaves; false when it is gone.
bool UpdateTransport(Sim& sim, Unit& u, const UnitStep& step) {
    enum { Approach = 0, Unload = 1, Leave = 2 };
    float pitch = 0;
    if (u.phase == Approach) {
        const Vec3 way = M3::Flat(u.spot - u.pos);
        const float left = glm::length(way);
        Climb(u, left < 45 ? 12 : 40, 0.9f, step.dt);
        if (left > 1) {
            u.pos += way * (std::min(left, std::min(1.0f, left / 30 + 0.2f) * u.def.speed * step.dt) / left);
            u.heading += M3::Damp(2, step.dt) * M3::WrapA(std::atan2(way.x, way.z) - u.heading);
            pitch = 0.08f;
        }
        if (left < 2 && u.pos.y < 14) {
            u.phase = Unload;
            u.bombT = 0.4f;
            u.bombs = 3;
        }
    } else if (u.phase == Unload) {
        u.bombT -= step.dt;
        if (u.bombT <= 0 && step.combat && u.bombs > 0) {
            u.bombs--;
            u.bombT = 0.8f;
            const float a = M3::TAU * R::Value();
            sim.army.SpawnTroop(u.pos + 5.0f * Vec3(std::cos(a), 0, std::sin(a)));
        }
        if ((u.bombs == 0 && u.bombT < -1.2f) || !step.combat) u.phase = Leave;
    } else {
        const Vec3 away = M3::Flat(u.pos - sim.M.pos);
        u.heading += M3::Damp(1.2f, step.dt) * M3::WrapA(std::atan2(away.x, away.z) - u.heading);
        u.pos += M3::Forward(u.heading) * (u.def.speed * step.dt);
        Climb(u, 50, 0.8f, step.dt);
        pitch = 0.1f;
        if (glm::length(away) > 420) return false;
    }
    RotorWash(sim, u);
    Lean(u, pitch, 0, step.dt);
    Spin(u.rotor, 30 * step.dt);
    Spin(u.rotor2, -30 * step.dt);
    return true;
}

void LaunchMissile(Sim& sim, Unit& u, const Vec3& aim) {
    u.bombs--;
    u.bombT = 0.3f;
    const Vec3 wing = u.mesh->PointToWorld({u.bombs == 1 ? -2.2f : 2.2f, -0.6f, 0});
    sim.army.FireShot(ShotDef::INTERCEPTOR, wing, aim);
    sim.sound.Sfx("rocket", 1, wing);
}

void DropBomb(Sim& sim, Unit& u) {
    const bool jet = u.type == UType::Jet;
    u.bombs--;
    u.bombT = jet ? 0.11f : 0.16f;
    const Vec3 vel(0.55f * u.vel.x, 0.55f * u.vel.y - 4, 0.55f * u.vel.z);
    sim.army.FireShot(jet ? ShotDef::JET : ShotDef::BOMBER, Above(u) - Vec3(0, 1.5f, 0), {}, vel);
}

// One straight line over the target and away; false when it is gone.
bool UpdateStrike(Sim& sim, Unit& u, const UnitStep& step) {
    u.pos += u.vel * step.dt;
    u.mesh->SetPose(Above(u), M3::EulerYXZ(0, u.heading, 0));
    const float ahead = glm::dot(u.target - u.pos, Normalized(M3::Flat(u.vel)));  // metres left to the target

    // A bomb flies on for as long as it falls: a jet lets go well before.
    struct Window {
        float from, to;
    };
    const Window window = u.type == UType::Missile ? Window{60, u.def.range}
                          : u.type == UType::Jet   ? Window{102, 166}
                                                   : Window{-45, 200};
    if (u.bombs > 0 && step.combat && ahead > window.from && ahead < window.to) {
        u.bombT -= step.dt;
        if (u.bombT <= 0) {
            if (u.type == UType::Missile)
                LaunchMissile(sim, u, step.aim);
            else
                DropBomb(sim, u);
        }
    }
    if (ahead < (u.type == UType::Bomber ? -600 : -420)) return false;
    if (R::Chance(0.7f)) {
        const Vec3 p = Above(u) - 0.05f * u.vel;
        sim.fx.dust->Spawn(p, Vec3(0), 2.2f, 1.2f, C::vapour, {.grow = 3, .alpha = 0.35f});
    }
    return true;
}

float CrashRadius(UType type) {
    switch (type) {
        case UType::Jet:
        case UType::Missile:
            return 9;
        case UType::Bomber:
            return 14;
        default:
            return 7;
    }
}

bool Fly(Sim& sim, Unit& u, const UnitStep& step) {
    switch (u.type) {
        case UType::Heli:
            UpdateGunship(sim, u, step);
            return true;
        case UType::Attack:
            UpdateAttack(sim, u, step);
            return true;
        case UType::Transport:
            return UpdateTransport(sim, u, step);
        default:
            return UpdateStrike(sim, u, step);
    }
}

}  // namespace

bool Army::UpdateAircraft(Unit& u, const UnitStep& step) {
    const Vec3 was = u.pos;
    if (!Fly(sim, u, step)) return false;
    if (step.dt > 0) ClearRoofs(sim, u, M3::Flat(u.pos - was) / step.dt, step.dt);
    return true;
}

void Army::UpdatePendingRockets(const UnitStep& step) {
    auto& rockets = work->pendingRockets;
    for (std::size_t i = rockets.size(); i-- > 0;) {
        rockets[i].in -= step.dt;
        if (rockets[i].in > 0) continue;
        const ArmyWork::PendingRocket rocket = rockets[i];
        rockets.erase(rockets.begin() + static_cast<std::ptrdiff_t>(i));
        if (rocket.shooter && rocket.shooter->alive && sim.M.alive) GunshipRocket(sim, rocket.from, step.aim);
    }
}

bool Army::UpdateAirWreck(Unit& u, const UnitStep& step) {
    const float dt = step.dt;
    u.vel.y -= 19.2f * dt;
    u.pos += u.vel * dt;
    u.mesh->SetPose(u.pos, glm::normalize(u.mesh->Rotation() * M3::EulerXYZ(u.spin.x * dt, u.spin.y * dt, 0)));
    const Vec3& p = u.pos;
    if (R::Chance(0.5f)) {
        const float vx = 2 * R::Value() - 1;
        const float vz = 2 * R::Value() - 1;
        const float r = 1.5f + 0.7f * R::Value();
        const float life = 2 + 0.8f * R::Value();
        sim.fx.Puff(p.x, p.y, p.z, vx, 2, vz, r, life, C::smokePuff,
                    {.c1 = C::smokeFar, .drag = 1, .lift = 0.6f, .heat = 0.8f, .grow = 0.15f});
    }
    if (R::Chance(0.5f)) sim.fx.fire->Spawn(p, {0, 1, 0}, 3, 0.3f, C::fire1, {.grow = 2, .alpha = 0.9f, .drag = 2});

    if (p.y > 0.5f && u.wreckT <= 8 && !sim.wreck.ChunkAt(p)) return true;
    sim.wreck.Explode({p.x, std::max(p.y, 1.0f), p.z}, CrashRadius(u.type), 16, {});
    return false;
}

}  // namespace vantorel
