// The worn skin's body and how it is bound to the joints that the moves drive; the league's mark.
#include <algorithm>
#include <cmath>

#include "Engine/Node.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Kaiju/KaijuBuilder.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void BodyState::Build(const SkinDef& worn, Node* parent) {
    skin = &worn;
    rig = KaijuBuilder::Build(worn, parent);
    monster = rig.root;

    monRoot = Joint(rig.root);
    hips = Joint(rig.hips);
    torso = Joint(rig.torso);
    torso.Set(0.3f, 0, 0);
    chestBlob = rig.chest;
    neck = Joint(rig.neck);
    neck.Set(-0.4f, 0, 0);
    head = Joint(rig.head);
    jaw = Joint(rig.jaw);
    mouth = rig.mouth;
    throat = rig.throat;

    arms.clear();
    for (int i = 0; i < static_cast<int>(rig.arms.size()); i++) {
        ArmJoints& arm = arms.emplace_back(Joint::Shoulder(rig, i), Joint::Elbow(rig, i), rig.arms[i].side);
        arm.shoulder.Set(-0.7f, 0, 0);
        arm.elbow.Set(-0.9f, 0, 0);
    }
    legs.clear();
    for (const KaijuRigParts::Leg& leg : rig.legs)
        legs.push_back({Joint(leg.hip), Joint(leg.knee), Joint(leg.foot), leg.side});
    tailRoot = Joint(rig.tailRoot);
    tailRoot.Set(-0.36f, 0, 0);
    tail.clear();
    for (const Ref<Node>& segment : rig.tail) {
        const float droop = tail.empty() ? 0 : 0.035f;
        tail.emplace_back(segment).Set(droop, 0, 0);
    }

    plates = rig.plates;
    eyes = rig.eyes;
    skinMat = rig.skin, hideMat = rig.hide, bellyMat = rig.belly;
    plateMat = rig.plate, clawMat = rig.claw, eyeMat = rig.eye;
    plateEmis = rig.plateEmis;
    eyeEmis = rig.eyeEmis;
}

void Sim::BuildRig(const SkinDef* worn) {
    Build(worn ? *worn : Skins::Worn(), root.Get());
    ResetSkinFx();
}

void Sim::ResetSkinFx() {
    skinFlash = 0;
    frillW = 0.28f;
}

int Sim::MarkLeague() const { return std::max(MarkPreview, 0); }

float Sim::Mark(const MarkTable& table, int league) {
    return table[std::clamp(league, 0, static_cast<int>(table.size()) - 1)];
}

float Sim::MarkGlow(float t) const {
    const int league = MarkLeague();
    const float flicker = league >= 4 ? 1 + 0.18f * std::sin(8.3f * t) * std::sin(3.1f * t) : 1;
    return Mark(MARK_GLOW, league) * flicker;
}

void Sim::UpdateMark(float) {}
void Sim::PowerUp(bool) {}
void Sim::SkinDemo() {}

}  // namespace vantorel
