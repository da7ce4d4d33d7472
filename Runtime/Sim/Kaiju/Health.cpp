// The kaiju as a target: the spheres of its body, hurt, healing and death.
#include <algorithm>
#include <cmath>

#include "Engine/Material.h"
#include "Runtime/App/R.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Meta/Difficulty.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float FALL_T = 2.4f;  // from death to the ground
constexpr float BLOW = 1.2f;    // health that a shell takes, and a bullet doesn't

// The side on which less stands in the way of its fall, else that of its last blow.
int FallSide(const Sim& sim) {
    const auto standing = [&](int side) {
        int met = 0;
        for (int away = 6; away <= 27; away += 3)
            for (const float across : {-4.0f, 4.0f})
                met += sim.wreck.PointInChunk(sim.kaiju.ToWorld(static_cast<float>(-side * away), 4, across));
        return met;
    };
    const int last = sim.M.swipeSide > 0 ? 1 : -1;
    return standing(-last) < standing(last) ? -last : last;
}

// Whatever the falling body meets goes to pieces, however large it is: no leg and no tail ends in a wall.
void CrushInFall(Sim& sim) {
    std::vector<Chunk*> found;
    const auto crush = [&](const Vec3& p, float girth) {
        girth *= sim.M.S;
        for (Chunk* c : sim.wreck.NearStanding(p, girth, 1, found))
            if (Wreck::BoxGap(c, p, 1) < girth) sim.wreck.Shatter(c, 7);
    };
    const Vec3 torso = sim.kaiju.torso.t->Position(), head = sim.kaiju.head.t->Position();
    for (const Vec3& p : {torso, (torso + head) / 2.0f, head}) crush(p, 4);
    for (const BodyState::LegJoints& leg : sim.kaiju.legs)
        for (const Joint* joint : {&leg.hip, &leg.knee, &leg.foot}) crush(joint->t->Position(), 2);
    for (const Joint& joint : sim.kaiju.tail) crush(joint.t->Position(), 1);
}

// Its limbs hang as it falls to that side; `w` is the share of its way. It stands until it has lost its balance.
void GoLimp(Sim& sim, float dt, float w, float side) {
    float k = M3::Damp(2.5f, dt);
    auto to = [&](Joint& joint, float x, float y) {
        joint.x += (x - joint.x) * k;
        joint.y += (y - joint.y) * k;
        joint.Apply();
    };
    to(sim.kaiju.torso, 0.2f, 0);
    to(sim.kaiju.neck, 0, 0);
    to(sim.kaiju.head, 0.15f, 0);
    to(sim.kaiju.jaw, 0.5f * sim.kaiju.rig.jawScale, 0);
    to(sim.kaiju.tailRoot, -0.1f, 0);
    for (BodyState::ArmJoints& arm : sim.kaiju.arms) {
        to(arm.shoulder, -0.3f, 0);
        to(arm.elbow, -0.5f, 0);
    }
    k = M3::Damp(5, dt) * M3::SmoothStep(0.4f, 0.8f, w);
    for (BodyState::LegJoints& leg : sim.kaiju.legs) {
        const bool above = static_cast<float>(leg.side) == side;
        to(leg.hip, above ? -0.75f : -0.3f, 0);
        to(leg.knee, above ? 1.1f : 0.6f, 0);
    }
}

}  // namespace

Vec3 Kaiju::ToWorld(float x, float y, float z) const {
    const float s = std::sin(sim.M.heading), c = std::cos(sim.M.heading);
    return {sim.M.pos.x + sim.M.S * (c * x + s * z), sim.M.S * y + sim.M.y, sim.M.pos.z + sim.M.S * (c * z - s * x)};
}

Vec3 Kaiju::SeenChest() const {
    if (sim.M.alive) return Chest();
    const float roll = monRoot.z;
    return ToWorld(-18 * std::sin(roll), 18 * std::cos(roll) + LieY(roll, 1), 3);
}

void Kaiju::UpdateMonsterSpheres() {
    for (std::size_t i = 0; i < MS.size(); i++) MW[i] = ToWorld(MS[i].x, MS[i].y, MS[i].z);
}

bool Kaiju::MonsterHit(const Vec3& p, float pad) const {
    for (std::size_t i = 0; i < MS.size(); i++) {
        const Vec3 d = p - MW[i];
        const float reach = MS[i].w * sim.M.S + pad;
        if (glm::dot(d, d) < reach * reach) return true;
    }
    return false;
}

void Kaiju::Hurt(float d, const Vec3& from) {
    hurtFrom = from;
    Hurt(d);
    hurtFrom.reset();
}

void Kaiju::Hurt(float d) {
    if (!sim.M.alive || sim.G.state != GS::Play || sim.bosses.BossCut() || sim.goals.invulnT > 0 || sim.duel.duelPlay)
        return;
    const float deflect = sim.kit.Perk(Stat::Armor, Kit::PERK2)   ? 0.3f
                          : sim.kit.Perk(Stat::Armor, Kit::PERK1) ? 0.15f
                                                                  : 0;
    if (deflect > 0 && R::Chance(deflect)) {
        static const Color ArmorSpark = Col::Hex("#ffe7a0");
        sim.fx.SpawnBits(Chest(), 5, ArmorSpark, 9);
        sim.fx.FireBurst(Chest(), 1.5f, 3);
        sim.sound.Sfx("crunch", 0.35f, Chest());
        return;
    }
    const float dmg = sim.city.def.hurt * sim.powers.HurtMul() * Difficulty::Scale(sim.city.def) *
                      (1 + (sim.G.pressure - 1) / 2) * d / (0.45f * sim.M.S + 0.55f);
    sim.M.hp = std::max(0.0f, sim.M.hp - dmg);
    sim.M.flash = std::min(1.0f, sim.M.flash + 0.25f + 0.08f * dmg);
    if (shadowHp > 0) {
        shadowHp -= dmg / shadowBite;
        if (shadowHp <= 0) shadowScore = sim.G.damage;
    }
    Flinch(dmg);
    sim.sound.Sfx(dmg < BLOW ? "hit" : "hurt", 1);
    if (sim.M.hp <= 0) Die();
}

void Kaiju::Heal(float amount) {
    sim.M.hp = std::min(100.0f, sim.M.hp + amount);
    if (shadowHp > 0) shadowHp = std::min(100.0f, shadowHp + amount);
}

void Kaiju::Flinch(float d) {
    KaijuMoves::Life& life = moves->life;
    if (d < BLOW || (life.flinchT >= 0 && life.flinchT < 0.3f)) return;
    const Vec3 from = hurtFrom ? *hurtFrom : ToWorld(Whim(-10, 10), 20, 30);
    const Vec3 to = from - sim.M.pos;
    const float s = std::sin(sim.M.heading), c = std::cos(sim.M.heading);
    const float side = c * to.x - s * to.z, front = s * to.x + c * to.z;
    const float length = std::max(M3::Hypot(side, front), 0.01f);
    life.flinchSide = side / length;
    life.flinchFront = front / length;
    life.flinchK = std::clamp(d / 7, 0.0f, 1.0f);
    life.flinchT = 0;
    if (sim.M.breath) return;
    life.alertT = 1.5f;
    life.alertAt = from;
}

float Kaiju::FlinchW() const {
    const KaijuMoves::Life& life = moves->life;
    if (life.flinchT < 0) return 0;
    return life.flinchK * (life.flinchT < 0.06f ? life.flinchT / 0.06f : std::exp((0.06f - life.flinchT) / 0.16f));
}

void Kaiju::Die() {
    sim.M.alive = false;
    sim.M.breath = false;
    sim.M.deadT = 0;
    sim.M.fallSide = FallSide(sim);
    beamWant = false;
    sim.fx.HideBeam(false);
    EndRipple();
    if (sim.duel.duelRec) sim.duel.duelRec->deathT = sim.duel.duelTr;
    sim.sound.Sfx("roar", 0.9f);
    sim.G.state = GS::Dying;
}

float LieY(float roll, float S) {
    const float w2 = roll * roll / (1.45f * 1.45f);  // 1 when it lies
    return S * (6.4f * std::sin(std::abs(roll)) - 2.5f * w2);
}

void Kaiju::FallDead(float dt) {
    MState& M = sim.M;
    M.deadT += dt;
    const float w = std::clamp(M.deadT / FALL_T, 0.0f, 1.0f);
    const auto side = static_cast<float>(M.fallSide);

    // Killed in a leap, it falls out of the air.
    const float ground = sim.fx.KaijuGround() + sim.city.RimY(M.pos.x, M.pos.z);
    float& down = moves->life.fallV;
    down = M.y > ground ? down + 24 * dt : 0;
    M.y = std::max(ground, M.y - down * dt);
    M.airY = M.y - ground;

    GoLimp(sim, dt, w, side);
    monRoot.z = 1.45f * w * w * side;
    monRoot.Apply();
    if (Node* body = monster.Get()) {
        const Vec3 at = body->Position();
        body->SetPosition({at.x, M.y + LieY(monRoot.z, M.S), at.z});
    }
    if (plateMat) plateMat->Set("_Emis", Col::Mul(plateEmis, 0.12f * (1 - w)));
    if (eyeMat) eyeMat->Set("_Emis", Col::Mul(eyeEmis, 1 - w));
    if (M.fell) return;
    if (w > 0.3f) CrushInFall(sim);
    if (w < 1) return;

    M.fell = true;
    const Vec3 p = ToWorld(-14 * side, 2, 0);
    sim.fx.DustBurst(p, 14, 30);
    sim.AddShake(0.9f, p);
    sim.sound.Sfx("bigboom", 1, p);
    sim.wreck.Explode(p, 9 * M.S, 16);
}

}  // namespace vantorel
