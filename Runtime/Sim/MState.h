// The state of the kaiju. Every topic reads and writes it.
#pragma once

#include <array>
#include <cstddef>
#include <numbers>
#include <optional>

#include "Engine/Math.h"

namespace vantorel {

// An attack move. Smash is only asked for: it becomes a grab, a sweep or a slam.
enum class Act { None = 0, Smash = 1, Sweep = 2, Slam = 3, Stomp = 4, Leap = 5, Grab = 6 };

// The channels of a pose, in radians unless said otherwise.
enum class Ch {
    aL = 0,  // shoulder lift, left and right
    aR = 1,
    yL = 2,  // shoulder yaw
    yR = 3,
    eL = 4,  // elbow
    eR = 5,
    tw = 6,     // torso twist
    tp = 7,     // torso pitch
    hy = 8,     // hip height in metres of the rig
    hx = 9,     // hip pitch
    nk = 10,    // neck pitch
    jw = 11,    // jaw opening
    roll = 12,  // of the body
    tl = 13,    // tail sway
    fr = 14,    // frill raise
    hw = 15,    // head yaw
    hp = 16,    // head pitch
};

struct Pose : std::array<float, 17> {
    using array::operator[];
    float& operator[](Ch channel) { return (*this)[static_cast<std::size_t>(channel)]; }
    float operator[](Ch channel) const { return (*this)[static_cast<std::size_t>(channel)]; }
};

// Times in seconds, moments on the kaiju's own `clock`.
struct MState {
    Vec3 pos{0, 0, 190};  // x and z place it on the ground
    Vec3 vel{0};
    Vec3 aim = Normalized({0, -0.15f, -1});  // of the breath
    float y = 0;                             // height of the root: ground, rim and leap
    float heading = std::numbers::pi_v<float>;
    float S = 0.6f;   // size
    float St = 0.6f;  // the size it grows to
    float bodyS = 0;  // the size its collision body was built for
    float turnRate = 0;
    float speed = 0;     // forward
    float hp = 100;      // health, 0 to 100
    float energy = 100;  // of the breath, 0 to 100
    int tier = 0;
    int peak = 0;  // highest tier of the run
    bool alive = true;
    bool breath = false;   // on in this frame
    bool hitDone = false;  // the running act has struck
    bool fell = false;     // dead and toppled over
    float phase = 0;       // of the gait
    float moveAmt = 0;     // how much it walks, 0 to 1
    float actT = 0;        // into the running act
    float qT = 0;          // how long the queued act stays valid
    float breathTick = 0;
    float flash = 0;   // of a hurt, fading
    float deadT = 0;   // since its death
    float charge = 0;  // glow of the breath
    float idleT = 0;
    Act act = Act::None;
    Act queued = Act::None;
    int swipeSide = 1;  // of the next sweep: 1 right, -1 left
    int fallSide = 1;   // to which it fell dead
    int swipeId = 1;    // hit id of the running act: it strikes everything once
    Pose pose{};        // in force
    Pose from{};        // when the act began
    float bi = 1;       // weight of the act's pose
    float clock = 0;
    float chainUntil = 0;  // up to here a further smash continues the chain
    float lunge = 0;
    float bobY = 0;
    float bobV = 0;
    float lean = 0;
    float accel = 0;  // smoothed
    float bank = 0;   // in turns
    float tailTurn = 0;
    float tailTurnV = 0;
    float legW = 0;  // weight of the legs' act pose
    float stLp = 0;  // hip and knee of the driven legs, and the same when the act began
    float stKn = 0;
    float stFromLp = 0;
    float stFromKn = 0;
    float scrapeAt = 0;    // from here on it may scrape along a wall again
    int chain = 0;         // position in a chain of smashes
    int stompLeg = 0;      // 0 left, 1 right
    float leapCharge = 0;  // 0 to 1
    float airY = 0;        // above the ground in a leap or a drop
    float leapLock = 0;    // before this moment no leap charge is gained
    float steer = 0;       // the heading that the stick wants
    Vec3 leapVel{0};
    bool steering = false;        // the stick is pushed
    bool legBoth = false;         // the act drives both legs
    int leapId = 0;               // hit id of the running leap
    std::optional<float> hitAng;  // the arm angle up to which a sweep has struck
    float turnVel = 0;
    float stepAmt = 0;  // of steps on the spot while turning, 0 to 0.75
    float look = 0;     // yaw of the head
    float roarT = -1;   // into the roar; -1 none
    float roarDur = 0;
    float roarK = 0;
    float wet = 0;  // 0 to 1
};

}  // namespace vantorel
