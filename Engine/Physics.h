// Rigid bodies: boxes that fall, push each other, pile up and go to sleep; fixed ground; and one figure made of spheres
// that goes where it is told and pushes them aside.
//
//     Physics physics;
//     physics.AddGround({0, -5, 0}, {1800, 10, 1800}, {.friction = 0.95f, .bounce = 0.02f});
//     RigidBody& body = physics.AddBody({.friction = 0.55f, .bounce = 0.02f});   // out of the world until enabled
//     body.SetBox({6, 6, 6});
//     body.SetPose(position, rotation);
//     body.SetMass(12);
//     body.SetEnabled(true);
//     physics.Step(1 / 60.0f);
//
// Nothing moves except in Step. All bodies live as long as the world: keep those that aren't needed disabled and use
// them again. The same calls in the same order give the same motion, bit for bit.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

class Physics;

// How two surfaces touch: the average of their values, or the smaller one if either side wants that.
struct Surface {
    enum class Combine { Average, Minimum };

    float friction = 0.5f;
    float bounce = 0;
    Combine combine = Combine::Average;
};

// A box. Everything may be changed at any time between two steps; changes of a disabled body cost next to nothing. A
// body that is moved or resized wakes, and so does what touched it, also when it is disabled: nothing stays hanging in
// the air.
class RigidBody {
public:
    ~RigidBody();

    // Enabling starts afresh: awake, at rest, without contacts.
    void SetEnabled(bool enabled);
    bool Enabled() const;

    void SetBox(const Vec3& size);
    void SetPose(const Vec3& position, const Quat& rotation);
    void SetMass(float mass);  // spread evenly over the box

    // An anchored body holds others up but is moved by nothing. While it stays where it is, it counts as asleep.
    void SetAnchored(bool anchored);

    // A position that isn't a number means that the body is lost: it touches nothing any more until it gets a new pose.
    Vec3 Position() const;
    Quat Rotation() const;

    // Metres and radians a second. Setting them wakes the body.
    Vec3 Velocity() const;
    Vec3 Spin() const;
    void SetVelocity(const Vec3& velocity);
    void SetSpin(const Vec3& spin);

    // A body falls asleep by itself, together with all that it touches, after 0.4 s of near standstill.
    bool Asleep() const;
    void Sleep();
    void Wake();

private:
    friend class Physics;
    struct Parts;
    RigidBody(Physics& world, const Surface& surface);
    void Insert();
    void Remove();
    void Leave();
    void Lose();

    std::unique_ptr<Parts> parts;
};

// A figure made of spheres, moved by the game alone.
class PushingBody {
public:
    struct Sphere {
        Vec3 centre = {};  // in the figure's own space
        float radius = 1;
    };
    ~PushingBody();

    void SetSpheres(std::span<const Sphere> spheres);

    // Where the figure stands when the next step begins, and where when it ends. What it touches meanwhile feels
    // exactly this motion: where it was before doesn't matter, so a leap to another place flings nothing.
    void Move(const Vec3& fromPosition, const Quat& fromRotation, const Vec3& toPosition, const Quat& toRotation);

private:
    friend class Physics;
    struct Parts;
    PushingBody(Physics& world, const Surface& surface);

    std::unique_ptr<Parts> parts;
};

class Physics {
public:
    static constexpr float GRAVITY = -24;
    static constexpr float MAX_SPIN = 15;     // radians a second
    static constexpr float MAX_PARTING = 12;  // metres a second at which overlapping bodies move apart

    Physics();
    ~Physics();
    Physics(const Physics&) = delete;
    Physics& operator=(const Physics&) = delete;

    RigidBody& AddBody(const Surface& surface);
    PushingBody& AddPusher(const Surface& surface);
    void AddGround(const Vec3& centre, const Vec3& size, const Surface& surface);
    void AddFloor(float height, const Surface& surface);  // level ground without an edge

    // Moves the world on by 1/60 s, or by less in slow motion.
    void Step(float seconds);

private:
    friend class RigidBody;
    friend class PushingBody;
    struct World;

    std::unique_ptr<World> world;
    std::vector<std::unique_ptr<RigidBody>> bodies;
    std::vector<std::unique_ptr<PushingBody>> pushers;
};

}  // namespace vantorel
