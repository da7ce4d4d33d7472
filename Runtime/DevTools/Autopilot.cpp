#include "Runtime/DevTools/Autopilot.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Screen.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Prof.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/City.h"
#include "Runtime/DevTools/DeviceStats.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/Unit.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/StateName.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

static float Length(const Vec3& v) { return M3::Hypot(v.x, v.z); }

std::optional<std::string> Autopilot::Arg(std::string_view name) {
    const auto given = std::ranges::find(Switches, name);
    if (given == Switches.end()) return std::nullopt;
    const auto value = given + 1;
    return value == Switches.end() || value->starts_with('-') ? "" : *value;
}

Autopilot::Autopilot(Sim& sim) : sim(sim), chance(How.chance ? *How.chance : Cosmetic::Int(0, 1 << 30)) {}

float Autopilot::Whim(float a, float b) {
    return M3::Lerp(a, b, static_cast<float>(R::SplitMix(chance) >> 40) * 0x1p-24f);
}

void Autopilot::Update(float dt) {
    t += dt;
    Report(dt);
    skipT -= dt;
    if (sim.G.state == GS::Play) sim.gear.AutoAbilities();
    if (!Playing()) return;
    phaseT += dt;
    if (How.skill < 1 && Dawdles(dt)) return;
    if (Free() && sim.gear.CanGrab()) sim.kaiju.QueueAct(Act::Smash);

    Vec3 away;
    if (sim.portal.PortalOpen && How.seekPortal) {
        WalkToPortal(dt);
    } else if (sim.bosses.BossFight() && sim.bosses.Danger(away)) {
        sim.input.touchBreath = false;
        Steer(away);
    } else if (How.hunts && Hunt()) {
        return;
    } else if (sim.bosses.BossFight()) {
        FightBoss(dt);
    } else {
        Wreck(dt);
    }
}

bool Autopilot::Playing() {
    const GS state = sim.G.state;
    if (state == GS::Play) return true;
    if (!How.pilotOnly) {
        if (sim.duel.InDuel() && (state == GS::Title || state == GS::Over)) return false;
        const bool ended = state == GS::Over || state == GS::Won;
        if (state == GS::Title ? t > 4 : ended && Clock::Real() - sim.G.overAt > 4) sim.StartGame();
        if (state == GS::Title || ended) return false;
    }
    LetGo();
    return false;
}

bool Autopilot::Dawdles(float dt) {
    if (dawdleT > 0) {
        dawdleT -= dt;
        LetGo();
        return true;
    }
    dawdleAt -= dt;
    if (dawdleAt <= 0) {
        dawdleAt = Whim(3, 6);
        if (Whim(0, 1) > How.skill) dawdleT = Whim(1, 2.5f) * (1.5f - How.skill);
    }
    return false;
}

void Autopilot::WalkToPortal(float dt) {
    sim.input.touchBreath = false;
    SteerThrough(sim.portal.PortalPos - sim.M.pos, dt);
}

void Autopilot::SteerThrough(const Vec3& way, float dt) {
    CountStuck(dt);
    if (stuckT > 0.8f && Free()) sim.kaiju.QueueAct(stuckT > 3 ? Act::Stomp : Act::Smash);
    if (stuckT > 4) {
        stuckT = 0;
        roundT = 2;
    }
    roundT -= dt;
    Steer(roundT > 0 ? Vec3(way.x + 2 * way.z, 0, way.z - 2 * way.x) : way);
}

bool Autopilot::Hunt() {
    const Unit* prey = nullptr;
    float least = 120;
    for (const auto& unit : sim.army.units) {
        const float d = Length(unit->pos - sim.M.pos);
        if (!unit->alive || !Army::IsRotor(unit->type) || d >= least) continue;
        prey = unit.get();
        least = d;
    }
    hunting = prey && sim.M.energy > (hunting ? 1 : 60);
    if (!hunting) return false;
    sim.input.touchBreath = true;
    Steer(prey->pos - sim.M.pos);
    return true;
}

void Autopilot::FightBoss(float dt) {
    const Vec3 way = M3::Flat(sim.bosses.BossCenter() - sim.M.pos);
    const float distance = Length(way), reach = 9 * sim.M.S + 20;
    const bool far = distance > reach;
    sim.input.touchBreath = far && distance < 120 && sim.M.energy > 45 && std::fmod(t, 5.0f) < 2.2f;
    if (far) {
        SteerThrough(way, dt);
    } else {
        Steer(way);
        sim.input.touchX *= 0.2f;
        sim.input.touchY *= 0.2f;
    }
    if (!Free()) return;
    if (far && sim.M.leapCharge >= 1 && distance < 0.9f * Kaiju::LeapDist(sim.M.S)) {
        sim.kaiju.QueueAct(Act::Leap);
    } else if (distance < reach + 8) {
        sim.kaiju.QueueAct(static_cast<int>(t * 10) % 5 == 2 ? Act::Stomp : Act::Smash);
    }
}

void Autopilot::Wreck(float dt) {
    if (!target || target->leveled || target->collapsed || phaseT > 14) {
        target = Pick();
        attacking = false;
        phaseT = 0;
    }
    const float beat = std::fmod(t + 3, 12.0f);
    const bool burst = !attacking && sim.M.energy > 55 && beat > 9 && beat < 10.6f, air = AircraftNear();
    sim.input.touchBreath = air ? (How.skill >= 0.4f || How.defends) && sim.M.energy > 30 && std::fmod(t, 6.0f) < 1.6f
                                : How.skill >= 0.7f && burst;
    if (!target) {
        sim.input.touchX = sim.input.touchY = 0;
        return;
    }
    if (attacking)
        Attack();
    else
        Approach(dt, burst && !air);
    SwingCamera(dt);
}

void Autopilot::Approach(float dt, bool weave) {
    const Vec3 way = Vec3(target->x, 0, target->z) - M3::Flat(sim.M.pos);
    const float distance = Length(way), reach = 9 * sim.M.S + std::max(target->w, target->d) / 2;
    const float edge =
        M3::Hypot(std::max(0.0f, std::abs(way.x) - target->w / 2), std::max(0.0f, std::abs(way.z) - target->d / 2));
    if (distance < reach || edge < 9 * sim.M.S) {
        attacking = true;
        phaseT = 0;
        return;
    }
    Steer(weave ? Vec3(way.x - 1.3f * way.z, 0, way.z + 1.3f * way.x) : way);
    CountStuck(dt);
    if (stuckT > 1.2f && Free()) sim.kaiju.QueueAct(Act::Stomp);
    if (stuckT > 3.5f) {
        skip = target;
        skipT = 12;
        stuckT = 0;
        target = nullptr;
    }
    const bool inLeap = distance > reach && distance < reach + 0.8f * Kaiju::LeapDist(sim.M.S);
    if (How.skill >= 0.6f && sim.M.leapCharge >= 1 && Free() && inLeap) sim.kaiju.QueueAct(Act::Leap);
}

void Autopilot::Attack() {
    sim.input.touchX = sim.input.touchY = 0;
    if (Free() && t >= nextBlow) {
        const int beat = static_cast<int>(phaseT * 10) % 7;
        sim.kaiju.QueueAct(beat == 3 || beat == 5 ? Act::Stomp : Act::Smash);
        nextBlow = t + (1 - How.skill) * 0.9f;
    }
    if (phaseT > 5) target = nullptr;
}

void Autopilot::SwingCamera(float dt) {
    swing -= dt;
    if (swing <= 0) swing = Whim(6, 12);
    if (swing < 1.2f) sim.cam.yaw += 0.6f * dt;
}

Building* Autopilot::Pick() {
    const auto fits = [&](const Building* b) { return !b->via && !(skipT > 0 && b == skip.Get()); };
    if (const auto* source = sim.powers.NearestSource(sim.M.pos, 130);
        source && source->host && fits(source->host->bld))
        return source->host->bld;

    Building* best = nullptr;
    float least = std::numeric_limits<float>::max();
    for (Building* b : sim.city.buildings) {
        if (!fits(b) || b->rural || b->leveled || b->collapsed) continue;
        const float score = M3::Hypot(b->x - sim.M.pos.x, b->z - sim.M.pos.z) + Whim(0, (1 - How.skill) * 200 + 60);
        if (score >= least) continue;
        least = score;
        best = b;
    }
    return best;
}

void Autopilot::Steer(Vec3 direction) {
    direction = Normalized(M3::Flat(direction));
    const float sin = std::sin(sim.cam.yaw), cos = std::cos(sim.cam.yaw);
    sim.input.touchX = direction.x * cos - direction.z * sin;
    sim.input.touchY = -(direction.z * cos + direction.x * sin);
}

void Autopilot::LetGo() {
    sim.input.touchX = sim.input.touchY = 0;
    sim.input.touchBreath = false;
}

void Autopilot::CountStuck(float dt) {
    stuckT = Length(sim.M.pos - lastPos) < 2 * dt ? stuckT + dt : 0;
    lastPos = sim.M.pos;
}

bool Autopilot::Free() const { return sim.M.act == Act::None && sim.M.queued == Act::None; }

bool Autopilot::AircraftNear() const {
    return std::any_of(sim.army.units.begin(), sim.army.units.end(), [&](const auto& unit) {
        return unit->alive && Army::IsAir(unit->type) && glm::distance(unit->pos, sim.M.pos) < 140;
    });
}

void Autopilot::Report(float dt) {
    frames++;
    logT += dt;
    sum += dt;
    worst = std::max(worst, dt);
    if (logT < 5) return;
    Log::Info(
        Format("[perf] {0}x{1} {2:F1} fps  avg {3:F1} ms  worst {4:F1} ms  gpu {5:F1} ms  cpu {6:F1} ms  | upd {7:F2} "
               "late {8:F2} gl {9:F2}  ",
               Screen::Width, Screen::Height, static_cast<float>(frames) / logT,
               sum / static_cast<float>(frames) * 1000, worst * 1000, Quality::GpuMs, Quality::CpuMs, cost.x, cost.y,
               cost.z) +
        Format(
            "mem {0}MB  scale {1:F2} {2}  M {3:F1}  size {4}  bodies {5}  frags {6}  puffs {7}  units {8}  state {9}",
            DeviceStats::Footprint() / 1048576, Quality::Scale, Quality::TierName(), Sim::VantOf(sim.G.damage),
            Sim::ROMAN[static_cast<std::size_t>(sim.M.tier)], static_cast<int>(sim.wreck.dynList.size()),
            sim.wreck.fragN, sim.fx.puffHi, static_cast<int>(sim.army.units.size()), StateName(sim.G.state)));
    Log::Info("[prof] " + Prof::Line());
    Prof::ResetPeaks();
    logT = worst = sum = 0;
    frames = 0;
}

}  // namespace vantorel
