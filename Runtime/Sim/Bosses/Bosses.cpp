// The life of a boss: it comes, is hit, staggers and dies.
#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "Engine/Cosmetic.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float STAGGER_MUL = 2;
constexpr int STAGGERING = -2, DYING = -3;  // as acts, for its pose
constexpr float BOSS_PORTAL_DELAY = 2.4f;
constexpr float SHOVE_SPEED = 60;

const BossType& TypeOf(const Boss& b) {
    static constexpr const BossType* TYPES[] = {&MECH, &MECH, &BATTLESHIP, &COLOSSUS, &TRAIN, &RIVAL, &LION};
    return *TYPES[static_cast<int>(b.kind)];
}

void Emit(const MaterialRef& m, const Color& color) {
    if (m) m->Set("_Emis", Vec4(color));
}
Color Scaled(const Color& c, float k) { return Color(Vec4(c) * k); }

Vec3 Shorten(const Vec3& v, float most) {
    const float length = glm::length(v);
    most = std::max(most, 0.0f);  // what is left of a step may be a hair below
    return length > most ? v * (most / length) : v;
}

// Moves somebody by what is left of a shove, and then apart, no faster than a body may move.
void Shove(Vec3& pos, Vec3& push, Vec3& apart, float dt) {
    const Vec3 step = Shorten(push, SHOVE_SPEED * dt);
    push -= step;
    pos += step + Shorten(apart, SHOVE_SPEED * dt - glm::length(step));
    apart = Vec3(0);
}

// From anywhere in it. Radius and life are a least and a random share on top.
void Fume(Sim& sim, const Boss& b, float rise, Vec2 radius, Vec2 life) {
    const Vec3 p = BossPoint(b);
    const float vx = 2 * R::Value() - 1;
    const float vz = 2 * R::Value() - 1;
    const float r = radius.x + radius.y * R::Value();
    const float seconds = life.x + life.y * R::Value();
    sim.fx.Puff(p.x, p.y, p.z, vx, rise, vz, r, seconds, C::smokePuff,
                {.c1 = C::smokeFar, .drag = 0.6f, .lift = 1, .wind = 0.3f});
}

void SparksAt(Sim& sim, const Vec3& at) {
    for (int i = 0; i < 6; i++) {
        const float vx = 20 * R::Value() - 10;
        const float vy = 14 * R::Value();
        const float vz = 20 * R::Value() - 10;
        const float size = R::Value() + 1;
        const float life = 0.2f * R::Value() + 0.2f;
        sim.fx.fire->Spawn(at, {vx, vy, vz}, size, life, C::flash, {.grow = 2, .drag = 2, .gravity = -10});
    }
}

// The weak point glows; the boss sways and slumps.
void UpdateStagger(Sim& sim, Boss& b, float dt) {
    b.stagger -= dt;
    const float pulse = 0.5f + 0.5f * std::sin(12 * b.t);
    Emit(b.coreMat, Scaled(Col::Hex("#ffe27a"), 2.2f + 2.4f * pulse));
    if (b.core) b.core->SetLocalScale(b.coreR * (1 + 0.18f * pulse));
    Emit(b.glowMat, Scaled(b.glowEmis, 0.4f + 0.6f * pulse));
    if (TypeOf(b).stagger) TypeOf(b).stagger(b);
    if (b.kind == BossKind::Lion) b.pos.y = std::max(0.0f, b.pos.y - 30 * dt);

    if (const auto room = TypeOf(b).room)
        KeepApart(sim, b, room(sim, b) * (b.kind == BossKind::Lion ? 1 : 0.6f));
    else
        KeepOutOfSpheres(sim, b);

    const bool over = b.stagger <= 0;
    if (b.kind != BossKind::Train) {
        const float slump = 7 * std::min(1.0f, 3 * b.stagger) * std::min(1.0f, 4 * (b.staggerMax - b.stagger));
        const Quat tilt =
            over ? Quat(1, 0, 0, 0) : EulerDegrees(1.2f * std::sin(7 * b.t) + slump, 0, 3 * std::sin(7 * b.t));
        const float height = b.feet > 0 ? Wading(b, dt).y : b.root->Position().y;
        PlaceRoot(b, {b.pos.x, height, b.pos.z}, Yaw(b.heading) * tilt);
    }
    if (R::Chance(6 * dt)) Fume(sim, b, 4, {1.5f, 1}, {1.5f, 1});
    if (!over) return;
    b.stagger = 0;
    if (b.core) b.core->SetActive(false);
    Emit(b.glowMat, b.glowEmis);
}

// What is left is charcoal, and the way out opens soon.
void End(Sim& sim, Boss& b) {
    b.dead = true;
    b.deadT = 0;
    const Vec3 c = b.kind == BossKind::Train ? b.pos + Vec3(0, 4, 0) : sim.bosses.BossCenter(), g(c.x, 1, c.z);
    sim.wreck.Explode(g, 16, 22, {});
    sim.fx.DustBurst(g, 18, 40);
    sim.fx.Ring(g, 60, Col::Hex("#ffd9a0"));
    sim.AddShake(1, g);
    sim.CamJolt(2.4f, g);
    sim.sound.Sfx("bigboom", 1, g);
    sim.sound.Sfx("stomp", 1.2f, g);
    if (b.bodyMat) b.bodyMat->Set("_Color", Vec4(Col::Hex("#2a2622")));
    b.bodyEmis = {0, 0, 0, 1};
    Emit(b.glowMat, {0, 0, 0, 1});

    const float gain = sim.AddDamage(b.value);
    const std::string name = L::T(b.name);
    sim.Callout(L::F("{0} down <em>+{1}</em>", name, Score::Money(gain)), c + Vec3(0, 10, 0), "big");
    sim.Banner(L::T("The way out is opening"), L::F("{0} destroyed", name));
    sim.G.slow = 1.2f;
    sim.G.slowCd = sim.G.t + 8;
}

void UpdateDeath(Sim& sim, Boss& b, float dt) {
    b.deathT += dt;
    if (b.deathT < 2.2f && R::Chance(9 * dt)) {
        const Vec3 p = BossPoint(b);
        sim.fx.FireBurst(p, 3, 10);
        sim.sound.Sfx("boom", 0.8f, p);
        sim.AddShake(0.12f, p);
        sim.wreck.Explode(p, 3.5f, 6, {.noDust = true, .noUnits = true});
    }
    TypeOf(b).fall(sim, b, Ease::InQ(M3::Clamp((b.deathT - 1.8f) / 1.3f, 0, 1)), dt);
    if (b.deathT >= 3.1f) End(sim, b);
}

}  // namespace

void Bosses::InitBoss() {
    work = std::make_shared<BossWork>();
    work->bossRoot = &Node::Make("Boss", sim.root.Get());
    if (sim.city.def.boss == BossKind::Train) BuildRails(sim);
    if (sim.city.def.boss == BossKind::Lion) InitLion(sim);
}

void Bosses::ResetBoss() {
    if (boss && boss->root) boss->root->DestroyNow();
    boss.reset();
    bossCutT = -1;
    ClearTeles(sim);
    *work = {.bossRoot = work->bossRoot, .statue = work->statue};
}

void Bosses::SpawnBoss(BossKind kind) {
    if (kind == BossKind::None) return;
    static constexpr const char* NODES[] = {"", "Mech", "Battleship", "Colossus", "Train", "Rival", "Lion"};
    ResetBoss();
    boss = std::make_unique<Boss>();
    Boss& b = *boss;
    b.kind = kind;
    b.value = 0.15f * std::pow(10.0f, (sim.city.def.target + 12) / 2);
    b.root = &Grp(*work->bossRoot, NODES[static_cast<int>(kind)]);
    TypeOf(b).build(sim, b);
    b.hp = b.maxHp;

    BeginBossCut(sim);
    if (!BossCut()) sim.Banner(L::T(b.title), L::T(b.name));
    if (sim.M.alive) {
        sim.kaiju.Heal(30);
        sim.fx.Ring({sim.M.pos.x, 0.6f, sim.M.pos.z}, 20 * sim.M.S, Col::Hex("#8dff7a"));
    }
    sim.sound.Sfx("siren", 1);
    sim.sound.Sfx("bigboom", 0.6f);
    if (!BossCut()) sim.sound.Sfx("gong", 1);
    if (kind == BossKind::Train) sim.sound.Sfx("whistle", 1);
    OnBossSpawn(b);
}

void Bosses::UpdateBoss(float dt) {
    UpdateTeles(sim, dt);
    if (!boss) {
        UpdateLionStatue(sim, dt);
        return;
    }
    Boss& b = *boss;
    b.t += dt;
    b.flash = std::max(0.0f, b.flash - 6 * dt);
    Emit(b.bodyMat, Color(glm::mix(Vec4(b.bodyEmis), Vec4(b.flashCol), M3::Clamp(0.55f * b.flash, 0, 1))));
    if (b.dead) {
        b.deadT += dt;
        if (R::Chance(3 * dt)) Fume(sim, b, 3, {2, 1.5f}, {3, 2});
        return;
    }
    const int act = b.dying ? DYING : b.stagger > 0 ? STAGGERING : b.act;
    TakeOver(b, dt, act != std::exchange(b.posed, act));
    if (b.dying) {
        ClearTeles(sim);
        UpdateDeath(sim, b, dt);
        return;
    }
    if (sim.G.state != GS::Play && sim.G.state != GS::Dying) return;
    if (b.stagger > 0)
        UpdateStagger(sim, b, dt);
    else
        TypeOf(b).update(sim, b, dt);
    Shove(sim.M.pos, work->kaijuPush, work->kaijuApart, dt);
    Shove(b.pos, work->bossPush, work->bossApart, dt);
}

int Bosses::BossHit(const Vec3& p, float r, int id, float dmg) {
    if (!BossFight() || (id != 0 && id == boss->lastHitId) || !BossContains(p, r)) return 0;
    boss->lastHitId = id;
    DamageBoss(dmg, p, 1);
    return 1;
}

void Bosses::DamageBoss(float dmg, const Vec3& at, float flash) {
    if (!BossFight()) return;
    Boss& b = *boss;
    b.flash = std::max(b.flash, flash);
    const float d = dmg * (sim.powers.Powered(PU::Fury) ? 1.35f : 1) * (b.stagger > 0 ? STAGGER_MUL : 1);
    b.hp -= d;
    SparksAt(sim, at);
    sim.sound.Sfx("crunch", 0.8f, at);
    sim.sound.Sfx("hit", 0.5f, at);
    sim.AddDamage(d * b.value * 0.002f);
    if (!b.enraged && b.hp < 0.5f * b.maxHp) {
        b.enraged = true;
        sim.Banner(b.kind == BossKind::Mech ? L::T("Laser online") : L::T("It's angry"), L::T(b.name));
    }
    if (b.hp > 0) return;
    b.hp = 0;
    b.dying = true;
    b.deathT = 0;
    HideBossBeam(b);
    if (b.core) b.core->SetActive(false);
    sim.sound.Sfx("groan", 1);
}

void Bosses::StaggerBoss(float seconds, const std::string& callout) {
    if (!BossFight() || boss->act == -1) return;
    Boss& b = *boss;
    const float before = b.stagger;
    b.act = 0;
    b.actT = 0;
    b.stagger = b.staggerMax = std::max(seconds, before);
    b.aim = b.lockAim = Vec3(0);
    HideBossBeam(b);
    if (b.core) b.core->SetActive(true);
    if (before > 0) return;
    sim.Callout(callout, BossCenter() + Vec3(0, 12, 0), "big");
    if (sim.sound.HasSfx("stagger"))
        sim.sound.Sfx("stagger", 1, BossCenter());
    else
        sim.sound.Sfx("groan", 0.9f);
}

bool Bosses::PortalGateOpen() const {
    return sim.city.def.boss == BossKind::None || (boss && boss->dead && boss->deadT >= BOSS_PORTAL_DELAY);
}

bool Bosses::BossContains(const Vec3& p, float pad) const {
    if (!BossFight()) return false;
    for (std::size_t i = 0; i < boss->body.size(); i++) {
        float r;
        const Vec3 away = BossSphere(*boss, i, r) - p;
        if (glm::dot(away, away) < (r + pad) * (r + pad)) return true;
    }
    return false;
}

Vec3 Bosses::BossCenter() const {
    if (!boss || boss->body.empty()) return Vec3(0);
    Vec3 sum(0), nearest(0);
    float least = std::numeric_limits<float>::max(), r;
    for (std::size_t i = 0; i < boss->body.size(); i++) {
        const Vec3 c = BossSphere(*boss, i, r);
        const float d = glm::length(c - sim.M.pos);
        sum += c;
        if (d < least) {
            least = d;
            nearest = c;
        }
    }
    return boss->kind == BossKind::Train ? nearest : sum / static_cast<float>(boss->body.size());
}

std::string Bosses::BossName(BossKind kind) {
    static constexpr const char* NAMES[] = {"",
                                            L::N("military mech"),
                                            L::N("battleship"),
                                            L::N("sand colossus"),
                                            L::N("armoured train"),
                                            L::N("rival kaiju"),
                                            L::N("winged lion")};
    return kind == BossKind::None ? std::string() : L::T(NAMES[static_cast<int>(kind)]);
}

Vec3 BossSphere(const Boss& b, std::size_t i, float& r) {
    const Boss::Sphere& sphere = b.body[i];
    r = sphere.r * b.scale;
    return sphere.node ? sphere.node->PointToWorld(sphere.local) : b.pos;
}

Vec3 BossPoint(const Boss& b) {
    float r;
    const Vec3 c = BossSphere(b, static_cast<std::size_t>(R::Int(static_cast<int>(b.body.size()))), r);
    return c + Cosmetic::InBall() * (0.6f * r);
}

float BossReach(const Sim& sim) {
    if (!sim.bosses.boss || sim.bosses.boss->body.empty()) return 20;
    const Vec3 c = sim.bosses.BossCenter();
    float reach = 0, r;
    for (std::size_t i = 0; i < sim.bosses.boss->body.size(); i++) {
        const float d = glm::length(BossSphere(*sim.bosses.boss, i, r) - c);
        reach = std::max(reach, d + r);
    }
    return M3::Clamp(reach, 8, 80);
}

}  // namespace vantorel
