// One built body of a kaiju: its joints by role, limb chains, glowing parts and materials. Angles are radians, lengths
// metres at scale 1. Whoever replaces a body destroys `root`; the rest goes with the record.
#pragma once

#include <memory>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"

namespace vantorel {

class Material;
class Mesh;
class MeshRenderer;
class Node;
class SkinnedRenderer;

struct KaijuRigParts {
    struct Arm {
        Ref<Node> shoulder, elbow;
        int side = 1;  // sign of the shoulder's x; every list has -1 first
    };
    struct Leg {
        Ref<Node> hip, knee, foot;
        int side = 1;
    };
    struct Glowing {
        Ref<MeshRenderer> renderer;
        float order = 0;
    };
    struct Whisker {
        Ref<Node> joint;
        int side = 1;
        float rest = 0;  // angle about x
    };
    // Turns part of the way with a shoulder.
    struct Follower {
        int arm = 0;
        Ref<Node> t;
        float weight = 0;
        Quat rest{1, 0, 0, 0};
    };

    Ref<Node> root, hips, torso, neck, head, jaw, tailRoot;
    Ref<Node> chest, mouth, throat;
    Ref<Node> frill;  // fans out; none on most skins
    Ref<Node> scan;   // light of the visor; none on most skins

    std::vector<Arm> arms;
    std::vector<Leg> legs;
    std::vector<Ref<Node>> tail;  // from the root outward
    std::vector<Ref<Node>> eyes;
    std::vector<Glowing> plates;    // order 0 at the tail's end to 1 at the neck
    std::vector<Glowing> circuits;  // order from the trunk outward
    std::vector<Whisker> whiskers;
    std::vector<std::shared_ptr<Mesh>> meshes;  // those made for this body alone

    std::shared_ptr<Material> skin, hide, belly, plate, claw, eye, glow, glow2, scanMat;
    Color plateEmis, eyeEmis, glowCol, glow2Col;
    int renderers = 0;

    float hipY = 11;
    float jawScale = 1, armScale = 1;  // of the jaw's opening and the arms' swing

    // Measured on a skinned model; a body of blocks keeps the defaults.
    std::vector<Vec3> elbowHinge;     // per arm, in the elbow's own frame; zero: none
    std::vector<Follower> followers;  // clavicles and armpits
    float armBack = 0;                // how far the upper arms lean back
    float elbowBend = 0;              // added as an arm reaches out
    float armLift = 99;               // the most a shoulder is lifted
    float liftElbow = 0;              // elbow bend per radian asked for beyond that
    int darkened = 0;                 // vertices with armpit shade
    Ref<SkinnedRenderer> model;
};

}  // namespace vantorel
