// The kaiju's body: rig, materials, and the league's mark on it.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Runtime/Sim/Kaiju/Joint.h"
#include "Runtime/Sim/Kaiju/KaijuRigParts.h"

namespace vantorel {

struct SkinDef;

struct BodyState {
    struct ArmJoints {
        Joint shoulder, elbow;
        int side = 1;
    };
    struct LegJoints {
        Joint hip, knee, foot;
        int side = 1;
    };

    // What shines on the kaiju of each league, Village to Titan.
    using MarkTable = std::array<float, 6>;
    static constexpr MarkTable MARK_GLOW{0, 0, 0.3f, 0.55f, 0.9f, 1.45f};  // added to the plates' glow
    static constexpr MarkTable MARK_EMBERS{0, 0, 0, 6, 14, 26};            // a second
    static constexpr MarkTable MARK_FLAMES{0, 0, 0, 0, 2.2f, 5};           // a second
    static constexpr MarkTable MARK_EYES{0, 0, 0, 0.25f, 0.6f, 1.3f};
    static constexpr MarkTable MARK_RIM{0, 0, 0.12f, 0.3f, 0.55f, 0.85f};

    // Builds the skin's body under `parent` and binds it to the joints below, in the neutral pose.
    void Build(const SkinDef& worn, Node* parent);

    const SkinDef* skin = nullptr;  // of the rig; never none once the rig stands
    KaijuRigParts rig;
    Ref<Node> monster;  // the rig's root: place, heading and size of the kaiju

    Joint monRoot, hips, torso, neck, head, jaw, tailRoot;
    Ref<Node> chestBlob, mouth, throat;
    std::vector<ArmJoints> arms;  // left, right
    std::vector<LegJoints> legs;
    std::vector<Joint> tail;

    std::vector<KaijuRigParts::Glowing> plates;
    std::vector<Ref<Node>> eyes;
    std::shared_ptr<Material> skinMat, hideMat, bellyMat, plateMat, eyeMat;
    Color plateEmis, eyeEmis;

    float skinFlash = 0;    // light of a hit on the skin
    float frillW = 0.28f;   // how far the frill is open
    float powerFlash = 0;   // light after a purchase
    int skinDemo = 0;       // blows still to be shown on the skin screen
    bool skinView = false;  // stands for the skin screens
    int MarkPreview = -1;   // league whose mark is shown instead of the player's own; -1: none
    int MarkSpawned = 0;    // embers so far
    float emberAcc = 0, flameAcc = 0;
    float rimWas = -1;  // edge light as last written, and for which body
    Ref<Node> rimRig;
};

}  // namespace vantorel
