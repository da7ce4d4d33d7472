// What flies at the kaiju, and how units end.
#include <algorithm>
#include <cmath>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

void Trail(Sim& sim, const Shot& shot) {
    const Vec3& p = shot.pos;
    if (shot.kind == "shell") {
        sim.fx.fire->Spawn(p, Vec3(0), 1.2f, 0.05f, C::flash, {.alpha = 0.9f});
        return;
    }
    if (shot.kind != "rocket" && shot.kind != "missile") return;
    if (R::Chance(0.35f)) {
        const Vec3 v = Scatter(Vec3(0.8f));
        const float r = 0.7f + 0.4f * R::Value();
        const float life = 1 + 0.4f * R::Value();
        sim.fx.Puff(p.x, p.y, p.z, v.x, v.y, v.z, r, life, C::vapour, {.drag = 0.5f, .lift = 0.3f, .grow = 0.3f});
    }
    const Vec3 v = Scatter(Vec3(0.8f));
    sim.fx.dust->Spawn(p, v, 2, 1.6f, C::vapour, {.grow = 4, .alpha = 0.5f, .drag = 0.5f, .gravity = 0.3f});
    sim.fx.fire->Spawn(p, Vec3(0), 1.8f, 0.08f, C::fire1);
}

// Moves a shot; false when it has gone off.
bool Advance(Sim& sim, Shot& shot, const Vec3& goal, float dt) {
    shot.life -= dt;
    if (shot.grav) shot.vel.y -= 26.4f * dt;
    if (shot.homing > 0 && sim.M.alive) {
        const float speed = glm::length(shot.vel);
        const Vec3 wish = Normalized(goal - shot.pos) * speed;
        shot.vel = Normalized(shot.vel + (wish - shot.vel) * std::min(shot.homing * dt, 1.0f)) * speed;
    }
    shot.pos += shot.vel * dt;
    shot.mesh->SetPosition(shot.pos);
    if (glm::dot(shot.vel, shot.vel) > 1e-6f) shot.mesh->SetRotation(LookRotation(shot.vel));
    Trail(sim, shot);

    if (sim.M.alive && sim.kaiju.MonsterHit(shot.pos, 0.6f)) {
        sim.kaiju.Hurt(shot.dmg, shot.pos - 4.0f * Normalized(shot.vel));
        sim.wreck.Explode(shot.pos, 0.7f * shot.R, shot.F, {.noDust = true, .noUnits = true});
        return false;
    }
    const bool landed = shot.pos.y <= std::max(0.2f, W::GroundY(shot.pos.x, shot.pos.z));
    if (!landed && shot.life > 0 && !sim.wreck.ChunkAt(shot.pos)) return true;

    const Vec3 at(shot.pos.x, std::max(shot.pos.y, 0.5f), shot.pos.z);
    if (shot.grav)
        sim.wreck.Explode(at, shot.R, shot.F, {.hurt = 0.7f * shot.dmg, .hurtR = 12});
    else
        sim.wreck.Explode(at, shot.R, shot.F, {.noUnits = true, .hurt = 0.4f * shot.dmg, .hurtR = shot.R});
    return false;
}

}  // namespace

float Toward(const Vec3& from, const Vec3& to) { return std::atan2(to.x - from.x, to.z - from.z); }

Vec3 Scatter(const Vec3& size) {
    const float x = size.x * R::Value() - size.x / 2;
    const float y = size.y * R::Value() - size.y / 2;
    const float z = size.z * R::Value() - size.z / 2;
    return {x, y, z};
}

void Army::FireShot(const ShotDef& def, const Vec3& from, const std::optional<Vec3>& target,
                    const std::optional<Vec3>& vel) {
    const bool bomb = def.kind == "bomb";
    Node& node = Node::Make(std::string(def.kind), work->unitRoot.Get());
    node.SetLocalPosition(from);
    node.SetLocalScale(bomb ? Vec3(0.7f, 0.7f, 1.6f) : Vec3(0.35f, 0.35f, def.kind == "shell" ? 2.4f : 1.6f));
    const MeshRef& mesh = bomb ? work->uIco : work->uBox;
    auto& renderer = node.Add<MeshRenderer>(mesh, bomb ? work->mBomb : work->mShell);
    renderer.shadows = ShadowMode::Off;
    Mats::FitBounds(renderer, mesh);

    const Vec3 velocity = vel ? *vel : target ? Normalized(*target - from) * def.speed : Vec3(0);
    shots.push_back({def, &node, from, velocity, bomb});
}

void Army::UpdateShots(float dt) {
    const Vec3 goal = sim.kaiju.Chest();
    for (std::size_t i = shots.size(); i-- > 0;) {
        if (Advance(sim, shots[i], goal, dt)) continue;
        shots[i].mesh->DestroyNow();
        shots.erase(shots.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

void Army::DestroyUnit(Unit& u) {
    if (!u.alive || (sim.duel.duelPlay && !sim.duel.ReplayMayKill(u))) return;
    u.alive = false;
    u.wreckT = 0;
    if (sim.duel.duelRec && sim.G.state == GS::Play) sim.duel.duelRec->kills.push_back({sim.duel.duelTr, u.id});

    const Vec3 p = u.mesh->Position();
    if (sim.G.state != GS::Over) {  // what falls while the result shows changes nothing any more
        sim.G.kills++;
        const float money = sim.AddDamage(u.def.value);
        sim.kaiju.ChargeLeap(0.03f);
        if (u.type == UType::Tank) sim.goals.runTanks++;
        if (u.type == UType::Heli) sim.goals.runHelis++;
        if (sim.M.alive) sim.kaiju.Heal(u.def.heal);
        sim.CalloutTally(L::T(u.label), money, p + Vec3(0, 4, 0), "unit");
    }
    sim.fx.FireBurst(p, 4, 14);
    sim.fx.SpawnBits(p, 6, C::smoke, 12);
    sim.sound.Sfx("boom", 0.9f, p);
    sim.fx.UnitSparks(p, IsAir(u.type));

    u.pos = p;  // it was drawn beside the middle of the road, or above its course
    if (IsAir(u.type)) {
        const float x = 12 * R::Value() - 6;
        const float z = 12 * R::Value() - 6;
        u.vel = (IsRotor(u.type) ? Vec3(0) : 0.5f * u.vel) + Vec3(x, 2, z);
        u.spin.x = 2 * R::Value() - 1;
        u.spin.y = 4 + 3 * R::Value();
        u.spin.z = 2 * R::Value() - 1;
        return;
    }
    u.vel.x = 10 * R::Value() - 5;
    u.vel.y = (9 + 7 * R::Value()) * (u.boat ? 0.55f : 1);
    u.vel.z = 10 * R::Value() - 5;
    u.spin.x = 10 * R::Value() - 5;
    u.spin.y = 6 * R::Value() - 3;
    u.spin.z = 10 * R::Value() - 5;
    for (const NodeRef& light : u.fx)
        if (light) light->SetActive(false);
    for (const Ref<MeshRenderer>& renderer : u.renderers)
        if (renderer && renderer->GetNode().ActiveSelf()) renderer->material = work->mBurnt;
}

void Army::ResetMilitary() {
    for (const auto& unit : units)
        if (unit->mesh) unit->mesh->DestroyNow();
    for (const Shot& shot : shots)
        if (shot.mesh) shot.mesh->DestroyNow();
    units.clear();
    shots.clear();
    announced.clear();
    unitSeq = 0;
    pressureShown = 1;
    work->pendingRockets.clear();
    work->pendingJet = -1;
}

}  // namespace vantorel
