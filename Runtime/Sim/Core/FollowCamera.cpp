// The one camera: where it stands in each state of the run, its springs and its shake.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Camera.h"
#include "Engine/Clock.h"
#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/City.h"
#include "Runtime/Render/DrawCenter.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Runtime/Sim/Bosses/BossWork.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Core/CutAway.h"
#include "Runtime/Sim/Core/Sight.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Juice.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

// From a look point to an eye `d` away that looks along `yaw`, `pitch` above the ground.
Vec3 Behind(float yaw, float pitch, float d) {
    return d * Vec3(-std::cos(pitch) * std::sin(yaw), std::sin(pitch), -std::cos(pitch) * std::cos(yaw));
}

template <class T>
void Approach(T& value, const T& goal, float rate, float dt) {
    value += (goal - value) * M3::Damp(rate, dt);
}

// The arrival and the cut of a boss place the eye themselves.
bool Directed(const Sim& sim) { return sim.portal.Arriving() || sim.bosses.bossCutT >= 0; }

}  // namespace

void Sim::FovKick(float degrees) { fovKickV += degrees * 14 * Juice::K(); }
bool Sim::Portrait() const { return camera && camera->Aspect() < 1; }

float Sim::FollowDistance() const { return (0.55f + 0.45f * M.S) * cam.dist * (Portrait() ? PORTRAIT_PULL_BACK : 1); }

void Sim::JumpBehind(const Vec3& look, float d) {
    cam.lift = 0;
    cam.target = look;
    cam.cur = look + Behind(cam.yaw, cam.pitch, d);
}

void Sim::UpdateCamera(float dt) {
    if (!camera) return;
    float rate;  // at which the eye follows
    Vec3 eye;
    switch (G.state) {
        case GS::Title:
            eye = TitleView(dt, rate);
            break;
        case GS::Escape:
        case GS::Won:
            eye = EscapeView(dt, rate);
            break;
        default:
            eye = PlayView(dt, rate);
    }

    fovKickV += (-170 * fovKick - 15 * fovKickV) * dt;
    fovKick += fovKickV * dt;
    camera->fieldOfView = (Portrait() ? PORTRAIT_FOV : 38) + fovKick;
    Approach(camera->center, cam.stage, 3, dt);

    const bool staged = G.state == GS::Escape || G.state == GS::Won || kaiju.SkinView();
    const float tilt = staged ? 0.15f : Look::PlayTilt();
    VantPostFeature::TiltAmount += std::clamp(tilt - VantPostFeature::TiltAmount, -1.5f * dt, 1.5f * dt);

    if (!Directed(*this)) Approach(cam.cur, eye, rate, dt);

    G.joltV += (-260 * G.jolt - 22 * G.joltV) * dt;
    G.jolt += G.joltV * dt;
    const double now = Clock::Real();
    const float k = G.trauma * G.trauma;
    const auto wave = [&](double speed, double shift) { return k * static_cast<float>(std::sin(speed * now + shift)); };
    const Vec3 at = cam.cur + Vec3(2.4f * wave(37.1, 0), 2 * wave(41.7, 1) + G.jolt, 2.4f * wave(33.3, 2));
    camera->GetNode().SetPose(at, LookRotation(cam.target + Vec3(0, 0.6f * G.jolt, 0) - at));
    G.trauma = std::max(0.0f, G.trauma - 1.4f * dt);

    const Vec3 chest = camera->ToViewport(kaiju.SeenChest());
    const Vec3 head = kaiju.head.t ? camera->ToViewport(kaiju.head.t->Position()) : chest;
    partMon = {2 * chest.x - 1, 2 * chest.y - 1, chest.z, camera->Zoom().y * 16 * M.S / std::max(chest.z, 1.0f)};
    partMonAlong = 2.0f * Vec2(head - chest);
    DrawCenter::Follow = city.def.endless;
    DrawCenter::At = at;
    CutAway(*this, dt);
    fx.UpdateClouds();
}

// Whether no building stands between the look point and an eye.
bool Sim::FreeView(const Vec3& eye) const {
    constexpr int POINTS = 16;
    for (int i = 1; i <= POINTS; i++)
        if (wreck.PointInChunk(glm::mix(cam.target, eye, static_cast<float>(i) / (POINTS + 1)))) return false;
    return true;
}

// Whether walls fill a quarter of the picture before what it looks at.
static bool Walled(const Sim& sim, const Vec3& eye) {
    const Vec3 ahead = 0.75f * (sim.cam.target - eye), right(ahead.z, 0, -ahead.x), up(0, glm::length(ahead), 0);
    const float wide = 0.75f / sim.camera->Zoom().x;  // of half the picture
    int covered = 0;
    for (float x : {-wide, -wide / 3, wide / 3, wide})
        for (float y : {-0.2f, 0.0f, 0.2f}) covered += Covered(sim, eye, eye + ahead + x * right + y * up);
    return covered >= 3;
}

// Rises where a building hides what the camera looks at. A falling kaiju doesn't walk on, so then it also rises over
// walls that would fill the picture beside it.
void Sim::LiftOver(float dt, float most) {
    const Vec3 eye = camera->GetNode().Position();
    // It sinks again only where a lower eye sees over the building, too; else the roof would cut the kaiju in half.
    const Vec3 lower = eye - Vec3(0, 0.12f * glm::distance(eye, cam.target), 0);
    const auto free = [&](const Vec3& p) { return FreeView(p) && (M.alive || !Walled(*this, p)); };
    const float way = !free(eye) ? 0.9f : !free(lower) ? 0 : -0.35f;
    cam.lift = std::clamp(cam.lift + way * dt, 0.0f, most);
}

Vec3 Sim::TitleView(float dt, float& rate) {
    Vec3 eye, look;
    if (kaiju.SkinView() && gear.GearShowCam(eye, look)) {
        cam.t += dt;
        if (std::exchange(gear.GearCamCut, false)) {
            cam.target = look;
            cam.cur = eye;
        }
        Approach(cam.target, look, 3.5f, dt);
        rate = 3.2f;
        return eye;
    }
    cam.t += dt;
    if (kaiju.SkinView()) {
        const float d = 72 * M.S * (Portrait() ? PORTRAIT_PULL_BACK : 1);
        const float a = M.heading + M3::PI + 0.55f + 0.22f * std::sin(0.22f * cam.t);
        const Vec3 chest(M.pos.x, M.y + 16 * M.S, M.pos.z);
        eye = chest + Behind(a, 0.14f, d);
        const Vec3 right = Normalized(glm::cross(Vec3(0, 1, 0), chest - eye));
        // It stands beside the panel: right of the middle, or above it.
        const Vec3 look = chest - (Portrait() ? Vec3(0, 16 * M.S, 0) : 0.3f * d * right);
        if (std::exchange(kaiju.moves->stand.cut, false)) {
            cam.target = look;
            cam.cur = look + 1.25f * (eye - look);  // and comes a little closer
        }
        Approach(cam.target, look, 2.5f, dt);
        rate = 2.2f;
        return eye;
    }
    const float sway = M3::PI + 0.5f * std::sin(0.07f * cam.t);
    Approach(cam.target, Vec3(M.pos.x, 12, M.pos.z - 55), 2, dt);
    rate = 1.2f;
    return Vec3(M.pos.x, 8, M.pos.z - 55) + Behind(sway, 0.36f, 240);
}

// Whoever directs a scene takes the view over from those before.
Vec3 Sim::PlayView(float dt, float& rate) {
    rate = 6;
    Vec3& aside = bosses.work->frameShift;  // so that a boss is seen, too; without it, both follow the kaiju alone
    cam.target -= aside;
    cam.cur -= aside;
    Vec3 look(M.pos.x, M.y + 16 * M.S, M.pos.z);
    float d = FollowDistance();
    FrameBoss(*this, dt, d);
    float yaw = cam.yaw;
    portal.DropCamera(look, d);
    gear.FrameThrow(dt, look, d, yaw);
    if (bosses.bossCutT >= 0)
        cam.target = look;  // the cut blends into a view that stands still
    else
        Approach(cam.target, look, 6.5f, dt);

    // In a fight it hardly rises: from high up it would see no boss that is far away.
    const float most = std::max(0.0f, std::min(1.2f - cam.pitch, M3::Lerp(1.2f, 0.1f, bosses.work->frameW)));
    if (Directed(*this))
        cam.lift = std::min(cam.lift, most);  // or it would fall as soon as the scene is over
    else
        LiftOver(dt, most);
    cam.target += aside;
    cam.cur += aside;
    Vec3 eye = cam.target + Behind(yaw, cam.pitch + cam.lift, d);
    eye.y = std::max({eye.y, 4.0f, city.RimY(eye.x, eye.z) + 14});

    if (portal.Arriving()) {
        eye = look + Behind(yaw, cam.pitch, d);
        portal.ArrivalCamera(eye, look);
    }
    bosses.BossCutCamera(eye);
    kaiju.RageCamera(eye, dt);
    return eye;
}

// Circles the portal.
Vec3 Sim::EscapeView(float dt, float& rate) {
    rate = 1.6f;
    // As soon as the vortex closes, there is nothing left up there to look at.
    const bool after = portal.kaijuGone && portal.escapeT > Portal::ESC_GONE + 0.5f;
    const bool shown = G.state == GS::Escape && !portal.kaijuGone;
    const float size = kaiju.monster ? kaiju.monster->Scale().y : M.S;
    const Vec3 look = shown   ? Vec3(M.pos.x, M.y + 18 * size, M.pos.z)
                      : after ? Vec3(portal.PortalPos.x, 6, portal.PortalPos.z)
                              : Vec3(portal.PortalPos.x, 104, portal.PortalPos.z);
    const float d = after ? 230 : 150;
    Approach(cam.target, look, after ? 0.8f : 2.4f, dt);
    cam.yaw += (after ? 0.07f : 0.12f) * dt;
    LiftOver(dt, 1);

    Vec3 eye = Vec3(portal.PortalPos.x, 0, portal.PortalPos.z) - d * Vec3(std::sin(cam.yaw), 0, std::cos(cam.yaw));
    eye.y = std::max((after ? 125 : 30) + 60 * cam.lift, city.RimY(eye.x, eye.z) + 14);
    for (int i = 0; i < 12 && wreck.PointInChunk(eye); i++) eye.y += 6;
    return eye;
}

}  // namespace vantorel
