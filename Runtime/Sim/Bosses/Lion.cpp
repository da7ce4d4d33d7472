// The winged lion: it circles, dives and fights on the ground for a while before it takes off again. Who hurts it
// enough in the air brings it down, and opens its weak point.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Bosses/LionRig.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

enum Act { Waking = -1, Circling = 0, Diving = 1, Grounded = 2, Rising = 3, Gale = 4, Falling = 5 };

constexpr float WIND_UP = 1.2f;  // of dive and gale

float Room(const Sim& sim, const Boss& b) { return 12 * b.scale + 6 * sim.M.S; }
float Cruise(const Sim& sim) { return 14 * sim.M.S + 30; }
Vec3 Up(float y) { return {0, y, 0}; }
void Ease01(float& value, float goal, float rate, float dt) { value += (goal - value) * M3::Damp(rate, dt); }
void TurnTo(Boss& b, float heading, float rate, float dt) {
    b.heading += M3::Damp(rate, dt) * M3::WrapA(heading - b.heading);
}

void SetAct(Boss& b, int act) {
    b.act = act;
    b.actT = 0;
}

void Voice(Sim& sim, float volume, const std::optional<Vec3>& at) {
    sim.sound.Sfx(sim.sound.HasSfx("lionroar") ? "lionroar" : "roar", volume, at);
}

void SplashOrDust(Sim& sim, const Vec3& at, float splash, float strength, float dust, int puffs) {
    if (W::InWater(at.x, at.z))
        sim.fx.Splash(at, splash, strength, true);
    else
        sim.fx.DustBurst({at.x, 0.5f, at.z}, dust, puffs);
}

// --- It wakes

void TakeOwnMaterials(Boss& b, Node& node) {
    if (auto* renderer = node.Get<MeshRenderer>()) {
        if (renderer->material == LionRig::Bronze()) renderer->material = b.bodyMat;
        if (renderer->material == LionRig::Eyes()) renderer->material = b.glowMat;
    }
    for (const auto& child : node.Children()) TakeOwnMaterials(b, *child);
}

void Build(Sim& sim, Boss& b) {
    b.name = L::N("Winged lion");
    b.title = L::N("The lion wakes");
    b.maxHp = 320;
    auto data = std::make_shared<LionData>();
    LionData& d = *data;
    static_cast<LionRig&>(d) = LionRig::Build(sim, *b.root);
    b.data = data;
    d.lastHp = b.maxHp;
    b.bodyMat = Own(LionRig::Bronze());
    b.glowMat = Own(LionRig::Eyes());
    TakeOwnMaterials(b, *b.root);
    b.flashCol = {1, 0.85f, 0.55f, 1};
    b.glowEmis = Color(Vec4(Col::Hex("#ffcf5a")) * 2.2f);
    b.scale = 1 + 0.3f * sim.M.S;
    b.feet = 3 * b.scale;
    b.body = {{d.body, {0, 0.3f, 0}, 6.2f},    {d.body, {0, 1.2f, 5}, 5},    {d.body, {0, 0.6f, -5}, 4.6f},
              {d.head, {0, 1.2f, 3.4f}, 4.2f}, {d.wingL, {-6, 0, -1}, 4.4f}, {d.wingR, {6, 0, -1}, 4.4f},
              {d.legs[0], {0, -4, 0}, 2.6f},   {d.legs[1], {0, -4, 0}, 2.6f}};
    MakeCore(sim, b, *d.body, {0, -2, 8.6f}, 2.6f);

    b.act = Waking;
    const std::shared_ptr<LionStatue>& statue = sim.bosses.work->statue;
    if (statue && statue->node) {
        b.pos = statue->node->Position();
        d.onStatue = true;
        d.perched = !statue->fell;
        if (statue->fell) {
            b.heading = Toward(b.pos, sim.M.pos);
            b.pos.y = std::max(b.pos.y, 0.0f);
        }
        statue->node->DestroyNow();
        d.grow = true;
        b.root->SetLocalScale(LION_STATUE);
    } else {
        b.pos = {sim.M.pos.x + 80 * R::Value() - 40, 70, std::min(sim.city.bz1 - 10, sim.M.pos.z + 170)};
        b.heading = Toward(b.pos, sim.M.pos);
        b.root->SetLocalScale(b.scale);
    }
    d.PoseStill();
    d.start = b.pos;
    b.root->SetPose(b.pos, Yaw(b.heading));
}

// Flies toward a point, and leans as it turns.
void Steer(Boss& b, LionData& d, const Vec3& want, float speed, float dt) {
    Vec3 wish = 1.4f * (want - b.pos);
    if (glm::length(wish) > speed) wish = Normalized(wish) * speed;
    d.vel += (wish - d.vel) * M3::Damp(2.2f, dt);
    b.pos += d.vel * dt;
    if (M3::Hypot(d.vel.x, d.vel.z) > 2) {
        const float off = M3::WrapA(std::atan2(d.vel.x, d.vel.z) - b.heading);
        b.heading += M3::Damp(2.5f, dt) * off;
        Ease01(d.bank, M3::Clamp(-60 * off, -35, 35), 3, dt);
    }
    Ease01(d.pitch, M3::Clamp(-1.6f * d.vel.y, -30, 30), 3, dt);
}

void StartCircle(const Sim& sim, Boss& b, LionData& d) {
    SetAct(b, Circling);
    d.orbit = std::atan2(b.pos.z - sim.M.pos.z, b.pos.x - sim.M.pos.x);
}

// The statue's eyes light up; it roars, grows and climbs straight up.
void Wake(Sim& sim, Boss& b, LionData& d, float dt) {
    const float before = b.actT;
    b.actT += dt;
    const float t = b.actT;
    b.glowMat->Set("_Emis", Vec4(b.glowEmis) * M3::Clamp01(t / 0.8f));
    if (d.grow) {
        const float u = M3::Clamp01(t / 1.8f);
        b.root->SetLocalScale(M3::Lerp(LION_STATUE, b.scale, M3::Clamp01(Ease::InOutS(u))));
        d.grow = u < 1;
    }
    if (!d.onStatue) {  // from afar
        d.flap += 6 * dt;
        if (before == 0) Voice(sim, 1.2f, {});
        Steer(b, d, InBounds(sim, {sim.M.pos.x, Cruise(sim), sim.M.pos.z + 60}, 12), 44, dt);
        if (t >= 3) StartCircle(sim, b, d);
        return;
    }
    constexpr float LIFT = 1.6f;
    if (before < 1 && t >= 1) {
        Voice(sim, 1.2f, b.pos);
        sim.AddShake(0.5f, b.pos);
        sim.CamJolt(1.2f, b.pos);
    }
    if (t < LIFT) return;
    if (before < LIFT && d.perched) {
        sim.fx.DustBurst(d.start, 10, 12);
        sim.sound.Sfx("whoosh", 1.2f, b.pos);
    }
    d.flap += 8 * dt;
    const float m = M3::Clamp01((t - LIFT) / 1.6f);
    const Vec3 above = d.start + Up((Cruise(sim) - d.start.y) * Ease::OutQ(m));
    const Vec3 toward = above + 0.35f * M3::Flat(sim.M.pos - d.start);
    b.pos = glm::mix(above, InBounds(sim, toward, 12), M3::Clamp01(Ease::InOutS(m)));
    TurnTo(b, Toward(b.pos, sim.M.pos), 2, dt);
    if (t >= 3.2f) StartCircle(sim, b, d);
}

// --- In the air

void StartDive(Sim& sim, Boss& b, LionData& d) {
    SetAct(b, Diving);
    d.hit = false;
    const Vec3 lead = M3::Flat(sim.M.pos + 0.6f * sim.M.vel);
    Vec3 way = lead - M3::Flat(b.pos);
    if (glm::length(way) < 1) way = M3::Forward(b.heading);
    b.to = InBounds(sim, lead + 36.0f * Normalized(way), 12);
    b.from = b.pos;
    TeleLine(sim, M3::Flat(b.from), b.to, 6 * sim.M.S + 3, WIND_UP, 0);
    Voice(sim, 1, b.pos);
    sim.sound.Sfx("warn", 0.6f);
}

void Circle(Sim& sim, Boss& b, LionData& d, float dk, float dt) {
    if (b.pos.y < 8) return SetAct(b, Rising);
    const Vec3& k = sim.M.pos;
    d.orbit += b.Fury() * 0.32f * d.dir * dt;
    const float radius = 58 + 12 * std::sin(0.37f * b.t), height = Cruise(sim) + 5 * std::sin(0.6f * b.t);
    const Vec3 goal(k.x + radius * std::cos(d.orbit), height, k.z + radius * std::sin(d.orbit));
    Steer(b, d, InBounds(sim, goal, 12), 30 * b.Fury(), dt);
    d.flap += 5.2f * dt;
    if (!Engaged(sim)) return;
    if (d.diveCd <= 0)
        StartDive(sim, b, d);
    else if (b.enraged && dk < 140 && d.galeCd <= 0) {
        SetAct(b, Gale);
        d.hit = false;
    }
}

void StrikeInPassing(Sim& sim, Boss& b, LionData& d, float height) {
    const Vec3 k = sim.M.pos;
    const float S = sim.M.S;
    if (d.hit || !Engaged(sim) || height >= 26 * S || M3::GroundDistance(b.pos, k) >= 10 * S + 3) return;
    d.hit = true;
    sim.kaiju.Hurt(13, b.pos);
    sim.CamJolt(2, sim.kaiju.Chest());
    sim.AddShake(0.8f, k);
    sim.sound.Sfx("crunch", 1.2f, k);
    const Vec3 ahead = M3::Forward(b.heading), right(ahead.z, 0, -ahead.x);
    PushKaiju(sim, 5.0f * ahead + (glm::dot(right, k - b.pos) >= 0 ? 7.0f : -7.0f) * right);
}

void LandDive(Sim& sim, Boss& b, LionData& d) {
    const float k = b.scale;
    b.pos.y = 0;
    sim.wreck.Shockwave(b.pos, 18 * k, 0.9f, NextHit(sim), 10 * k);
    sim.AddShake(0.7f, b.pos);
    SplashOrDust(sim, b.pos, 14 * k, 1.3f, 16 * k, 30);
    sim.sound.Sfx("stomp", 1.2f, b.pos);
    sim.sound.Sfx("bigboom", 0.5f, b.pos);
    SetAct(b, Grounded);
    d.swing = -1;
    d.bank = d.pitch = 0;
    d.groundT = (b.enraged ? 3.5f : 5.0f) + 1.5f * R::Value();
    d.vel = Vec3(0);
    d.pounceCd = 1.2f;
    d.clawCd = 0.6f;
}

void Dive(Sim& sim, Boss& b, LionData& d, float dt) {
    const float k = b.scale;
    b.actT += dt;
    if (M3::GroundDistance(b.from, b.to) > 1) TurnTo(b, Toward(b.from, b.to), 6, dt);
    const Vec3 ahead = M3::Forward(b.heading);
    if (b.actT < WIND_UP) {  // up and back
        b.pos += (b.from + Up(6) - 6.0f * ahead - b.pos) * M3::Damp(3, dt);
        d.flap += 3 * dt;
        Ease01(d.pitch, -20, 4, dt);
        Ease01(d.bank, 0, 4, dt);
        return;
    }
    if (b.actT - dt < WIND_UP) TakeOver(b, dt, true);  // its wings go back
    const float e = M3::Clamp01((b.actT - WIND_UP) / 0.95f), top = b.from.y + 6;
    const float height = e <= 0.85f ? M3::Lerp(top, 7 * k, M3::Clamp01(Ease::OutQ(std::min(1.0f, 1.6f * e))))
                                    : 7 * k * (1 - M3::Clamp01((e - 0.85f) / 0.15f));
    const Vec3 before = b.pos;
    b.pos = glm::mix(M3::Flat(b.from), M3::Flat(b.to), e) + Up(height);
    d.vel = (b.pos - before) / std::max(dt, 0.0001f);
    d.flap = M3::PI / 2;
    Ease01(d.pitch, 24, 6, dt);

    b.crushT -= dt;
    if (b.crushT <= 0 && height < 30) {
        b.crushT = 0.07f;
        sim.wreck.HitSphere(b.pos + 4 * k * ahead - Up(3 * k), 8 * k, 24.0f * ahead - Up(6), NextHit(sim),
                            {.shatter = 0.5f});
    }
    StrikeInPassing(sim, b, d, height);
    if (e >= 1) LandDive(sim, b, d);
}

// A storm along a lane blows the kaiju away.
void Blow(Sim& sim, Boss& b, LionData& d, const Vec3& toK, float dk, float dt) {
    const bool first = b.actT == 0;
    b.actT += dt;
    const Vec3& k = sim.M.pos;
    const Vec3 hover = k - 50.0f * toK / std::max(dk, 1.0f);
    Steer(b, d, InBounds(sim, {hover.x, 8 * sim.M.S + 20, hover.z}, 12), 26, dt);
    TurnTo(b, std::atan2(toK.x, toK.z), 4, dt);
    d.flap += (b.actT < WIND_UP ? 4.0f : 12.0f) * dt;
    if (first) {
        b.from = M3::Flat(b.pos);
        b.to = InBounds(sim, b.from + 130.0f * (dk > 1 ? toK / dk : M3::Forward(b.heading)), 12);
        TeleLine(sim, b.from, b.to, 3 * sim.M.S + 12, WIND_UP, 0);
        Voice(sim, 1, b.pos);
    }
    if (b.actT > WIND_UP && b.actT < 2.4f) {
        const Vec3 g = Normalized(b.to - b.from);
        const Vec3 across(g.z, 0, -g.x);
        for (int i = 0; i < 7; i++) {
            const float along = 120 * R::Value();
            const float side = (2 * R::Value() - 1) * (3 * sim.M.S + 9);
            const float y = 20 * R::Value() + 1;
            const float size = 4 * R::Value() + 5;
            const Vec3 p = b.from + along * g + side * across, v = 60.0f * g;
            sim.fx.dust->Spawn({p.x, y, p.z}, {v.x, 1, v.z}, size, 0.7f, C::vapour,
                               {.grow = 8, .alpha = 0.4f, .drag = 0.3f});
        }
        const Vec3 chest = Up(18 * sim.M.S);
        if (Engaged(sim) && ChestOnLine(sim, b.from + chest, b.to + chest, 4 * sim.M.S + 12)) {
            PushKaiju(sim, 16 * dt * g);
            if (!d.hit) {
                d.hit = true;
                sim.kaiju.Hurt(4, b.pos);
                sim.CamJolt(1.2f, sim.kaiju.Chest());
                sim.sound.Sfx("whoosh", 1.4f, k);
            }
        }
        b.crushT -= dt;
        if (b.crushT <= 0) {
            b.crushT = 0.15f;
            const float along = 100 * R::Value() + 20;
            sim.wreck.HitSphere(b.from + along * g + Up(4), 7, 18.0f * g + Up(4), NextHit(sim), {.shatter = 0.2f});
        }
    }
    if (b.actT <= 2.6f) return;
    d.galeCd = 12 + 3 * R::Value();
    StartCircle(sim, b, d);
}

void Crash(Sim& sim, Boss& b, LionData& d, float dt) {
    const float k = b.scale;
    b.actT += dt;
    d.vel.y -= 31.2f * dt;
    b.pos += d.vel * dt;
    d.flap += 2 * dt;
    const float ground = std::max(0.0f, W::GroundY(b.pos.x, b.pos.z));
    if (b.pos.y > ground) return;
    b.pos.y = ground;
    const Vec3 g = M3::Flat(b.pos);
    sim.wreck.Shockwave(g, 16 * k, 0.8f, NextHit(sim), 8 * k);
    sim.AddShake(0.9f, g);
    sim.CamJolt(1.6f, g);
    SplashOrDust(sim, g, 16 * k, 1.6f, 18 * k, 34);
    sim.sound.Sfx("bigboom", 0.8f, g);
    sim.sound.Sfx("stomp", 1.2f, g);
    SetAct(b, Grounded);
    d.swing = -1;
    d.groundT = 3;
    d.vel = Vec3(0);
    sim.bosses.StaggerBoss(3, L::T("Knocked out of the sky: <em>weak point!</em>"));
}

// --- On the ground

void Swipe(Sim& sim, Boss& b, LionData& d) {
    const float k = b.scale;
    d.clawCd = b.enraged ? 1.6f : 2.2f;
    d.swing = b.actT;
    sim.sound.Sfx("growl", 0.8f, b.pos);
    TeleCircle(sim, b.pos + 11 * k * M3::Forward(b.heading), 10 * k, 0.55f, 7, [&sim, k, from = b.pos](const Tele& q) {
        const Vec3 way = 14.0f * Normalized(q.a - M3::Flat(from));
        sim.wreck.HitSphere(q.a + Up(6), 9 * k, way, NextHit(sim), {.shatter = 0.45f});
        sim.sound.Sfx("whoosh", 1, q.a);
    });
}

void Pounce(Sim& sim, Boss& b, LionData& d) {
    const float k = b.scale;
    const Vec3 c = InBounds(sim, M3::Flat(sim.M.pos), 12);
    TeleCircle(sim, c, 13 * k, 0.8f, 11);
    d.hopping = true;
    d.hop0 = b.pos;
    d.hop1 = c - 6 * k * Normalized(c - M3::Flat(b.pos));
    d.swing = b.actT;
    Voice(sim, 0.8f, b.pos);
}

void Hop(Sim& sim, Boss& b, LionData& d) {
    const float k = b.scale, f = M3::Clamp01((b.actT - d.swing) / 0.8f);
    b.pos =
        glm::mix(M3::Flat(d.hop0), M3::Flat(d.hop1), M3::Clamp01(Ease::InOutS(f))) + Up(14 * k * std::sin(M3::PI * f));
    d.pitch = 36 * f - 18;
    if (f < 1) return;
    d.hopping = false;
    d.pitch = 0;
    b.pos.y = 0;
    sim.wreck.Shockwave(b.pos, 12 * k, 0.7f, NextHit(sim), 8 * k);
    sim.AddShake(0.5f, b.pos);
    sim.sound.Sfx("stomp", 1, b.pos);
    SplashOrDust(sim, b.pos, 10 * k, 1, 12 * k, 20);
    d.pounceCd = (b.enraged ? 2.2f : 3.2f) + R::Value();
}

void Prowl(Sim& sim, Boss& b, LionData& d, float dk, float dt) {
    b.actT += dt;
    d.flap = 0;
    d.groundT -= dt;
    if (d.hopping) return Hop(sim, b, d);
    const float k = b.scale, reach = 14 * k + 6 * sim.M.S;
    b.heading += M3::Clamp(M3::WrapA(Toward(b.pos, sim.M.pos) - b.heading), -1.6f * dt, 1.6f * dt);
    b.pos.y = 0;
    if (Engaged(sim) && dk < reach + 8 && d.clawCd <= 0)
        Swipe(sim, b, d);
    else if (Engaged(sim) && dk > reach && dk < 80 && d.pounceCd <= 0)
        Pounce(sim, b, d);
    else if (dk > reach)
        b.pos += M3::Forward(b.heading) * (7 * k * dt);
    b.pos = InBounds(sim, b.pos, 12);
    KeepApart(sim, b, Room(sim, b));
    if (d.groundT <= 0 && !d.hopping) SetAct(b, Rising);
}

void TakeOff(Sim& sim, Boss& b, LionData& d, float dt) {
    const float k = b.scale;
    if (b.actT == 0) {
        sim.fx.Ring({b.pos.x, 0.6f, b.pos.z}, 26 * k, Col::Hex("#e8dcc4"));
        sim.fx.DustBurst({b.pos.x, 0.5f, b.pos.z}, 20 * k, 26);
        sim.sound.Sfx("whoosh", 1.3f, b.pos);
    }
    b.actT += dt;
    d.flap += 9 * dt;
    Ease01(b.pos.y, Cruise(sim), 1.6f, dt);
    b.pos = InBounds(sim, b.pos + M3::Forward(b.heading) * (12 * dt), 12);
    if (b.actT < 1.6f) return;
    StartCircle(sim, b, d);
    d.dir = R::Chance(0.5f) ? 1 : -1;
    d.diveCd = (b.enraged ? 6.0f : 9.0f) + 3 * R::Value();
}

// --- Every step

void PoseWings(const Boss& b, const LionData& d, bool flies) {
    const bool swoops = b.act == Diving && b.actT >= WIND_UP;
    float open = flies ? 1 : 0;
    if (swoops) open = 0.55f;
    if (b.act == Waking && b.actT < 1.6f) open = M3::Clamp01(b.actT - 0.6f);
    const float lift = swoops || flies ? 42 * (swoops ? -0.6f : std::sin(d.flap)) + 8 : 58;
    Turn(b, *d.wingL, Slerp(LionRig::WingFoldL(), EulerDegrees(0, 6, -lift), open));
    Turn(b, *d.wingR, Slerp(LionRig::WingFoldR(), EulerDegrees(0, -6, lift), open));
}

void PoseLegs(const Boss& b, const LionData& d, bool flies) {
    const bool swoops = b.act == Diving && b.actT >= WIND_UP;
    const float front = swoops ? -55 : flies ? 38 : b.act == Grounded ? 10 * std::sin(6 * b.t) : 0;
    for (std::size_t i = 0; i < 4; i++) Turn(b, *d.legs[i], Pitch(i < 2 ? front : flies ? 42 : -front));
    const float blow = b.actT - d.swing;
    if (b.act == Grounded && !d.hopping && blow < 0.55f)
        d.legs[1]->SetLocalRotation(Pitch(-110 * std::sin(M3::PI * blow / 0.55f)));
}

void Pose(const Sim& sim, Boss& b, LionData& d, float dt) {
    const float t = b.actT;
    const bool flies = b.act == Circling || b.act == Rising || b.act == Gale || b.act == Falling ||
                       (b.act == Diving && t < 2.1f) || (b.act == Waking && t >= 1.6f) || d.hopping;
    PoseWings(b, d, flies);
    PoseLegs(b, d, flies);
    const float look = M3::Clamp(M3::WrapA(Toward(b.pos, sim.M.pos) - b.heading), -0.7f, 0.7f);
    d.head->SetLocalRotation(
        Slerp(d.head->LocalRotation(), EulerDegrees(flies ? 8 : -6, glm::degrees(look), 0), M3::Damp(4, dt)));
    const bool roars = ((b.act == Gale || b.act == Diving) && t < WIND_UP) || (b.act == Waking && t > 0.9f && t < 2.2f);
    d.jaw->SetLocalRotation(Slerp(d.jaw->LocalRotation(), Pitch(roars ? 34 : 4), M3::Damp(8, dt)));
    Turn(b, *d.tail, EulerDegrees(flies ? -10 : 10, 18 * std::sin(2.1f * b.t), 0));
    if (b.act == Falling) {  // it tumbles
        d.bank += 260 * dt;
        d.pitch = 30 * std::sin(7 * t);
    }
    const float hang = flies || b.act == Diving ? 3.5f * b.scale : 0;
    PlaceRoot(b, Wading(b, dt, hang), Yaw(b.heading) * EulerDegrees(d.pitch, 0, d.bank));
}

void Update(Sim& sim, Boss& b, float dt) {
    LionData& d = b.Data<LionData>();
    if (b.act == Circling || b.act == Gale) {
        d.airDmg += std::max(0.0f, d.lastHp - b.hp);
        if (d.airDmg > 0.13f * b.maxHp) {
            d.airDmg = 0;
            SetAct(b, Falling);
            d.vel.y = 0;
            sim.Callout(L::T("Out of the sky!"), b.pos, "big");
        }
    }
    d.lastHp = b.hp;
    d.diveCd -= b.Fury() * dt;
    d.galeCd -= dt;
    d.pounceCd -= dt;
    d.clawCd -= dt;
    const Vec3 toK = M3::Flat(sim.M.pos - b.pos);
    const float dk = glm::length(toK), beat = d.flap;
    const bool hopped = d.hopping;
    switch (b.act) {
        case Waking:
            Wake(sim, b, d, dt);
            break;
        case Circling:
            Circle(sim, b, d, dk, dt);
            break;
        case Diving:
            Dive(sim, b, d, dt);
            break;
        case Grounded:
            Prowl(sim, b, d, dk, dt);
            break;
        case Rising:
            TakeOff(sim, b, d, dt);
            break;
        case Gale:
            Blow(sim, b, d, toK, dk, dt);
            break;
        case Falling:
            Crash(sim, b, d, dt);
            break;
        default:
            break;
    }
    if (d.hopping != hopped) TakeOver(b, dt, true);
    if (b.act != Grounded && std::floor(beat / M3::PI) != std::floor(d.flap / M3::PI) && std::sin(d.flap) < 0 &&
        R::Chance(0.6f))
        sim.sound.Sfx(sim.sound.HasSfx("wingflap") ? "wingflap" : "whoosh", 0.45f, b.pos);
    if (b.stagger <= 0) Pose(sim, b, d, dt);
}

// What it suffers while it lies there doesn't count as suffered in the air.
void Stagger(Boss& b) {
    LionData& d = b.Data<LionData>();
    d.lastHp = b.hp;
    d.hopping = false;
    d.bank = d.pitch = 0;
}

// Out of the sky, and with its wings spread.
void CrashDown(Sim& sim, Boss& b, float e, float dt) {
    LionData& d = b.Data<LionData>();
    if (std::isnan(d.fall0)) {
        d.fall0 = b.pos.y;
        d.vel = {0.3f * d.vel.x, 0, 0.3f * d.vel.z};
    }
    const float k = b.scale, ground = std::max(W::GroundY(b.pos.x, b.pos.z), -3.0f), floor = ground - 4;
    if (b.pos.y > floor) {
        const float before = b.pos.y;
        d.vel.y += W::GRAV * dt;
        b.pos += d.vel * dt;
        if (before > ground && b.pos.y <= ground) {
            SplashOrDust(sim, M3::Flat(b.pos), 20 * k, 2, 20 * k, 40);
            sim.sound.Sfx("crunch", 1.3f, b.pos);
            sim.AddShake(1, b.pos);
        }
        if (b.pos.y < ground) {
            b.pos.y = std::max(b.pos.y, floor);
            d.vel = Vec3(0);
        }
    }
    d.wingL->SetLocalRotation(Slerp(d.wingL->LocalRotation(), EulerDegrees(-30, 20, -10), 2 * dt));
    d.wingR->SetLocalRotation(Slerp(d.wingR->LocalRotation(), EulerDegrees(-30, -20, 10), 2 * dt));
    Ease01(b.wade, 0, 2.5f, dt);
    PlaceRoot(b, b.pos + Up(b.wade), Yaw(b.heading) * EulerDegrees(20 * e, 0, 70 * e));
}

}  // namespace

const BossType LION = {Build, Update, CrashDown, Room, Stagger};

}  // namespace vantorel
