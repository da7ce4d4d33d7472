// Where the kaiju's feet stand. What stands doesn't move: the body goes on, and the leg follows. Lengths without a unit
// are multiples of its size, as in the rig.
#pragma once

#include <array>

#include "Engine/Math.h"

namespace vantorel {

class Sim;

struct Feet {
    static constexpr float SPREAD = 4.4f;  // of the prints, to each side
    static constexpr float SOLE = 1.2f;    // from the ankle forward to the middle of the sole

    static Vec3 StompPlace(const Sim& sim, int leg);         // where the middle of its sole comes down
    void Walk(Sim& sim, float before, float dt);             // after the gait has moved on from `before`
    void Plant(const Sim& sim, int leg, const Vec3& print);  // the middle of its sole comes down there
    void Hold(int leg, float land,
              const Vec3& print);   // an act lifts it in this frame; `land`: 0 lifted, 1 on its print
    void Pose(Sim& sim, float dt);  // bends the legs, once the body stands where it is drawn

private:
    struct Foot {
        Vec3 at{0};         // where its ankle stands, or left the ground
        float yaw = 0;      // of the toes
        bool up = false;    // on its way to the next place
        bool late = false;  // … which the gait doesn't time
        float t = 0;        // share of the way
        float since = 0;    // place in the gait where it began
        Vec3 slip{0};       // what is left of a jump, so that nobody sees one
        Vec3 drawn{0};
    };
    struct Ankle {
        Vec3 at{0};
        float pitch = 0, yaw = 0;  // of the foot
        float hangs = 0;           // 1: from the hip, 0: it goes where the ground is
    };
    Vec3 Home(const Sim& sim, int leg) const;
    Vec3 Target(const Sim& sim, int leg) const;
    void Drag(const Sim& sim, int leg);
    void Lift(int leg, float since);  // from 1 on the gait doesn't time it
    void Land(const Sim& sim, int leg, const Vec3& ankle);
    Ankle Stand(const Sim& sim, int leg) const;
    void Hang(const Sim& sim, int leg, float hipY, Ankle& ankle) const;
    void Smooth(const Sim& sim, int leg, Ankle& ankle, float dt);

    std::array<Foot, 2> feet;  // left, right
    bool placed = false;
    float rate = 1;  // of the gait, radians a second
    int heldLeg = -1;
    float land = 0;
    Vec3 print{0};
};

}  // namespace vantorel
