// What the moves keep to themselves: state that no other topic reads.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Track.h"
#include "Runtime/Meta/SkinDef.h"
#include "Runtime/Sim/Kaiju/Feet.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// The pose in which nothing happens.
constexpr Pose POSE0{{-0.7f, -0.7f, 0, 0, -0.9f, -0.9f, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}};

struct Prints;

struct KaijuMoves {
    float dt = 0;                       // of this frame
    Pose _base = POSE0;                 // where a channel returns that nothing drives
    std::array<bool, Sim::NCH> _drv{};  // driven in this frame
    float low = 0;                      // how far a sweep reaches down to low houses, 0 to 1
    float breathUpW = 0;                // how far its head is up to breathe, 0 to 1
    float spread = 0;                   // how far a roar has opened its arms, 0 to 1
    Feet feet;
    std::shared_ptr<Prints> prints;
    std::vector<std::pair<float, Building*>> toppleTmp;

    // What it does when nobody asks anything of it.
    struct Idle {
        uint64_t chance = 0;  // its own, and alike in equal runs: where it looks, there its breath begins
        float idleW = 0;      // how much of it shows
        float blinkAt = 2;    // on the kaiju's clock
        float blinkT = -1;    // these run from 0; -1 none
        float shakeT = -1;
        float flexT = -1;
        float nextGazeAt = 0;
        float idleMoveAt = 5;       // on `MState::idleT`
        Vec2 gaze{0}, gazeWant{0};  // yaw and pitch against the body
        bool gazeCam = false;       // it looks at the player
        Ref<Unit> gazeUnit;         // or at an aircraft
        float swishT = -1;          // its tail swats who comes up from behind
        float swishSide = 1;        // 1 right
        float swishCd = 0;
        float swishCheck = 0;
        bool swishHit = false;
    } idle;

    struct Life {
        float flinchT = -1, flinchK = 0;
        float flinchSide = 0, flinchFront = 0;  // where the blow came from, in its own frame
        float alertT = 0;                       // as long as this it looks there
        Vec3 alertAt{0};
        float breathPh = 0;
        float exhaleCd = 4;
        float fallV = 0;  // downward, of a body that died in the air
    } life;

    // The body against the city, sphere by sphere.
    struct Contact {
        Vec3 syW{0}, syF{0};                           // centre of the sphere; where the kaiju faces
        int sySi = 0;                                  // its number in `Kaiju::MS`
        float syMr = 0, syR = 0;                       // its radius, and how far it touches what it can crush
        float syPx = 0, syNx = 0, syPz = 0, syNz = 0;  // farthest pushes each way
        Ref<Chunk> syScrO;                             // what it presses hardest, where, how deep
        Vec3 syScrP{0};
        float syScrPen = -1;
    } contact;

    struct Rage {
        float rageBi = 0, rageGlow = 0;
        float rageYaw = 0, rageDist = 0, rageH = 0;  // of the camera
        float rageCheck = 0, rageFramedAt = 0;
        int rageSide = 1;
        int rageKind = 0;  // 0 both fists, 1 both feet
        bool rageCut = false;
    } rage;

    struct Stand {  // for the skin screens
        Vec3 skinHome{0}, skinStand{0};
        float skinHomeHeading = 0;
        float light = 0;   // on it
        bool cut = false;  // the camera has to jump to it
    } stand;
};

bool Crossed(float a, float b, float x);  // whether the angle x lies on the way from a to b
inline bool Passed(float from, float to, float mark) { return from < mark && mark <= to; }
float GapTo(const Building& b, const Vec3& p);  // on the ground, to its outline

float LieY(float roll, float S);  // height of the root of a body that has tipped over the edge of its foot

}  // namespace vantorel
