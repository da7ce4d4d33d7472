// The super move: destruction charges it, and it ends with the heaviest landing of all.
#include <algorithm>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Kaiju/SmashSets.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr Kaiju::TL LP = Kaiju::LP;
constexpr float LP_MID = 0.59f, LP_SQ = 0.96f, LP_ROAR = 1.14f;  // top of the flight, deepest squat, roar

// Metres at size 1, and what is added whatever the size.
constexpr float LEAP_H0 = 6, LEAP_H = 11;
constexpr float LEAP_R = 30;
constexpr int LEAP_TOPPLE_MAX = 4;
constexpr float LEAP_SHARES = 87;  // destroyed buildings for a full charge at the smallest size
constexpr float LEAP_LOCK = 3;     // seconds without charging after a landing

const KeyTrack LPK_hy{{0, 0},
                      {LP.A, -2, Ease::OutC},
                      {LP.K0, 0.8f, Ease::InC},
                      {LP_MID, 0.5f, Ease::OutC},
                      {LP.K, 0.3f, Ease::InC},
                      {LP_SQ, -2.9f, Ease::OutC},
                      {LP_ROAR, -0.6f, Ease::OutC},
                      {LP.F, -0.4f, Ease::OutC},
                      {LP.R, 0, Ease::InOutS}};
const KeyTrack LPK_tp{{0, 0},
                      {LP.A, 0.3f, Ease::OutC},
                      {LP.K0, -0.15f, Ease::InC},
                      {LP_MID, -0.05f, Ease::OutC},
                      {LP.K, 0.1f, Ease::InC},
                      {LP_SQ, 0.48f, Ease::OutC},
                      {LP_ROAR, -0.22f, Ease::OutC},
                      {LP.F, -0.18f, Ease::OutC},
                      {LP.R, 0, Ease::InOutS}};
const KeyTrack LPK_arms{{0, -0.7f},
                        {LP.A, -0.1f, Ease::OutC},
                        {LP.K0, -2.3f, Ease::InC},
                        {LP_MID, -2.6f, Ease::OutC},
                        {LP.K, -1.6f, Ease::InC},
                        {LP_SQ, -0.2f, Ease::OutC},
                        {LP_ROAR, -1.5f, Ease::OutC},
                        {LP.F, -1.4f, Ease::OutC},
                        {LP.R, -0.7f, Ease::InOutS}};
const KeyTrack LPK_elb{{0, -0.9f},
                       {LP.A, -1.2f, Ease::OutC},
                       {LP.K0, -0.4f, Ease::InC},
                       {LP.K, -0.5f, Ease::OutC},
                       {LP_SQ, -0.3f, Ease::OutC},
                       {LP_ROAR, -1.1f, Ease::OutC},
                       {LP.R, -0.9f, Ease::InOutS}};
const KeyTrack LPK_yaw{
    {0, 0}, {LP_SQ, 0.2f, Ease::OutC}, {LP_ROAR, 0.75f, Ease::OutC}, {LP.F, 0.7f, Ease::OutC}, {LP.R, 0, Ease::InOutS}};
const KeyTrack LPK_nk{{0, 0},
                      {LP.A, -0.1f, Ease::OutC},
                      {LP.K0, -0.3f, Ease::InC},
                      {LP.K, 0.1f, Ease::OutC},
                      {LP_SQ, 0.3f, Ease::OutC},
                      {LP_ROAR, -0.42f, Ease::OutC},
                      {LP.F, -0.4f, Ease::OutC},
                      {LP.R, 0, Ease::InOutS}};
const KeyTrack LPK_jw{{0, 0},
                      {LP.A, 0.2f, Ease::OutC},
                      {LP.K0, 0.55f, Ease::InC},
                      {LP.K, 0.5f, Ease::OutC},
                      {0.98f, 0.6f, Ease::OutC},
                      {LP_ROAR, 0.75f, Ease::OutC},
                      {LP.F, 0.7f, Ease::OutC},
                      {LP.R, 0, Ease::InOutS}};
const KeyTrack LPK_lp{{0, 0},
                      {LP.A, -0.55f, Ease::OutC},
                      {LP.K0, 0.25f, Ease::InC},
                      {LP_MID, -0.75f, Ease::OutC},
                      {LP.K, -0.3f, Ease::InC},
                      {LP_SQ, -0.45f, Ease::OutC},
                      {LP.F, -0.2f, Ease::OutC},
                      {LP.R, 0, Ease::InOutS}};
const KeyTrack LPK_kn{{0, 0},
                      {LP.A, 1.05f, Ease::OutC},
                      {LP.K0, 0.1f, Ease::InC},
                      {LP_MID, 1.3f, Ease::OutC},
                      {LP.K, 0.35f, Ease::InC},
                      {LP_SQ, 1.1f, Ease::OutC},
                      {LP.F, 0.5f, Ease::OutC},
                      {LP.R, 0, Ease::InOutS}};

void TakeOff(Sim& sim) {
    MState& M = sim.M;
    if (M.steering) M.heading = M.steer;
    const City& city = sim.city;
    const Vec3 to = M.pos + sim.kaiju.Fwd() * Kaiju::LeapDist(M.S);
    const Vec3 target(std::clamp(to.x, city.bx0, city.bx1), 0, std::clamp(to.z, city.bz0, city.bz1));
    M.leapVel = Vec3(target.x - M.pos.x, 0, target.z - M.pos.z) / (LP.K - LP.K0);

    const Vec3 p(M.pos.x, 0, M.pos.z);
    sim.sound.Sfx("whoosh", 1.6f);
    sim.fx.DustBurst({p.x, 0.5f, p.z}, 5 * M.S, 12);
    sim.AddShake(0.35f, Vec3(p.x, 0.5f, p.z));
    sim.CamJolt(0.7f, Vec3(p.x, 0.5f, p.z));
    sim.wreck.Shockwave(p, 9 * M.S, 0.5f, M.leapId, 8 * M.S);
}

// A wall of dust runs outward on the ground.
void DustRing(Sim& sim, const Vec3& p, float reach) {
    constexpr int PUFFS = 22;
    for (int i = 0; i < PUFFS; i++) {
        const float u1 = R::Value();
        const float u2 = R::Value();
        const float u3 = R::Value();
        const float u4 = R::Value();
        const float u5 = R::Value();
        const float u6 = R::Value();
        const float angle = (0.6f * u1 - 0.3f + static_cast<float>(i)) / PUFFS * M3::TAU;
        const Vec2 d(std::cos(angle), std::sin(angle));
        const Vec2 v = d * (2.1f * reach * (0.35f * u2 + 0.9f));
        sim.fx.Puff(p.x + 0.2f * reach * d.x, 1, p.z + 0.2f * reach * d.y, v.x, 1.5f * u3 + 0.5f, v.y,
                    reach * (0.08f * u4 + 0.18f) + 1, 0.8f * u5 + 1.6f,
                    Col::OffsetHSL(C::dustPuff, 0, 0, 0.09f * u6 - 0.05f),
                    {.c1 = C::dustLight, .drag = 2.1f, .lift = 0.35f, .sq = 0.6f, .grow = 0.2f});
    }
}

void LeapLand(Sim& sim) {
    MState& M = sim.M;
    const Vec3 p(M.pos.x, 0, M.pos.z);
    const float reach = LEAP_R * M.S * sim.powers.FuryR();
    sim.wreck.Shockwave(p, reach, 1.6f * sim.powers.FuryV(), M.leapId, 24 * M.S);
    sim.kaiju.Topple(p, Kaiju::ToppleReach(M.S) * sim.powers.FuryR(), Kaiju::ToppleHeight(M.S), LEAP_TOPPLE_MAX);
    if (sim.bosses.BossHit({p.x, 6 * M.S, p.z}, 0.8f * reach, M.leapId, 14) > 0)
        sim.bosses.StaggerBoss(2.6f, L::T("Floored: <em>weak point!</em>"));
    sim.powers.PowerHit({p.x, 4, p.z}, 14 * M.S);
    sim.fx.Ring(p, 2.3f * reach, Col::Hex("#fff1d6"));
    sim.fx.Ring(p, 3.4f * reach, Col::Hex("#ffd9a0"));
    sim.fx.DustBurst({p.x, 0.5f, p.z}, 9 * M.S, 26);
    const float shore = W::Shore(p.x, p.z);
    if (shore < 0) DustRing(sim, p, reach);
    if (shore < -1) {
        const Vec3 at(p.x, sim.fx.SurfaceY(p.x, p.z) + 0.03f, p.z);
        sim.fx.AddScar(at, at, 13 * M.S, false, false);
    }
    sim.AddShake(1, p);
    sim.CamJolt(3.2f, p);
    M.bobV -= 34;
    sim.FovKick(9);
    sim.G.stop = std::max(sim.G.stop, 0.18f);
    if (sim.G.state == GS::Play) {
        sim.G.slow = 1.02f;
        sim.G.slowCd = sim.G.t + 8;
    }
    if (W::InWater(p.x, p.z)) {
        sim.sound.Sfx("splash", 1.3f, p);
        sim.sound.Sfx("stomp", 0.8f, p);
        sim.sound.Sfx("bigboom", 0.7f, p);
    } else {
        sim.sound.Sfx("stomp", 1.4f, p);
        sim.sound.Sfx("stomphit", 1, p);
        sim.sound.Sfx("bigboom", 1, p);
        sim.sound.Sfx("crunch", 1, p);
    }
    M.leapLock = M.clock + LEAP_LOCK;
}

}  // namespace

void Kaiju::ChargeLeap(float gain) {
    if (sim.G.state != GS::Play || !sim.M.alive || sim.M.act == Act::Leap || sim.M.clock < sim.M.leapLock ||
        sim.M.leapCharge >= 1)
        return;
    sim.M.leapCharge = std::min(1.0f, sim.M.leapCharge + gain);
    if (sim.M.leapCharge < 1) return;
    sim.sound.Sfx("roar", 0.25f);
    Roar(0.5f, 0.9f);
}

float Kaiju::LeapGain(float shares, float S) { return shares / (std::sqrt(S / Sim::SIZES_S[0]) * LEAP_SHARES); }

void Kaiju::DoLeap(float T0, float T) {
    MState& M = sim.M;
    Drive(LPK_hy, T, Ch::hy);
    Drive(LPK_tp, T, Ch::tp);
    Drive(LPK_nk, T, Ch::nk);
    Drive(LPK_jw, T, Ch::jw);
    Drive(LPK_arms, T, Ch::aL);
    Drive(LPK_arms, T, Ch::aR);
    Drive(LPK_elb, T, Ch::eL);
    Drive(LPK_elb, T, Ch::eR);
    const float spread = Track::Eval(T, LPK_yaw) + 0.4f;
    Drive(Ch::yR, spread);
    Drive(Ch::yL, -spread);
    Drive(Ch::tw, 0);
    Drive(Ch::roll, 0);
    Drive(Ch::hx, 0);
    M.stLp = M.stFromLp + (Track::Eval(T, LPK_lp) - M.stFromLp) * M.bi;
    M.stKn = M.stFromKn + (Track::Eval(T, LPK_kn) - M.stFromKn) * M.bi;
    M.legW = 1;

    if (Passed(T0, T, LP.A)) sim.sound.Sfx("roar", 0.55f);
    if (M.steering && T < LP.K0)  // in its crouch it turns to where it will leap
        M.heading = M3::WrapA(M.heading + M3::WrapA(M.steer - M.heading) * (T - T0) / (LP.K0 - T0));
    if (Passed(T0, T, LP.K0)) TakeOff(sim);
    if (T > LP.K0 && T0 < LP.K) {
        const float l = std::clamp((T - LP.K0) / (LP.K - LP.K0), 0.0f, 1.0f);
        M.airY = 4 * (LEAP_H * M.S + LEAP_H0) * l * (1 - l);
    }
    if (Passed(T0, T, LP.K)) {
        M.airY = 0;
        M.leapVel = Vec3(0);
        M.y = sim.fx.KaijuGround() + sim.city.RimY(M.pos.x, M.pos.z);
        LeapLand(sim);
        runStomps++;
    }
    if (Passed(T0, T, 1)) sim.sound.Sfx("roar", 0.85f);
}

void Kaiju::Topple(const Vec3& p, float reach, float height, int most, const Vec3& spared) {
    auto& near = moves->toppleTmp;
    near.clear();
    const auto away = [&](const Building& b) {
        const Vec3 to(b.x - p.x, 0, b.z - p.z);
        return glm::dot(to, to) > 1 ? glm::normalize(to) : Fwd();
    };
    for (Building* b : sim.city.buildings) {
        if (!b->Stands() || b->levels < 2 || b->Height() > height) continue;
        const float gap = GapTo(*b, p);
        if (gap < reach && glm::dot(away(*b), spared) <= 0.3f) near.emplace_back(gap, b);
    }
    std::stable_sort(near.begin(), near.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (int i = 0; i < std::min(most, static_cast<int>(near.size())); i++) Fell(near[i].second, away(*near[i].second));
}

float GapTo(const Building& b, const Vec3& p) {
    const float dx = std::max(0.0f, std::abs(b.x - p.x) - b.w / 2);
    const float dz = std::max(0.0f, std::abs(b.z - p.z) - b.d / 2);
    return M3::Hypot(dx, dz);
}

void Kaiju::Fell(Building* b, const Vec3& lean) {
    sim.wreck.forcedLean = lean;
    sim.wreck.MarkAffected(b);
    sim.wreck.TriggerCollapse(b);
    sim.wreck.forcedLean = Vec3(0);
}

}  // namespace vantorel
