// What the kaiju carries and catches: launchers, rockets, aircraft; and how it grows.
#pragma once

#include <memory>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/App/Track.h"
#include "Runtime/Meta/Loadout.h"

namespace vantorel {

class Node;
struct Building;
struct GearWork;
struct Unit;

struct GearState {
    GearState();

    Loadout loadout;       // worn in this run
    int AbilityUses = 0;   // in this run
    float regrowT = 0;     // seconds of regrowth left
    float regrowRate = 0;  // health a second; 0 only glows
    int armShots = 0;      // arm rockets left

    // A replay plays the recorded uses again.
    int replayAddOn = 0;  // the next one
    bool armReplayed = false;
    std::vector<Vec3> volleyTo;  // targets of one volley

    // The smoke behind a rocket.
    struct Trail {
        std::vector<Vec3> p;   // oldest first
        std::vector<float> t;  // when each of them was added
        bool open = true;      // the rocket still flies
        float w = 1;
        Vec3 head{0};
        float flash = 1;  // of the launch, fading
    };
    // One rocket of a volley, of the arm, or of the launcher's show. Its clock starts with its making.
    struct Rocket {
        Vec3 simFrom{0}, to{0};
        Vec3 p0{0}, p1{0}, p2{0};  // its curve, which ends at `to`
        float t = 0, T = 0;
        float Rr = 0, F = 0;  // blast
        float delay = 0;
        float len = 0;
        Ref<Node> mesh;
        bool live = false;  // its blast does damage
        bool air = false;   // bursts harmlessly in the sky
        bool arm = false;
        bool flying = false;  // has left its tube
        bool first = false;   // of its volley
        int lv = 0;
        int nth = 0, of = 0;
        std::shared_ptr<Trail> trail;
    };

    enum class GrabPhase { None = 0, Reach = 1, Held = 2, Flying = 3 };
    struct GrabState {
        GrabPhase phase = GrabPhase::None;
        Ref<Unit> u;
        int side = 1;                                          // 1: the right arm reaches
        std::vector<Key> yaw, lift, elb, off, tw, tp, nk, jw;  // of the pose; no `yaw`: none
        Ref<Unit> target;                                      // what the throw aims at: one of these, or `spot`
        Ref<Building> bld;
        bool boss = false;
        Vec3 spot{0};
        Vec3 caught{0}, from{0};  // where it was caught, where it was thrown
        Vec3 pos{0}, vel{0}, spinAxis{0, 1, 0};
        float snap = 0;  // into the claw, 0 to 1
        float t = 0, T = 0;
        float arc = 0;
        float spin = 0;
        Quat rot0{1, 0, 0, 0};
        float face = 0;  // the heading to which the kaiju turns
        bool turning = false;
    };
    GrabState grab;

    // How the spine launcher comes and goes on the title screen.
    enum class GearShowKind { None = 0, Full = 1, Short = 2, Slots = 3, Off = 4 };
    GearShowKind gearShow = GearShowKind::None;
    float gearShowT = 0;
    int gearShowN = 0;  // tubes that it loads
    float GearShowSpeed = 1;
    bool GearCamCut = false;  // the camera has to jump to the show

    std::shared_ptr<GearWork> work;  // the add-ons' own matters
};

}  // namespace vantorel
