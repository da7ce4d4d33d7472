#include "Runtime/Sim/Kaiju/Feet.h"

#include <algorithm>
#include <cmath>

#include "Runtime/App/W.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

namespace {

constexpr float HOME = 0.6f;     // the ankles of a standing body, ahead of its middle
constexpr float FAR_OFF = 3.4f;  // from there a foot doesn't feel well, and moves up
constexpr float LOST = 10;       // the body was taken elsewhere
constexpr float FARTHEST = 9;    // from its home that a foot stays behind
constexpr float NARROW = 1;      // no ankle comes nearer to the middle
constexpr float TWIST = 0.9f;    // the most that a foot lags behind as the body turns
constexpr float DRAGGED = 1.2f;  // metres a second from which one sees a foot slide
constexpr float LATE_T = 0.3f;   // seconds of a step that the gait doesn't time
constexpr float ANKLE = 0.6f;    // height above the sole
constexpr float SINK = 2.5f;     // the most that the hips come down for a foot that is far off

float SideOf(int leg) { return leg == 1 ? 1.0f : -1.0f; }

// A foot leaves the ground when the other one comes down. The share of its way through the air; from 1 on it stands.
float WayOf(int leg, float phase) {
    const float off = leg == 0 ? M3::PI * 3 / 2 : M3::PI / 2;
    float since = std::fmod(phase - off, M3::TAU);
    if (since < 0) since += M3::TAU;
    return since / M3::PI;
}

// Metres above the ground, in a leap or on the way into the portal.
float High(const Sim& sim) {
    const MState& M = sim.M;
    return sim.G.state == GS::Escape ? std::max(0.0f, M.y - W::GroundY(M.pos.x, M.pos.z)) : M.airY;
}

// Hip and knee that bring the ankle to `ankle`, given from the hip; `a` leads from hip to knee, `b` from knee to ankle.
struct Bend {
    float hip, spread, knee;
};

Bend Reach(const Vec3& a, const Vec3& b, const Vec3& ankle) {
    const float k1 = a.y * b.y + a.z * b.z, k2 = a.z * b.y - a.y * b.z;
    const float straight = std::atan2(k2, k1);
    const float dist2 = glm::dot(ankle, ankle);
    const float cosine = (dist2 - glm::dot(a, a) - glm::dot(b, b) - 2 * a.x * b.x) / (2 * M3::Hypot(k1, k2));
    const float knee = straight + std::acos(std::clamp(cosine, -1.0f, 1.0f));
    const Vec3 leg = a + M3::EulerXYZ(knee, 0, 0) * b;

    const float across = M3::Hypot(leg.x, leg.y);
    const float spread = -std::acos(std::clamp(ankle.x / across, -1.0f, 1.0f)) - std::atan2(leg.y, leg.x);
    const Vec3 turned = M3::EulerXYZ(0, 0, spread) * leg;
    const float hip = std::atan2(ankle.z, ankle.y) - std::atan2(turned.z, turned.y);
    return {M3::WrapA(hip), M3::WrapA(spread), knee};
}

float Longest(const Vec3& a, const Vec3& b) {
    const float turned = M3::Hypot(a.y * b.y + a.z * b.z, a.z * b.y - a.y * b.z);
    return std::sqrt(glm::dot(a, a) + glm::dot(b, b) + 2 * (a.x * b.x + turned));
}

}  // namespace

Vec3 Feet::StompPlace(const Sim& sim, int leg) { return sim.kaiju.ToWorld(SPREAD * SideOf(leg), 0, 4); }
Vec3 Feet::Home(const Sim& sim, int leg) const { return M3::Flat(sim.kaiju.ToWorld(SPREAD * SideOf(leg), 0, HOME)); }

// Where the ankle comes down if the body walks on like this. A lunge or a leap would have it jump.
Vec3 Feet::Target(const Sim& sim, int leg) const {
    const Foot& foot = feet[leg];
    const float rest = 1 - foot.t;
    const float time = rest * (foot.late ? LATE_T : (1 - foot.since) * M3::PI / std::max(rate, 0.5f));
    const float ahead = foot.late ? HOME : 2 * sim.M.moveAmt + 3 - SOLE;
    return M3::Flat(sim.kaiju.ToWorld(SPREAD * SideOf(leg), 0, ahead) + sim.kaiju.Fwd() * (sim.M.speed * time));
}

// The body takes a foot along before a quick turn crosses its legs, or a push leaves it behind.
void Feet::Drag(const Sim& sim, int leg) {
    Foot& foot = feet[leg];
    const Vec3 before = foot.at, home = Home(sim, leg), off = before - home;
    const float most = FARTHEST * sim.M.S;
    if (glm::length(off) > most) foot.at = home + glm::normalize(off) * most;

    const Vec3 ahead = sim.kaiju.Fwd(), out = Vec3(ahead.z, 0, -ahead.x) * SideOf(leg);
    const float wide = glm::dot(foot.at - M3::Flat(sim.M.pos), out);
    foot.at += std::max(0.0f, NARROW * sim.M.S - wide) * out;
    foot.drawn += foot.at - before;

    const float twist = M3::WrapA(sim.M.heading - foot.yaw);
    foot.yaw += twist - std::clamp(twist, -TWIST, TWIST);
}

void Feet::Lift(int leg, float since) {
    Foot& foot = feet[leg];
    foot.up = true;
    foot.late = since >= 1;
    foot.since = since;
    foot.t = 0;
}

void Feet::Land(const Sim& sim, int leg, const Vec3& ankle) {
    Foot& foot = feet[leg];
    foot.at = M3::Flat(ankle);
    foot.yaw = sim.M.heading;
    foot.up = false;
}

void Feet::Plant(const Sim& sim, int leg, const Vec3& p) { Land(sim, leg, p - sim.kaiju.Fwd() * (SOLE * sim.M.S)); }

void Feet::Hold(int leg, float landing, const Vec3& p) {
    heldLeg = leg;
    land = landing;
    print = p;
}

void Feet::Walk(Sim& sim, float before, float dt) {
    const MState& M = sim.M;
    heldLeg = -1;
    if (dt > 0) rate = (M.phase - before) / dt;
    const bool walking = M.moveAmt + M.stepAmt > 0.2f;
    for (int leg = 0; leg < 2; leg++) {
        Foot& foot = feet[leg];
        const Vec3 home = Home(sim, leg);
        const float off = glm::distance(foot.at, home) / M.S;
        if (!placed || off > LOST || High(sim) > 0.3f * M.S) {
            Land(sim, leg, home);
            continue;
        }
        const Foot stood = foot;
        Drag(sim, leg);
        const float way = WayOf(leg, M.phase);
        if (!foot.up) {
            const Foot& other = feet[1 - leg];
            const bool turned = std::abs(M3::WrapA(M.heading - foot.yaw)) > 0.5f;
            const bool dragged = glm::distance(foot.at, stood.at) > DRAGGED * M.S * std::max(dt, 0.004f);
            if (dragged && (!other.up || other.t > 0.3f)) {  // it steps along rather than slide in a quick turn
                foot = stood;
                Lift(leg, 1);
            } else if (walking && way < 0.95f)
                Lift(leg, way < 0.75f ? way : 1);  // with less time left it would dart forward
            else if (!walking && !other.up && (off > FAR_OFF || turned))
                Lift(leg, 1);
        } else {
            foot.late |= !walking;
            if (foot.late && walking && way < 0.75f && foot.t < 0.9f) {  // from here on the gait times it
                foot.late = false;
                foot.since = (way - foot.t) / (1 - foot.t);
            }
            const float hurry = 1 + std::abs(M.turnVel) / 3;
            foot.t = foot.late ? foot.t + hurry * dt / LATE_T : way < 1 ? (way - foot.since) / (1 - foot.since) : 1;
            if (foot.t >= 1) Land(sim, leg, Target(sim, leg));
        }
    }
    placed = true;
}

// Where the gait has the ankle.
Feet::Ankle Feet::Stand(const Sim& sim, int leg) const {
    const MState& M = sim.M;
    const Foot& foot = feet[leg];
    Ankle ankle{.at = foot.at, .yaw = foot.yaw};
    const auto groundAt = [&](const Vec3& p) { return W::GroundY(p.x, p.z) + sim.city.RimY(p.x, p.z); };
    float high = 0, ground = groundAt(foot.at);
    if (foot.up) {
        const float t = std::clamp(foot.t, 0.0f, 1.0f);
        const Vec3 to = Target(sim, leg);
        ankle.at = glm::mix(foot.at, to, M3::SmoothStep(0, 1, t));
        // Up a quay it rises early, down from one late.
        const float step = groundAt(to) - ground;
        ground += step * (step > 0 ? M3::SmoothStep(0, 0.5f, t) : M3::SmoothStep(0.5f, 1, t));
        high = (foot.late ? 1.0f : 0.9f + 1.3f * M.moveAmt) * std::sin(M3::PI * std::pow(t, 0.8f));
        // The heel leaves the ground first, the toes last.
        ankle.pitch = 1.1f * std::sin(M3::PI * t) * (1 - 1.35f * t) * (foot.late ? 0.3f : 0.4f + 0.6f * M.moveAmt);
        ankle.yaw += M3::WrapA(M.heading - foot.yaw) * t;
    }
    ankle.at.y = std::clamp(ground, M.y - 1.5f * M.S, M.y + 1.5f * M.S) + (ANKLE + high) * M.S;
    return ankle;
}

// In a leap, or lifted by an act, a leg hangs from its hip; a foot that stomps goes on to its print.
void Feet::Hang(const Sim& sim, int leg, float hipY, Ankle& ankle) const {
    const MState& M = sim.M;
    const float air = M3::SmoothStep(0.3f, 3.5f, High(sim) / M.S);
    const bool held = heldLeg == leg;
    ankle.hangs = held ? 1 - land : air;
    if (!held && air <= 0) return;
    if (held) ankle.at = print - sim.kaiju.Fwd() * (SOLE * M.S) + Vec3(0, ANKLE * M.S, 0);

    const BodyState::LegJoints& joints = sim.kaiju.legs[leg];
    const float share = air > 0 && leg != M.stompLeg ? 0.85f : 1;
    const Quat thigh = M3::EulerXYZ(M.stLp * share, 0, 0), shin = M3::EulerXYZ(M.stKn * share, 0, 0);
    Vec3 hip = joints.hip.t->LocalPosition();
    hip.y = hipY;
    const Vec3 free = hip + thigh * (joints.knee.t->LocalPosition() + shin * joints.foot.t->LocalPosition());
    ankle.at = glm::mix(ankle.at, sim.kaiju.monster->PointToWorld(free), ankle.hangs);
    ankle.pitch = 0.35f * ankle.hangs;
    ankle.yaw = M.heading;
}

// Nobody sees a foot jump: it slides the last bit.
void Feet::Smooth(const Sim& sim, int leg, Ankle& ankle, float dt) {
    Foot& foot = feet[leg];
    const Vec3 jump = foot.drawn - (ankle.at + foot.slip);
    const float length = glm::length(jump) / sim.M.S;
    const bool stands = !foot.up && heldLeg != leg && ankle.hangs <= 0;
    if (stands && length > 0.25f && length < LOST) foot.slip += jump;
    foot.slip *= 1 - M3::Damp(22, dt);
    foot.drawn = ankle.at += foot.slip;
}

void Feet::Pose(Sim& sim, float dt) {
    const Node* body = sim.kaiju.monster.Get();
    Node* hips = sim.kaiju.hips.t.Get();
    if (!body || !hips || sim.kaiju.legs.size() != 2 || !placed) return;

    // The hips come down as far as the feet on the ground ask for.
    std::array<Ankle, 2> ankles;
    float hipY = hips->LocalPosition().y;
    for (int leg = 0; leg < 2; leg++) {
        Ankle& ankle = ankles[leg];
        ankle = Stand(sim, leg);
        Hang(sim, leg, hipY, ankle);
        Smooth(sim, leg, ankle, dt);
        ankle.at = body->PointToLocal(ankle.at);
        if (ankle.hangs > 0) continue;
        const BodyState::LegJoints& joints = sim.kaiju.legs[leg];
        const Vec3 hip = joints.hip.t->LocalPosition();
        const float reach = 0.997f * Longest(joints.knee.t->LocalPosition(), joints.foot.t->LocalPosition());
        const float flat = M3::GroundDistance(ankle.at, hip);
        const float most = ankle.at.y + std::sqrt(std::max(reach * reach - flat * flat, 1.0f));
        hipY = std::min(hipY, std::max(most, hipY - SINK));
    }

    hips->SetLocalPosition({hips->LocalPosition().x, hipY, hips->LocalPosition().z});
    for (int leg = 0; leg < 2; leg++) {
        BodyState::LegJoints& joints = sim.kaiju.legs[leg];
        Node& hip = *joints.hip.t;
        hip.SetLocalPosition({hip.LocalPosition().x, hipY, hip.LocalPosition().z});
        const Bend bend =
            Reach(joints.knee.t->LocalPosition(), joints.foot.t->LocalPosition(), ankles[leg].at - hip.LocalPosition());
        joints.hip.Set(bend.hip, 0, bend.spread);
        joints.knee.Set(bend.knee, 0, 0);
        joints.foot.t->SetRotation(M3::EulerYXZ(ankles[leg].pitch, ankles[leg].yaw, 0));
    }
}

}  // namespace vantorel
