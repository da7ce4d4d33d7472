// How a run begins: the dive from the map into the city, and the fall into a duel.
#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Node.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/Sim/Core/PortalScene.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// --- The dive -------------------------------------------------------------------------------------------------------

constexpr float HURRIED = 2.2f;  // where a player who moves takes the dive to

// The eye starts where the map's own dive into its small town ends, brought to the size of the city.
void Sim::BeginArrival() {
    arriveT = 0;
    arriveRoar = true;
    pendingBanner = 3.6f;
    constexpr float MAP_SCALE = 12;
    constexpr float MAP_VIEW = 0.2617994f, PORTRAIT_VIEW = 0.47996554f, VIEW = 0.33161256f;  // halves of the views
    const float aspect = camera ? camera->Aspect() : 0;
    const float above = DiveDistance ? DiveDistance(Level::CityIndex, aspect) : city.def.endless ? 40 : 30;
    const float d = MAP_SCALE * above * std::tan(MAP_VIEW) / std::tan(Portrait() ? PORTRAIT_VIEW : VIEW);
    arriveTgt = Vec3(0);
    arriveCam = arriveTgt + d * Vec3(-0.0709728f, 0.70327944f, 0.70736194f);
    cam.cur = arriveCam;
    cam.target = arriveTgt;
}

void Sim::UpdateArrival(float dt) {
    if (arriveT < 0) return;
    arriveT += dt;
    if (arriveRoar && arriveT >= ARRIVE_ROAR) {
        arriveRoar = false;
        Sfx("roar", 1);
        Roar(1, 1.9f);
    }
    if (arriveT > 4.2f || G.state != GS::Play) {
        arriveRoar = false;
        arriveT = -1;
    }
}

void Sim::ArrivalHurry() {
    if (arriveT >= 0) arriveT = std::max(arriveT, HURRIED);
}

float Sim::ArriveEase() const {
    const float x = Share(arriveT, ARRIVE);
    return x * x * x * (10 - x * (15 - 6 * x));
}

void Sim::ArrivalInput(float& ix, float& iz) {
    if (arriveT < 0 || arriveT > ARRIVE_WADE) return;
    if (std::abs(ix) + std::abs(iz) > 0.1f) {
        ArrivalHurry();
    } else {
        iz = 0.8f * Share(arriveT, 0.4f);
    }
}

bool Sim::ArrivalCamera(Vec3& desired, const Vec3& tgt) {
    if (!Arriving()) return false;
    const float h = ArriveEase();
    desired = arriveCam + (desired - arriveCam) * h + Vec3(0, 18 * std::sin(M3::PI * h), 0);
    cam.target = arriveTgt + (tgt - arriveTgt) * std::min(1.15f * h, 1.0f);  // there a little before the eye
    cam.cur = desired;
    return true;
}

// --- The fall -------------------------------------------------------------------------------------------------------

void Sim::BeginDrop() {
    dropT = 0;
    dropAt = {M.pos.x, 0, M.pos.z};
    dropHeading = M.heading;
    PortalPos = dropAt;
    PortalR = 7 + 5 * M.S;
    portalT = portalOpenAmt = 0;
    goalStage->portal.Show(PortalPos, PortalR);

    // As if in mid-leap.
    M.queued = Act::None;
    M.hitDone = false;
    M.actT = 0.59f;
    M.hitAng.reset();
    M.from = M.pose;
    M.bi = 1;
    M.chainUntil = 0;
    M.act = Act::Leap;
    M.leapId = ++hitCounter;
    M.leapVel = Vec3(0);
    M.legBoth = true;
    M.legW = 1;
    if (!legs.empty()) {
        M.stFromLp = legs[0].hip.x;
        M.stFromKn = legs[0].knee.x;
    }
    M.y = VORTEX_H;
    if (monster) monster->SetLocalScale(0.02f * M.S);

    Sfx("portal", 1, dropAt);
    Ring(dropAt, 2.6f * PortalR, PortalPale());

    Vec3 look(dropAt.x, W::GroundY(dropAt.x, dropAt.z) + 16 * M.S, dropAt.z);
    float d = (0.55f + 0.45f * M.S) * cam.dist * (Portrait() ? PortraitPullBack : 1);
    DropCamera(look, d);
    cam.target = look;
    cam.lift = 0;
    cam.cur = look + d * Vec3(-std::cos(cam.pitch) * std::sin(cam.yaw), std::sin(cam.pitch),
                              -std::cos(cam.pitch) * std::cos(cam.yaw));
}

// Before the kaiju's own update, which then keeps the pose of the leap.
void Sim::DropHold() {
    if (!Dropping()) return;
    input.breath = input.touchBreath = false;
    input.moveX = input.moveY = input.touchX = input.touchY = 0;
    M.act = Act::Leap;
    M.queued = Act::None;
    M.actT = 0.59f;
    M.leapVel = Vec3(0);
    M.speed = M.turnVel = 0;
    M.breath = false;
}

void Sim::UpdateDrop(float rdt) {
    if (dropT < 0) return;
    const float before = dropT;
    dropT += rdt;
    const auto passes = [&](float moment) { return before < moment && dropT >= moment; };
    const float ground = W::GroundY(dropAt.x, dropAt.z);
    if (passes(DROP_LAND)) {
        DropLand(ground);
    } else if (Dropping()) {
        const float e = std::max(0.0f, (dropT - DROP_OUT) / (DROP_LAND - DROP_OUT));
        const float grown = dropT < DROP_OUT ? 0.02f : std::max(0.02f, Ease::OutC(Share(dropT - DROP_OUT, 0.3f)));
        const float top = VORTEX_H - 30 * M.S;
        M.pos.x = dropAt.x;
        M.pos.z = dropAt.z;
        M.y = ground + (1 - e * e) * (top - ground);
        M.airY = M.y - ground;
        M.heading = M3::WrapA(dropHeading + (1 - Ease::OutC(e)) * DROP_SPIN);
        if (monster) monster->SetLocalScale(grown * M.S);
        if (passes(DROP_OUT)) Sfx("whoosh", 1.4f, Vec3(dropAt.x, top, dropAt.z));
    }

    const float shut = Share(dropT - 1.15f, DROP_SHUT);
    const float flash = dropT >= DROP_LAND ? std::max(0.0f, 1 - (dropT - DROP_LAND) / 0.4f) : 0;
    PortalScene& portal = goalStage->portal;
    portalT = dropT;
    portal.spin += (0.35f + 2.5f * (1 - Share(dropT, 1))) * rdt;
    portalOpenAmt = Ease::OutC(Share(dropT, 0.35f)) * (1 - Ease::InQ(shut));
    portal.Vortex(portalOpenAmt, 1.2f + 0.6f * flash);
    portal.Column((1 - shut) * Share(dropT - 0.08f, 0.25f), 1.1f + 1.2f * flash);
    portal.Pool((1 - shut) * Share(dropT, 0.4f), 1 + 0.6f * flash);
    if (shut < 1) PortalRise(3);

    if (passes(1.7f) && M.alive) {
        Sfx("roar", 1);
        Roar(1, 1.9f);
    }
    if (dropT >= 1.8f && shut >= 1) {
        portal.Hide();
        portalOpenAmt = 0;
        dropT = -1;
    }
}

void Sim::DropLand(float g) {
    M.y = g;
    M.airY = 0;
    M.pos.x = dropAt.x;
    M.pos.z = dropAt.z;
    M.leapVel = Vec3(0);
    M.act = Act::Leap;
    M.actT = LP.K;
    M.heading = dropHeading;
    if (monster) monster->SetLocalScale(M.S);

    Shockwave(dropAt, 20 * M.S, 1.2f, M.leapId, 14 * M.S);
    Ring(dropAt, 26 * M.S, Col::Hex("#fff1d6"));
    Ring(dropAt, 2.2f * PortalR, PortalPale());
    DustBurst(dropAt + Vec3(0, 0.5f, 0), 6 * M.S, 16);
    AddShake(0.8f, dropAt);
    CamJolt(2.2f, dropAt);
    M.bobV -= 26;
    FovKick(6);
    G.stop = std::max(G.stop, 0.08f);
    Sfx("stomp", 1.4f, dropAt);
    Sfx("stomphit", 1, dropAt);
    Sfx("bigboom", 0.8f, dropAt);
    M.leapLock = M.clock + 3;
}

void Sim::DropCamera(Vec3& tgt, float& d) {
    constexpr float SETTLES = 1.5f;
    if (dropT < 0 || dropT >= SETTLES) return;
    const float away = 1 - Ease::InOutS(Share(dropT, SETTLES));
    tgt = {dropAt.x, W::GroundY(dropAt.x, dropAt.z) + 16 * M.S + 30 * away, dropAt.z};
    d *= 1 + 0.4f * away;
}

void Sim::HideKaiju(bool hide) {
    if (monster) monster->SetActive(!hide);
}

}  // namespace vantorel
