// The breath as a weapon: a straight beam from the mouth that finds its own targets and eats into what it meets.
#include <algorithm>
#include <cmath>

#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/Families.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Meta/Kit.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Fx/Pools.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Standing.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {
namespace {

constexpr float REACH = 170;

// How far the heading has to turn toward a point, in radians.
float Bearing(const Vec3& ahead, const Vec3& to) {
    return std::acos(std::clamp(glm::dot(ahead, Normalized({to.x, 0, to.z})), -1.0f, 1.0f));
}

// Aircraft are preferred to what stands on the ground.
float AimBias(UType type) { return Army::IsAir(type) ? -0.2f : 0; }

// The best target ahead, or straight on and a little down.
Vec3 WantedAim(const Sim& sim, const Vec3& origin) {
    Vec3 ahead = sim.kaiju.Fwd();
    Vec3 aim = Normalized({ahead.x, -0.2f, ahead.z});
    float best = 0.5f;
    for (const auto& u : sim.army.units) {
        if (!u->alive || !u->mesh) continue;
        Vec3 to = u->mesh->Position() - origin;
        if (glm::length(to) > REACH) continue;
        float angle = Bearing(ahead, to);
        if (angle >= 0.5f || angle + AimBias(u->type) >= best) continue;
        aim = Normalized(to);
        best = angle + AimBias(u->type);
    }
    if (sim.bosses.BossFight()) {
        Vec3 to = sim.bosses.BossCenter() - origin;
        float angle = Bearing(ahead, to);
        if (glm::length(to) < REACH && angle < 0.6f && angle - 0.3f < best) aim = Normalized(to);
    }
    return aim;
}

struct Hit {
    Vec3 p{0};
    bool any = false, ground = false, boss = false;
};

// Along the beam to the first thing in its way. A unit that it meets is gone.
Hit March(Sim& sim, const Vec3& origin, const Vec3& aim, float reach) {
    for (float d = 3; d < reach; d += 1.6f) {
        Vec3 p = origin + aim * d;
        if (p.y <= W::GroundY(p.x, p.z) + 0.3f) return {.p = p, .any = true, .ground = true};
        for (size_t i = 0; i < sim.army.units.size(); i++) {
            Unit& u = *sim.army.units[i];
            if (!u.alive || !u.mesh || glm::distance(u.mesh->Position(), p) >= Army::HitR(u.type)) continue;
            sim.BreathDowned(u);
            sim.army.DestroyUnit(u);
            return {.p = p, .any = true};
        }
        if (sim.bosses.BossContains(p, 0.5f)) return {.p = p, .any = true, .boss = true};
        if (BlockAt(sim, p)) return {.p = p, .any = true};  // it never shines through a hole in what stands
        if (static_cast<int>(10 * d) % 3 != 0) continue;
        for (const Chunk* c : sim.wreck.dynList)
            if (glm::distance(c->pos, p) < 0.7f * c->r) return {.p = p, .any = true};
    }
    return {};
}

// Eats into the chunks around the hit, or knocks them loose where that doesn't help.
void BiteChunks(Sim& sim, const Vec3& h, float oc) {
    const MState& m = sim.M;
    float size = std::sqrt(m.S), beam = sim.kit.BeamK();
    const float reach = (1 + 0.5f * oc) * 4 * size * beam * sim.powers.BeamWide();
    Wreck::ChunkList near(sim.wreck.lists);
    for (Chunk* c : sim.wreck.NearStanding(h, reach, 1, near)) {
        if (c->state == CState::Gone) continue;
        if (sim.wreck.carveBudget >= 1) {
            float r = (1 + 0.35f * oc) * (2.3f + 0.8f * R::Value()) * size * beam;
            float lost = sim.wreck.Carve(
                c, h, r, {.vel = {-6 * m.aim.x, 3, -6 * m.aim.z}, .energy = 4, .keep = 0.35f, .heat = true});
            c->stall = lost == 0 && Wreck::BoxGap(c, h, 1) < 1.5f ? c->stall + 1 : 0;
            if (lost >= 0) {
                bool weak = (c->vox && c->vox->solid < 0.4f) || c->stall > 2;
                if (c->state == CState::Home && weak) {
                    c->stall = 0;
                    sim.wreck.Materialize(c, true);
                }
                continue;
            }
        }
        c->stall = 0;
        if (c->state == CState::Home && glm::distance(c->pos, h) < 0.5f * c->r + 5) sim.wreck.Materialize(c, true);
    }
}

void Tick(Sim& sim, const Hit& hit, float oc) {
    MState& m = sim.M;
    const Vec3& h = hit.p;
    const Vec3 aim = m.aim;
    m.breathTick = oc > 0 ? 0.05f : 0.08f;
    if (hit.boss) sim.bosses.DamageBoss(oc > 0 ? 0.55f : 0.65f, h, 0.25f);
    sim.powers.PowerHit(h, 4 * std::sqrt(m.S));
    sim.kaiju.hitCounter++;
    BiteChunks(sim, h, oc);

    if (R::Chance(sim.kit.Perk(Stat::Breath, Kit::PERK2) ? 0.45f : 0.12f)) sim.fx.IgniteAt(h);
    if (R::Chance(0.25f)) {
        Chunk* pane = nullptr;
        sim.wreck.QueryHash(h, sim.city.MaxR + 5, [&](Chunk* c) {
            if (!Families::Glassy(c->Fam()) || glm::distance(c->pos, h) > c->r + 5) return false;
            pane = c;
            return true;
        });
        if (pane) sim.fx.SpawnShards(pane, 2, aim);
    }
    for (size_t i = 0; i < sim.wreck.dynList.size(); i++) {
        Chunk* c = sim.wreck.dynList[i];
        Vec3 off = c->pos - h;
        float away = glm::length(off);
        if (away > c->r + 6) continue;
        float f = 1 - std::clamp(away / (c->r + 6), 0.0f, 1.0f);
        Vec3 n = off / (away == 0 ? 1 : away);
        sim.wreck.Kick(c, f * 16 * aim.x + f * 8 * n.x, 6 * f + 2, f * 16 * aim.z + f * 8 * n.z, 2);
    }
    if (R::Chance(0.4f)) sim.fx.DustBurst(h, 4, 2);
    if (R::Chance(0.3f)) sim.fx.SpawnBits(h, 3, C::dustDark, 14);
    if (R::Chance(0.25f)) sim.sound.Sfx("boom", 0.5f, h);
    sim.render.FlattenTrees(h, 5);

    sim.wreck.BreakSome(
        0.4f, [&](const Chunk* c) { return glm::distance(c->pos, h) < 0.4f * c->r + 4.5f; },
        [&](Chunk* c) { sim.wreck.Shatter(c, 7, 12.0f * aim); });
    sim.wreck.FragsNear(h, 5, 8, 6, 8.0f * aim);
    sim.props.PropsNear(h, 5, [&](Prop* p) {
        float x = R::Value();
        float z = R::Value();
        sim.props.PropFling(p, 14 * aim.x + 8 * x - 4, 10, 14 * aim.z + 8 * z - 4, 9);
    });
    sim.AddShake(0.05f, h);
}

// How broad and bright it is shown, as a share. A breath that is held while a boss enters would outshine it.
float Shown(const Sim& sim) {
    if (sim.bosses.bossCutT < 0) return 1;
    const float back = (sim.bosses.bossCutT - Bosses::BOSS_CUT) / Bosses::BOSS_BACK;
    return M3::Lerp(0.3f, 1, M3::SmoothStep(0, 1, back));
}

}  // namespace

void Fx::UpdateBreath(float dt, float& neckX, float& jawV) {
    const float oc = sim.powers.Powered(PU::Overcharge) ? 1.0f : 0.0f;
    if (oc == 0) sim.M.energy = std::max(0.0f, sim.M.energy - Kaiju::BREATH_COSTS * dt / sim.kit.BreathTimeK());

    Vec3 origin =
        (sim.kaiju.mouth ? sim.kaiju.mouth->Position() : sim.kaiju.ToWorld(0, 25, 9)) - sim.kaiju.breathMouthLift;
    if (sim.kaiju.RageBreath()) {
        sim.M.aim = Normalized(sim.M.aim + (sim.kaiju.RageSky() - sim.M.aim) * M3::Damp(2.6f, dt));
    } else {
        sim.M.aim = Normalized(sim.M.aim + (WantedAim(sim, origin) - sim.M.aim) * M3::Damp(7, dt));
        if (sim.duel.Replaying()) sim.M.aim = sim.duel.ReplayAim();
    }
    neckX = -0.9f * std::asin(std::clamp(sim.M.aim.y, -0.9f, 0.9f)) - 0.4f - 0.15f;
    jawV = 0.8f + 0.025f * std::sin(43 * sim.G.t);

    const float reach = (1 + 0.35f * oc) * REACH * std::sqrt(sim.M.S);
    const Hit hit = March(sim, origin, sim.M.aim, reach);
    const Vec3 end = hit.any ? hit.p : origin + sim.M.aim * reach;
    const float shown = Shown(sim);
    beamLight = shown * shown;
    BreathShow(end, hit.any, (1 + 0.8f * oc) * std::pow(sim.M.S, 0.8f) * shown, oc);
    beamLightPos = end - 3.0f * sim.M.aim;

    Vec3 muzzle = BreathMuzzle(end);
    for (int i = 0; i < 3; i++) {
        Vec3 v = Draw3(Vec3(6), 30.0f * sim.M.aim - Vec3(3));
        float size = (3 + 2 * R::Value()) * 0.55f;
        fire->Spawn(muzzle, v, size, 0.25f, breathSpark, {.grow = 4, .alpha = 0.4f, .drag = 1});
    }
    if (!hit.any) return;

    if (hit.ground) ScarAt(hit.p);
    sim.M.breathTick -= dt;
    for (int i = 0; i < 4; i++) {
        Vec3 v = Draw3({24, 16, 24}, {-12, 0, -12});
        float size = (3 * R::Value() + 2) * shown;
        float life = 0.3f * R::Value() + 0.2f;
        Color c = R::Chance(0.5f) ? breathCore : C::fire1;
        fire->Spawn(hit.p, v, size, life, c, {.grow = 3, .drag = 2, .gravity = -10});
    }
    if (sim.M.breathTick <= 0) Tick(sim, hit, oc);
}

// Where the beam leaves the head.
Vec3 Fx::BreathMuzzle(const Vec3& end) {
    if (!sim.kaiju.mouth) return end;
    if (!sim.kaiju.throat) return sim.kaiju.mouth->Position();
    Vec3 from = sim.kaiju.throat->Position();
    float s = sim.kaiju.throat->Scale().x;
    float gap = std::max(0.8f * s, glm::distance(sim.kaiju.mouth->Position(), from) - 1.5f * s);
    return from + Normalized(end - from) * (1.3f * s + gap);
}

}  // namespace vantorel
