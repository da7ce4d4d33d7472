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
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Portal/PortalScene.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

// --- The dive -------------------------------------------------------------------------------------------------------

constexpr float HURRIED = 2.2f;  // where a player who moves takes the dive to

// The eye starts where the map's own dive into its small town ends, brought to the size of the city.
void Portal::BeginArrival() {
    arriveT = 0;
    arriveRoar = true;
    sim.pendingBanner = 3.6f;
    constexpr float MAP_SCALE = 12;
    constexpr float MAP_VIEW = 0.2617994f, PORTRAIT_VIEW = 0.47996554f, VIEW = 0.33161256f;  // halves of the views
    const float aspect = sim.camera ? sim.camera->Aspect() : 0;
    const float above = DiveDistance ? DiveDistance(Level::CityIndex, aspect) : sim.city.def.endless ? 40 : 30;
    const float d = MAP_SCALE * above * std::tan(MAP_VIEW) / std::tan(sim.Portrait() ? PORTRAIT_VIEW : VIEW);
    arriveTgt = Vec3(0);
    arriveCam = arriveTgt + d * Vec3(-0.0709728f, 0.70327944f, 0.70736194f);
    sim.cam.cur = arriveCam;
    sim.cam.target = arriveTgt;
}

void Portal::UpdateArrival(float dt) {
    if (arriveT < 0) return;
    arriveT += dt;
    if (arriveRoar && arriveT >= ARRIVE_ROAR) {
        arriveRoar = false;
        sim.sound.Sfx("roar", 1);
        sim.kaiju.Roar(1, 1.9f);
    }
    if (arriveT > 4.2f || sim.G.state != GS::Play) {
        arriveRoar = false;
        arriveT = -1;
    }
}

void Portal::ArrivalHurry() {
    if (arriveT >= 0) arriveT = std::max(arriveT, HURRIED);
}

float Portal::ArriveEase() const {
    const float x = Share(arriveT, ARRIVE);
    return x * x * x * (10 - x * (15 - 6 * x));
}

void Portal::ArrivalInput(float& ix, float& iz) {
    if (arriveT < 0 || arriveT > ARRIVE_WADE) return;
    if (std::abs(ix) + std::abs(iz) > 0.1f) {
        ArrivalHurry();
    } else {
        iz = 0.8f * Share(arriveT, 0.4f);
    }
}

bool Portal::ArrivalCamera(Vec3& desired, const Vec3& tgt) {
    if (!Arriving()) return false;
    const float h = ArriveEase();
    desired = arriveCam + (desired - arriveCam) * h + Vec3(0, 18 * std::sin(M3::PI * h), 0);
    sim.cam.target = arriveTgt + (tgt - arriveTgt) * std::min(1.15f * h, 1.0f);  // there a little before the eye
    sim.cam.cur = desired;
    return true;
}

// --- The fall -------------------------------------------------------------------------------------------------------

void Portal::BeginDrop() {
    dropT = 0;
    dropAt = {sim.M.pos.x, 0, sim.M.pos.z};
    dropHeading = sim.M.heading;
    PortalPos = dropAt;
    PortalR = 7 + 5 * sim.M.S;
    portalT = portalOpenAmt = 0;
    work->scene.Show(PortalPos, PortalR);

    // As if in mid-leap.
    sim.M.queued = Act::None;
    sim.M.hitDone = false;
    sim.M.actT = 0.59f;
    sim.M.hitAng.reset();
    sim.M.from = sim.M.pose;
    sim.M.bi = 1;
    sim.M.chainUntil = 0;
    sim.M.act = Act::Leap;
    sim.M.leapId = ++sim.kaiju.hitCounter;
    sim.M.leapVel = Vec3(0);
    sim.M.legBoth = true;
    sim.M.legW = 1;
    if (!sim.kaiju.legs.empty()) {
        sim.M.stFromLp = sim.kaiju.legs[0].hip.x;
        sim.M.stFromKn = sim.kaiju.legs[0].knee.x;
    }
    sim.M.y = VORTEX_H;
    if (sim.kaiju.monster) sim.kaiju.monster->SetLocalScale(0.02f * sim.M.S);

    sim.sound.Sfx("portal", 1, dropAt);
    sim.fx.Ring(dropAt, 2.6f * PortalR, PortalPale());

    Vec3 look(dropAt.x, W::GroundY(dropAt.x, dropAt.z) + 16 * sim.M.S, dropAt.z);
    float d = sim.FollowDistance();
    DropCamera(look, d);
    sim.JumpBehind(look, d);
}

// Before the kaiju's own update, which then keeps the pose of the leap.
void Portal::DropHold() {
    if (!Dropping()) return;
    sim.input.breath = sim.input.touchBreath = false;
    sim.input.moveX = sim.input.moveY = sim.input.touchX = sim.input.touchY = 0;
    sim.M.act = Act::Leap;
    sim.M.queued = Act::None;
    sim.M.actT = 0.59f;
    sim.M.leapVel = Vec3(0);
    sim.M.speed = sim.M.turnVel = 0;
    sim.M.breath = false;
}

void Portal::UpdateDrop(float rdt) {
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
        const float top = VORTEX_H - 30 * sim.M.S;
        sim.M.pos.x = dropAt.x;
        sim.M.pos.z = dropAt.z;
        sim.M.y = ground + (1 - e * e) * (top - ground);
        sim.M.airY = sim.M.y - ground;
        sim.M.heading = M3::WrapA(dropHeading + (1 - Ease::OutC(e)) * DROP_SPIN);
        if (sim.kaiju.monster) sim.kaiju.monster->SetLocalScale(grown * sim.M.S);
        if (passes(DROP_OUT)) sim.sound.Sfx("whoosh", 1.4f, Vec3(dropAt.x, top, dropAt.z));
    }

    const float shut = Share(dropT - 1.15f, DROP_SHUT);
    const float flash = dropT >= DROP_LAND ? std::max(0.0f, 1 - (dropT - DROP_LAND) / 0.4f) : 0;
    PortalScene& portal = work->scene;
    portalT = dropT;
    portal.spin += (0.35f + 2.5f * (1 - Share(dropT, 1))) * rdt;
    portalOpenAmt = Ease::OutC(Share(dropT, 0.35f)) * (1 - Ease::InQ(shut));
    portal.Vortex(portalOpenAmt, 1.2f + 0.6f * flash);
    portal.Column((1 - shut) * Share(dropT - 0.08f, 0.25f), 1.1f + 1.2f * flash);
    portal.Pool((1 - shut) * Share(dropT, 0.4f), 1 + 0.6f * flash);
    if (shut < 1) PortalRise(3);

    if (passes(1.7f) && sim.M.alive) {
        sim.sound.Sfx("roar", 1);
        sim.kaiju.Roar(1, 1.9f);
    }
    if (dropT >= 1.8f && shut >= 1) {
        portal.Hide();
        portalOpenAmt = 0;
        dropT = -1;
    }
}

void Portal::DropLand(float g) {
    sim.M.y = g;
    sim.M.airY = 0;
    sim.M.pos.x = dropAt.x;
    sim.M.pos.z = dropAt.z;
    sim.M.leapVel = Vec3(0);
    sim.M.act = Act::Leap;
    sim.M.actT = Kaiju::LP.K;
    sim.M.heading = dropHeading;
    if (sim.kaiju.monster) sim.kaiju.monster->SetLocalScale(sim.M.S);

    sim.wreck.Shockwave(dropAt, 20 * sim.M.S, 1.2f, sim.M.leapId, 14 * sim.M.S);
    sim.fx.Ring(dropAt, 26 * sim.M.S, Col::Hex("#fff1d6"));
    sim.fx.Ring(dropAt, 2.2f * PortalR, PortalPale());
    sim.fx.DustBurst(dropAt + Vec3(0, 0.5f, 0), 6 * sim.M.S, 16);
    sim.AddShake(0.8f, dropAt);
    sim.CamJolt(2.2f, dropAt);
    sim.M.bobV -= 26;
    sim.FovKick(6);
    sim.G.stop = std::max(sim.G.stop, 0.08f);
    sim.sound.Sfx("stomp", 1.4f, dropAt);
    sim.sound.Sfx("stomphit", 1, dropAt);
    sim.sound.Sfx("bigboom", 0.8f, dropAt);
    sim.M.leapLock = sim.M.clock + 3;
}

void Portal::DropCamera(Vec3& tgt, float& d) {
    constexpr float SETTLES = 1.5f;
    if (dropT < 0 || dropT >= SETTLES) return;
    const float away = 1 - Ease::InOutS(Share(dropT, SETTLES));
    tgt = {dropAt.x, W::GroundY(dropAt.x, dropAt.z) + 16 * sim.M.S + 30 * away, dropAt.z};
    d *= 1 + 0.4f * away;
}

void Portal::HideKaiju(bool hide) {
    if (sim.kaiju.monster) sim.kaiju.monster->SetActive(!hide);
}

}  // namespace vantorel
