// The volley from the spine launcher, and the flight of every rocket.
#include <algorithm>
#include <cmath>
#include <limits>

#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr float FLY_SCALE = 1.25f;
constexpr float ROCKET_W = 0.16f;                  // width of the rocket's mesh, which is 1 long
float AheadReach(float S) { return 22 * S + 40; }  // up to here a building counts as ahead

// It leaves its tube, or the kaiju's back where there is none.
void Fly(Sim& sim, GearState::Rocket& r) {
    GearWork& gear = *sim.gear.work;
    const float S = sim.M.S;
    const Vec3 fwd = sim.kaiju.Fwd(), up(0, 1, 0);
    r.flying = true;
    Vec3 start = r.simFrom, dir = Normalized(up * 0.85f + fwd * 0.55f);
    r.len = 11 * S;
    if (const Node* tube = gear.arm.armTube.Get(); r.arm && tube) {
        start = tube->Position();
        dir = tube->Forward();
        r.len = gear.arm.armLoaded ? gear.arm.armLoaded->Scale().z : 14 * S;
        gear.arm.armKick = 1;
        gear.arm.armBack = std::numeric_limits<float>::infinity();
    } else if (!r.arm && sim.gear.GearShowing()) {
        const int k = sim.gear.TakeTube(r.lv, r.nth, r.of);
        if (const Node* mouth = k >= 0 ? gear.spine.tubeT[k].Get() : nullptr) {
            start = mouth->Position();
            dir = mouth->Forward();
            r.len = gear.spine.loadedT[k] ? gear.spine.loadedT[k]->Scale().z : 11 * S;
            gear.spine.gearKick = 1;
        }
    }
    const float dist = glm::distance(start, r.to);
    const float reach = r.arm ? 0.25f * dist : 0.3f * dist + std::max(dir.y, 0.0f) * 10 * S;
    r.p0 = start;
    r.p1 = start + dir * reach;
    r.p2 = start + (r.to - start) * 0.75f + up * (0.08f * dist + 3 * S);
    r.len *= FLY_SCALE;

    Node& mesh = sim.gear.RocketObject("rocket");
    mesh.SetParent(sim.root.Get());
    mesh.SetPose(start, LookRotation(dir));
    mesh.SetLocalScale(r.len);
    r.mesh = &mesh;
    r.trail = sim.gear.NewTrail(r.len * ROCKET_W * 2.2f, start);
    sim.sound.Sfx("spinelaunch", 1, start);
    if (r.first) sim.sound.Sfx("spinewhoosh", 0.9f, start);
    if (r.arm) sim.sound.Sfx("cannon", 0.6f, start);
}

void Steer(Sim& sim, GearState::Rocket& r) {
    const float u = std::clamp((r.t - r.delay) / std::max(r.T - r.delay, 0.05f), 0.0f, 1.0f);
    const float e = u * (0.3f + 0.7f * u), f = 1 - e;
    const Vec3 at = f * f * f * r.p0 + 3 * f * f * e * r.p1 + 3 * f * e * e * r.p2 + e * e * e * r.to;
    Vec3 dir = 3 * f * f * (r.p1 - r.p0) + 6 * f * e * (r.p2 - r.p1) + 3 * e * e * (r.to - r.p2);
    dir = glm::dot(dir, dir) > 0.0001f ? glm::normalize(dir) : Vec3(0, 1, 0);
    if (Node* mesh = r.mesh.Get()) mesh->SetPose(at, LookRotation(dir));
    r.trail->head = at - dir * (r.len * 0.5f);
    r.trail->p.push_back(r.trail->head);
    r.trail->t.push_back(sim.gear.work->smoke.trailClock);
}

void Arrive(Sim& sim, GearState::Rocket& r) {
    if (r.live && r.arm) {
        sim.gear.ArmBurst(r);
    } else if (r.live) {
        sim.wreck.Explode(r.to, r.Rr, r.F);
        sim.sound.Sfx("boom", 0.9f, r.to);
        sim.gear.RocketBlast(r.to, r.Rr);
    } else if (r.air) {
        sim.sound.Sfx(r.first ? "bigboom" : "boom", 0.85f, r.to);
        sim.gear.RocketBlast(r.to, r.Rr);
    }
    if (Node* mesh = r.mesh.Get()) mesh->Destroy();
    if (r.trail) r.trail->open = false;
}

}  // namespace

const Building* Gear::TallestAhead(float& height) const {
    const MState& M = sim.M;
    const Vec3 fwd = sim.kaiju.Fwd();
    const Building* best = nullptr;
    height = 0;
    for (const Building* b : sim.city.buildings) {
        if (!b->Stands()) continue;
        const Vec3 v(b->x - M.pos.x, 0, b->z - M.pos.z);
        const float d = glm::length(v);
        if (d > AheadReach(M.S) || d < 6 * M.S || glm::dot(fwd, v) / d < 0.5f) continue;
        if (b->Height() <= height) continue;
        // What the fight has left of it counts.
        const float top = std::min(b->Height(), BuildingTop(*b));
        if (top <= height) continue;
        height = top;
        best = b;
    }
    return best;
}

Vec3 Gear::OnFace(const Building& b, float across, float h) const {
    const Vec3 to(b.x - sim.M.pos.x, 0, b.z - sim.M.pos.z);
    const Vec3 dir = glm::length(to) > 0.01f ? glm::normalize(to) : sim.kaiju.Fwd();
    auto side = [](float size, float d) { return std::abs(d) > 0.0001f ? size / 2 / std::abs(d) : 1e9f; };
    const float back = 0.8f * std::min(side(b.w, dir.x), side(b.d, dir.z));
    return Vec3(b.x, h, b.z) - dir * back + Vec3(dir.z, 0, -dir.x) * across;
}

Vec3 Gear::OpenGround(float across) const {
    const Vec3 ahead = sim.kaiju.Fwd(), right(ahead.z, 0, -ahead.x);
    const Vec3 p = sim.M.pos + ahead * (0.6f * AheadReach(sim.M.S)) + right * across;
    return {p.x, W::GroundY(p.x, p.z) + 2, p.z};
}

void Gear::FireVolley(int lv) {
    float height = 0;
    const Building* best = TallestAhead(height);
    const int n = Gear::RocketCount(lv);
    volleyTo.clear();
    for (int i = 0; i < n; i++) {
        const float d = (n > 1 ? static_cast<float>(i) / static_cast<float>(n - 1) : 0.5f) - 0.5f;
        if (best) {
            const float a = R::Value();
            const float b = R::Value();
            const float across = (0.1f * a - 0.05f) * best->w + d * std::min(best->w, best->d) * 0.55f;
            volleyTo.push_back(OnFace(*best, across, (0.45f + 0.4f * b) * height));
        } else {
            volleyTo.push_back(OpenGround(14 * sim.M.S * d));
        }
    }
    Launch(volleyTo, lv);
    if (sim.duel.duelRec) sim.duel.duelRec->addonEvs.push_back(DuelRec::AddOnEv::Volley(sim.duel.duelTr, volleyTo));
}

void Gear::Launch(const std::vector<Vec3>& targets, int lv) {
    const auto of = static_cast<int>(targets.size());
    const auto level = static_cast<float>(lv);
    for (int i = 0; i < of; i++) {
        Rocket r{.simFrom = sim.kaiju.ToWorld(i % 2 == 0 ? -1.6f : 1.6f, 19, -3.5f), .to = targets[i]};
        r.T = 0.07f * static_cast<float>(i) + glm::distance(r.simFrom, r.to) / 140 + 0.65f;
        r.Rr = (0.28f * level + 3.5f) * std::sqrt(sim.M.S) * 1.25f;
        r.F = (1.3f * level + 14) * 1.25f;
        r.delay = GearShowing() ? 0.09f * static_cast<float>(i) : 0;
        r.live = true;
        r.first = i == 0;
        r.lv = lv;
        r.nth = i;
        r.of = of;
        work->rockets.push_back(std::move(r));
    }
}

void Gear::UpdateRockets(float dt) {
    std::vector<GearState::Rocket>& rockets = work->rockets;
    for (std::size_t i = rockets.size(); i-- > 0;) {
        GearState::Rocket& r = rockets[i];
        r.t += dt;
        if (!r.flying && r.t >= r.delay) Fly(sim, r);
        if (r.flying) Steer(sim, r);
        if (r.t < r.T) continue;
        GearState::Rocket done = std::move(r);
        rockets.erase(rockets.begin() + static_cast<std::ptrdiff_t>(i));
        Arrive(sim, done);
    }
    UpdateTrails(dt);
}

}  // namespace vantorel
