#include "Runtime/Map/MapKaiju.h"

#include <algorithm>
#include <cmath>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Engine/Texture.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/Map/MapParts.h"
#include "Runtime/Sim/Kaiju/KaijuBuilder.h"

namespace vantorel {

namespace {

constexpr float STRIDE = 2.2f;  // units of the map that one cycle of the walk covers
constexpr float ROAR = 1.25f;   // seconds

// The shortest way around.
float Turned(float from, float to, float share) { return from + M3::WrapA(to - from) * share; }

// Of the city's own kind, or the driver would compile the kaiju's shader anew for the map.
TextureRef Even(const char* name, uint8_t value, bool mipmaps) {
    const std::array<uint8_t, 16> pixels = {value, value, value, value, value, value, value, value,
                                            value, value, value, value, value, value, value, value};
    return Texture::Make(name, 2, 2, {.format = TextureFormat::Rgba8, .mipmaps = mipmaps}, pixels);
}

// On the map's layer, dry and in the open: neither the run nor the city loaded at the same place shows on it.
void MoveToMap(Node& node) {
    static const PropertyId skyline = "_VantSkyline", noise = "_VantNoise", wet = "_VantKaijuWet";
    static const TextureRef open = [] {
        TextureRef texture = Even("open sky", 0, false);
        texture->wrap = TextureWrap::Clamp;
        return texture;
    }();
    static const TextureRef clear = Even("clear sky", 255, true);
    node.layer = Layer::Map;
    if (auto* renderer = node.Get<MeshRenderer>()) {
        renderer->values.Set(skyline, open);
        renderer->values.Set(noise, clear);
        renderer->values.Set(wet, 0.0f);
    }
    for (const auto& child : node.Children()) MoveToMap(*child);
}

}  // namespace

// --- The body -------------------------------------------------------------------------------------------------------

MapKaiju::MapKaiju(const SkinDef& skin, Node& parent) : holder(&MapParts::Group("Map kaiju", &parent)) { Build(skin); }

void MapKaiju::Build(const SkinDef& s) {
    if (rig.root) rig.root->DestroyNow();
    skin = &s;
    rig = KaijuBuilder::Build(s, holder.Get());
    MoveToMap(*rig.root);

    rigRoot = Joint(rig.root);
    hips = Joint(rig.hips);
    torso = Joint(rig.torso);
    neck = Joint(rig.neck);
    head = Joint(rig.head);
    jaw = Joint(rig.jaw);
    tailRoot = Joint(rig.tailRoot);
    tail.clear();
    for (const Ref<Node>& segment : rig.tail) tail.emplace_back(segment);
    legs.clear();
    for (const KaijuRigParts::Leg& leg : rig.legs)
        legs.push_back({Joint(leg.hip), Joint(leg.knee), Joint(leg.foot), leg.side <= 0 ? -1.0f : 1.0f});
    arms.clear();
    for (int i = 0; i < static_cast<int>(rig.arms.size()); i++)
        arms.push_back({Joint::Shoulder(rig, i), Joint::Elbow(rig, i), rig.arms[i].side <= 0 ? -1.0f : 1.0f});
    holder->SetLocalScale(SCALE);
    Pose(0, 0, 0);
}

void MapKaiju::Destroy() {
    if (holder) holder->DestroyNow();
}

void MapKaiju::Show(bool on) {
    if (holder && holder->ActiveSelf() != on) holder->SetActive(on);
}

// --- What it does ---------------------------------------------------------------------------------------------------

void MapKaiju::Step(const Vec3& to) {
    const Vec2 way(to.x - pos.x, to.z - pos.z);
    const float d = glm::length(way);
    if (d > 0.0001f) {
        heading = std::atan2(way.x, way.y);
        walkA = 1;
        ph += M3::TAU * d / STRIDE;
    }
    pos = to;
}

void MapKaiju::Leap(const Vec3& to, float seconds, float height, std::optional<float> face,
                    std::optional<float> wadeTo) {
    const Vec2 way(to.x - pos.x, to.z - pos.z);
    leapT = 0;
    roarT = -1;
    leapFrom = pos;
    leapTo = to;
    leapDur = std::max(seconds, 0.2f);
    leapH = height;
    headFrom = heading;
    headTo = glm::dot(way, way) > 0.0001f ? std::atan2(way.x, way.y) : heading;
    leapFace = face;
    wadeFrom = wade;
    leapWade = wadeTo;
}

void MapKaiju::Roar() {
    roarT = 0;
    leapT = -1;
}

void MapKaiju::Settle() {
    walkA = lift = 0;
    roarT = leapT = -1;
}

void MapKaiju::Update(float dt, float t) {
    float y = 0;
    if (Leaping()) {
        leapT += dt;
        const float k = M3::Clamp01(leapT / leapDur);
        Fly(k);
        y = 4 * leapH * k * (1 - k);
        if (k >= 1) {
            lift = 0;
            leapT = -1;
            leapFace = leapWade = {};
            if (onLand) onLand(pos);
        }
    } else {
        lift = Ease::Toward(lift, 0, 4 * dt);
    }
    if (Roaring() && (roarT += dt) > ROAR) roarT = -1;
    walkA = Ease::Toward(walkA, 0, 2.5f * dt);
    Pose(dt, t, y);
}

// It turns toward the leap first, and from the middle on to where it shall look.
void MapKaiju::Fly(float k) {
    pos = leapFrom + (leapTo - leapFrom) * M3::Clamp01(0.7f * k + 0.3f * Ease::InOutS(k));
    heading = Turned(headFrom, headTo, M3::Clamp01(3 * k));
    if (leapFace) heading = Turned(heading, *leapFace, M3::SmoothStep(0.5f, 1, k));
    if (leapWade) wade = M3::Lerp(wadeFrom, *leapWade, M3::SmoothStep(0.6f, 1, k));
    lift = std::sin(M3::PI * k);
}

// --- Its pose -------------------------------------------------------------------------------------------------------

float MapKaiju::RoarNow() const {
    if (roarT < 0) return 0;
    return roarT < 0.25f ? Ease::OutQ(4 * roarT) : roarT < 0.95f ? 1 : 1 - Ease::InOutS((roarT - 0.95f) / 0.3f);
}

void MapKaiju::LookAround(float dt, float t, float roar) {
    lookT -= dt;
    if (lookT <= 0) {
        lookT = 1.6f + 2.4f * M3::Hash01(3.1f * t);
        lookGoal = 1.1f * (M3::Hash01(7.7f * t) - 0.5f);
    }
    const bool busy = walkA > 0.1f || roar > 0;
    look += ((busy ? 0 : lookGoal) - look) * M3::Damp(3, dt);
}

void MapKaiju::Pose(float dt, float t, float y) {
    if (!holder || !rig.root) return;
    const float s = std::sin(ph), c = std::cos(ph), walk = walkA, up = M3::Clamp01(lift), roar = RoarNow();
    LookAround(dt, t, roar);

    holder->SetLocal(pos + Vec3(0, y - wade - 0.13f * walk * std::abs(s), 0), M3::EulerXYZ(0, heading, 0));
    for (LegJoints& leg : legs) {
        const float hip = M3::Lerp(walk * 0.75f * leg.side * s, -0.65f, up);
        const float knee = M3::Lerp(walk * 1.1f * std::max(-leg.side * c, 0.0f), 1.2f, up);
        leg.hip.Set(hip, 0, 0);
        leg.knee.Set(knee, 0, 0);
        leg.foot.Set(-(hip + knee), 0, 0);
    }
    if (Node* node = hips.t.Get()) {
        Vec3 place = node->LocalPosition();
        place.y = rig.hipY + 0.12f * std::sin(1.7f * t) - 0.9f * walk * std::abs(s);
        node->SetLocalPosition(place);
    }
    rigRoot.Set(-0.25f * lift, 0, 0.12f * walk * std::sin(ph - 0.5f));
    torso.Set(0.3f + 0.12f * walk - 0.18f * roar + 0.15f * lift, 0.1f * walk * s + 0.3f * look, 0);
    neck.Set(-0.4f - 0.55f * roar, 0.5f * look, 0);
    head.Set(-0.3f * roar, 0.3f * look, 0);
    jaw.Set((0.05f + 0.05f * std::max(std::sin(0.6f * t), 0.0f) + 0.85f * roar + 0.04f * roar * std::sin(38 * t)) *
                rig.jawScale,
            0, 0);

    tailRoot.Set(-0.36f + 0.28f * up, 0, 0);
    for (size_t i = 0; i < tail.size(); i++) {
        const auto k = static_cast<float>(i);
        const float sway = 0.05f * std::sin(1.5f * t - 0.55f * k) + 0.09f * walk * std::sin(ph - 0.8f - 0.35f * k);
        tail[i].Set(i == 0 ? 0 : 0.035f, sway, 0);
    }
    for (ArmJoints& arm : arms) {
        arm.shoulder.Set(-0.7f - 0.6f * roar - 0.5f * lift + 0.25f * walk * arm.side * s, 0, 0.25f * roar * arm.side);
        arm.elbow.Set(0.4f * roar - 0.9f, 0, 0);
    }
    if (Node* chest = rig.chest.Get()) {
        Vec3 scale = chest->LocalScale();
        scale.y = 7.4f + 0.12f * std::sin(1.8f * t);
        chest->SetLocalScale(scale);
    }
}

}  // namespace vantorel
