// The show on the title screen: the spine launcher falls onto the kaiju's back, clamps on, loads and fires.
#include <algorithm>
#include <cmath>

#include "Engine/Store.h"
#include "Runtime/App/Platform.h"
#include "Runtime/App/R.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Sim/Fx/C.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Gear/GearWork.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

using Kind = Gear::GearShowKind;

constexpr const char* K_GEARSHOW = "vantorel.gear.shown";
constexpr float HIDDEN = 10000;  // seconds: the tube is loaded by the show
constexpr int TUBES = GearWork::MAX_TUBES;

// Lifts the launcher above its seat.
void PlaceGear(Sim& sim, float h, float tilt) {
    GearWork::Spine& spine = sim.gear.work->spine;
    Node* pod = spine.gear.Get();
    if (!pod) return;
    const Node* parent = pod->Parent();
    const Vec3 up = parent->PointToLocal(parent->Position() + Vec3(0, 1, 0));
    pod->SetLocal(spine.gearSeatPos + up * h, spine.gearSeatRot * EulerDegrees(14 * tilt, 0, 22 * tilt));
}

void GearSteam(Sim& sim, int n, float k) {
    const Node* pod = sim.gear.work->spine.gear.Get();
    if (!pod) return;
    static const Color fresh = Col::Hex("#ebe7e0"), old = Col::Hex("#a9a49b");
    const Vec3 p = pod->Position();
    const float S = sim.M.S;
    for (int i = 0; i < n; i++) {
        const float a = M3::TAU * static_cast<float>(i) / static_cast<float>(n) + 0.6f * R::Value() - 0.3f;
        const float b = R::Value();
        const float c = R::Value();
        const float d = R::Value();
        const Vec2 out(std::cos(a), std::sin(a));
        sim.fx.Puff(p.x + 3 * S * out.x, p.y + S * (2 * b - 1), p.z + 3 * S * out.y, 6 * S * k * out.x, 4 * S,
                    6 * S * k * out.y, S * (1.5f * c + 2.5f) * k, 0.9f + 0.5f * d, fresh,
                    {.c1 = old, .drag = 2.5f, .lift = 1.5f, .grow = 0.5f});
    }
}

void GearClamp(Sim& sim) {
    sim.sound.Sfx("podclamp", 1);
    sim.CamJolt(0.7f);
    sim.AddShake(0.25f);
    sim.FovKick(3.5f);
    Haptics::Impact(0.8f);
    sim.M.bobV -= 14;
    sim.kaiju.powerFlash = std::max(sim.kaiju.powerFlash, 1.4f);
    sim.G.stop = std::max(sim.G.stop, 0.05f);
    const float S = sim.M.S;
    const Vec3 p = sim.gear.work->spine.gear->Position();
    for (int i = Platform::IsMobile ? 14 : 24; i > 0; i--) {
        const float a = R::Value();
        const float b = R::Value();
        const float c = R::Value();
        const float e = R::Value();
        const float f = R::Value();
        const float g = R::Value();
        const float j = R::Value();
        const float l = R::Value();
        const Color& colour = R::Chance(0.5f) ? C::flash : C::fire1;
        const Vec3 v = Normalized({2 * a - 1, b + 0.2f, 2 * c - 1}) * (S * (12 * e + 10));
        sim.fx.fire->Spawn({p.x + S * (4 * f - 2), p.y, p.z + S * (4 * g - 2)}, v,
                           (0.6f * S + 0.4f) * (0.6f * j + 0.6f), 0.3f + 0.3f * l, colour,
                           {.grow = 0.4f, .drag = 1.2f, .gravity = 18});
    }
    GearSteam(sim, Platform::IsMobile ? 5 : 7, 1);
}

void GearLoad(Sim& sim, int k) {
    GearWork::Spine& spine = sim.gear.work->spine;
    const Node* tube = spine.tubeT[k].Get();
    if (!tube) return;
    spine.tubeBack[k] = spine.gearClock;
    sim.sound.Sfx("podload" + std::to_string(std::min(k + 1, 6)), 0.8f);
    Haptics::Impact(0.25f);
    sim.gear.NewTrail(1, tube->Position())->open = false;
    sim.gear.work->smoke.flashes.push_back({tube->Position(), 1.1f * sim.M.S});
}

// A fan of rockets, high into the sky ahead.
void GearSalvo(Sim& sim) {
    const MState& M = sim.M;
    const int level = std::max(sim.gear.GearLevel(AddOn::Rockets), 1), n = sim.gear.gearShowN;
    const Vec3 fwd = sim.kaiju.Fwd(), right(fwd.z, 0, -fwd.x);
    for (int i = 0; i < n; i++) {
        const float g = n > 1 ? static_cast<float>(i) / static_cast<float>(n - 1) : 0.5f;
        const float high = R::Value();
        GearState::Rocket r{.simFrom = sim.kaiju.ToWorld(i % 2 == 0 ? -1.6f : 1.6f, 19, -3.5f)};
        r.to = Vec3(M.pos.x, M.y, M.pos.z) + fwd * (M.S * (14 * std::sin(M3::PI * g) + 58)) +
               right * (48 * M.S * (g - 0.5f)) + Vec3(0, M.S * (30 + 8 * high), 0);
        r.delay = 0.09f * static_cast<float>(i);
        r.T = 0.07f * static_cast<float>(i) + glm::distance(r.simFrom, r.to) / 140 + 0.65f;
        r.Rr = (0.28f * static_cast<float>(level) + 3.5f) * std::sqrt(M.S) * 2.4f;
        r.air = true;
        r.first = i == 0;
        r.lv = level;
        r.nth = i;
        r.of = n;
        sim.gear.work->rockets.push_back(std::move(r));
    }
}

void SetGearGlow(Sim& sim, float k) {
    for (const Ref<MeshRenderer>& bay : sim.gear.work->spine.gearRends) {
        if (!bay) continue;
        if (k > 1.001f)
            bay->values.Set("_Emis", sim.gear.work->spine.gearEmis * k);
        else
            bay->values.Remove("_Emis");
    }
}

}  // namespace

bool Gear::GearShowPending() { return Store::Int(K_GEARSHOW) == 0; }

float Gear::GsDropAt() const { return gearShow == Kind::Full ? 0.55f : 0.15f; }
float Gear::GsLandAt() const { return gearShow == Kind::Full ? 1.3f : 0.75f; }
float Gear::GsLoadAt(int k) const {
    const auto i = static_cast<float>(k);
    if (gearShow == Kind::Full) return 1.7f + 0.15f * i;
    if (gearShow == Kind::Slots) return 0.55f + 0.18f * (i - static_cast<float>(work->spine.gearShowFrom));
    return 1.05f + 0.12f * i;
}
float Gear::GsLoadEnd() const { return GsLoadAt(std::max(gearShowN - 1, work->spine.gearShowFrom)) + 0.15f; }
float Gear::GsArmAt() const { return GsLoadEnd() + 0.1f; }
float Gear::GsRoarAt() const { return GsArmAt() + 0.35f; }
float Gear::GsSalvoAt() const { return GsRoarAt() + 0.45f; }
float Gear::GsEndAt() const {
    switch (gearShow) {
        case Kind::Full:
            return GsSalvoAt() + 2.4f;
        case Kind::Slots:
            return GsLoadEnd() + 0.8f;
        case Kind::Off:
            return 0.6f;
        default:
            return GsLoadEnd() + 0.55f;
    }
}

bool Gear::BeginGearShow(GearShowKind kind, int rockets) {
    GearWork::Spine& spine = work->spine;
    if (kind == Kind::None || sim.G.state != GS::Title || !sim.kaiju.SkinView() || !spine.gear || !sim.kaiju.monster ||
        !sim.kaiju.monster->Active())
        return false;
    const int level = GearLevel(AddOn::Rockets);
    if (kind != Kind::Off && level <= 0) return false;
    EndGearShow();
    gearShow = kind;
    GearShowSpeed = 1;
    gearShowT = 0;
    GearCamCut = kind == Kind::Full;
    spine.gearShowFrom = 0;
    if (kind == Kind::Off) {
        gearShowN = std::clamp(rockets, 0, TUBES);
        sim.sound.Sfx("podlift", 0.9f);
        GearSteam(sim, 5, 0.6f);
    } else {
        gearShowN = std::min(RocketCount(level), TUBES);
        if (kind == Kind::Slots && rockets >= 0) spine.gearShowFrom = std::min(rockets, gearShowN);
        for (int k = spine.gearShowFrom; k < gearShowN; k++) spine.tubeBack[k] = spine.gearClock + HIDDEN;
    }
    spine.gear->SetActive(true);
    PlaceGear(sim, kind == Kind::Full || kind == Kind::Short ? 200 * sim.M.S : 0, 0);
    return true;
}

void Gear::EndGearShow() {
    const Kind kind = gearShow;
    if (kind == Kind::None) return;
    GearWork::Spine& spine = work->spine;
    gearShow = Kind::None;
    GearShowSpeed = 1;
    SetGearGlow(sim, 1);
    if (Node* pod = spine.gear.Get()) {
        pod->SetLocal(spine.gearSeatPos, spine.gearSeatRot);
        if (kind == Kind::Off) pod->SetActive(false);
    }
    if (kind == Kind::Off) return;
    for (int k = spine.gearShowFrom; k < gearShowN; k++)
        if (spine.tubeBack[k] - spine.gearClock > HIDDEN / 10) spine.tubeBack[k] = spine.gearClock;
    if (kind == Kind::Slots || !GearShowPending()) return;
    Store::SetInt(K_GEARSHOW, 1);
    Store::Save();
}

void Gear::UpdateGearShow(float dt) {
    if (sim.G.state != GS::Title || !sim.kaiju.SkinView()) return EndGearShow();
    const Kind kind = gearShow;
    const float S = sim.M.S, before = gearShowT, t = gearShowT += GearShowSpeed * dt;
    if (kind == Kind::Off) {
        const float d = std::clamp(2 * (t - 0.05f), 0.0f, 1.0f);
        PlaceGear(sim, 70 * S * d * d, -0.6f * d);
        if (t >= GsEndAt()) EndGearShow();
        return;
    }
    if (kind == Kind::Full || kind == Kind::Short) {
        const float drop = GsDropAt(), land = GsLandAt();
        if (t < drop) {
            PlaceGear(sim, 200 * S, 0);
        } else if (t < land) {
            const float f = (t - drop) / (land - drop);
            PlaceGear(sim, 70 * S * (1 - f * f), 1 - f);
        } else {  // it dips into its seat
            const float f = std::min((t - land) / 0.3f, 1.0f);
            PlaceGear(sim, -0.9f * S * std::sin(M3::PI * f) * (1 - f), 0);
        }
        if (Passed(before, t, drop)) sim.sound.Sfx("poddrop", 0.9f);
        if (Passed(before, t, land)) GearClamp(sim);
    }
    for (int k = work->spine.gearShowFrom; k < gearShowN; k++)
        if (Passed(before, t, GsLoadAt(k))) GearLoad(sim, k);
    if (kind == Kind::Slots && Passed(before, t, 0.55f)) sim.kaiju.powerFlash = std::max(sim.kaiju.powerFlash, 1.1f);
    if (kind == Kind::Full) {
        const float armed = GsArmAt();
        if (Passed(before, t, armed)) sim.sound.Sfx("podarm", 0.9f);
        if (Passed(before, t, GsRoarAt())) {
            sim.kaiju.Roar(1, 1.5f);
            sim.sound.Sfx("roar", 1);
            sim.FovKick(4);
            sim.kaiju.powerFlash = std::max(sim.kaiju.powerFlash, 1.2f);
            Haptics::Impact(0.6f);
        }
        if (Passed(before, t, GsSalvoAt())) GearSalvo(sim);
        const bool pulses = t >= armed && t < GsSalvoAt() + 0.25f;
        SetGearGlow(sim, pulses ? 1.5f + 2.5f * (0.5f + 0.5f * std::sin(28 * (t - armed))) : 1);
    }
    if (t >= GsEndAt()) EndGearShow();
}

bool Gear::GearShowCam(Vec3& eye, Vec3& look) const {
    eye = look = Vec3(0);
    const Node* body = sim.kaiju.monster.Get();
    if (gearShow == Kind::None || gearShow == Kind::Off || !body) return false;
    const Vec3 fwd = sim.kaiju.Fwd(), right(fwd.z, 0, -fwd.x), up(0, 1, 0);
    if (gearShow == Kind::Full && gearShowT >= GsSalvoAt() - 0.2f) {
        const Vec3 feet(sim.M.pos.x, sim.M.y, sim.M.pos.z);
        if (sim.Portrait()) {  // from behind: from the side only the kaiju or its rockets would be seen
            look = feet + (fwd * 20.0f + up * 30.0f) * sim.M.S;
            eye = feet + (up * 36.0f + right * 18.0f - fwd * 62.0f) * sim.M.S;
        } else {
            look = feet + (fwd * 32.0f + up * 24.0f) * sim.M.S;
            eye = look + (right * 78.0f - fwd * 26.0f + up * 12.0f) * sim.M.S;
        }
        return true;
    }
    const Vec3 seat = body->PointToWorld(GearWork::SEAT);
    eye = seat +
          (up * 24.0f + right * 21.0f - fwd * 27.0f) * sim.M.S;  // over its shoulder: from the front its head hides all
    const bool falls = gearShow != Kind::Slots && gearShowT < GsLandAt();
    look = seat + up * ((falls ? 9.0f : 3.0f) * sim.M.S);
    return true;
}

}  // namespace vantorel
