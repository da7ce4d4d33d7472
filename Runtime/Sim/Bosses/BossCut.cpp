// How a boss is shown. First by a cut as it comes: the world slows down meanwhile, its own clock is real time. Then
// play's camera frames the fight.
#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Core/Sight.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

// The middle of the boss; of one that still rises, where it will stand.
Vec3 Subject(const Sim& sim) {
    if (sim.bosses.boss->kind == BossKind::Train) return sim.bosses.boss->pos + Vec3(0, 4, 0);
    Vec3 c = sim.bosses.BossCenter();
    if (sim.bosses.boss->kind == BossKind::Colossus)
        c.y += sim.bosses.boss->pos.y - sim.bosses.boss->root->Position().y;
    return c;
}

// Metres from its middle to its end; of a train only the locomotive counts.
float Reach(const Sim& sim) { return sim.bosses.boss->kind == BossKind::Train ? 18 : BossReach(sim); }

// How much of that the picture has to hold: trains and ships are long, but low, a rival has a tail, and a lion sits.
float Span(const Sim& sim) {
    switch (sim.bosses.boss->kind) {
        case BossKind::Train:
            return 0.45f * Reach(sim);
        case BossKind::Battleship:
            return (sim.Portrait() ? 0.85f : 0.64f) * Reach(sim);  // a tall picture is narrow
        case BossKind::Lion:
            return 0.6f * Reach(sim);
        case BossKind::Rival:
            return 0.87f * Reach(sim);
        default:
            return Reach(sim);
    }
}

// Where the eye is at a share of the orbit: far enough for head and feet to show between the bars.
Vec3 Orbit(const Sim& sim, const Vec3& c, float yaw, float u) {
    const float reach = Span(sim);
    const float d = (2.05f * reach + 20) * (1.6f - 0.3f * M3::Clamp(Ease::InOutS(u), 0, 1));
    Vec3 p = c + d * M3::Forward(yaw + 0.12f * u);
    p.y = std::max({6.0f, 0.35f * c.y + 0.35f * reach + 6, sim.city.RimY(p.x, p.z) + 8});
    return p;
}

// Whether the way from the eye to a point leads through a ball.
bool Meets(const Vec3& eye, const Vec3& to, const Vec3& ball, float r) {
    const Vec3 way = to - eye, off = ball - eye;
    return glm::distance(off, M3::Clamp01(glm::dot(off, way) / glm::dot(way, way)) * way) < r;
}

// Whether the kaiju stands before a point, or right beside the way there.
bool KaijuBefore(const Sim& sim, const Vec3& eye, const Vec3& to) {
    for (std::size_t i = 0; i < sim.kaiju.MW.size(); i++)
        if (Meets(eye, to, sim.kaiju.MW[i], Kaiju::MS[i].w * sim.M.S + 4)) return true;
    return false;
}

// The same for what flies. It hardly moves while time is slow.
bool AircraftBefore(const Sim& sim, const Vec3& eye, const Vec3& to) {
    constexpr float SIZE = 10;
    return std::ranges::any_of(sim.army.units, [&](const auto& u) {
        return u->alive && u->mesh && Army::IsAir(u->type) && Meets(eye, to, u->mesh->Position(), SIZE);
    });
}

// How much of the boss is seen from there, from 0 to 1, once its middle is at `c`.
float Seen(const Sim& sim, const Vec3& eye, const Vec3& c) {
    const Boss& b = *sim.bosses.boss;
    const Vec3 below = eye - Vec3(0, 8, 0);  // no roof fills the foreground
    const Vec3 way = b.kind == BossKind::Train ? Vec3(0) : c - sim.bosses.BossCenter();
    int seen = 0, all = 0;
    float r;
    for (std::size_t i = 0; i < b.body.size(); i++) {
        const Vec3 to = BossSphere(b, i, r) + way;
        if (glm::distance(to, c) > 2 * Span(sim)) continue;
        all++;
        seen += !Covered(sim, below, to) && !Falls(sim, below, to, 12) && !KaijuBefore(sim, below, to) &&
                !AircraftBefore(sim, eye, to);
    }
    return static_cast<float>(seen) / static_cast<float>(std::max(all, 1));
}

// Whether it passes close by the kaiju or a wall, whose signs would fill the picture.
bool Squeezes(const Sim& sim, const Vec3& c, float yaw, float lift) {
    constexpr float ROOM = 8;
    for (float u = 0; u <= 1; u += 0.25f) {
        const Vec3 eye = Orbit(sim, c, yaw, u) + Vec3(0, lift, 0);
        if (sim.kaiju.MonsterHit(eye, 2 * ROOM)) return true;
        for (const Vec3& aside : {Vec3(ROOM, 0, 0), Vec3(-ROOM, 0, 0), Vec3(0, 0, ROOM), Vec3(0, 0, -ROOM)})
            if (BuiltAt(sim, eye + aside)) return true;
    }
    return false;
}

constexpr float MOST_LIFT = 90;

// From where the cut looks: into the boss's face, a little from the left or right, but at a ship's side. Where houses
// hide it, from further around, along a street, or from above.
void ChooseView(const Sim& sim, BossWork& s, const Vec3& c, float side) {
    const float ahead = sim.bosses.boss->heading;
    float best = ahead;
    if (sim.bosses.boss->kind == BossKind::Battleship)  // its starboard side: there its bow points away from its name
        best += sim.Portrait() ? 0.55f : 0.9f;
    std::array<float, 14> yaws;
    std::size_t n = 0;
    for (float turn : {0.55f, 0.9f, 1.2f, 1.6f, 2.0f})
        for (float way : {side, -side}) yaws[n++] = ahead + way * turn;
    for (float street : {0.0f, 0.5f, 1.0f, 1.5f}) yaws[n++] = M3::PI * street - 0.06f;  // the middle of the orbit
    float most = -1e9f;
    for (float lift = 0; lift <= MOST_LIFT; lift += 18)
        for (float yaw : yaws) {
            const float cost = 0.006f * lift + 0.4f * std::abs(M3::WrapA(yaw - best));
            if (3 - cost <= most) continue;  // however much it sees
            float seen = 0;
            for (float u : {0.0f, 0.5f, 1.0f}) seen += Seen(sim, Orbit(sim, c, yaw, u) + Vec3(0, lift, 0), c) / 3;
            const float score = 3 * seen - cost;
            if (score <= most || (lift < MOST_LIFT && Squeezes(sim, c, yaw, lift))) continue;
            most = score;
            s.cutYaw = yaw;
            s.cutLift = lift;
        }
}

Vec3 CutEye(const Sim& sim, const Vec3& c) {
    const BossWork& s = *sim.bosses.work;
    return Orbit(sim, c, s.cutYaw, sim.bosses.bossCutT / Bosses::BOSS_CUT) + Vec3(0, s.cutLift, 0);
}

Vec3 CutLook(const Sim& sim, const Vec3& c) {
    const Boss& b = *sim.bosses.boss;
    const float ahead = b.kind == BossKind::Battleship ? 16 : 0;  // its bow has room before it
    return c + ahead * M3::Forward(b.heading) + Vec3(0, 0.26f * Reach(sim), 0);
}

}  // namespace

void BeginBossCut(Sim& sim) {
    if (sim.G.state != GS::Play || !sim.bosses.boss) return;
    sim.bosses.bossCutT = 0;
    BossWork& s = *sim.bosses.work;
    s.cutRoar = true;
    s.cutCam = sim.cam.cur;  // in case it is skipped before it is seen
    s.cutLook = sim.cam.target;

    const float side = R::Chance(0.5f) ? 1 : -1;
    Vec3 c = Subject(sim);
    if (sim.bosses.boss->kind == BossKind::Mech) c += sim.bosses.boss->pos - sim.bosses.boss->root->Position();
    ChooseView(sim, s, c, side);
    Haptics::Impact(0.9f);
    sim.sound.Sfx("bosshit", 1);
    if (sim.bosses.boss->kind == BossKind::Lion) sim.sound.Sfx("lionroar", 1);
}

void Bosses::UpdateBossCut(float rdt) {
    if (bossCutT < 0) return;
    bossCutT += rdt;
    if (BossCut() && boss) {  // it may walk behind a house
        const Vec3 c = Subject(sim);
        if (Seen(sim, CutEye(sim, c), c) < 0.5f && work->cutLift < MOST_LIFT) work->cutLift += 40 * rdt;
    }
    if (work->cutRoar && bossCutT >= Bosses::BOSS_CUT) {
        work->cutRoar = false;
        sim.sound.Sfx("roar", 1);
        sim.kaiju.Roar(1, 1.9f);
    }
    if (bossCutT < Bosses::BOSS_CUT + Bosses::BOSS_BACK && sim.G.state == GS::Play && boss) return;
    work->cutRoar = false;
    bossCutT = -1;
}

void Bosses::BossCutSkip() {
    constexpr float SHOWN = 1.8f;  // seconds; until then the hands still do what they did when the boss came
    if (BossCut() && bossCutT > SHOWN) bossCutT = BOSS_CUT;
}

void Bosses::BossCutCamera(Vec3& desired) {
    if (bossCutT < 0 || bossCutT >= Bosses::BOSS_CUT + Bosses::BOSS_BACK || !boss) return;
    BossWork& s = *work;
    if (BossCut()) {
        const Vec3 c = Subject(sim);
        s.cutCam = desired = sim.cam.cur = CutEye(sim, c);
        s.cutLook = sim.cam.target = CutLook(sim, c);
        return;
    }
    const float f = M3::Clamp(Ease::InOutS(M3::Clamp((bossCutT - Bosses::BOSS_CUT) / Bosses::BOSS_BACK, 0, 1)), 0, 1);
    // It swings round what it looks at, and over the roofs: straight on it might pass close by, and whirl about.
    const Vec3 from = s.cutLook - s.cutCam, to = sim.cam.target - desired;
    const Vec3 ahead = Slerp(LookRotation(from), LookRotation(to), f) * Vec3(0, 0, 1);
    sim.cam.target = glm::mix(s.cutLook, sim.cam.target, f);
    desired = sim.cam.target - M3::Lerp(glm::length(from), glm::length(to), f) * ahead;
    desired.y += 0.15f * glm::length(to) * std::sin(M3::PI * f);
    desired.y = std::max(desired.y, sim.city.RimY(desired.x, desired.z) + 8);
    sim.cam.cur = desired;
}

namespace {

// The axes of play's camera: to its right, up and ahead.
struct Axes {
    Vec3 right, up, ahead;

    Axes(float yaw, float pitch)
        : right(std::cos(yaw), 0, -std::sin(yaw)),
          up(std::sin(pitch) * std::sin(yaw), std::cos(pitch), std::sin(pitch) * std::cos(yaw)),
          ahead(std::cos(pitch) * std::sin(yaw), -std::sin(pitch), std::cos(pitch) * std::cos(yaw)) {}
};

// Where an eye may be on one axis of the picture to see all of some balls, while it only moves back and aside.
struct Slit {
    float low, high;  // slopes of what is seen below and above the middle
    float least = -1e9f, most = 1e9f;

    void Add(float at, float depth, float r) {
        least = std::max(least, at + r - high * depth);
        most = std::min(most, at - r + low * depth);
    }
    // How far in front an eye may be that sees them all.
    float Depth() const { return (most - least) / (low + high); }
    float From(float depth) const { return least + high * depth; }
    float To(float depth) const { return most - low * depth; }
};

// The place nearest to 0 from which both are seen. Where they don't fit, each loses as much, but the kaiju stays in the
// picture; and the more is missing, the nearer it stays to the middle.
float Aside(const Slit& both, const Slit& kaiju, float depth) {
    const float from = both.From(depth), to = both.To(depth), lacks = from - to;
    if (lacks <= 0) return std::clamp(0.0f, from, to);
    const float picture = -depth * (both.low + both.high);
    const float best = (from + to) / 2 * M3::Clamp01(1.5f - lacks / picture);
    const float first = kaiju.From(depth), last = kaiju.To(depth);
    return first <= last ? std::clamp(best, first, last) : (first + last) / 2;
}

// Along which heading the camera sees both: close by they stand side by side, far away the boss beside the combo.
float FightYaw(const Sim& sim, float way, float far) {
    const float side = M3::Lerp(sim.Portrait() ? 0.8f : 1, 0.45f, far);
    return way + (M3::WrapA(sim.cam.yaw - way) < 0 ? -side : side);
}

// How far the boss's body will have moved until the camera has followed it. One that still comes is shown where it will
// stand.
Vec3 Coming(const Sim& sim, float dt) {
    const Boss& b = *sim.bosses.boss;
    const Vec3 at = b.root->Position();
    const Vec3 moved = at - std::exchange(sim.bosses.work->frameRoot, at);
    if (b.act == -1 && b.kind != BossKind::Lion) return b.pos - at;
    const Vec3 way = 0.35f / std::max(dt, 0.001f) * moved;
    return way * std::min(1.0f, 50 / std::max(glm::length(way), 1.0f));
}

struct Frame {
    Vec3 shift;  // of the eye and what it looks at
    float back;  // by what share of its distance it stands further away
};

// From where both are seen between the bars above, which reach further down on a tall screen, and the health below.
Frame FrameBoth(const Sim& sim, const Vec3& coming, float d) {
    const bool tall = sim.Portrait();
    const float slope = std::tan(M3::PI / 360 * (tall ? Sim::PORTRAIT_FOV : 38));
    const float wide = 0.88f * slope * sim.camera->Aspect();
    Slit across{wide, wide}, along{(tall ? 0.5f : 0.74f) * slope, (tall ? 0.5f : 0.66f) * slope};
    const Axes axes(sim.cam.yaw, sim.cam.pitch + sim.cam.lift);
    const Vec3 look(sim.M.pos.x, sim.M.y + 16 * sim.M.S, sim.M.pos.z);
    const auto add = [&](const Vec3& at, float r) {
        const Vec3 p = at - look;
        across.Add(glm::dot(p, axes.right), glm::dot(p, axes.ahead), r);
        along.Add(glm::dot(p, axes.up), glm::dot(p, axes.ahead), r);
    };
    for (std::size_t i = 0; i < 6; i++) add(sim.kaiju.MW[i], Kaiju::MS[i].w * sim.M.S);  // without the tail's end
    const Slit kaijuAcross = across, kaijuAlong = along;
    const Vec3 middle = sim.bosses.BossCenter();
    const float part = 60 + 0.5f * M3::GroundDistance(sim.M.pos, middle);  // of a train close by, what is near
    float r;
    for (std::size_t i = 0; i < sim.bosses.boss->body.size(); i++) {
        const Vec3 c = BossSphere(*sim.bosses.boss, i, r);
        if (glm::distance(c, middle) < part) add(c + coming, r);
    }
    constexpr float MOST = 1;
    const float back = std::clamp(-std::min(across.Depth(), along.Depth()) / d - 1, 0.0f, MOST);
    const float depth = -(1 + back) * d;
    return {Aside(across, kaijuAcross, depth) * axes.right + Aside(along, kaijuAlong, depth) * axes.up, back};
}

}  // namespace

void FrameBoss(Sim& sim, float dt, float& d) {
    constexpr float NEAR = 40, FAR = 150;
    BossWork& s = *sim.bosses.work;
    const bool fights = sim.bosses.boss && sim.bosses.boss->deadT < 2 && sim.G.state == GS::Play;
    s.frameW = M3::Clamp01(s.frameW + (fights ? 0.8f : -0.8f) * dt);
    if (!fights) {
        s.frameShift -= s.frameShift * M3::Damp(3, dt);
        s.frameBack -= s.frameBack * M3::Damp(1.5f, dt);
        s.frameTurn = 0;
        d *= 1 + s.frameBack;
        return;
    }
    const Vec3 coming = Coming(sim, dt), middle = sim.bosses.BossCenter();
    const float way = Toward(sim.M.pos, middle), far = M3::SmoothStep(NEAR, FAR, M3::GroundDistance(sim.M.pos, middle));
    const float goal = FightYaw(sim, way, far);
    if (sim.bosses.bossCutT >= 0 &&
        sim.bosses.bossCutT < Bosses::BOSS_CUT + 0.1f) {  // play's view waits behind the cut
        sim.cam.yaw = goal;
        s.frameTurn = 0;
        const Frame frame = FrameBoth(sim, coming, d);
        s.frameShift = frame.shift;
        s.frameBack = frame.back;
    } else {
        float turn = 0;  // radians a second
        if (sim.input.orbitKey == 0 && Clock::Real() - sim.cam.lastDrag > 2.5)
            turn = M3::Clamp(M3::Lerp(1.6f, 0.7f, far) * M3::WrapA(goal - sim.cam.yaw), -0.9f, 0.9f);
        s.frameTurn += (s.frameW * turn - s.frameTurn) * M3::Damp(5, dt);
        sim.cam.yaw += s.frameTurn * dt;

        const Frame frame = FrameBoth(sim, coming, d);
        // Whoever looks away from the boss wants to see something else.
        const float faces = 1 - M3::SmoothStep(1.3f, 2.2f, std::abs(M3::WrapA(sim.cam.yaw - way)));
        const float f = faces * M3::SmoothStep(0, 1, s.frameW), back = f * frame.back;
        s.frameShift += (f * frame.shift - s.frameShift) * M3::Damp(2.5f, dt);
        s.frameBack += (back - s.frameBack) * M3::Damp(back > s.frameBack ? 2.5f : 0.7f, dt);
    }
    d *= 1 + s.frameBack;
}

}  // namespace vantorel
