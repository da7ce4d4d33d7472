// The rage move, with which the kaiju celebrates a won duel: two blows on the ground, a roar, its breath into the sky.
#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/Cosmetic.h"
#include "Runtime/App/W.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Fx/Juice.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/MoveTable.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Kaiju/SmashSets.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr auto OutC = Ease::OutC, OutQ = Ease::OutQ, InC = Ease::InC, InOutS = Ease::InOutS;

// Seconds of the move.
constexpr float RG_ROAR = 1.38f, RG_TALL = 1.7f, RG_BEAM0 = 2.35f, RG_BEAM1 = 3.45f, RAGE_T = 4;
constexpr std::array RG_K1{0.42f, 0.32f}, RG_K2{1.07f, 0.9f};  // its blows: with both fists, or with the feet

constexpr float _ = NO_KEY;

enum Channel { ARMS, YAW, ELB, HY, TP, NK, JW, ROLL };
using Rows = std::vector<MoveRow<8>>;

// clang-format off
// With both fists: it goes down so far that they reach the ground.
const Rows RG_POUND = {
    //              ARMS     YAW     ELB     HY      TP      NK     JW  ROLL
    {0,     {},   { -0.7f,      0,  -0.9f,     0,      0,      0,     0,    0}},
    {0.3f,  OutC, {-2.85f,  0.15f, -0.45f,  0.5f,  -0.3f,  -0.3f,  0.4f,    _}},
    {0.36f, OutQ, {-2.95f,      _,      _, 0.55f, -0.34f,      _,     _,    _}},
    {0.42f, InC,  {-0.95f, -0.35f,  -0.2f,    -5,  0.75f,  0.25f, 0.55f,    _}},
    {0.6f,  OutC, {-1.05f, -0.25f,  -0.5f, -0.7f,  0.38f,  0.15f,  0.3f,    _}},
    {0.92f, OutC, { -2.9f,   0.2f,  -0.4f,  0.6f, -0.36f, -0.35f,  0.6f,    _}},
    {0.99f, OutQ, {    -3,      _,      _, 0.65f,  -0.4f,      _,     _,    _}},
    {1.07f, InC,  { -0.9f,  -0.4f, -0.15f, -5.3f,   0.8f,   0.3f, 0.65f,    _}},
    {1.35f, OutC, {-0.85f,  -0.2f,  -0.6f, -1.6f,   0.5f,   0.3f, 0.35f,    0}},
};
// With the feet.
const Rows RG_STOMP = {
    //              ARMS    YAW     ELB      HY      TP      NK     JW     ROLL
    {0,     {},   { -0.7f,     0,  -0.9f,      0,      0,      0,     0,       0}},
    {0.26f, OutC, { -1.3f, 0.35f, -1.45f,   0.4f, -0.14f, -0.15f,  0.3f, -0.065f}},
    {0.32f, InC,  { -0.6f, 0.25f,  -1.2f, -0.95f,   0.2f,   0.2f,  0.5f,  0.035f}},
    {0.58f, OutC, {-1.25f,     _,  -1.4f,   0.1f,   0.1f,      _, 0.25f,       0}},
    {0.84f, OutC, {-1.35f,  0.4f,  -1.5f,  0.45f, -0.15f, -0.15f, 0.35f,  0.065f}},
    {0.9f,  InC,  {-0.55f,  0.3f,  -1.2f,  -1.1f,  0.24f,  0.22f, 0.55f, -0.035f}},
    {1.35f, OutC, { -0.8f,  0.2f,  -1.1f,  -1.5f,   0.4f,  0.25f, 0.35f,       0}},
};
// Then it draws itself up, breathes at the sky, and stands.
const Rows RG_END = {
    //                ARMS    YAW     ELB      HY      TP      NK     JW  ROLL
    {1.7f,  OutC,   {-1.95f,     1,  -1.1f,   0.4f,  -0.3f,  -0.4f,  0.8f,    0}},
    {2.35f, InOutS, {-2.05f, 1.05f, -1.15f,  0.35f, -0.32f, -0.42f,  0.8f,    _}},
    {2.55f, OutC,   { -2.3f, 0.85f,  -0.7f,   0.1f, -0.36f,      _,     _,    _}},
    {3.45f, InOutS, {-2.25f,  0.8f, -0.75f,      0, -0.34f, -0.42f,  0.8f,    _}},
    {3.75f, OutC,   {    -1, 0.35f,  -1.5f, -0.55f,  0.22f,  0.12f, 0.25f,    _}},
    {4,     InOutS, {-0.95f,  0.3f, -1.45f,  -0.5f,   0.2f,   0.1f, 0.22f,    _}},
};
// clang-format on

std::array<KeyTrack, 8> WithEnd(Rows rows) {
    rows.insert(rows.end(), RG_END.begin(), RG_END.end());
    return Columns(rows);
}
const std::array RG{WithEnd(RG_POUND), WithEnd(RG_STOMP)};  // by kind

// Hip and knee of the foot that stomps, left and then right.
struct StompKeys {
    float from, down, to;  // seconds: it rises, strikes, and the move goes on
    KeyTrack hip, knee;
};
const std::array<StompKeys, 2> RG_STOMPS{{
    {0,
     RG_K1[1],
     0.45f,
     {{0, 0}, {0.26f, -1.15f, OutC}, {0.32f, 0.05f, InC}, {0.45f, 0, OutQ}},
     {{0, 0}, {0.26f, 1.25f, OutC}, {0.32f, 0, InC}}},
    {0.58f,
     RG_K2[1],
     1.03f,
     {{0.58f, 0}, {0.84f, -1.2f, OutC}, {0.9f, 0.05f, InC}, {1.03f, 0, OutQ}},
     {{0.58f, 0}, {0.84f, 1.3f, OutC}, {0.9f, 0, InC}}},
}};

// Where the camera may stand, in the order of preference: turned away from the kaiju's front, far, high.
constexpr std::array RG_CAM_YAW{0.0f, 0.4f, -0.4f, 0.75f, -0.75f, 1.1f, -1.1f};
constexpr std::array RG_CAM_D{64.0f, 88.0f};
constexpr std::array RG_CAM_H{6.0f, 18.0f, 34.0f};

// Around an arena stand houses that are scenery alone.
bool BeyondArena(const Sim& sim, const Vec3& p) {
    const City& city = sim.city;
    if (city.def.arena <= 0 || p.z > W::SHORE || (p.x > city.bx0 && p.x < city.bx1 && p.z > city.bz0)) return false;
    return p.y < 1.2f * W::CH * city.EndlessDensity(p.x, p.z).levels;
}

bool Solid(const Sim& sim, const Vec3& p) {
    if (BeyondArena(sim, p)) return true;
    if (sim.wreck.ChunkAt(p)) return true;
    const Building* b = sim.wreck.BuildingAt(p.x, p.z);
    if (!b || b->collapsed || b->leveled || b->mound) return false;
    const bool pitched = b->pitched || (sim.city.def.theme && sim.city.def.theme->pitched);
    return p.y < b->Height() + 1 + (pitched ? 0.5f * std::min(b->w, b->d) : 0);
}

Vec3 RagePos(const Sim& sim, float yaw, float d, float h, bool* raised = nullptr) {
    const MState& M = sim.M;
    Vec3 p(M.pos.x + std::sin(yaw) * d, 0, M.pos.z + std::cos(yaw) * d);
    p.y = std::max({M.y + h, 4.0f, sim.city.RimY(p.x, p.z) + 8});
    for (int i = 0; i < 12 && Solid(sim, p); i++) {
        p.y += 6;
        if (raised) *raised = true;
    }
    return p;
}

// How much stands between a camera there and the kaiju; the search ends when it reaches `most`.
float RageView(const Sim& sim, float yaw, float d, float h, float most) {
    const MState& M = sim.M;
    bool raised = false;
    const Vec3 eye = RagePos(sim, yaw, d, h, &raised);
    if (Solid(sim, eye)) return 99;
    const Vec3 to(M.pos.x - eye.x, 0, M.pos.z - eye.z);
    const float away = glm::length(to);
    const float share = std::clamp(1 - 12 * M.S / std::max(away, 12 * M.S + 1), 0.0f, 1.0f);
    const Vec3 ahead = to / std::max(away, 0.01f), side(ahead.z, 0, -ahead.x);
    float cost = raised ? 8.0f : 0.0f;
    for (const auto& unit : sim.army.units)
        if (glm::distance(unit->pos, eye) < 40) cost += 3;  // it would fly past the lens
    struct Ray {
        float off, cost;
    };
    for (const Ray ray : {Ray{-30, 1}, Ray{-12, 2}, Ray{0, 4}, Ray{12, 2}, Ray{30, 1}})
        for (float up : {12.0f, 22.0f, 32.0f}) {
            const Vec3 at = Vec3(M.pos.x, M.y + up * M.S, M.pos.z) + side * (ray.off * M.S);
            for (int i = 1; i <= 12; i++) {
                const float k = std::clamp(share * static_cast<float>(i) / 12, 0.0f, 1.0f);
                if (!Solid(sim, eye + (at - eye) * k)) continue;
                cost += ray.cost;
                break;
            }
            if (cost >= most) return cost;
        }
    return cost;
}

void RageFrame(Sim& sim) {
    const MState& M = sim.M;
    KaijuMoves::Rage& rage = sim.kaiju.moves->rage;
    float best = std::numeric_limits<float>::max();
    for (float off : RG_CAM_YAW)
        for (std::size_t j = 0; j < RG_CAM_D.size(); j++)
            for (std::size_t k = 0; k < RG_CAM_H.size(); k++) {
                const float base = 0.5f * static_cast<float>(j) + 0.6f * static_cast<float>(k) + 0.6f * std::abs(off);
                if (base >= best) continue;
                const float yaw = M.heading + off;
                const float d = (sim.Portrait() ? 1.25f : 1) * RG_CAM_D[j] * M.S, h = RG_CAM_H[k] * M.S;
                const float cost = base + RageView(sim, yaw, d, h, best - base);
                if (cost >= best) continue;
                best = cost;
                rage.rageYaw = yaw;
                rage.rageDist = d;
                rage.rageH = h;
            }
    const float off = M3::WrapA(rage.rageYaw - M.heading);
    rage.rageSide = off > 0.01f ? 1 : off < -0.01f ? -1 : Cosmetic::Value() < 0.5f ? 1 : -1;
}

void StartRage(Sim& sim) {
    MState& M = sim.M;
    KaijuMoves::Rage& rage = sim.kaiju.moves->rage;
    sim.kaiju.rageT = 0;
    sim.kaiju.rageWait = -1;
    rage.rageKind = Cosmetic::Value() >= 0.5f ? 1 : 0;
    rage.rageGlow = 0;
    M.from = M.pose;
    M.queued = Act::None;
    M.energy = 100;
    M.breath = false;
    RageFrame(sim);
    rage.rageCut = true;
    rage.rageCheck = 0.5f;
    rage.rageFramedAt = 0;
}

// Makes room for the show.
void RageClear(Sim& sim) {
    const MState& M = sim.M;
    for (std::size_t i = 0; i < sim.city.buildings.size(); i++) {
        Building* b = sim.city.buildings[i];
        if (!b->Stands() || b->Height() > Kaiju::ToppleHeight(M.S) || GapTo(*b, M.pos) > 9 * M.S) continue;
        const Vec3 away(b->x - M.pos.x, 0, b->z - M.pos.z);
        sim.kaiju.Fell(b, glm::length(away) > 1 ? glm::normalize(away) : sim.kaiju.Fwd());
    }
}

// None of those that fall hides the show.
void RageTopple(Sim& sim, float reach, int most) {
    const float camera = sim.kaiju.moves->rage.rageYaw, S = sim.M.S;
    sim.kaiju.Topple(sim.M.pos, reach * Kaiju::ToppleReach(S), Kaiju::ToppleHeight(S), most, M3::Forward(camera));
}

void RageJolt(Sim& sim, float shake, float jolt, const Vec3& p) {
    sim.AddShake(shake, p);
    sim.CamJolt(jolt, p);
    Haptics::Impact(std::min(1.0f, Juice::K() * shake));
}

void RagePound(Sim& sim, float k, bool topple) {
    MState& M = sim.M;
    const Vec3 p = sim.kaiju.ToWorld(0, 0, 14);
    const bool wet = W::InWater(p.x, p.z);
    sim.wreck.Shockwave(p, (7 * k + 13) * M.S, k, ++sim.kaiju.hitCounter, (4 * k + 10) * M.S);
    if (topple) RageTopple(sim, 1.2f, 3);
    sim.fx.Ring(p, 24 * M.S * k, Col::Hex("#fff1d6"));
    if (topple) sim.fx.Ring(p, 38 * M.S, Col::Hex("#ffd9a0"));
    sim.fx.DustBurst({p.x, 0.5f, p.z}, (3 * k + 4) * M.S, M3::RoundEven(14 * k));
    if (!wet && W::Shore(p.x, p.z) < -1) {
        const Vec3 at(p.x, sim.fx.SurfaceY(p.x, p.z) + 0.03f, p.z);
        sim.fx.AddScar(at, at, 7 * M.S * k, false, false);
    }
    RageJolt(sim, 0.6f * k, 1.5f * k, p);
    sim.FovKick(5 * k);
    M.bobV -= 18 * k;
    sim.kaiju.skinFlash = 1.3f;
    sim.G.stop = std::max(sim.G.stop, 0.07f);
    sim.sound.Sfx(wet ? "splash" : "stomp", 1.1f, p);
    sim.sound.Sfx(wet ? "stomp" : "stomphit", wet ? 0.6f : 1, p);
    if (!wet) sim.sound.Sfx("crunch", 0.8f, p);
    if (topple) sim.sound.Sfx("bigboom", 0.9f, p);
}

void RageStomp(Sim& sim, int leg, float k, bool topple) {
    MState& M = sim.M;
    const Vec3 p = Feet::StompPlace(sim, leg);
    const bool wet = W::InWater(p.x, p.z);
    sim.kaiju.moves->feet.Plant(sim, leg, p);
    if (!wet) sim.kaiju.AddPrint(p, 1.5f);
    sim.wreck.Shockwave(p, 18 * M.S * k, 1.1f * k, ++sim.kaiju.hitCounter, 16 * M.S);
    if (topple) RageTopple(sim, 1.1f, 2);
    sim.fx.Ring(p, 22 * M.S * k, Col::Hex("#fff1d6"));
    sim.fx.DustBurst({p.x, 0.5f, p.z}, (3 * k + 3) * M.S, M3::RoundEven(12 * k));
    RageJolt(sim, 0.7f * k, 1.4f * k, p);
    sim.FovKick(4 * k);
    M.bobV -= 22 * k;
    sim.kaiju.skinFlash = 1.1f;
    sim.G.stop = std::max(sim.G.stop, 0.06f);
    sim.sound.Sfx(wet ? "splash" : "stomp", wet ? 1 : 1.1f, p);
    sim.sound.Sfx(wet ? "stomp" : "stomphit", wet ? 0.5f : 1, p);
    if (topple) sim.sound.Sfx("bigboom", 0.8f, p);
}

void RageRoar(Sim& sim) {
    const MState& M = sim.M;
    const Vec3 p(M.pos.x, 0, M.pos.z);
    sim.kaiju.Roar(1, 1);
    sim.sound.Sfx("roar", 1);
    sim.fx.Ring(p, 30 * M.S, Col::Hex("#fff1d6"));
    sim.fx.Ring(p, 46 * M.S, Col::Hex("#ffd9a0"));
    sim.fx.DustBurst({p.x, 0.5f, p.z}, 9 * M.S, 24);
    sim.CamJolt(1.2f, p);
    sim.FovKick(7);
    sim.kaiju.skinFlash = 1.6f;
    Haptics::Impact(0.6f * Juice::K());
}

void PoseRage(Sim& sim, float t, float dt) {
    MState& M = sim.M;
    const int kind = sim.kaiju.moves->rage.rageKind;
    auto at = [&](Channel channel) { return Track::Eval(std::min(t, RAGE_T), RG[kind][channel]); };
    float arms = at(ARMS), hy = at(HY), tp = at(TP), jw = at(JW);
    const float yaw = at(YAW), elb = at(ELB);
    if (t > RG_TALL && t < RG_BEAM0) {  // it shivers as the breath rises in it
        arms += 0.06f * std::sin(47 * t);
        tp += 0.025f * std::sin(53 * t);
    }
    if (t >= RAGE_T) {  // and breathes heavily in the end
        const float u = std::sin(2.3f * (t - RAGE_T));
        jw += 0.12f * std::max(0.0f, u);
        hy += 0.09f * u;
        arms += 0.05f * u;
        tp += 0.03f * u;
    }
    auto set = [&](Ch ch, float v) {
        M.pose[ch] = M.from[ch] + (v - M.from[ch]) * sim.kaiju.moves->rage.rageBi;
        sim.kaiju.moves->_drv[static_cast<std::size_t>(ch)] = true;
    };
    set(Ch::aL, arms);
    set(Ch::aR, arms);
    set(Ch::yL, -yaw);
    set(Ch::yR, yaw);
    set(Ch::eL, elb);
    set(Ch::eR, elb);
    set(Ch::hy, hy);
    set(Ch::tp, tp);
    set(Ch::nk, at(NK));
    set(Ch::jw, jw);
    set(Ch::roll, at(ROLL));
    set(Ch::tw, 0);
    set(Ch::hx, 0);

    M.legW = 1;
    if (kind == 1)
        for (int leg = 0; leg < 2; leg++) {
            const StompKeys& keys = RG_STOMPS[leg];
            if (t < keys.from || t >= keys.to) continue;
            M.stompLeg = leg;
            M.legBoth = false;
            M.stLp = Track::Eval(t, keys.hip);
            M.stKn = Track::Eval(t, keys.knee);
            if (t >= keys.down) return;
            const float drop = (t - (keys.down - 0.06f)) / 0.06f;
            sim.kaiju.moves->feet.Hold(leg, Ease::InC(std::clamp(drop, 0.0f, 1.0f)), Feet::StompPlace(sim, leg));
            return;
        }
    const float k = std::clamp(hy / -1.6f, 0.0f, 1.0f), w = M3::Damp(18, dt);
    M.stompLeg = 0;
    M.legBoth = true;
    M.stLp += (-0.3f * k - M.stLp) * w;
    M.stKn += (0.65f * k - M.stKn) * w;
}

}  // namespace

void Kaiju::RageBegin() {
    if (sim.M.alive && rageT < 0) rageWait = 0;
}

std::string Kaiju::RageName() const { return moves->rage.rageKind == 1 ? "stomps" : "pound"; }
bool Kaiju::RageBreath() const { return sim.M.alive && rageT >= RG_BEAM0 && rageT < RG_BEAM1; }
Vec3 Kaiju::RageSky() const { return {0.6f * std::sin(sim.M.heading), 0.8f, 0.6f * std::cos(sim.M.heading)}; }

void Kaiju::UpdateRage(float dt) {
    MState& M = sim.M;
    KaijuMoves::Rage& rage = moves->rage;
    if (rageWait >= 0) {
        rageWait += dt;
        if (M.act == Act::None && M.airY <= 0 && !sim.gear.Grabbing())
            StartRage(sim);
        else if (rageWait > 2)
            rageWait = -1;
    }
    if (rageT < 0) return;
    const float t0 = rageT, t = rageT += dt;
    rage.rageBi = Ease::OutQ(std::clamp(t / 0.14f, 0.0f, 1.0f));
    PoseRage(sim, t, dt);

    const int kind = rage.rageKind;
    if (Passed(t0, t, 0.04f)) sim.sound.Sfx("growl", 0.95f);
    if (kind == 0 && Passed(t0, t, 0.24f)) sim.sound.Sfx("whoosh", 1.2f);
    if (Passed(t0, t, RG_K1[kind])) {
        RageClear(sim);
        kind == 0 ? RagePound(sim, 1, false) : RageStomp(sim, 0, 1, false);
    }
    if (kind == 0 && Passed(t0, t, 0.86f)) sim.sound.Sfx("whoosh", 1.4f);
    if (Passed(t0, t, RG_K2[kind])) kind == 0 ? RagePound(sim, 1.35f, true) : RageStomp(sim, 1, 1.3f, true);
    if (Passed(t0, t, RG_ROAR)) RageRoar(sim);
    if (Passed(t0, t, RG_BEAM1)) sim.sound.Sfx("growl", 0.85f);

    const bool roaring = t >= RG_ROAR && t < RG_BEAM1;
    if (roaring) sim.G.trauma = std::max(sim.G.trauma, (t < RG_BEAM0 ? 0.3f : 0.36f) * Juice::K());
    if (t >= RG_BEAM1 && sim.camera) {
        moves->life.alertT = std::max(moves->life.alertT, 0.3f);
        moves->life.alertAt = sim.camera->GetNode().Position();
    }
    const float glow = roaring ? 1.8f : t >= RAGE_T ? 0.35f : 0;
    rage.rageGlow += (glow - rage.rageGlow) * M3::Damp(t < RG_BEAM1 ? 7 : 2.5f, dt);
}

void Kaiju::RageBeamStart() {
    sim.M.aim = Normalized({std::sin(sim.M.heading), -0.32f, std::cos(sim.M.heading)});
    sim.sound.Sfx("roar", 0.75f);
    sim.FovKick(5);
    Haptics::Impact(0.5f * Juice::K());
}

void Kaiju::RageCamera(Vec3& desired, float dt) {
    if (rageT < 0) return;
    KaijuMoves::Rage& rage = moves->rage;
    const float a = std::clamp(rageT / RAGE_T, 0.0f, 1.0f);
    auto dist = [&] { return rage.rageDist * (1 - 0.14f * Ease::OutQ(a)); };
    auto yaw = [&] { return rage.rageYaw - 0.08f * a * static_cast<float>(rage.rageSide); };
    if (rageT < RG_BEAM1 && rageT - rage.rageFramedAt > 1 && (rage.rageCheck -= dt) <= 0) {
        rage.rageCheck = 0.5f;
        if (RageView(sim, yaw(), dist(), rage.rageH, std::numeric_limits<float>::max()) > 10) {
            RageFrame(sim);
            rage.rageCut = true;
            rage.rageFramedAt = rageT;
        }
    }
    const float up = M3::SmoothStep(0, 1, 2 * (rageT - RG_BEAM0)), down = M3::SmoothStep(0, 1, 2 * (rageT - RG_BEAM1));
    const Vec3 look(sim.M.pos.x, sim.M.y + (19 + 9 * up * (1 - down)) * sim.M.S, sim.M.pos.z);
    desired = RagePos(sim, yaw(), dist(), rage.rageH);
    sim.cam.target += (look - sim.cam.target) * (rage.rageCut ? 1 : M3::Damp(4, dt));
    if (rage.rageCut) sim.cam.cur = desired;
    rage.rageCut = false;
}

}  // namespace vantorel
