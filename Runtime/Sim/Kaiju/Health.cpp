// The kaiju as a target: the spheres of its body, hurt, healing and death.
#include <algorithm>
#include <cmath>

#include "Engine/Material.h"
#include "Runtime/App/R.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Meta/Difficulty.h"
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

namespace {

constexpr float FALL_T = 2.4f;  // from death to the ground

// Its limbs hang as it falls to that side; `w` is the share of its way. It stands until it has lost its balance.
void GoLimp(Sim& sim, float dt, float w, float side) {
    float k = M3::Damp(2.5f, dt);
    auto to = [&](Joint& joint, float x, float y) {
        joint.x += (x - joint.x) * k;
        joint.y += (y - joint.y) * k;
        joint.Apply();
    };
    to(sim.torso, 0.2f, 0);
    to(sim.neck, 0, 0);
    to(sim.head, 0.15f, 0);
    to(sim.jaw, 0.5f * sim.rig.jawScale, 0);
    to(sim.tailRoot, -0.1f, 0);
    for (BodyState::ArmJoints& arm : sim.arms) {
        to(arm.shoulder, -0.3f, 0);
        to(arm.elbow, -0.5f, 0);
    }
    k = M3::Damp(5, dt) * M3::SmoothStep(0.4f, 0.8f, w);
    for (BodyState::LegJoints& leg : sim.legs) {
        const bool above = static_cast<float>(leg.side) == side;
        to(leg.hip, above ? -0.75f : -0.3f, 0);
        to(leg.knee, above ? 1.1f : 0.6f, 0);
    }
}

}  // namespace

Vec3 Sim::ToWorld(float x, float y, float z) const {
    const float s = std::sin(M.heading), c = std::cos(M.heading);
    return {M.pos.x + M.S * (c * x + s * z), M.S * y + M.y, M.pos.z + M.S * (c * z - s * x)};
}

void Sim::UpdateMonsterSpheres() {
    for (std::size_t i = 0; i < MS.size(); i++) MW[i] = ToWorld(MS[i].x, MS[i].y, MS[i].z);
}

bool Sim::MonsterHit(const Vec3& p, float pad) const {
    for (std::size_t i = 0; i < MS.size(); i++) {
        const Vec3 d = p - MW[i];
        const float reach = MS[i].w * M.S + pad;
        if (glm::dot(d, d) < reach * reach) return true;
    }
    return false;
}

void Sim::Hurt(float d, const Vec3& from) {
    hurtFrom = from;
    Hurt(d);
    hurtFrom.reset();
}

void Sim::Hurt(float d) {
    if (!M.alive || G.state != GS::Play || BossCut() || invulnT > 0 || duelPlay) return;
    const float deflect = kit.Perk(Stat::Armor, Kit::PERK2) ? 0.3f : kit.Perk(Stat::Armor, Kit::PERK1) ? 0.15f : 0;
    if (deflect > 0 && R::Chance(deflect)) {
        static const Color ArmorSpark = Col::Hex("#ffe7a0");
        SpawnBits(Chest(), 5, ArmorSpark, 9);
        FireBurst(Chest(), 1.5f, 3);
        Sfx("crunch", 0.35f, Chest());
        return;
    }
    const float dmg = city.def.hurt * HurtMul() * Difficulty::Scale(city.def) * (1 + (G.pressure - 1) / 2) * d /
                      (0.45f * M.S + 0.55f);
    M.hp = std::max(0.0f, M.hp - dmg);
    M.flash = std::min(1.0f, M.flash + 0.25f + 0.08f * dmg);
    if (shadowHp > 0) {
        shadowHp -= dmg / shadowBite;
        if (shadowHp <= 0) shadowScore = G.damage;
    }
    Flinch(dmg);
    Sfx("hit", std::clamp(0.45f + dmg / 6, 0.45f, 1.0f));  // under steady fire it would be a drum
    if (M.hp <= 0) Die();
}

void Sim::Heal(float amount) {
    M.hp = std::min(100.0f, M.hp + amount);
    if (shadowHp > 0) shadowHp = std::min(100.0f, shadowHp + amount);
}

void Sim::Flinch(float d) {
    KaijuMoves::Life& life = moves->life;
    if (d < 1.2f || (life.flinchT >= 0 && life.flinchT < 0.3f)) return;
    const Vec3 from = hurtFrom ? *hurtFrom : ToWorld(Whim(*this, -10, 10), 20, 30);
    const Vec3 to = from - M.pos;
    const float s = std::sin(M.heading), c = std::cos(M.heading);
    const float side = c * to.x - s * to.z, front = s * to.x + c * to.z;
    const float length = std::max(M3::Hypot(side, front), 0.01f);
    life.flinchSide = side / length;
    life.flinchFront = front / length;
    life.flinchK = std::clamp(d / 7, 0.0f, 1.0f);
    life.flinchT = 0;
    if (M.breath) return;
    life.alertT = 1.5f;
    life.alertAt = from;
}

float FlinchW(const Sim& sim) {
    const KaijuMoves::Life& life = sim.moves->life;
    if (life.flinchT < 0) return 0;
    return life.flinchK * (life.flinchT < 0.06f ? life.flinchT / 0.06f : std::exp((0.06f - life.flinchT) / 0.16f));
}

void Sim::Die() {
    M.alive = false;
    M.breath = false;
    M.deadT = 0;
    beamWant = false;
    HideBeam(false);
    EndRipple(*this);
    if (duelRec) duelRec->deathT = duelTr;
    Sfx("roar", 0.9f);
    G.state = GS::Dying;
}

float LieY(float roll, float S) {
    const float w2 = roll * roll / (1.45f * 1.45f);  // 1 when it lies
    return S * (6.4f * std::sin(std::abs(roll)) - 2.5f * w2);
}

void FallDead(Sim& sim, float dt) {
    MState& M = sim.M;
    M.deadT += dt;
    const float w = std::clamp(M.deadT / FALL_T, 0.0f, 1.0f);
    const float side = M.swipeSide >= 1 ? 1.0f : -1.0f;

    // Killed in a leap, it falls out of the air.
    const float ground = sim.KaijuGround() + sim.city.RimY(M.pos.x, M.pos.z);
    float& down = sim.moves->life.fallV;
    down = M.y > ground ? down + 24 * dt : 0;
    M.y = std::max(ground, M.y - down * dt);
    M.airY = M.y - ground;

    GoLimp(sim, dt, w, side);
    sim.monRoot.z = 1.45f * w * w * side;
    sim.monRoot.Apply();
    if (Node* body = sim.monster.Get()) {
        const Vec3 at = body->Position();
        body->SetPosition({at.x, M.y + LieY(sim.monRoot.z, M.S), at.z});
    }
    if (sim.plateMat) sim.plateMat->Set("_Emis", Col::Mul(sim.plateEmis, 0.12f * (1 - w)));
    if (w < 1 || M.fell) return;

    M.fell = true;
    const Vec3 p = sim.ToWorld(-14 * side, 2, 0);
    sim.DustBurst(p, 14, 30);
    sim.AddShake(0.9f, p);
    sim.Sfx("bigboom", 1, p);
    sim.Explode(p, 9 * M.S, 16);
}

}  // namespace vantorel
