// How a boss is shown. First by a cut as it comes: the world slows down meanwhile, its own clock is real time. Then
// play's camera frames the fight.
#include <algorithm>
#include <array>
#include <cmath>

#include "Engine/Clock.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Effects/Haptics.h"
#include "Runtime/Sim/Military/BossStage.h"

namespace vantorel {

namespace {

constexpr float BOSS_CUT = 3.1f, BOSS_BACK = 0.55f;  // around the boss, and back to the kaiju

// The middle of the boss; of one that still rises, where it will stand.
Vec3 Subject(const Sim& sim) {
    if (sim.boss->kind == BossKind::Train) return sim.boss->pos + Vec3(0, 4, 0);
    Vec3 c = sim.BossCenter();
    if (sim.boss->kind == BossKind::Colossus) c.y += sim.boss->pos.y - sim.boss->root->Position().y;
    return c;
}

// Metres from its middle to its end; of a train only the locomotive counts.
float Span(const Sim& sim) { return sim.boss->kind == BossKind::Train ? 18 : BossReach(sim); }

// Where the eye is at a share of the orbit: far enough for head and feet to show between the bars.
Vec3 Orbit(const Sim& sim, const Vec3& c, float yaw, float u) {
    const float reach = Span(sim);
    const float d = (2.05f * reach + 20) * (1.5f - 0.3f * M3::Clamp(Ease::InOutS(u), 0, 1));
    Vec3 p = c + d * Forward(yaw + 0.12f * u);
    p.y = std::max({6.0f, 0.35f * c.y + 0.35f * reach + 6, sim.city.RimY(p.x, p.z) + 8});
    return p;
}

// How much of the boss is seen from there, from 0 to 1: legs, head and both sides.
float Seen(const Sim& sim, const Vec3& eye, const Vec3& c) {
    constexpr int STEPS = 24;
    const Vec3 below = eye - Vec3(0, 8, 0);  // no roof fills the foreground
    const Vec3 aside = 0.25f * Span(sim) * Normalized(glm::cross(Vec3(0, 1, 0), c - eye));
    int seen = 0;
    for (const Vec3& to : {Vec3(c.x, 0.35f * c.y, c.z), Vec3(c.x, 1.6f * c.y, c.z), c - aside, c + aside}) {
        int i = 0;
        while (i < STEPS) {
            const Vec3 p = glm::mix(below, to, static_cast<float>(i) / STEPS);
            if (sim.ChunkAt(p) || sim.MonsterHit(p, 8)) break;
            i++;
        }
        seen += i == STEPS;
    }
    return static_cast<float>(seen) / 4;
}

constexpr float MOST_LIFT = 90;

// From where the cut looks: into the boss's face, a little from the left or right. Where houses hide it, from further
// around, along a street, or from above.
void ChooseView(const Sim& sim, BossStage& s, const Vec3& c, float side) {
    const float ahead = sim.boss->heading;
    std::array<float, 10> yaws;
    std::size_t n = 0;
    for (float turn : {0.55f, -0.55f, 1.2f, -1.2f, 1.9f, -1.9f}) yaws[n++] = ahead + side * turn;
    for (float street : {0.0f, 0.5f, 1.0f, 1.5f}) yaws[n++] = M3::PI * street - 0.06f;  // the middle of the orbit
    float most = -1e9f;
    for (float lift = 0; lift <= MOST_LIFT; lift += 18)
        for (float yaw : yaws) {
            float seen = 0;
            for (float u : {0.0f, 0.5f, 1.0f}) seen += Seen(sim, Orbit(sim, c, yaw, u) + Vec3(0, lift, 0), c) / 3;
            const float score = 2 * seen - 0.004f * lift - 0.1f * std::abs(M3::WrapA(yaw - ahead));
            if (score <= most) continue;
            most = score;
            s.cutYaw = yaw;
            s.cutLift = lift;
        }
}

Vec3 CutEye(const Sim& sim, const Vec3& c) {
    const BossStage& s = *sim.bossStage;
    return Orbit(sim, c, s.cutYaw, sim.bossCutT / BOSS_CUT) + Vec3(0, s.cutLift, 0);
}

}  // namespace

void BeginBossCut(Sim& sim) {
    if (sim.G.state != GS::Play || !sim.boss) return;
    sim.bossCutT = 0;
    BossStage& s = *sim.bossStage;
    s.cutRoar = true;
    s.cutCam = sim.cam.cur;  // in case it is skipped before it is seen
    s.cutLook = sim.cam.target;

    const float side = R::Chance(0.5f) ? 1 : -1;
    Vec3 c = Subject(sim);
    if (sim.boss->kind == BossKind::Mech) c += sim.boss->pos - sim.boss->root->Position();
    ChooseView(sim, s, c, side);
    Haptics::Impact(0.9f);
    sim.Sfx("bosshit", 1);
    if (sim.boss->kind == BossKind::Lion) sim.Sfx("lionroar", 1);
}

void Sim::UpdateBossCut(float rdt) {
    if (bossCutT < 0) return;
    bossCutT += rdt;
    if (BossCut() && boss) {  // it may walk behind a house
        const Vec3 c = Subject(*this);
        if (Seen(*this, CutEye(*this, c), c) < 0.5f && bossStage->cutLift < MOST_LIFT) bossStage->cutLift += 40 * rdt;
    }
    if (bossStage->cutRoar && bossCutT >= BOSS_CUT) {
        bossStage->cutRoar = false;
        Sfx("roar", 1);
        Roar(1, 1.9f);
    }
    if (bossCutT < BOSS_CUT + BOSS_BACK && G.state == GS::Play && boss) return;
    bossStage->cutRoar = false;
    bossCutT = -1;
}

void Sim::BossCutSkip() {
    if (BossCut()) bossCutT = BOSS_CUT;
}

void Sim::BossCutCamera(Vec3& desired) {
    if (bossCutT < 0 || bossCutT >= BOSS_CUT + BOSS_BACK || !boss) return;
    BossStage& s = *bossStage;
    if (BossCut()) {
        const Vec3 c = Subject(*this);
        s.cutCam = desired = cam.cur = CutEye(*this, c);
        s.cutLook = cam.target = c + Vec3(0, 0.22f * Span(*this), 0);
        return;
    }
    const float f = M3::Clamp(Ease::InOutS(M3::Clamp((bossCutT - BOSS_CUT) / BOSS_BACK, 0, 1)), 0, 1);
    desired = cam.cur = glm::mix(s.cutCam, desired, f);
    cam.target = glm::mix(s.cutLook, cam.target, f);
}

void FrameBoss(Sim& sim, float dt, float& d) {
    constexpr float NEAR = 40, FAR = 150;
    BossStage& s = *sim.bossStage;
    const bool fights = sim.boss && sim.boss->deadT < 2 && sim.bossCutT < 0 && sim.G.state == GS::Play;
    s.frameW = M3::Clamp01(s.frameW + (fights ? 0.8f : -0.8f) * dt);
    if (!fights) {
        s.frameShift -= s.frameShift * M3::Damp(3, dt);
        s.frameTurn = 0;
        return;
    }
    const Vec3 c = sim.BossCenter();
    const float far = M3::SmoothStep(NEAR, FAR, M3::GroundDistance(sim.M.pos, c));
    float turn = 0;  // radians a second
    if (sim.input.orbitKey == 0 && Clock::Real() - sim.cam.lastDrag > 2.5) {
        const float way = Toward(sim.M.pos, c), side = sim.Portrait() ? 0.45f : M3::Lerp(0.7f, 0.25f, far);
        const float off = M3::WrapA(sim.cam.yaw - way), goal = way + (off < 0 ? -side : side);
        turn = M3::Clamp(M3::Lerp(1.6f, 0.7f, far) * M3::WrapA(goal - sim.cam.yaw), -1.3f, 1.3f);
    }
    s.frameTurn += (s.frameW * turn - s.frameTurn) * M3::Damp(5, dt);
    sim.cam.yaw += s.frameTurn * dt;
    const float f = M3::SmoothStep(0, 1, s.frameW);
    d *= 1 + f * (0.2f * far + M3::Clamp(c.y - 10, 0, 80) / 110);

    Vec3 shift = 0.4f * (c - sim.Chest());
    shift *= std::min(1.0f, (12 + 12 * sim.M.S) / std::max(glm::length(shift), 1.0f));
    shift.y += 6 * sim.M.S;  // heads keep clear of the bars above
    s.frameShift += (f * shift - s.frameShift) * M3::Damp(3, dt);
}

}  // namespace vantorel
