// The winged lion: a statue on its column until it wakes.
#pragma once

#include <array>
#include <limits>

#include "Runtime/Sim/Bosses/Boss.h"
#include "Runtime/Sim/Bosses/BossWork.h"

namespace vantorel {

struct LionRig {
    NodeRef root, body, head, jaw, tail, wingL, wingR;
    std::array<NodeRef, 4> legs;  // front left and right, back left and right

    static LionRig Build(Sim& sim, Node& parent);
    void PoseStill() const;

    static Quat WingFoldL() { return EulerDegrees(-10, -25, -62); }
    static Quat WingFoldR() { return EulerDegrees(-10, 25, 62); }
    static MaterialRef Bronze();
    static MaterialRef Eyes();
};

constexpr float LION_STATUE = 0.36f;  // size of the statue

struct LionStatue {
    NodeRef node;  // none once it has woken
    Ref<Chunk> perch;
    bool fell = false;
    Vec3 vel{0};
};

// What the lion does and how it flies.
struct LionData : LionRig, BossData {
    float diveCd = 7, galeCd = 10, pounceCd = 3, clawCd = 1;  // until it does that again
    float orbit = 0, dir = 1;                                 // its circle around the kaiju
    float flap = 0;                                           // of the wings
    float groundT = 0;                                        // seconds left on the ground
    float airDmg = 0;                                         // suffered in the air
    float lastHp = 0;
    float bank = 0, pitch = 0;                              // degrees
    float swing = 0;                                        // when the last blow on the ground began
    float fall0 = std::numeric_limits<float>::quiet_NaN();  // height at its death
    bool hit = false;                                       // the running dive or gale has struck
    bool perched = false;                                   // it woke on its column
    bool onStatue = false;                                  // it woke where the statue was
    bool grow = false;
    bool hopping = false;
    Vec3 vel{0}, start{0}, hop0{0}, hop1{0};
};

}  // namespace vantorel
