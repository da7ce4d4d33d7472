// The rival: another of the kaiju's kind, dark red. It claws from near; from time to time it backs off, to breathe fire
// or to charge across the town. After each charge it is dazed: then its weak point opens.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "Engine/Split.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/BreathFx.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/KaijuBuilder.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

enum Act { Walking = 0, Clawing = 1, Breathing = 2, Charging = 3 };

// A chain of blows: two swipes and a smash with both hands. Seconds to each one's end, and to its impact.
constexpr std::array<float, 3> BLOW = {0.6f, 0.6f, 0.95f};
constexpr float SWIPE_HIT = 0.33f, SMASH_HIT = 0.52f;

constexpr float RUN_UP = 45;      // metres that a charge or a flame needs
constexpr float BACK_OFF = 2.2f;  // seconds for which it tries to get them between two chains of blows

struct RivalData : BossData {
    std::vector<NodeRef> tail;
    float clawCd = 1, breathCd = 8;  // until it does that again
    float burnCd = 0;                // until its flame hurts again
    float backOff = BACK_OFF;        // for how long it still does
    int blow = 0;                    // of the chain, from 0 to 2
    bool struck = false;             // in this charge
    float stride = 0;                // how far its limbs swing, from 0 to 1
    float stepAmt = 0;               // of steps on the spot while turning
    float turnVel = 0, look = 0;
    float tailT = 0, tailV = 0;  // how far its tail swings out, and how fast
    float roarT = -1, roarDur = 0;
};

float SizeOf(const Boss& b) { return b.part.at("body")->LocalScale().x; }
float Reach(const Sim& sim, const Boss& b) { return 14 * SizeOf(b) + 8 * sim.M.S; }
float Room(const Sim& sim, const Boss& b) { return 9 * SizeOf(b) + 8 * sim.M.S; }

// --- Model

// Dark red, with plates that glow like embers. The name of a material says what it covers.
void Tint(Boss& b, const MaterialRef& m) {
    const std::string name = Lowered(m->name);
    auto covers = [&](const char* what) { return name.find(what) != std::string::npos; };
    if (covers("plate")) {
        m->Set("_Emis", Vec4(Col::Hex("#ff7a2a")) * 1.2f);
        m->Set("_Color", Vec4(Col::Hex("#ff9a4a")));
        b.glowMat = m;
    } else if (covers("eye"))
        m->Set("_Emis", Vec4(Col::Hex("#ffd24a")) * 2.0f);
    else if (covers("belly"))
        m->Set("_Color", Vec4(Col::Hex("#8a4a36")));
    else if (covers("claw"))
        m->Set("_Color", Vec4(Col::Hex("#e8d8c0")));
    else {
        m->Set("_Color", Vec4(Col::Hex("#6a1c22")));
        m->Set("_Hide", Vec4(Col::Hex("#6a1c22")));
        m->Set("_Belly", Vec4(Col::Hex("#8a4a36")));
        if (!b.bodyMat) b.bodyMat = m;
    }
}

void TintAll(Boss& b, Node& node, std::unordered_map<MaterialRef, MaterialRef>& copies) {
    if (auto* renderer = node.Get<MeshRenderer>()) {
        auto own = [&](MaterialRef& m) {
            if (!m) return;
            MaterialRef& copy = copies[m];
            if (!copy) Tint(b, copy = Own(m));
            m = copy;
        };
        own(renderer->material);
        for (MaterialRef& m : renderer->further) own(m);
        renderer->shadows = ShadowMode::On;
    }
    for (const auto& child : node.Children()) TintAll(b, *child, copies);
}

void BuildBody(Sim& sim, Boss& b, float s) {
    const KaijuRigParts rig = KaijuBuilder::Build(Skins::Classic(), b.root.Get());
    Node& body = *rig.root;
    body.name = "rival";
    body.SetLocal(Vec3(0), Quat(1, 0, 0, 0));
    body.SetLocalScale(s);
    body.SetActive(true);
    b.part = {{"body", &body},    {"jaw", rig.jaw},     {"head", rig.head},   {"neck", rig.neck},
              {"hips", rig.hips}, {"mouth", rig.mouth}, {"torso", rig.torso}, {"throat", rig.throat}};
    for (std::size_t i = 0; i < rig.legs.size(); i++) {
        b.part["leg" + std::to_string(i)] = rig.legs[i].hip;
        b.part["knee" + std::to_string(i)] = rig.legs[i].knee;
    }
    for (std::size_t i = 0; i < rig.arms.size(); i++) {
        b.part["shoulder" + std::to_string(i)] = rig.arms[i].shoulder;
        b.part["elbow" + std::to_string(i)] = rig.arms[i].elbow;
    }
    std::erase_if(b.part, [](const auto& entry) { return !entry.second; });
    auto data = std::make_shared<RivalData>();
    data->tail = rig.tail;
    b.data = data;

    std::unordered_map<MaterialRef, MaterialRef> copies;
    TintAll(b, body, copies);
    b.flashCol = {0.4f, 0.14f, 0.08f, 1};
    b.glowEmis = Color(Vec4(Col::Hex("#ff7a2a")) * 1.2f);
    for (const Vec4& sphere : Kaiju::MS) b.body.push_back({&body, Vec3(sphere), sphere.w});
    if (rig.torso) MakeCore(sim, b, *rig.torso, {0, 2, 4}, 2.2f);
}

void StartRoar(Boss& b, float seconds) {
    RivalData& d = b.Data<RivalData>();
    d.roarT = 0;
    d.roarDur = seconds;
}

// How much it roars, from 0 to 1.
float UpdateRoar(Boss& b, float dt) {
    RivalData& d = b.Data<RivalData>();
    if (d.roarT < 0) return 0;
    d.roarT += dt;
    if (d.roarT >= d.roarDur) {
        d.roarT = -1;
        return 0;
    }
    if (d.roarT < 0.25f) return Ease::OutC(4 * d.roarT);
    const float fading = d.roarT - (d.roarDur - 0.4f);
    return fading < 0 ? 1 : 1 - Ease::InOutS(fading / 0.4f);
}

void Build(Sim& sim, Boss& b) {
    b.name = L::N("Rival kaiju");
    b.title = L::N("Something else wants the city");
    b.maxHp = 560;
    b.scale = std::max(1.1f, 1.2f * sim.M.S);
    b.feet = 4.4f * b.scale;
    BuildBody(sim, b, b.scale);
    sim.fx.MakeRivalFire(b);

    const Vec3 k(sim.M.pos.x, 0, sim.M.pos.z), inward = glm::length(k) > 1e-5f ? -glm::normalize(k) : Vec3(0, 0, -1);
    const Vec3 at = k + 120.0f * inward;
    b.pos = {M3::Clamp(at.x, sim.city.bx0 + 20, sim.city.bx1 - 20), 0, M3::Clamp(at.z, sim.city.bz0 + 20, 140)};
    const Vec3 crossing = (*sim.city.net)[sim.city.net->Nearest(b.pos)];  // there it has room, and is seen
    if (M3::GroundDistance(crossing, b.pos) < 35) b.pos = crossing;
    b.heading = Toward(b.pos, sim.M.pos);
    b.greatCd = 5;
    StartRoar(b, 2);
    b.root->SetPose(b.pos, Yaw(b.heading));
    sim.sound.Sfx("roar", 1);
}

// --- Blows

void StartBlow(Sim& sim, Boss& b, float reach, const Vec3& ahead) {
    RivalData& d = b.Data<RivalData>();
    b.actT = 0;
    if (d.blow < 2) {
        const float side = d.blow == 0 ? 1 : -1;
        const Vec3 right(ahead.z, 0, -ahead.x);
        TeleCircle(sim, b.pos + 0.8f * reach * ahead + 0.12f * reach * side * right, 0.55f * reach, SWIPE_HIT, 3);
        return;
    }
    TeleCircle(sim, b.pos + 0.75f * reach * ahead, 0.7f * reach, SMASH_HIT, 6);
    sim.sound.Sfx("roar", 0.7f, b.pos);
    StartRoar(b, 0.5f);
}

void SwipeLands(Sim& sim, const Boss& b, float s, const Vec3& ahead, bool reaches) {
    sim.sound.Sfx("whoosh", 1, b.pos);
    PushBoss(sim, 2 * s * ahead);
    if (reaches) {
        const Vec3 chest = sim.kaiju.Chest();
        sim.CamJolt(1, chest);
        sim.AddShake(0.4f, chest);
        sim.fx.fire->Spawn(chest, {0, 4, 0}, 3, 0.2f, C::flash);
    }
    sim.wreck.HitSphere(b.pos + 12 * s * ahead + Vec3(0, 12 * s, 0), 7 * s, 18.0f * ahead, NextHit(sim));
}

void SmashLands(Sim& sim, const Boss& b, float s, const Vec3& ahead, float reach) {
    const Vec3 p = b.pos + 0.75f * reach * ahead, g(p.x, 0, p.z);
    PushBoss(sim, 3 * s * ahead);
    sim.wreck.Shockwave(g, 10 * s, 0.9f, NextHit(sim), 9 * s);
    sim.wreck.HitSphere(g + Vec3(0, 6 * s, 0), 8 * s, {0, -16, 0}, NextHit(sim), {.shatter = 0.8f});
    sim.fx.DustBurst({g.x, 0.5f, g.z}, 4 * s, 14);
    sim.AddShake(0.7f, g);
    sim.CamJolt(1.3f, g);
    sim.sound.Sfx("stomp", 1.1f, g);
    sim.sound.Sfx("stomphit", 0.9f, g);
    sim.sound.Sfx("crunch", 0.8f, g);
}

// What the act does to the pose; degrees for the arms, radians for the trunk.
struct Arms {
    std::array<float, 2> shoulder, elbow = {-52, -52};
    float twist = 0, pitch = 0;
};

void PoseSwipe(Arms& arms, int blow, float t) {
    float shoulder, twist;
    if (t < 0.25f) {
        shoulder = -40 - 110 * M3::Clamp01(Ease::OutC(4 * t));
        twist = -0.25f * Ease::OutC(4 * t);
    } else if (t < 0.4f) {
        const float u = (t - 0.25f) / 0.15f;
        shoulder = -150 + 135 * M3::Clamp01(Ease::InQ(u));
        twist = 0.55f * M3::Clamp01(u) - 0.25f;
    } else {
        const float u = M3::Clamp01((t - 0.4f) / 0.2f);
        shoulder = -15 - 25 * u;
        twist = 0.3f - 0.3f * u;
    }
    const std::size_t arm = blow == 0 ? 1 : 0;
    arms.shoulder[arm] = shoulder;
    arms.elbow[arm] = t < 0.3f ? -70 : -25;
    arms.twist = blow == 0 ? -twist : twist;
}

void PoseSmash(Arms& arms, float t) {
    float shoulder, elbow = -15;
    if (t < 0.42f) {
        const float u = Ease::OutC(t / 0.42f);
        shoulder = -40 - 125 * M3::Clamp01(u);
        arms.pitch = -0.2f * u;
        elbow = -30;
    } else if (t < 0.52f) {
        const float u = (t - 0.42f) / 0.1f;
        shoulder = -165 + 160 * M3::Clamp01(Ease::InC(u));
        arms.pitch = 0.55f * M3::Clamp01(u) - 0.2f;
    } else {
        shoulder = -5 - 35 * M3::Clamp01((t - 0.65f) / 0.3f);
        arms.pitch = 0.35f - 0.35f * M3::Clamp01((t - 0.6f) / 0.35f);
    }
    arms.shoulder = {shoulder, shoulder};
    arms.elbow = {elbow, elbow};
}

void Claw(Sim& sim, Boss& b, Arms& arms, float dist, float reach, const Vec3& ahead, float dt) {
    RivalData& d = b.Data<RivalData>();
    const float before = b.actT, s = SizeOf(b);
    b.actT += dt;
    auto crosses = [&](float moment) { return before < moment && b.actT >= moment; };
    if (d.blow < 2) {
        PoseSwipe(arms, d.blow, b.actT);
        if (crosses(SWIPE_HIT)) SwipeLands(sim, b, s, ahead, dist < reach + 8 && Engaged(sim));
    } else {
        PoseSmash(arms, b.actT);
        if (crosses(SMASH_HIT)) SmashLands(sim, b, s, ahead, reach);
    }
    if (b.actT < BLOW[static_cast<std::size_t>(d.blow)]) return;
    if (d.blow < 2 && Engaged(sim) && dist < reach + 12) {
        d.blow++;
        StartBlow(sim, b, reach, ahead);
        return;
    }
    b.act = Walking;
    d.clawCd = (b.enraged ? 0.9f : 1.4f) + 0.5f * R::Value();
    d.backOff = BACK_OFF;
}

// --- Fire

void Breathe(Sim& sim, Boss& b, const Vec3& ahead, float dt) {
    RivalData& d = b.Data<RivalData>();
    constexpr float WIND_UP = 0.7f, OVER = 2.4f;
    const float s = SizeOf(b);
    const Vec3 chest = sim.kaiju.Chest();
    b.actT += dt;
    if (b.actT < WIND_UP) {
        b.aim = chest;
        return;
    }
    b.aim += (chest - b.aim) * M3::Damp(1.1f, dt);  // a flame lags behind who runs
    const Vec3 mouth = b.part.contains("mouth") ? At(b, "mouth") : b.pos + 6 * s * ahead + Vec3(0, 26 * s, 0);
    const Vec3 dir = Normalized(b.aim - mouth);
    Vec3 end = mouth + 150.0f * dir;
    const bool lands = end.y < 0;
    if (lands) end = glm::mix(mouth, end, M3::Clamp01(mouth.y / std::max(0.01f, mouth.y - end.y)));
    FxState::BreathFx& flame = *sim.fx.rivalFx;
    flame.asked = true;
    flame.end = end;
    flame.lands = lands;
    flame.sp = 0.46f * s;
    for (int i = 0; i < 2; i++) {
        const Vec3 v = 30.0f * dir + Scatter(Vec3(6));
        const float size = 3 + 2 * R::Value();
        sim.fx.fire->Spawn(mouth, v, size, 0.3f, C::fire1, {.grow = 4, .alpha = 0.9f, .drag = 1});
    }
    d.burnCd -= dt;
    if (d.burnCd <= 0) {
        d.burnCd = 0.1f;
        if (Engaged(sim) && ChestOnLine(sim, mouth, end, 3 * sim.M.S + 5)) sim.kaiju.Hurt(0.85f);
        sim.wreck.Explode(end, 4, 8, {.noDust = true, .noUnits = true});
    }
    if (b.actT <= OVER) return;
    b.act = Walking;
    d.breathCd = (b.enraged ? 7.0f : 10.0f) + 2 * R::Value();
}

// --- Charge

void StartCharge(Sim& sim, Boss& b, float dist) {
    b.act = Charging;
    b.actT = 0;
    b.Data<RivalData>().struck = false;
    b.from = b.pos;
    b.to = InBounds(sim, b.pos + (dist + 30) * M3::Forward(Toward(b.pos, sim.M.pos)), 10);
    TeleLine(sim, b.from, b.to, 5 * SizeOf(b) + 2, 1, 0);
    sim.sound.Sfx("roar", 1.1f);
    StartRoar(b, 0.6f);
}

void StrikeInPassing(Sim& sim, Boss& b, float s) {
    const Vec3 k = sim.M.pos, chest = sim.kaiju.Chest();
    bool& struck = b.Data<RivalData>().struck;
    if (struck || !Engaged(sim) || M3::GroundDistance(b.pos, k) >= 7 * s + KaijuPad(sim)) return;
    struck = true;
    sim.kaiju.Hurt(16, b.pos + Vec3(0, 10 * s, 0));
    sim.CamJolt(2, chest);
    sim.AddShake(0.8f, k);
    sim.sound.Sfx("crunch", 1.2f, k);
    const Vec3 right(std::cos(b.heading), 0, -std::sin(b.heading));
    PushKaiju(sim, glm::dot(right, k - b.pos) >= 0 ? 8.0f * right : -8.0f * right);
}

void Charge(Sim& sim, Boss& b, float dt) {
    RivalData& d = b.Data<RivalData>();
    const float s = SizeOf(b);
    b.actT += dt;
    if (M3::GroundDistance(b.from, b.to) > 1) b.heading = Toward(b.from, b.to);
    const float w = UpdateRoar(b, dt);
    Turn(b, "neck", M3::EulerXYZ(-0.4f - 0.5f * w + 0.3f * (1 - w), 0, 0));
    Turn(b, "head", M3::EulerXYZ(0.15f * (1 - w) - 0.3f * w, 0, 0));
    Turn(b, "jaw", Pitch(3 + 40 * w));
    if (b.actT < 1) {  // it crouches
        PlaceRoot(b, Wading(b, dt), Yaw(b.heading) * Pitch(8 * Ease::OutC(b.actT)));
        if (!R::Chance(0.3f)) return;
        const float vx = 6 * R::Value() - 3;
        const float vz = 6 * R::Value() - 3;
        const float r = 2 + 2 * R::Value();
        sim.fx.DustPuff(b.pos.x, 1, b.pos.z, vx, 3, vz, r, 2, Col::Hex("#8a8076"), 0.8f);
        return;
    }
    const float f = M3::Clamp01(2 * (b.actT - 1));
    b.pos = glm::mix(b.from, b.to, M3::Clamp01(0.6f * f + 0.4f * Ease::InQ(f)));
    PlaceRoot(b, Wading(b, dt), Yaw(b.heading) * Pitch(10));
    b.walkPh += 9 * dt;
    b.crushT -= dt;
    if (b.crushT <= 0) {
        b.crushT = 0.08f;
        const Vec3 ahead = M3::Forward(b.heading);
        sim.wreck.HitSphere(b.pos + 6 * s * ahead + Vec3(0, 10 * s, 0), 9 * s, 22.0f * ahead, NextHit(sim),
                            {.shatter = 0.5f});
        sim.AddShake(0.2f, b.pos);
    }
    StrikeInPassing(sim, b, s);
    if (f < 1) return;
    b.act = Walking;
    d.turnVel = 0;
    b.greatCd = (b.enraged ? 8.0f : 10.0f) + 2 * R::Value();
    sim.bosses.StaggerBoss(2.2f, L::T("Dazed: <em>weak point!</em>"));
}

// --- Walk

void ChooseAttack(Sim& sim, Boss& b, float dist, float reach, const Vec3& ahead) {
    RivalData& d = b.Data<RivalData>();
    if (!Engaged(sim)) return;
    if (dist > RUN_UP && dist < 140 && b.greatCd <= 0)
        StartCharge(sim, b, dist);
    else if (dist > RUN_UP && dist < 150 && d.breathCd <= 0) {
        b.act = Breathing;
        b.actT = 0;
        sim.sound.Sfx("roar", 0.9f);
        StartRoar(b, 0.7f);
    } else if (dist < reach + 10 && d.clawCd <= 0) {
        b.act = Clawing;
        d.blow = 0;
        StartBlow(sim, b, reach, ahead);
    }
}

// A heavy body: it speeds up and slows down as it turns, and its tail swings after it.
void TurnBody(Boss& b, float want, float agility, float move, float dt) {
    RivalData& d = b.Data<RivalData>();
    const float a = M3::WrapA(want - b.heading), off = std::abs(a);
    const float rate = std::min({(b.enraged ? 2.8f : 2.3f) * agility, std::sqrt(18 * off), 6 * off});
    const float target = a < 0 ? -rate : rate;
    const bool brakes = std::abs(target) < std::abs(d.turnVel) || target * d.turnVel < 0;
    const float most = (brakes ? 16.2f : 9.0f) * dt;
    d.turnVel += M3::Clamp(target - d.turnVel, -most, most);
    const float gait = std::min(1.0f, std::abs(move) + d.stepAmt);
    float step = d.turnVel * (1 + 0.4f * gait * std::cos(2 * b.walkPh)) * dt;
    if (step * a > 0 && std::abs(step) > off) {
        step = a;
        d.turnVel = a / std::max(dt, 0.0001f);
    }
    b.heading = M3::WrapA(b.heading + step);
    d.look += M3::Damp(7, dt) * (M3::Clamp(M3::WrapA(want - b.heading), -0.7f, 0.7f) - d.look);
    d.tailV += ((-0.02f * d.turnVel - d.tailT) * 30 - 7 * d.tailV) * dt;
    d.tailT += d.tailV * dt;
    const float steps = (1 - std::min(1.0f, std::abs(move))) * M3::Clamp(0.5f * std::abs(d.turnVel), 0, 0.75f);
    d.stepAmt += M3::Damp(6, dt) * (steps - d.stepAmt);
}

void Footfall(Sim& sim, const Boss& b, float s, bool strides) {
    const Vec3 ahead = M3::Forward(b.heading), foot = b.pos + 3 * s * ahead;
    if (!strides) {
        sim.AddShake(0.12f, foot);
        sim.sound.Sfx("step", 0.7f, foot);
        return;
    }
    sim.wreck.Shockwave(foot, 7 * s, 0.5f, NextHit(sim), 6 * s);
    sim.AddShake(0.25f, foot);
    sim.sound.Sfx("step", 1, foot);
    sim.wreck.HitSphere(b.pos + 6 * s * ahead + Vec3(0, 10 * s, 0), 8 * s, 10.0f * ahead, NextHit(sim));
}

void Walk(Sim& sim, Boss& b, float move, float dt) {
    RivalData& d = b.Data<RivalData>();
    const float s = SizeOf(b), amount = std::abs(move);
    d.stride += (amount - d.stride) * M3::Damp(8, dt);
    const float speed = 16 * std::pow(s, 0.45f) * (b.enraged ? 1.25f : 1);
    b.pos = InBounds(sim, b.pos + M3::Forward(b.heading) * (move * speed * dt), 10);
    const float before = b.walkPh;
    const float turning = d.stepAmt * 1.3f * std::abs(d.turnVel) / std::max(0.05f, amount + d.stepAmt);
    b.walkPh += (move * (2.2f * amount + 1.6f) + turning) * dt / std::pow(s, 0.3f);
    for (int i = 0; i < 2; i++) {
        const float a = b.walkPh + static_cast<float>(i) * M3::PI;
        Turn(b, "leg" + std::to_string(i), Pitch((d.stride + 0.3f * d.stepAmt) * 30 * std::sin(a)));
        Turn(b, "knee" + std::to_string(i), Pitch((d.stride + 0.9f * d.stepAmt) * 45 * std::max(0.0f, -std::cos(a))));
    }
    const std::vector<NodeRef>& tail = d.tail;
    for (std::size_t i = 0; i < tail.size(); i++) {
        const float sway = 5 * std::sin(1.6f * b.t - 0.5f * static_cast<float>(i));
        tail[i]->SetLocalRotation(EulerDegrees(i ? 2 : -20, sway + (i ? glm::degrees(d.tailT) : 0), 0));
    }
    if (amount + d.stepAmt > 0.2f && std::floor(before / M3::PI) != std::floor(b.walkPh / M3::PI))
        Footfall(sim, b, s, amount > 0.2f);
}

// It comes out of the houses that stand where it does.
void BreakFree(Sim& sim, Boss& b, float dt) {
    b.crushT -= dt;
    if (b.crushT > 0) return;
    b.crushT = 0.15f;
    const float s = SizeOf(b);
    for (float height : {6.0f, 16.0f, 26.0f})
        sim.wreck.HitSphere(b.pos + Vec3(0, height * s, 0), 11 * s, 14.0f * M3::Forward(b.heading) + Vec3(0, 6, 0),
                            NextHit(sim), {.shatter = 0.5f});
}

void Update(Sim& sim, Boss& b, float dt) {
    RivalData& d = b.Data<RivalData>();
    const bool enters = b.t < 1.3f;  // it stands and roars
    if (enters) BreakFree(sim, b, dt);
    const float reach = Reach(sim, b);
    const float dist = M3::GroundDistance(b.pos, sim.M.pos), want = Toward(b.pos, sim.M.pos);
    Vec3 ahead = M3::Forward(b.heading);
    float move = 0, agility = 1;
    d.breathCd -= dt;
    b.greatCd -= dt;
    if (b.act == Walking && !enters) {
        move = dist > 0.75f * reach ? 1 : dist < 0.45f * reach ? -0.3f : 0;
        d.clawCd -= dt;
        if (dist <= RUN_UP && d.backOff > 0 && (d.breathCd <= 0 || b.greatCd <= 0)) {
            d.backOff -= dt;
            move = -1;
        } else
            ChooseAttack(sim, b, dist, reach, ahead);
    }
    if (b.act == Charging) return Charge(sim, b, dt);
    if (b.act == Clawing) {
        agility = 0.6f;
        if (dist > 0.7f * reach) move = 0.35f;
    }
    if (b.act == Breathing) agility = 0.5f;
    TurnBody(b, want, agility, move, dt);
    Walk(sim, b, move, dt);
    ahead = M3::Forward(b.heading);

    const float swing = 12 * d.stride * std::sin(b.walkPh);
    Arms arms{{-40 - swing, -40 + swing}};
    if (b.act == Clawing) Claw(sim, b, arms, dist, reach, ahead, dt);
    for (std::size_t i = 0; i < 2; i++) {
        Turn(b, "shoulder" + std::to_string(i), Pitch(arms.shoulder[i]));
        Turn(b, "elbow" + std::to_string(i), Pitch(arms.elbow[i]));
    }
    float jaw = 3, look = d.look;
    if (b.act == Breathing) {
        Breathe(sim, b, ahead, dt);
        jaw = 28;
        look = M3::Clamp(M3::WrapA(Toward(b.pos, b.aim) - b.heading), -0.7f, 0.7f);
    }
    const float w = UpdateRoar(b, dt);
    if (w > 0) jaw = std::max(jaw, 42 * w + 2.5f * w * std::sin(38 * b.t));
    const float stride = 0.07f * d.stride * std::sin(b.walkPh);
    Turn(b, "torso", M3::EulerXYZ(arms.pitch + 0.3f - 0.14f * w, arms.twist + 0.18f * look + stride, 0));
    Turn(b, "neck", M3::EulerXYZ(-0.4f - 0.5f * arms.pitch - 0.5f * w, 0.42f * look * (1 - w), 0));
    Turn(b, "head", M3::EulerXYZ(-0.3f * w, 0.3f * look * (1 - w), 0));
    Turn(b, "jaw", Pitch(jaw));

    KeepApart(sim, b, Room(sim, b));
    const float lean = M3::Clamp(-0.025f * d.turnVel, -0.07f, 0.07f);
    PlaceRoot(b, Wading(b, dt), M3::EulerYXZ(0, b.heading, lean));
}

// Onto its side, and all of it above the street.
void Topple(Sim&, Boss& b, float e, float dt) {
    const float roll = glm::radians(84 * e);
    PlaceRoot(b, Wading(b, dt) + Vec3(0, 6.4f * SizeOf(b) * std::sin(roll), 0), M3::EulerYXZ(0, b.heading, roll));
}

}  // namespace

const BossType RIVAL = {Build, Update, Topple, Room};

}  // namespace vantorel
