// The attack moves: how they are asked for and chained, what they pose, and what they strike.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Platform.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/MoveTable.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Kaiju/SmashSets.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr Kaiju::TL ST = Kaiju::ST;

constexpr auto OutC = Ease::OutC, OutQ = Ease::OutQ, InC = Ease::InC, InOutS = Ease::InOutS;
constexpr float _ = NO_KEY;

// The stomp, for every style alike.
// clang-format off
const auto [STK_lp, STK_kn, STK_hy, STK_hx, STK_tp, STK_roll, STK_arms, STK_elb, STK_nk, STK_jw] = Columns<10>({
    //                 lp     kn      hy      hx      tp     roll    arms    elb      nk     jw
    {0,    {},     {     0,     0,      0,      0,      0,       0,  -0.7f, -0.9f,      0,     0}},
    {ST.A, OutC,   {-1.05f,  1.2f,  0.35f, -0.16f, -0.12f,   0.06f,  -1.2f, -1.2f, -0.15f, 0.25f}},
    {ST.H, OutQ,   {-1.15f, 1.25f,  0.42f, -0.18f, -0.14f,  0.065f, -1.25f,     _,      _,     _}},
    {ST.K, InC,    { 0.05f,     0, -0.95f,  0.14f,  0.18f, -0.035f, -0.35f, -0.6f,   0.2f, 0.45f}},
    {ST.F, OutQ,   {     0,     _,      _,      _,      _,       _,      _,     _,      _,     _}},
    {ST.F, OutC,   {     _,     _,  -0.3f,  0.08f,  0.12f,  -0.02f,  -0.5f,     _,      _,  0.3f}},
    {ST.R, {},     {     0,     0,      _,      _,      _,       _,      _,     _,      _,     _}},
    {ST.R, InOutS, {     _,     _,      0,      0,      0,       0,  -0.7f, -0.9f,      0,     0}},
});
// clang-format on

constexpr std::array SWEEP_H{7.0f, 14.5f, 22.0f};  // of the claws' hits
struct Blow {
    float height, radius, push;
};
constexpr std::array<Blow, 3> SLAM_COL{{{24, 6.5f, -14}, {17, 7, -18}, {10, 8, -20}}};

// Whether all that the claws can reach are houses that it could walk through.
bool OnlyLowHouses(const Sim& sim) {
    const MState& M = sim.M;
    const Vec3 ahead = M.pos + sim.kaiju.Fwd() * (6 * M.S);
    bool any = false;
    for (const Building* b : sim.city.buildings) {
        if (b->leveled || b->collapsed || b->via || GapTo(*b, ahead) > 20 * M.S) continue;
        if (!sim.wreck.WalkCrush(b)) return false;
        any = true;
    }
    return any;
}

// What one frame of the claws' way, as angles against the heading, tears open.
void SweepHits(Sim& sim, int s, float a0, float a1) {
    MState& M = sim.M;
    if (std::abs(a1 - a0) < 0.01f && M.hitAng) return;
    const int most = Platform::IsMobile ? 2 : 3;
    const int n = std::min(most, std::max(1, static_cast<int>(std::ceil(std::abs(a1 - a0) / 0.3f))));
    const float reach = sim.powers.FuryR(), force = sim.powers.FuryV(), root = std::sqrt(M.S);
    int hits = 0;
    Vec3 at(0);
    for (int i = 1; i <= n; i++) {
        const float a = M.heading + a0 + (a1 - a0) * static_cast<float>(i) / static_cast<float>(n);
        const Vec3 d(std::sin(a), 0, std::cos(a));
        const Vec3 push = 14.0f * d + 24.0f * static_cast<float>(s) * Vec3(-d.z, 0, d.x);
        for (float h : SWEEP_H) {
            const Vec3 centre(M.pos.x + 12 * M.S * d.x, h * M.S + M.y, M.pos.z + 12 * M.S * d.z);
            const float radius = 6.5f * M.S * reach;
            const Vec3 vel(push.x * root * force, 5 * force, push.z * root * force);
            int hit = sim.wreck.HitSphere(centre, radius, vel, M.swipeId);
            hit += sim.bosses.BossHit(centre, radius, M.swipeId, 3.5f);
            if (hit > 0 && hits == 0) at = centre;
            hits += hit;
        }
    }
    if (hits == 0 || M.hitDone) return;
    M.hitDone = true;
    sim.sound.Sfx("crunch", 1, at);
    sim.AddShake(0.28f, at);
    sim.CamJolt(0.35f, at);
    if (sim.kit.Perk(Stat::Power, Kit::PERK2))
        sim.wreck.Shockwave({at.x, 0, at.z}, 9 * M.S, 0.5f, ++sim.kaiju.hitCounter, 9 * M.S);
    sim.G.stop = std::max(sim.G.stop, 0.04f + 0.004f * static_cast<float>(std::min(hits, 8)));
}

void DoSweep(Sim& sim, float T0, float T) {
    MState& M = sim.M;
    constexpr Kaiju::TL SW = Kaiju::SW;
    const SweepSet& keys = SmashSets::Sweeps()[static_cast<int>(sim.kaiju.skin->smash)];
    const float side = static_cast<float>(M.swipeSide);
    const bool right = M.swipeSide > 0;
    // Low houses lie under the classic way of the claws: then it stoops.
    const float stoop = sim.kaiju.moves->low * M3::SmoothStep(0, SW.A, T) * (1 - M3::SmoothStep(SW.F, SW.R, T));

    sim.kaiju.Drive(keys.yaw, T, right ? Ch::yR : Ch::yL, side);
    sim.kaiju.Drive(right ? Ch::aR : Ch::aL, Track::Eval(T, keys.lift) + 0.6f * stoop);
    sim.kaiju.Drive(keys.elb, T, right ? Ch::eR : Ch::eL);
    sim.kaiju.Drive(keys.off, T, right ? Ch::aL : Ch::aR);
    sim.kaiju.Drive(keys.offElb, T, right ? Ch::eL : Ch::eR);
    sim.kaiju.Drive(keys.offYaw, T, right ? Ch::yL : Ch::yR, -side);
    sim.kaiju.Drive(keys.tw, T, Ch::tw, side);
    sim.kaiju.Drive(Ch::tp, Track::Eval(T, keys.tp) + 0.35f * stoop);
    sim.kaiju.Drive(keys.hy, T, Ch::hy);
    sim.kaiju.Drive(keys.roll, T, Ch::roll, side);
    sim.kaiju.Drive(keys.nk, T, Ch::nk);
    sim.kaiju.Drive(keys.jw, T, Ch::jw);
    sim.kaiju.Drive(keys.tl, T, Ch::tl, side);
    sim.kaiju.Drive(keys.hw, T, Ch::hw, side);
    sim.kaiju.Drive(keys.fr, T, Ch::fr);

    if (Passed(T0, T, SW.K)) sim.kaiju.skinFlash = 1;
    if (Passed(T0, T, SW.A)) {
        sim.sound.Sfx("whoosh", 1);
        M.lunge += 8;
    }
    if (T >= SW.hit0 && T0 < SW.hit1) {
        // Whatever the style looks like, it hits along the classic way.
        const KeyTrack& way = SmashSets::Sweeps()[0].yaw;
        auto angle = [&](float t) { return std::clamp(Track::Eval(t, way) * side, -1.3f, 1.3f); };
        const float to = angle(std::min(T, SW.hit1));
        SweepHits(sim, M.swipeSide, M.hitAng.value_or(angle(SW.hit0)), to);
        M.hitAng = to;
    }
    if (Passed(T0, T, SW.hit1)) M.chainUntil = M.clock + (SW.R - SW.hit1) + 0.3f;
}

void SlamImpact(Sim& sim) {
    MState& M = sim.M;
    const float reach = sim.powers.FuryR(), force = sim.powers.FuryV();
    int hits = 0;
    for (const Blow& blow : SLAM_COL) {
        const Vec3 centre = sim.kaiju.ToWorld(0, blow.height, 13.5f);
        const float radius = blow.radius * M.S * reach;
        const Vec3 vel = Vec3(9 * std::sin(M.heading), blow.push, 9 * std::cos(M.heading)) * force;
        hits += sim.wreck.HitSphere(centre, radius, vel, M.swipeId, {.shatter = 0.75f, .core = 0.9f});
        hits += sim.bosses.BossHit(centre, radius, M.swipeId, 7);
    }
    const Vec3 g = sim.kaiju.ToWorld(0, 0, 14);
    sim.wreck.Shockwave(g, 12 * M.S * reach, 0.6f, M.swipeId, 10 * M.S);
    const bool wet = W::InWater(g.x, g.z);
    sim.sound.Sfx(wet ? "splash" : "stomp", wet ? 0.9f : 0.8f, g);
    sim.sound.Sfx(wet ? "stomp" : "stomphit", wet ? 0.4f : 0.7f, g);
    if (hits > 0) sim.sound.Sfx("crunch", 1, g);
    sim.AddShake(0.55f, g);
    sim.CamJolt(1.1f, g);
    M.bobV -= 16;
    sim.G.stop = std::max(sim.G.stop, 0.1f);
    M.chainUntil = 0;
}

void DoSlam(Sim& sim, float T0, float T) {
    constexpr Kaiju::TL SL = Kaiju::SL;
    const SlamSet& keys = SmashSets::Slams()[static_cast<int>(sim.kaiju.skin->smash)];
    sim.kaiju.Drive(keys.lift, T, Ch::aL);
    sim.kaiju.Drive(keys.lift, T, Ch::aR);
    sim.kaiju.Drive(keys.yo, T, Ch::yL, -1);
    sim.kaiju.Drive(keys.yo, T, Ch::yR);
    sim.kaiju.Drive(keys.elb, T, Ch::eL);
    sim.kaiju.Drive(keys.elb, T, Ch::eR);
    sim.kaiju.Drive(Ch::tw, 0);
    sim.kaiju.Drive(Ch::roll, 0);
    sim.kaiju.Drive(keys.tp, T, Ch::tp);
    sim.kaiju.Drive(keys.hy, T, Ch::hy);
    sim.kaiju.Drive(keys.nk, T, Ch::nk);
    sim.kaiju.Drive(keys.jw, T, Ch::jw);
    sim.kaiju.Drive(keys.fr, T, Ch::fr);
    sim.kaiju.Drive(keys.hp, T, Ch::hp);
    sim.kaiju.Drive(keys.tl, T, Ch::tl);

    if (Passed(T0, T, SL.K)) sim.kaiju.skinFlash = 1.3f;
    if (Passed(T0, T, SL.H)) {
        sim.sound.Sfx("whoosh", 1.3f);
        sim.M.lunge += 20;
    }
    if (Passed(T0, T, SL.K)) SlamImpact(sim);
}

void StompImpact(Sim& sim, const Vec3& f) {
    MState& M = sim.M;
    const float reach = sim.powers.FuryR();
    sim.kaiju.AddPrint(f, 1.5f);
    const int id = ++sim.kaiju.hitCounter;
    sim.wreck.Shockwave(f, 20 * M.S * reach, 1.15f, id, 16 * M.S);
    sim.bosses.BossHit(f + Vec3(0, 8 * M.S, 0), 16 * M.S * reach, id, 4.5f);
    sim.G.stop = std::max(sim.G.stop, 0.09f);
    sim.AddShake(0.8f, f);
    sim.CamJolt(1.4f, f);
    M.bobV -= 22;
    const bool wet = W::InWater(f.x, f.z);
    sim.sound.Sfx(wet ? "splash" : "stomp", 1, f);
    sim.sound.Sfx(wet ? "stomp" : "stomphit", wet ? 0.5f : 1, f);
}

void DoStomp(Sim& sim, float T0, float T) {
    MState& M = sim.M;
    const float side = M.stompLeg == 1 ? 1.0f : -1.0f;
    M.stLp = M.stFromLp + (Track::Eval(T, STK_lp) - M.stFromLp) * M.bi;
    M.stKn = M.stFromKn + (Track::Eval(T, STK_kn) - M.stFromKn) * M.bi;
    M.legW = 1;
    sim.kaiju.Drive(STK_arms, T, Ch::aL);
    sim.kaiju.Drive(STK_arms, T, Ch::aR);
    sim.kaiju.Drive(STK_elb, T, Ch::eL);
    sim.kaiju.Drive(STK_elb, T, Ch::eR);
    sim.kaiju.Drive(STK_hy, T, Ch::hy);
    sim.kaiju.Drive(STK_hx, T, Ch::hx);
    sim.kaiju.Drive(STK_tp, T, Ch::tp);
    sim.kaiju.Drive(STK_roll, T, Ch::roll, side);
    sim.kaiju.Drive(STK_nk, T, Ch::nk);
    sim.kaiju.Drive(STK_jw, T, Ch::jw);

    if (Passed(T0, T, ST.H)) M.lunge += 7;
    const Vec3 f = Feet::StompPlace(sim, M.stompLeg);
    Feet& feet = sim.kaiju.moves->feet;
    if (T < ST.K) feet.Hold(M.stompLeg, Ease::InC(std::clamp((T - ST.H) / (ST.K - ST.H), 0.0f, 1.0f)), f);
    if (Passed(T0, T, ST.K)) {
        feet.Plant(sim, M.stompLeg, f);
        StompImpact(sim, f);
    }
}

}  // namespace

const Kaiju::TL& Kaiju::MV(Act act) {
    switch (act) {
        case Act::Sweep:
            return SW;
        case Act::Slam:
            return SL;
        case Act::Stomp:
            return ST;
        case Act::Grab:
            return GB;
        default:
            return LP;
    }
}

void Kaiju::Drive(const KeyTrack& track, float T, Ch ch, float mul) {
    if (!track.empty()) Drive(ch, Track::Eval(T, track) * mul);
}

void Kaiju::QueueAct(Act act) {
    if (sim.G.state != GS::Play || !sim.M.alive || sim.goals.reviveT >= 0 || sim.duel.duelPlay) return;
    if (sim.bosses.BossCut()) return sim.bosses.BossCutSkip();
    if (act == Act::Leap && (sim.M.leapCharge < 1 || sim.M.act == Act::Leap)) {
        sim.OnLeapDenied();
        sim.sound.Sfx("refused", 1);
        return;
    }
    if (sim.M.act == Act::None) return StartAct(act);
    sim.M.queued = act;
    sim.M.qT = 0.45f;
}

void Kaiju::StartAct(Act act) {
    if (act == Act::Smash) {
        if (Unit* prey = sim.gear.GrabCandidate()) {
            sim.M.chain = 0;
            sim.gear.StartGrab(*prey);
            act = Act::Grab;
        } else {
            sim.M.chain = sim.M.clock < sim.M.chainUntil ? (sim.M.chain + 1) % 3 : 0;
            act = sim.M.chain == 2 ? Act::Slam : Act::Sweep;
            if (act == Act::Sweep) sim.M.swipeSide = -sim.M.swipeSide;
        }
    } else if (act == Act::Stomp) {
        sim.M.stompLeg = 1 - sim.M.stompLeg;
    }
    BeginAct(act);
    sim.duel.DuelActStarted(act);
}

void Kaiju::BeginAct(Act act) {
    MState& M = sim.M;
    M.act = act;
    M.queued = Act::None;
    M.actT = 0;
    M.hitDone = false;
    M.hitAng.reset();
    M.from = M.pose;
    M.bi = 0;
    if (act == Act::Sweep || act == Act::Slam) {
        M.swipeId = ++hitCounter;
        moves->low = act == Act::Sweep && OnlyLowHouses(sim) ? 1.0f : 0.0f;
        return;
    }
    M.chainUntil = 0;
    if (act == Act::Leap) {
        M.leapCharge = 0;
        M.leapId = ++hitCounter;
        M.leapVel = Vec3(0);
    }
    if (act == Act::Grab) return;
    M.legBoth = act == Act::Leap;
    if (legs.empty()) return;
    const auto& leg = legs[M.legBoth ? 0 : M.stompLeg];
    M.stFromLp = leg.hip.x;
    M.stFromKn = leg.knee.x;
}

void Kaiju::UpdateAct(float dt, float push) {
    MState& M = sim.M;
    const float before = M.actT;
    M.actT += dt;
    M.bi = Ease::OutQ(std::clamp(M.actT / 0.06f, 0.0f, 1.0f));
    switch (M.act) {
        case Act::Sweep:
            DoSweep(sim, before, M.actT);
            break;
        case Act::Slam:
            DoSlam(sim, before, M.actT);
            break;
        case Act::Leap:
            DoLeap(before, M.actT);
            break;
        case Act::Grab:
            sim.gear.DoGrab(before, M.actT);
            break;
        default:
            DoStomp(sim, before, M.actT);
    }
    const Kaiju::TL& tl = Kaiju::MV(M.act);
    if (M.actT >= tl.cancel && M.queued != Act::None)
        StartAct(M.queued);
    else if (M.actT >= tl.R || (M.actT >= tl.move && (push > 0.3f || sim.input.breath)))
        M.act = Act::None;
}

void Kaiju::Footfall(int s) {
    MState& M = sim.M;
    const Vec3 f = ToWorld(Feet::SPREAD * static_cast<float>(s), 0, 2 * M.moveAmt + 3);
    const float root = std::sqrt(M.S);
    moves->feet.Plant(sim, s < 0 ? 0 : 1, f);
    sim.AddShake((0.04f * M.moveAmt + 0.07f) * root, f);
    sim.CamJolt((0.25f * M.moveAmt + 0.2f) * root, f);
    M.bobV -= 8 * (0.6f * M.moveAmt + 0.4f);

    const float vol = 0.25f * M.moveAmt + 0.75f;
    if (W::InWater(f.x, f.z)) {
        sim.sound.Sfx("wade", vol, f);
        sim.sound.Sfx("step", 0.3f, f);
        for (int i = 0; i < 16; i++) {
            const float a = M3::TAU * R::Value();
            const float u1 = R::Value(), u2 = R::Value(), u3 = R::Value(), u4 = R::Value(), u5 = R::Value();
            sim.fx.dust->Spawn({f.x, 0, f.z}, {std::cos(a) * (6 * u1 + 3), 8 * u2 + 6, std::sin(a) * (6 * u3 + 3)},
                               2 * u4 + 2, 0.6f * u5 + 0.8f, C::spray,
                               {.grow = 3, .alpha = 0.7f, .drag = 0.5f, .gravity = -26});
        }
    } else {
        sim.sound.Sfx("step", vol, f);
        AddPrint(f, 1);
        sim.fx.DustBurst({f.x, 0.5f, f.z}, 3, 3);
        if (sim.kit.Perk(Stat::Speed, Kit::PERK1)) sim.powers.QuakeStep(f);
    }
    for (std::size_t i = 0; i < sim.army.units.size(); i++) {
        Unit& u = *sim.army.units[i];
        if (u.alive && Army::IsGround(u.type) && glm::distance(u.pos, f) < 6 * M.S) sim.army.DestroyUnit(u);
    }
    sim.render.FlattenTrees(f, 5 * M.S);
    sim.props.PropsNear(f, 5.5f * M.S, [&](Prop* p) { sim.props.PropCrush(p, f); });
    sim.wreck.FragsNear(f, 6 * M.S, 5, 6);
}

void Kaiju::Roar(float k, float dur) {
    if (sim.M.roarT >= 0 && sim.M.roarT < sim.M.roarDur && k < sim.M.roarK * RoarW()) return;
    sim.M.roarT = 0;
    sim.M.roarDur = dur;
    sim.M.roarK = k;
}

float Kaiju::RoarW() const {
    const MState& M = sim.M;
    if (M.roarT < 0 || M.roarT >= M.roarDur) return 0;
    if (M.roarT < 0.22f) return Ease::OutC(M.roarT / 0.22f);
    const float end = M.roarDur - 0.45f;
    return M.roarT < end ? 1 : 1 - Ease::InOutS((M.roarT - end) / 0.45f);
}

void Kaiju::BreathUp(float dt) {
    float& w = moves->breathUpW;
    w += ((sim.M.breath ? 1.0f : 0.0f) - w) * M3::Damp(sim.M.breath ? 8 : 5, dt);
    const float a = skin->poseBreathUp * w;
    Node* mouth = this->mouth.Get();
    breathMouthLift = Vec3(0);
    if (a < 0.0001f || !mouth) return;
    const Vec3 before = mouth->Position();
    auto turn = [](const Ref<Node>& joint, float angle) {
        if (Node* node = joint.Get()) node->SetLocalRotation(node->LocalRotation() * M3::EulerXYZ(angle, 0, 0));
    };
    turn(neck.t, -a);
    turn(head.t, 0.45f * a);
    breathMouthLift = mouth->Position() - before;
}

}  // namespace vantorel
