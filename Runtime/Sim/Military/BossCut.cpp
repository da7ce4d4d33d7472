// The cut that shows a boss as it comes. The world slows down meanwhile; its own clock is real time.
#include <algorithm>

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
float Span(const Sim& sim) { return sim.boss->kind == BossKind::Train ? 30 : BossReach(sim); }

// Where the eye is at a share of the orbit: far enough for head and feet to show between the bars.
Vec3 Orbit(const Sim& sim, const Vec3& c, float yaw, float u) {
    const float reach = Span(sim);
    const float d = (2.05f * reach + 20) * (1.5f - 0.3f * M3::Clamp(Ease::InOutS(u), 0, 1));
    Vec3 p = c + d * Forward(yaw + 0.12f * u);
    p.y = std::max({6.0f, 0.35f * c.y + 0.35f * reach + 6, sim.city.RimY(p.x, p.z) + 8});
    return p;
}

bool Sees(const Sim& sim, const Vec3& eye, const Vec3& c) {
    constexpr int STEPS = 24;
    const Vec3 below = eye - Vec3(0, 8, 0);  // no roof fills the foreground
    for (int i = 0; i < STEPS; i++) {
        const Vec3 p = glm::mix(below, c, static_cast<float>(i) / STEPS);
        if (sim.ChunkAt(p) || sim.MonsterHit(p, 8)) return false;
    }
    return true;
}

// How much higher the eye has to be, for the whole orbit, to look at the boss over the roofs.
float LiftFor(const Sim& sim, const Vec3& c, float yaw) {
    constexpr float STEP = 6, MOST = 72;
    float lift = 0;
    for (float u : {0.0f, 0.5f, 1.0f})
        while (lift < MOST && !Sees(sim, Orbit(sim, c, yaw, u) + Vec3(0, lift, 0), c)) lift += STEP;
    return lift;
}

}  // namespace

void BeginBossCut(Sim& sim) {
    if (sim.G.state != GS::Play || !sim.boss) return;
    sim.bossCutT = 0;
    BossStage& s = *sim.bossStage;
    s.cutRoar = true;
    s.cutCam = sim.cam.cur;  // in case it is skipped before it is seen
    s.cutLook = sim.cam.target;

    // Into its face, a little from the left or right; further around where houses hide the boss.
    const float side = R::Chance(0.5f) ? 1 : -1;
    Vec3 c = Subject(sim);
    if (sim.boss->kind == BossKind::Mech) c += sim.boss->pos - sim.boss->root->Position();
    s.cutLift = 1e9f;
    for (float turn : {0.55f, -0.55f, 1.2f, -1.2f, 1.9f, -1.9f}) {
        const float yaw = sim.boss->heading + side * turn, lift = LiftFor(sim, c, yaw);
        if (lift >= s.cutLift) continue;
        s.cutLift = lift;
        s.cutYaw = yaw;
    }
    Haptics::Impact(0.9f);
    sim.Sfx("bosshit", 1);
    if (sim.boss->kind == BossKind::Lion) sim.Sfx("lionroar", 1);
}

void Sim::UpdateBossCut(float rdt) {
    if (bossCutT < 0) return;
    bossCutT += rdt;
    if (BossCut() && boss) {  // it may walk behind a house
        const Vec3 c = Subject(*this);
        const Vec3 eye = Orbit(*this, c, bossStage->cutYaw, bossCutT / BOSS_CUT) + Vec3(0, bossStage->cutLift, 0);
        if (!Sees(*this, eye, c) && bossStage->cutLift < 72) bossStage->cutLift += 40 * rdt;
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
        const Vec3 p = Orbit(*this, c, s.cutYaw, bossCutT / BOSS_CUT) + Vec3(0, s.cutLift, 0);
        s.cutCam = desired = cam.cur = p;
        s.cutLook = cam.target = c + Vec3(0, 0.22f * Span(*this), 0);
        return;
    }
    const float f = M3::Clamp(Ease::InOutS(M3::Clamp((bossCutT - BOSS_CUT) / BOSS_BACK, 0, 1)), 0, 1);
    desired = cam.cur = glm::mix(s.cutCam, desired, f);
    cam.target = glm::mix(s.cutLook, cam.target, f);
}

}  // namespace vantorel
