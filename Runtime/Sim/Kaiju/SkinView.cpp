// The kaiju's body among others and on the skin screens, and the light on its skin.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Globals.h"
#include "Engine/Physics.h"
#include "Runtime/App/W.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/Moves.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

void Kaiju::SetSkin(const SkinDef* sk) {
    if (!sk || sk == skin) return;
    Vec3 at(0), scale(sim.M.S);
    Quat turn(1, 0, 0, 0);
    bool active = true;
    EndRipple();
    if (Node* old = monster.Get()) {
        at = old->Position();
        turn = old->LocalRotation();
        scale = old->LocalScale();
        active = old->ActiveSelf();
        old->DestroyNow();
    }
    BuildRig(sk);
    if (Node* body = monster.Get()) {
        body->SetPosition(at);
        body->SetLocalRotation(turn);
        body->SetLocalScale(scale);
        body->SetActive(active);
    }
}

// For the skin screens it stands on the shore below the town. Where canals cut through that, it finds a dry place near
// by that is seen from the water.
static Vec3 StandOnShore(const Sim& sim, float x) {
    const Vec3 shore(x, 0, 154);
    const auto fits = [&](const Vec3& p) {
        if (W::Shore(p.x, p.z) > -5) return false;
        for (float ahead = 0; ahead < 45; ahead += 3)
            for (float aside = -8; aside <= 8; aside += 4)
                if (sim.wreck.PointInChunk(p + Vec3(0.5f * ahead + 0.85f * aside, 2, 0.85f * ahead - 0.5f * aside)))
                    return false;
        return true;
    };
    for (float r = 0; r < 150; r += 6) {
        for (int i = 0; i < 16; i++) {
            const float a = M3::TAU * static_cast<float>(i) / 16;
            const Vec3 p = shore + r * Vec3(std::sin(a), 0, std::cos(a));
            if (fits(p)) return p;
        }
    }
    return shore;
}

bool Kaiju::SkinView() const { return skinView; }

void Kaiju::SkinView(bool on) {
    if (on == skinView) return;
    skinView = on;
    KaijuMoves::Stand& stand = moves->stand;
    if (on) {
        stand.skinHome = sim.M.pos;
        stand.skinHomeHeading = sim.M.heading;
        sim.M.pos = stand.skinStand = StandOnShore(sim, sim.M.pos.x);
        sim.M.heading = 0;
        sim.M.wet = 0;  // or else it would drip for a while
        stand.cut = true;
    } else {
        sim.M.pos = stand.skinHome;
        sim.M.heading = stand.skinHomeHeading;
    }
    sim.M.y = W::GroundY(sim.M.pos.x, sim.M.pos.z);
    sim.M.speed = sim.M.turnVel = 0;
    if (Node* body = monster.Get())
        body->SetPose({sim.M.pos.x, sim.M.y, sim.M.pos.z}, M3::EulerXYZ(0, sim.M.heading, 0));
}

void Kaiju::BuildMBody() {
    if (!mBody)
        mBody = &sim.wreck.physics->AddPusher({.friction = 0.3f, .bounce = 0, .combine = Surface::Combine::Minimum});
    std::array<PushingBody::Sphere, 10> spheres;
    for (std::size_t i = 0; i < MS.size(); i++) spheres[i] = {Vec3(MS[i]) * sim.M.S, MS[i].w * sim.M.S};
    mBody->SetSpheres(spheres);
    sim.M.bodyS = sim.M.S;
}

// The blows of the skin screens: each is asked for just after the last one began, so that they chain.
void Kaiju::UpdateSkinDemo() {
    MState& M = sim.M;
    if (skinDemo <= 0) return;
    if (sim.G.state != GS::Title) {
        skinDemo = 0;
    } else if (M.act == Act::None) {
        StartAct(Act::Smash);
        skinDemo--;
    } else if (M.actT > 0.05f && M.queued == Act::None) {
        M.queued = Act::Smash;
        M.qT = 0.45f;
        skinDemo--;
    }
}

void Kaiju::ApplyPlateGlow(float pb) {
    const float c = sim.M.clock;
    const SkinDef& skin = *this->skin;
    if (skin.glowAnim == SkinGlow::Flicker) pb *= 1 + 0.12f * std::sin(7.3f * c) * std::sin(2.1f * c);
    if (skin.glowAnim == SkinGlow::Lanterns) pb *= 1 + 0.22f * std::sin(7.3f * c) * std::sin(3.1f * c);
    if (skin.tier > SkinTier::Earned) pb += 0.35f * skinFlash;
    if (powerFlash > 0) {
        pb += 1.2f * powerFlash;
        powerFlash = std::max(0.0f, powerFlash - 1.6f * Clock::UnscaledStep);
    }
    pb += MarkGlow(c);
    const float most = 8 / std::max(1.0f, skin.plateGlow);
    if (plateMat) plateMat->Set("_Emis", Vec4(Col::Mul(plateEmis, std::min(pb, most))));
}

// At night, too, its colours can be told apart on the skin screens.
static void LightStage(Sim& sim, float dt) {
    float& light = sim.kaiju.moves->stand.light;
    const float wanted = sim.kaiju.SkinView() ? 0.05f + 0.4f * Tod::Now().night : 0;
    light += (wanted - light) * M3::Damp(3, dt);
    static const PropertyId stage("_VantStage");
    Globals::Set(stage, light);
}

void Kaiju::UpdateSkinFx(float dt, float roar) {
    LightStage(sim, dt);
    if (!rig.root) return;
    const MState& M = sim.M;
    const KaijuRigParts& rig = this->rig;
    const float c = M.clock;
    UpdateMark(dt);
    const float flash = skinFlash = std::max(0.0f, skinFlash - 2.6f * dt);

    static const PropertyId emis("_Emis");
    auto glow = [&](float k) {
        if (rig.glow) rig.glow->Set(emis, Vec4(Col::Mul(rig.glowCol, k)));
    };
    switch (skin->glowAnim) {
        case SkinGlow::Pulse:
            glow(1.3f + 0.55f * std::sin(1.7f * c) + 3.2f * flash + 1.2f * roar);
            break;
        case SkinGlow::Scan:
            glow(1.8f + 2.5f * flash + roar);
            break;
        case SkinGlow::Flicker:  // a bright band runs along the circuits
            for (const KaijuRigParts::Glowing& part : rig.circuits) {
                MeshRenderer* renderer = part.renderer.Get();
                if (!renderer) continue;
                const float band = std::pow(std::max(0.0f, std::sin(3.4f * c - 0.55f * part.order)), 8.0f);
                renderer->values.Set(emis, Vec4(Col::Mul(rig.glow2Col, 0.45f + 2.6f * band + 2.2f * flash)));
            }
            break;
        default:
            break;
    }
    if (Node* scan = rig.scan.Get())
        scan->SetLocalPosition({1.3f * std::sin(2.4f * c), scan->LocalPosition().y, scan->LocalPosition().z});
    if (Node* frill = rig.frill.Get()) {
        const float open = std::clamp(std::max({0.28f, M.pose[Ch::fr], roar}), 0.0f, 1.0f);
        frillW += M3::Damp(14, dt) * (open - frillW);
        frill->SetLocalRotation(M3::EulerXYZ(0.85f * roar + 1.13f * frillW - 1.25f, 0, 0));
        frill->SetLocalScale(0.5f + 0.5f * frillW);
    }
    for (const KaijuRigParts::Whisker& whisker : rig.whiskers) {
        Node* joint = whisker.joint.Get();
        if (!joint) continue;
        const float s = static_cast<float>(whisker.side);
        const float lift = 0.1f * std::sin(1.9f * c + s) + whisker.rest + 0.15f * s * M.pose[Ch::tw] - 0.05f * M.bobY;
        joint->SetLocalRotation(M3::EulerXYZ(lift, 0.12f * std::sin(1.3f * c + 2 * s), -s));
    }
}

float Kaiju::MarkEyes() const { return Kaiju::Mark(Kaiju::MARK_EYES, MarkLeague()); }

}  // namespace vantorel
