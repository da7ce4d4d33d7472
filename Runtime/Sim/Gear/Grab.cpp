// Aircraft in reach are caught out of the air and thrown: at a boss, at another aircraft, at a building.
#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Runtime/App/L.h"
#include "Runtime/App/R.h"
#include "Runtime/App/Score.h"
#include "Runtime/App/W.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

using Phase = Gear::GrabPhase;
constexpr Kaiju::TL GB = Kaiju::GB;
constexpr float GB_W = 0.56f;  // wound up to throw

// Metres, at size 1 where the kaiju's size counts.
constexpr float GRAB_R = 20, THROW_MIN = 25, THROW_MAX = 230;
constexpr float THROW_V = 95;
constexpr float GRAB_CD = 8;  // seconds of the run after a throw
constexpr float THROW_CAM_SIDE = 0.6f;

bool grabTaught = false;  // in this process

Vec3 PlaceOf(const Unit& u) { return u.mesh ? u.mesh->Position() : u.pos; }

void Put(Unit& u, const Vec3& at) {
    u.pos = at;
    if (u.mesh) u.mesh->SetPosition(at);
}

// Where it will be.
Vec3 Predict(const Unit& u, float t) {
    if (u.type != UType::Jet && u.type != UType::Attack && u.type != UType::Missile && u.type != UType::Bomber)
        return PlaceOf(u);
    const Vec3 ahead = M3::Forward(u.heading) * u.def.speed;
    return PlaceOf(u) + (glm::dot(u.vel, u.vel) > 1 ? u.vel : ahead) * t;
}

// The point that the claw of an arm holds, `down` from the elbow.
Vec3 Claw(const Sim& sim, int side, float down) {
    const std::size_t i = side > 0 ? 1 : 0;
    const Node* forearm = i < sim.kaiju.arms.size() ? sim.kaiju.arms[i].elbow.t.Get() : nullptr;
    if (!forearm) return sim.kaiju.Chest();
    const Node* hand = forearm->Find("hand");
    if (!hand) return forearm->PointToWorld({0, -down, 0.6f});
    return hand->Position() + Normalized(hand->Position() - forearm->Position()) * ((down - 3.4f) * forearm->Scale().x);
}

void End(Sim& sim) {
    sim.gear.grab.phase = Phase::None;
    sim.gear.grab.u = nullptr;
}

// Back among the others, as DestroyUnit wants it.
Unit* GiveBack(Sim& sim) {
    std::unique_ptr<Unit>& held = sim.gear.work->toss.held;
    if (!held) return sim.gear.grab.u.Get();
    sim.army.units.push_back(std::move(held));
    return sim.army.units.back().get();
}

void Catch(Sim& sim) {
    Gear::GrabState& grab = sim.gear.grab;
    Unit* u = grab.u.Get();
    const auto at = std::ranges::find_if(sim.army.units, [&](const auto& other) { return other.get() == u; });
    if (grab.phase != Phase::Reach || !u || !u->alive || at == sim.army.units.end()) return End(sim);
    sim.gear.work->toss.held = std::move(*at);
    sim.army.units.erase(at);
    sim.gear.work->toss.caughtShown = false;
    grab.phase = Phase::Held;
    grab.caught = PlaceOf(*u);
    grab.snap = 0;
    grab.rot0 = u->mesh ? u->mesh->Rotation() : Quat(1, 0, 0, 0);
}

// Time stops with the claw full.
void FeelCatch(Sim& sim) {
    const Vec3 c = Claw(sim, sim.gear.grab.side, 4.9f);
    sim.G.stop = std::max(sim.G.stop, 0.11f);
    sim.sound.Sfx("crunch", 1, c);
    sim.sound.Sfx("hit", 0.9f);
    sim.sound.Sfx("glass", 0.45f, c);
    sim.sound.Sfx("growl", 0.7f);
    sim.fx.UnitSparks(c, true);
    sim.fx.SpawnBits(c, 8, C::dustDark, 10);
    sim.AddShake(0.35f, c);
    sim.CamJolt(0.5f, c);
    Haptics::Impact(0.85f);
    sim.FovKick(-3);
    sim.Callout(L::T("Snatched!"), c + Vec3(0, 5 * sim.M.S, 0), "big");
    if (grabTaught) return;
    grabTaught = true;
    sim.Banner(L::T("Sky snatch"), L::T("Smash an aircraft in reach and it gets thrown"));
}

void PickThrowTarget(Sim& sim) {
    Gear::GrabState& grab = sim.gear.grab;
    const MState& M = sim.M;
    auto face = [&](const Vec3& p) {
        grab.face = std::atan2(p.x - M.pos.x, p.z - M.pos.z);
        grab.turning = true;
        sim.gear.work->toss.aim = p;
    };
    if (sim.bosses.BossFight() && glm::distance(sim.bosses.BossCenter(), M.pos) < THROW_MAX) {
        grab.boss = true;
        return face(sim.bosses.BossCenter());
    }
    float nearest = THROW_MAX;
    for (const auto& u : sim.army.units) {
        const float r = glm::distance(u->pos, M.pos);
        if (!u->alive || !Army::IsAir(u->type) || r < THROW_MIN * std::max(1.0f, 0.6f * M.S) || r > nearest) continue;
        nearest = r;
        grab.target = u.get();
    }
    if (grab.target) return face(PlaceOf(*grab.target));
    float best = 0;
    for (Building* b : sim.city.buildings) {
        if (b->via || b->rural || b->leveled || b->collapsed) continue;
        const Vec3 to(b->x - M.pos.x, 0, b->z - M.pos.z);
        const float m = glm::length(to);
        if (m < 30 * M.S || m > 150) continue;
        const float ahead = glm::dot(sim.kaiju.Fwd(), to) / m;
        const float score = (ahead + 0.5f) * static_cast<float>(b->levels) / (m + 40);
        if (ahead < 0.2f || score <= best) continue;
        best = score;
        grab.bld = b;
        grab.spot = {b->x, 0.6f * BuildingTop(*b), b->z};
    }
    if (!grab.bld) grab.spot = M.pos + sim.kaiju.Fwd() * 90.0f + Vec3(0, 2, 0);
    face(grab.spot);
}

// Follows what it aims at; when that is gone, it stays where it was.
Vec3 ThrowAim(Sim& sim) {
    Vec3& aim = sim.gear.work->toss.aim;
    const Unit* target = sim.gear.grab.target.Get();
    if (sim.gear.grab.boss && sim.bosses.BossFight())
        aim = sim.bosses.BossCenter();
    else if (target && target->mesh)
        aim = target->mesh->Position();
    return aim;
}

void Hurl(Sim& sim) {
    Gear::GrabState& grab = sim.gear.grab;
    Unit* u = grab.u.Get();
    if (grab.phase != Phase::Held || !u) return;
    if (!grab.turning) PickThrowTarget(sim);
    grab.phase = Phase::Flying;
    grab.from = grab.pos = PlaceOf(*u);
    grab.t = 0;
    const float dist = glm::distance(ThrowAim(sim), grab.from);
    grab.T = std::clamp(dist / THROW_V, 0.35f, 1.9f);
    grab.arc = 0.12f * dist;
    grab.spinAxis = Normalized(Cosmetic::InBall());
    if (grab.spinAxis == Vec3(0)) grab.spinAxis = {0, 1, 0};
    grab.spin = 9 + 5 * R::Value();
    if (u->mesh) grab.rot0 = u->mesh->Rotation();
    sim.sound.Sfx("whoosh", 1.4f);
    sim.sound.Sfx("roar", 0.6f);
    sim.G.slow = std::max(sim.G.slow, 0.54f);
    sim.FovKick(5);
    Haptics::Impact(0.6f);
    sim.AddShake(0.25f, grab.from);
    sim.CamJolt(0.6f, grab.from);
}

void SpinRotors(Unit& u, float dt, float fast) {
    auto spin = [](const Ref<Node>& rotor, const Quat& by) {
        if (Node* node = rotor.Get()) node->SetLocalRotation(node->LocalRotation() * by);
    };
    spin(u.rotor, M3::EulerXYZ(0, 34 * fast * dt, 0));
    spin(u.rotor2, M3::EulerXYZ(40 * fast * dt, 0, 0));
}

void LoseCatch(Sim& sim) {
    if (Unit* u = GiveBack(sim)) sim.army.DestroyUnit(*u);
    End(sim);
}

// What the thrown aircraft does where it ends.
struct Hit {
    const char* label = nullptr;
    float bonus = 0;  // dollars
    float size = 10;  // of the fireball
};

// `value`: what the aircraft itself is worth.
Hit Strike(Sim& sim, bool onTarget, const Vec3& P, const Vec3& dir, float value) {
    const Gear::GrabState& grab = sim.gear.grab;
    Unit* target = grab.target.Get();
    if (onTarget && grab.boss && sim.bosses.BossFight()) {
        sim.bosses.BossHit(P, 10 * sim.M.S, ++sim.kaiju.hitCounter, 16);
        sim.wreck.Explode(P, 8, 16, {.noUnits = true});
        return {L::N("Special delivery"), 2 * value, 14};
    }
    if (onTarget && target && target->alive) {
        const float both = value + static_cast<float>(target->def.value);
        sim.army.DestroyUnit(*target);
        target->vel += dir * 14.0f + Vec3(0, 5, 0);
        sim.wreck.Explode(P, 8, 14, {.noDust = true});
        Gear::DoubleDowns++;
        return {L::N("Double down"), both, 15};
    }
    if (grab.bld || sim.wreck.ChunkAt(P)) {
        sim.wreck.Explode(P, 12 * std::sqrt(sim.M.S), 26);
        return {L::N("Air mail"), 1.5f * value, 13};
    }
    sim.wreck.Explode(P, 8, 16);
    return {};
}

void Blast(Sim& sim, const Vec3& P, float size) {
    sim.fx.FireBurst(P, 12, 36);
    sim.fx.UnitSparks(P, true);
    sim.fx.fireballs.push_back({.p = P - Vec3(0, size / 4, 0), .Rr = size});
    sim.fx.Ring(P, 2.6f * size, Col::Hex("#ffd9a8"));
    for (int i = 0; i < 3; i++) {
        const auto k = static_cast<float>(i);
        sim.fx.fire->Spawn(P, Vec3(0), 16 + 8 * k, 0.14f + 0.05f * k, C::flash, {.grow = 30, .drag = 1});
    }
    sim.sound.Sfx("bigboom", 1, P);
    sim.AddShake(0.75f, P);
    sim.CamJolt(1.3f, P);
    sim.FovKick(6);
    Haptics::Impact(1);
    sim.G.slow = std::max(sim.G.slow, 0.66f);
}

void Impact(Sim& sim, bool onTarget) {
    Gear::GrabState& grab = sim.gear.grab;
    const Vec3 P = grab.pos;
    const Vec3 dir = glm::length(grab.vel) > 1 ? glm::normalize(grab.vel) : sim.kaiju.Fwd();
    Unit* u = GiveBack(sim);
    const float value = u ? static_cast<float>(u->def.value) : 0;
    if (u) {
        sim.army.DestroyUnit(*u);
        u->vel = grab.vel * 0.3f + Vec3(0, 4, 0);
        u->spin = grab.spinAxis * (grab.spin * 0.6f);
    }

    const Hit hit = Strike(sim, onTarget, P, dir, value);
    Blast(sim, P, hit.size);
    GearWork::Throw& toss = sim.gear.work->toss;
    toss.throwCamAt = P + Vec3(0, 6, 0);
    if (hit.bonus > 0) {
        const float added = sim.AddDamage(hit.bonus);
        toss.hitCallout = L::F("{0}! <em>+{1}</em>", L::T(hit.label), Score::Money(added));
        toss.hitCalloutT = 0.2f;
        toss.hitCalloutAt = P - Vec3(0, 10, 0);
        sim.kaiju.ChargeLeap(0.09f);
    }
    End(sim);
    grab.target = nullptr;
    grab.bld = nullptr;
    grab.boss = false;
    toss.grabReady = sim.G.t + GRAB_CD;
}

// In the claw: it struggles, smoking.
void Hold(Sim& sim, Unit& u, float dt) {
    Gear::GrabState& grab = sim.gear.grab;
    grab.snap = std::min(1.0f, grab.snap + dt / 0.09f);
    Put(u, glm::mix(grab.caught, Claw(sim, grab.side, 6.2f), std::clamp(Ease::OutC(grab.snap), 0.0f, 1.0f)));
    if (grab.snap >= 1 && !sim.gear.work->toss.caughtShown) {
        sim.gear.work->toss.caughtShown = true;
        FeelCatch(sim);
    }
    const float o = 23 * sim.M.clock;
    const Quat wobble = EulerDegrees(9 * std::sin(o) - 20, 14 * std::sin(0.7f * o), 16 * std::sin(1.3f * o));
    if (u.mesh) u.mesh->SetRotation(Slerp(u.mesh->Rotation(), grab.rot0 * wobble, M3::Damp(12, dt)));
    SpinRotors(u, dt, 3);
    if (!R::Chance(0.3f)) return;
    const float vx = R::Range(-1, 1);
    const float vz = R::Range(-1, 1);
    const float r = R::Range(1.2f, 1.8f);
    const float life = R::Range(1.5f, 2.2f);
    sim.fx.Puff(u.pos.x, u.pos.y, u.pos.z, vx, 2, vz, r, life, C::smokePuff,
                {.c1 = C::smokeFar, .drag = 1, .lift = 0.6f, .heat = 0.8f, .grow = 0.15f});
}

void FlyOn(Sim& sim, Unit& u, float dt) {
    Gear::GrabState& grab = sim.gear.grab;
    grab.t += dt;
    const float k = std::clamp(grab.t / grab.T, 0.0f, 1.0f);
    const Vec3 before = grab.pos;
    grab.pos = glm::mix(grab.from, ThrowAim(sim), k) + Vec3(0, 4 * grab.arc * k * (1 - k), 0);
    if (dt > 0.00001f) grab.vel = (grab.pos - before) / dt;
    Put(u, grab.pos);
    if (u.mesh) u.mesh->SetRotation(M3::AxisAngle(grab.spinAxis, grab.spin * grab.t) * grab.rot0);
    SpinRotors(u, dt, 2);

    const Vec3 p = grab.pos;
    const float a = R::Value();
    const float b = R::Value();
    const float c = R::Value();
    const Color& flame = R::Chance(0.3f) ? C::flash : C::fire1;
    sim.fx.fire->Spawn(p, {4 * a - 2, 3 * b, 4 * c - 2}, 3.4f, 0.45f, flame, {.grow = 3, .alpha = 0.95f, .drag = 2});
    const float d = R::Value();
    const float e = R::Value();
    const float f = R::Value();
    const float g = R::Value();
    sim.fx.Puff(p.x, p.y, p.z, 2 * d - 1, 1.5f, 2 * e - 1, 1.6f + 0.8f * f, 1.6f + 0.8f * g, C::smokePuff,
                {.c1 = C::smokeFar, .drag = 1, .lift = 0.5f, .heat = 0.9f, .grow = 0.2f});

    const Unit* target = grab.target.Get();
    const bool meets = target && target->alive && glm::distance(PlaceOf(*target), p) < Army::HitR(target->type) + 4;
    if (meets || k >= 1)
        Impact(sim, true);
    else if (p.y < 1 || (k > 0.2f && sim.wreck.ChunkAt(p)))
        Impact(sim, false);
}

}  // namespace

float BuildingTop(const Building& b) {
    float top = 6;
    for (const Chunk* c : b.chunks)
        if (!Wreck::Gone(c)) top = std::max(top, c->pos.y + c->hy);
    return top;
}

Unit* Gear::GrabCandidate() const {
    if (Grabbing() || sim.M.airY > 0 || sim.G.state != GS::Play || sim.G.t < work->toss.grabReady) return nullptr;
    const Vec3 from = sim.kaiju.Chest();
    Unit* best = nullptr;
    float nearest = GRAB_R * sim.M.S;
    for (const auto& u : sim.army.units) {
        if (!u->alive || !Army::IsAir(u->type)) continue;
        const Vec3 p = Predict(*u, Kaiju::GB.K), d = p - from;
        const float flat = M3::Hypot(d.x, d.z);
        if (glm::length(d) > nearest || p.y < sim.M.y + 4 * sim.M.S) continue;
        if (flat > 1 && (sim.kaiju.Fwd().x * d.x + sim.kaiju.Fwd().z * d.z) / flat < -0.25f) continue;
        nearest = glm::length(d);
        best = u.get();
    }
    return best;
}

void Gear::StartGrab(Unit& u) {
    Grabs++;
    grab = {.phase = Phase::Reach, .u = &u};
    const Vec3 d = Predict(u, Kaiju::GB.K) - sim.kaiju.Chest();
    const float s = std::sin(sim.M.heading), c = std::cos(sim.M.heading);
    const float across = std::atan2(d.x * c - d.z * s, d.z * c + d.x * s), up = std::atan2(d.y, M3::Hypot(d.x, d.z));
    grab.side = across >= 0 ? 1 : -1;
    const float k = static_cast<float>(grab.side);
    const float a = std::clamp(across, -1.5f, 1.5f), b = std::clamp(up, -0.35f, 1.1f), b01 = std::clamp(up, 0.0f, 1.0f);
    constexpr auto OutC = Ease::OutC, InC = Ease::InC, InOutS = Ease::InOutS;

    // It holds its catch over the shoulder until it throws.
    grab.yaw = {{0, 0},
                {Kaiju::GB.A, 0.2f * k + 0.6f * a, OutC},
                {Kaiju::GB.K, a, OutC},
                {Kaiju::GB.H, -0.2f * k, InOutS},
                {GB_W, -0.4f * k, OutC},
                {Kaiju::GB.K1, -0.05f * k, InC},
                {Kaiju::GB.F, -0.8f * k, OutC},
                {Kaiju::GB.R, 0, InOutS}};
    grab.lift = {{0, -0.7f},
                 {Kaiju::GB.A, -1.25f, OutC},
                 {Kaiju::GB.K, -(b + 1.5f), OutC},
                 {Kaiju::GB.H, -2.2f, InOutS},
                 {GB_W, -2.85f, OutC},
                 {Kaiju::GB.K1, -1.4f, InC},
                 {Kaiju::GB.F, -1, OutC},
                 {Kaiju::GB.R, -0.7f, InOutS}};
    grab.elb = {
        {0, -0.9f},          {Kaiju::GB.A, -1.2f, OutC}, {Kaiju::GB.K, -0.25f, OutC}, {Kaiju::GB.H, -0.8f, InOutS},
        {GB_W, -0.8f, OutC}, {Kaiju::GB.K1, -0.3f, InC}, {Kaiju::GB.F, -0.65f, OutC}, {Kaiju::GB.R, -0.9f, InOutS}};
    grab.off = {{0, -0.7f},
                {Kaiju::GB.K, -0.95f, OutC},
                {GB_W, -1.35f, OutC},
                {Kaiju::GB.K1, -0.6f, InC},
                {Kaiju::GB.F, -0.75f, OutC},
                {Kaiju::GB.R, -0.7f, InOutS}};
    grab.tw = {{0, 0},
               {Kaiju::GB.K, 0.25f * a, OutC},
               {GB_W, 0.55f * k, OutC},
               {Kaiju::GB.K1, -0.3f * k, InC},
               {Kaiju::GB.F, -0.5f * k, OutC},
               {Kaiju::GB.R, 0, InOutS}};
    grab.tp = {{0, 0},
               {Kaiju::GB.K, -0.06f, OutC},
               {GB_W, -0.14f, OutC},
               {Kaiju::GB.K1, 0.16f, InC},
               {Kaiju::GB.F, 0.1f, OutC},
               {Kaiju::GB.R, 0, InOutS}};
    grab.nk = {{0, -0.4f},
               {Kaiju::GB.K, -0.4f - 0.3f * b01, OutC},
               {GB_W, -0.45f, InOutS},
               {Kaiju::GB.K1, -0.25f, InC},
               {Kaiju::GB.R, -0.4f, InOutS}};
    grab.jw = {{0, 0.05f},
               {Kaiju::GB.K, 0.3f, OutC},
               {Kaiju::GB.H, 0.12f, InOutS},
               {Kaiju::GB.K1, 0.6f, InC},
               {Kaiju::GB.F, 0.35f, OutC},
               {Kaiju::GB.R, 0.05f, InOutS}};
}

void Gear::DoGrab(float T0, float T) {
    Gear::GrabState& grab = this->grab;
    if (grab.yaw.empty()) return;
    const bool right = grab.side > 0;
    sim.kaiju.Drive(grab.yaw, T, right ? Ch::yR : Ch::yL);
    sim.kaiju.Drive(grab.lift, T, right ? Ch::aR : Ch::aL);
    sim.kaiju.Drive(grab.elb, T, right ? Ch::eR : Ch::eL);
    sim.kaiju.Drive(grab.off, T, right ? Ch::aL : Ch::aR);
    sim.kaiju.Drive(right ? Ch::eL : Ch::eR, -0.9f);
    sim.kaiju.Drive(grab.tw, T, Ch::tw);
    sim.kaiju.Drive(grab.tp, T, Ch::tp);
    sim.kaiju.Drive(grab.nk, T, Ch::nk);
    sim.kaiju.Drive(grab.jw, T, Ch::jw);

    if (Passed(T0, T, GB.A)) {
        sim.sound.Sfx("whoosh", 1);
        sim.M.lunge += 6;
    }
    if (Passed(T0, T, GB.K)) Catch(sim);
    if (Passed(T0, T, GB.H) && grab.phase == Phase::Held) PickThrowTarget(sim);
    if (grab.turning && T < GB.K1) {
        const float most = 7 * (T - T0);
        sim.M.heading = M3::WrapA(sim.M.heading + std::clamp(M3::WrapA(grab.face - sim.M.heading), -most, most));
    }
    if (Passed(T0, T, GB.K1)) Hurl(sim);
}

void Gear::UpdateGrab(float dt) {
    GearWork::Throw& toss = work->toss;
    if (!toss.hitCallout.empty() && (toss.hitCalloutT -= dt) <= 0) {
        sim.Callout(toss.hitCallout, toss.hitCalloutAt, "big");
        toss.hitCallout.clear();
    }
    if (!Grabbing()) return;
    Unit* u = grab.u.Get();
    if (!u || !u->mesh) {
        toss.held.reset();
        return End(sim);
    }
    if (grab.phase == Phase::Held) {
        if (!sim.M.alive || sim.G.state != GS::Play) return LoseCatch(sim);
        if (sim.M.act != Act::Grab) return Hurl(sim);
        Hold(sim, *u, dt);
    } else if (grab.phase == Phase::Flying) {
        FlyOn(sim, *u, dt);
    } else if (sim.M.act != Act::Grab) {
        End(sim);
    }
}

void Gear::ResetGrab() {
    GearWork::Throw& toss = work->toss;
    if (toss.held && toss.held->mesh) toss.held->mesh->Destroy();
    toss = {};
    grab = {};
}

void Gear::FrameThrow(float rdt, Vec3& tgt, float& d, float& yaw) {
    GearWork::Throw& toss = work->toss;
    const bool flies = grab.phase == Phase::Flying;
    if (sim.G.state == GS::Play && (flies || (grab.phase == Phase::Held && grab.turning))) {
        Vec3 at = ThrowAim(sim);
        if (flies) at = glm::mix(at, grab.pos, 0.2f);
        toss.throwCamAt = at;
        toss.throwCamHold = 1.3f;
        toss.throwCamPull = 0.3f + 0.3f * std::clamp((glm::distance(at, tgt) - 80) / 150, 0.0f, 1.0f);
        if (!toss.throwCamSet) {  // it looks across the throw, over the nearer shoulder
            toss.throwCamSet = true;
            const float g = M3::WrapA(std::atan2(at.x - tgt.x, at.z - tgt.z) - sim.cam.yaw);
            const float side = sim.Portrait() ? 0 : THROW_CAM_SIDE;
            toss.throwCamYaw = std::abs(g) < side            ? g - side
                               : std::abs(g) > M3::PI - side ? M3::WrapA(g - (M3::PI - side))
                                                             : 0;
        }
        toss.throwCamW = std::min(1.0f, toss.throwCamW + 1.6f * rdt);
    } else {
        toss.throwCamSet = false;
        toss.throwCamHold -= rdt;
        toss.throwCamW = std::clamp(toss.throwCamW + (toss.throwCamHold > 0 ? 1.6f : -1.0f) * rdt, 0.0f, 1.0f);
    }
    if (toss.throwCamW <= 0) return;
    // In a fight the boss is in sight anyway, and two who turn the camera would make it swing.
    const float f = (1 - sim.bosses.work->frameW) * M3::SmoothStep(0, 1, toss.throwCamW);
    d *= 1 + f * toss.throwCamPull;
    const Vec3 half = (toss.throwCamAt - tgt) / 2.0f;
    tgt += f * std::min(1.0f, 0.2f * d / std::max(glm::length(half), 1.0f)) * half;  // the kaiju stays in the picture
    yaw += f * toss.throwCamYaw;
}

}  // namespace vantorel
