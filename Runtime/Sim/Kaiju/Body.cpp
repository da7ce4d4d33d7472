// The worn skin's body, bound to the joints that the moves drive.
#include "Engine/Node.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/KaijuBuilder.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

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
        ArmJoints& arm = arms.emplace_back(ArmJoints{Joint::Shoulder(rig, i), Joint::Elbow(rig, i), rig.arms[i].side});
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
    plateMat = rig.plate, eyeMat = rig.eye;
    plateEmis = rig.plateEmis;
    eyeEmis = rig.eyeEmis;
}

void Kaiju::BuildRig(const SkinDef* worn) {
    Build(worn ? *worn : Skins::Worn(), sim.root.Get());
    ResetSkinFx();
    sim.fx.ApplyBreathColour();
    sim.gear.BuildGear();
    sim.gear.BuildArmGear();
}

void Kaiju::ResetSkinFx() {
    skinFlash = 0;
    frillW = 0.28f;
}

void Kaiju::PowerUp(bool big) {
    Roar(1, big ? 1.8f : 1.4f);
    powerFlash = big ? 2.4f : 1.5f;
    sim.sound.Sfx("roar", big ? 0.85f : 0.65f);
    if (big) sim.sound.Sfx("bigboom", 0.4f);
    sim.FovKick(big ? 6 : 3.5f);
    sim.CamJolt(big ? 0.8f : 0.45f);
    Haptics::Impact(big ? 0.9f : 0.55f);
}

void Kaiju::SkinDemo() {
    if (sim.G.state != GS::Title || !sim.M.alive || skinDemo != 0) return;
    sim.M.chainUntil = 0;
    skinDemo = 3;
}

}  // namespace vantorel
