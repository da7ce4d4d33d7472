// What the kaiju does between its moves: it breathes, looks round, growls and drips, and its tail swats who comes up
// from behind.
#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Engine/Globals.h"
#include "Runtime/App/R.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float SWISH_T = 0.6f, SWISH_HIT = 0.26f, SWISH_CD = 2.2f;
constexpr float GAZE_FAR = 230;

float Any(float a, float b) { return Cosmetic::Range(a, b); }
float Hump(float t, float length) { return std::sin(M3::PI * std::clamp(t / length, 0.0f, 1.0f)); }

bool Playing(const Sim& sim) { return sim.G.state == GS::Title || sim.G.state == GS::Play; }

// Yaw and pitch of a look from the head to p, as far as the neck goes.
Vec2 LookAngles(const Sim& sim, const Vec3& p) {
    const Vec3 d = p - sim.kaiju.ToWorld(0, 27, 7);
    return {std::clamp(M3::WrapA(std::atan2(d.x, d.z) - sim.M.heading), -0.9f, 0.9f),
            std::clamp(std::atan2(d.y, M3::Hypot(d.x, d.z)), -0.3f, 0.35f)};
}

void Snort(Sim& sim) {
    const Node* mouth = sim.kaiju.mouth.Get();
    if (!mouth) return;
    const MState& M = sim.M;
    const Vec3 p = mouth->Position();
    static const Color steam = Col::Hex("#dfe4ea");
    for (int i = 0; i < 2; i++) {
        const Vec3 at = p + Vec3(Any(-1, 1), 1, Any(-1, 1));
        const Vec3 v(9 * std::sin(M.heading) + Any(-2, 2), 1.5f, 9 * std::cos(M.heading) + Any(-2, 2));
        sim.fx.Puff(at.x, at.y, at.z, v.x, v.y, v.z, 1.4f * M.S, Any(1.2f, 1.8f), steam,
                    {.drag = 1.6f, .lift = 0.4f, .grow = 0.6f});
    }
    sim.sound.Sfx("snort", 0.7f, p);
}

void ChooseGaze(Sim& sim) {
    KaijuMoves::Idle& idle = sim.kaiju.moves->idle;
    idle.nextGazeAt = sim.M.clock + sim.kaiju.Whim(1.3f, 3.6f);
    idle.gazeUnit = nullptr;
    idle.gazeCam = false;
    if (sim.G.state == GS::Play) {
        float nearest = GAZE_FAR;
        for (const auto& u : sim.army.units) {
            if (!u->alive || !Army::IsAir(u->type)) continue;
            const float d = glm::distance(u->pos, sim.M.pos);
            if (d < nearest) nearest = d, idle.gazeUnit = u.get();
        }
        if (idle.gazeUnit) return;
    }
    if (sim.kaiju.Whim(0, 1) < 0.25f)
        idle.gazeCam = true;
    else
        idle.gazeWant = {sim.kaiju.Whim(-0.6f, 0.6f), sim.kaiju.Whim(-0.08f, 0.18f)};
}

void Gaze(Sim& sim, float dt) {
    KaijuMoves::Idle& idle = sim.kaiju.moves->idle;
    const KaijuMoves::Life& life = sim.kaiju.moves->life;
    if (idle.idleW > 0.05f && sim.M.clock >= idle.nextGazeAt) ChooseGaze(sim);
    if (const Unit* u = idle.gazeUnit.Get(); u && u->alive)
        idle.gazeWant = LookAngles(sim, u->mesh->Position());
    else if (idle.gazeCam && sim.camera)
        idle.gazeWant = LookAngles(sim, sim.camera->GetNode().Position());

    Vec2 target = idle.gazeWant * idle.idleW;
    float rate = 5;
    if (life.alertT > 0 && !sim.M.breath)
        target = LookAngles(sim, life.alertAt), rate = 11;
    else if (sim.gear.ArmAiming())
        target = LookAngles(sim, sim.gear.work->arm.armAimTo), rate = 8;
    idle.gaze += (target - idle.gaze) * M3::Damp(rate, dt);
}

void NextMove(Sim& sim) {
    KaijuMoves::Idle& idle = sim.kaiju.moves->idle;
    idle.idleMoveAt = sim.M.idleT + sim.kaiju.Whim(4.5f, 8.5f);
    const float v = sim.kaiju.Whim(0, 1);
    if (v < 0.28f) {
        sim.kaiju.Roar(0.45f, 1.3f);
        sim.sound.Sfx("growl", 0.7f, sim.kaiju.Chest());
    } else if (v < 0.5f) {
        idle.shakeT = 0;
        Snort(sim);
    } else if (v < 0.72f) {
        if (!sim.kaiju.plates.empty()) sim.kaiju.rippleT = 0;
    } else if (v < 0.88f) {
        idle.flexT = 0;
    } else {
        idle.gazeCam = true;
        idle.gazeUnit = nullptr;
        idle.nextGazeAt = sim.M.clock + 2.6f;
    }
}

bool Swattable(const Unit& u) { return u.alive && (u.type == UType::Police || u.type == UType::Troop); }

// Behind the kaiju and beside its tail, but not under its body. `side` is positive to the right.
bool InTailReach(const Sim& sim, const Vec3& p, float& side) {
    const MState& M = sim.M;
    const float s = std::sin(M.heading), c = std::cos(M.heading);
    const float dx = p.x - M.pos.x, dz = p.z - M.pos.z;
    side = (c * dx - s * dz) / M.S;
    const float ahead = (s * dx + c * dz) / M.S;
    return ahead > -27 && ahead < -3 && std::abs(side) < 17 && side * side + ahead * ahead > 36;
}

void Swat(Sim& sim) {
    KaijuMoves::Idle& idle = sim.kaiju.moves->idle;
    bool hit = false;
    for (std::size_t i = 0; i < sim.army.units.size(); i++) {
        Unit& u = *sim.army.units[i];
        float side = 0;
        if (!Swattable(u) || !InTailReach(sim, u.pos, side) || side * idle.swishSide <= -6) continue;
        sim.army.DestroyUnit(u);
        hit = true;
    }
    const Vec3 tip = sim.kaiju.ToWorld(9 * idle.swishSide, 2, -19);
    const Vec3 f = sim.kaiju.Fwd();
    const Vec3 vel(12 * f.z * idle.swishSide, 6, -12 * f.x * idle.swishSide);
    sim.props.PropsNear(tip, 7 * sim.M.S, [&](Prop* p) { sim.props.PropImpact(p, tip, vel, false); });
    sim.wreck.FragsNear(tip, 7 * sim.M.S, 4, 4);
    if (!hit) return;
    sim.sound.Sfx("crunch", 0.8f, tip);
    sim.AddShake(0.15f, tip);
}

void UpdateSwish(Sim& sim, float dt) {
    KaijuMoves::Idle& idle = sim.kaiju.moves->idle;
    const MState& M = sim.M;
    idle.swishCd -= dt;
    if (idle.swishT >= 0) {
        idle.swishT += dt;
        if (idle.swishT >= SWISH_HIT && !idle.swishHit) {
            idle.swishHit = true;
            Swat(sim);
        }
        if (idle.swishT >= SWISH_T) {
            idle.swishT = -1;
            idle.swishCd = SWISH_CD;
        }
        return;
    }
    if (sim.G.state != GS::Play || !M.alive || M.act != Act::None || M.breath || M.airY > 0 || idle.swishCd > 0) return;
    if ((idle.swishCheck -= dt) > 0) return;
    idle.swishCheck = 0.15f;
    for (const auto& u : sim.army.units) {
        float side = 0;
        if (!Swattable(*u) || !InTailReach(sim, u->pos, side)) continue;
        idle.swishT = 0;
        idle.swishHit = false;
        if (std::abs(side) < 1) side = sim.kaiju.Whim(-1, 1);  // right behind it
        idle.swishSide = side < 0 ? -1.0f : 1.0f;
        sim.sound.Sfx("whoosh", 0.7f, sim.kaiju.ToWorld(0, 5, -14));
        return;
    }
}

void UpdateRipple(Sim& sim, float dt) {
    constexpr float LENGTH = 1.1f;
    sim.kaiju.rippleT += dt;
    if (sim.kaiju.rippleT >= LENGTH) return sim.kaiju.EndRipple();
    const float band = sim.kaiju.rippleT / LENGTH * 1.4f - 0.2f;
    for (const KaijuRigParts::Glowing& plate : sim.kaiju.plates) {
        MeshRenderer* renderer = plate.renderer.Get();
        if (!renderer) continue;
        const float g = (band - plate.order) / 0.12f;
        renderer->values.Set("_Emis",
                             Vec4(Col::Mul(sim.kaiju.plateEmis, 1.6f * std::exp(-g * g) + sim.kaiju.plateBase)));
    }
}

// In cold air one sees its breath.
void Exhale(Sim& sim) {
    const Node* mouth = sim.kaiju.mouth.Get();
    const MState& M = sim.M;
    if (!mouth || M.breath || sim.G.state == GS::Escape) return;
    const Vec3 p = mouth->Position();
    if (sim.city.RegionKey() == "alpine" || Tod::Now().night > 0.55f) {
        static const Color vapour = Col::Hex("#e8eef4");
        for (int i = 0; i < 3; i++) {
            const Vec3 at = p + Vec3(Any(-0.8f, 0.8f), 0.5f, Any(-0.8f, 0.8f));
            const Vec3 v(5 * std::sin(M.heading) + Any(-1.5f, 1.5f), 1 + Any(0, 1),
                         5 * std::cos(M.heading) + Any(-1.5f, 1.5f));
            sim.fx.Puff(at.x, at.y, at.z, v.x, v.y, v.z, 1.1f * M.S, Any(1.4f, 2.2f), vapour,
                        {.drag = 1.4f, .lift = 0.5f, .grow = 0.8f});
        }
    }
    KaijuMoves::Life& life = sim.kaiju.moves->life;
    if (sim.kaiju.moves->idle.idleW <= 0.6f || life.exhaleCd > 0 || !Playing(sim)) return;
    life.exhaleCd = sim.kaiju.Whim(9, 16);
    sim.sound.Sfx("exhale", 0.5f, p);
}

// Drops fall from the body as it dries.
void Drip(Sim& sim, float dt) {
    const MState& M = sim.M;
    const float root = std::sqrt(M.S);
    float due = 40 * M.wet * dt * root;
    for (int i = 0; i < 4 && due > Cosmetic::Value(); i++, due -= 1) {
        const int ball = Cosmetic::Int(0, 5);
        const Vec3 d = Normalized(Cosmetic::InBall());
        Vec3 p = sim.kaiju.MW[ball] + d * (0.9f * Kaiju::MS[ball].w * M.S);
        p.y = std::max(p.y, M.y + 1);
        const Vec3 v(Any(-1, 1), Any(-3, 0), Any(-1, 1));
        sim.fx.dust->Spawn(p, v, Any(0.5f, 1) * root, Any(0.5f, 0.9f), C::spray,
                           {.grow = 3, .alpha = 0.55f, .drag = 0.3f, .gravity = -26});
    }
}

}  // namespace

void Kaiju::UpdateIdle(float dt, float push) {
    MState& M = sim.M;
    KaijuMoves& own = *moves;
    KaijuMoves::Idle& idle = own.idle;
    const bool idling = Playing(sim) && push < 0.12f && M.alive && M.act == Act::None && !M.breath && M.airY <= 0 &&
                        M.speed < 1.5f && idle.swishT < 0 && !sim.gear.ArmAiming();
    M.idleT = idling ? M.idleT + dt : 0;
    idle.idleW += M3::Damp(4, dt) * (M3::SmoothStep(1.2f, 2.6f, M.idleT) - idle.idleW);

    const float w = idle.idleW, breath = std::sin(1.15f * M.clock);
    own._base[Ch::aL] -= 0.05f * breath * w;
    own._base[Ch::aR] -= 0.05f * breath * w;
    own._base[Ch::roll] = 0.028f * w * std::sin(0.47f * M.clock);
    own._base[Ch::tp] = 0.03f * breath * w;
    own._base[Ch::hy] = (0.08f * std::sin(0.94f * M.clock) - 0.12f) * w;

    Gaze(sim, dt);
    if (w > 0.95f && M.idleT > idle.idleMoveAt) NextMove(sim);

    float bend = 0;  // of a flex of its arms
    if (!idling) {
        idle.flexT = idle.shakeT = -1;
    } else if (idle.flexT >= 0) {
        idle.flexT += dt;
        bend = Hump(idle.flexT, 1.1f);
        if (idle.flexT >= 1.1f) idle.flexT = -1;
    }
    own._base[Ch::aL] -= 0.4f * bend;
    own._base[Ch::aR] -= 0.4f * bend;
    own._base[Ch::eL] = own._base[Ch::eR] = POSE0[Ch::eL] - 0.6f * bend;
    if (idle.shakeT >= 0 && (idle.shakeT += dt) >= 0.9f) idle.shakeT = -1;
    UpdateSwish(sim, dt);
}

void Kaiju::UpdateLife(float dt) {
    MState& M = sim.M;
    KaijuMoves::Life& life = moves->life;
    if (life.flinchT >= 0 && (life.flinchT += dt) >= 1) life.flinchT = -1;
    if (life.alertT > 0) life.alertT -= dt;

    const bool wading = sim.fx.KaijuWet() && M.airY <= 0;
    M.wet = wading ? 1 : std::max(0.0f, M.wet - dt / 7);
    Globals::Set("_VantKaijuWet", M.wet);
    if (!wading && M.wet > 0.05f && M.alive && sim.G.state != GS::Escape) Drip(sim, dt);

    auto cycle = [&] { return std::floor(life.breathPh / M3::TAU + 0.25f); };
    const float before = cycle();
    life.breathPh += 1.15f * dt;
    if (M.alive && cycle() != before) Exhale(sim);
    life.exhaleCd -= dt;
}

void Kaiju::ApplyIdle(float dt) {
    const MState& M = sim.M;
    KaijuMoves::Idle& idle = moves->idle;
    if (idle.blinkT < 0 && M.clock >= idle.blinkAt) {
        idle.blinkT = 0;
        idle.blinkAt = M.clock + (Cosmetic::Value() < 0.2f ? 0.3f : Any(2.5f, 6));
    }
    float lid = 1;
    if (idle.blinkT >= 0) {
        idle.blinkT += dt;
        lid = 1 - 0.9f * Hump(idle.blinkT, 0.15f);
        if (idle.blinkT >= 0.15f) idle.blinkT = -1;
    }
    for (const Ref<Node>& eye : eyes)
        if (Node* node = eye.Get()) node->SetLocalScale({node->LocalScale().x, 0.26f * lid, node->LocalScale().z});
    const float glow = 1 + 1.2f * Tod::Now().night + 1.6f * moves->rage.rageGlow + MarkEyes();
    if (eyeMat) eyeMat->Set("_Emis", Vec4(Col::Mul(eyeEmis, glow)));
    if (rippleT >= 0) UpdateRipple(sim, dt);
}

void Kaiju::EndRipple() {
    if (rippleT < 0) return;
    rippleT = -1;
    for (const KaijuRigParts::Glowing& plate : plates)
        if (MeshRenderer* renderer = plate.renderer.Get()) renderer->values.Remove("_Emis");
}

float Kaiju::Whim(float a, float b) {
    uint64_t& chance = moves->idle.chance;
    if (chance == 0) chance = R::State().first;  // every run has whims of its own
    return M3::Lerp(a, b, static_cast<float>(R::SplitMix(chance) >> 40) * 0x1p-24f);
}

float Kaiju::IdleShake() const {
    const float t = moves->idle.shakeT;
    return t < 0 ? 0 : (1 - t / 0.9f) * 0.2f * std::sin(24 * t);
}

float Kaiju::PlateGlow() const { return Tod::Now().night * (0.2f + 0.08f * std::sin(1.2f * sim.M.clock)) + 0.12f; }

float Kaiju::TailExtra(int segment) const {
    if (segment == 0) return 0;
    const KaijuMoves::Idle& idle = moves->idle;
    const float wag = 0.035f * idle.idleW * std::sin(0.7f * sim.M.clock - 0.4f * static_cast<float>(segment));
    if (idle.swishT < 0) return wag;
    const float t = idle.swishT;  // it draws back, strikes and returns
    const float e = t < 0.1f   ? -0.35f * t / 0.1f
                    : t < 0.3f ? -0.35f + 1.35f * Ease::OutC((t - 0.1f) / 0.2f)
                               : 1 - Ease::InOutS((t - 0.3f) / 0.3f);
    return wag - 0.075f * idle.swishSide * e;
}

}  // namespace vantorel
