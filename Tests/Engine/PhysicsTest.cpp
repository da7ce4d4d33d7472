/*
 * Runs the rigid body simulation in fixed steps of a 60th of a second and checks where boxes come
 * to rest, how fast they get and when they sleep. Each test builds its own Scene, lays a ground
 * whose top is at height 0, adds boxes and lets time pass. The physics owns the bodies; the Scene
 * keeps pointers to them in the order of adding, so in a stack index 0 is the lowest.
 */
#include "Engine/Physics.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>

using namespace vantorel;

namespace {

constexpr float STEP = 1 / 60.0f;
constexpr Surface CHUNK = {.friction = 0.55f, .bounce = 0.02f};
constexpr Surface GROUND = {.friction = 0.95f, .bounce = 0.02f};
// The smaller friction counts here, whatever surface it meets.
constexpr Surface KAIJU = {.friction = 0.3f, .combine = Surface::Combine::Minimum};
const Quat UPRIGHT(1, 0, 0, 0);

struct Scene {
    Physics physics;
    std::vector<RigidBody*> boxes;

    // A box as the city's chunks have them: as high as its cell and 3 % narrower.
    RigidBody& Add(Vec3 cell, Vec3 position, float mass = 10) {
        RigidBody& body = physics.AddBody(CHUNK);
        // A cell of 6 gives a box 5.82 wide and 6 high: stacked boxes touch, while neighbours in a
        // row have a gap.
        body.SetBox(cell * Vec3(0.97f, 1, 0.97f));
        body.SetPose(position, UPRIGHT);
        body.SetMass(mass);
        body.SetEnabled(true);
        boxes.push_back(&body);
        return body;
    }
    void Stack(int count, float side = 6) {
        // The centres lie at 3, 9, 15 and so on, so that the boxes touch without overlapping.
        for (int i = 0; i < count; i++) Add(Vec3(side), {0, side * (i + 0.5f), 0});
    }
    void Heap(int count) {
        // The fixed seed gives the same heap on each call with the same count, which
        // SameInputSameMotion relies on.
        std::mt19937 random(3);
        auto range = [&](float a, float b) { return a + (b - a) * static_cast<float>(random() % 10000) / 10000; };
        for (int i = 0; i < count; i++) {
            Vec3 size(range(3, 6), range(3, 6), range(3, 6));
            float x = range(-8, 8), z = range(-8, 8);
            // The centres are 2.5 apart in height but the boxes at least 3 high, so some may begin
            // inside one another. The mass grows with the volume.
            Add(size, {x, 8.0f + 2.5f * static_cast<float>(i), z}, size.x * size.y * size.z * 0.1f);
            boxes.back()->SetSpin({range(-2, 2), range(-2, 2), range(-2, 2)});
        }
    }
    void Run(float seconds) {
        // Rounded, because a product that comes out just below a whole number would lose a step if
        // it were cut off.
        for (int i = 0; i < std::lround(seconds * 60); i++) physics.Step(STEP);
    }
    int Awake() const {
        return static_cast<int>(
            std::count_if(boxes.begin(), boxes.end(), [](RigidBody* body) { return !body->Asleep(); }));
    }
    bool AllAsleep() const { return Awake() == 0; }
};

}  // namespace

TEST(Physics, AStackStandsAndFallsAsleepAndWakesWhenHit) {
    Scene scene;
    scene.physics.AddGround({0, -5, 0}, {1800, 10, 1800}, GROUND);
    scene.Stack(10);
    scene.Run(1);
    EXPECT_TRUE(scene.AllAsleep());
    for (int i = 0; i < 10; i++) EXPECT_LT(glm::length(scene.boxes[i]->Position() - Vec3(0, 6 * i + 3, 0)), 0.2f) << i;

    // Aimed at box 5, whose centre is at 33 too: it arrives after about 0.4 seconds, and the
    // upward speed makes up for the fall on the way.
    scene.Add(Vec3(4), {-20, 33, 0}, 40).SetVelocity({40, 5, 0});
    scene.Run(0.5f);
    EXPECT_FALSE(scene.boxes[5]->Asleep());
    scene.Run(2);
    EXPECT_GT(glm::length(scene.boxes[9]->Position() - Vec3(0, 57, 0)), 6) << "it fell";
}

TEST(Physics, AHeapComesToRest) {
    for (bool endless : {false, true}) {
        Scene scene;
        if (endless)
            scene.physics.AddFloor(0, GROUND);
        else
            scene.physics.AddGround({0, -5, 0}, {1800, 10, 1800}, GROUND);
        scene.Heap(60);
        scene.Run(10);
        EXPECT_EQ(scene.Awake(), 0) << (endless ? "on the endless floor" : "on a box");
        // The lowest possible half height is 1.5, so a centre at 1 or below would be sunk in the
        // ground.
        for (RigidBody* body : scene.boxes) EXPECT_GT(body->Position().y, 1);
    }
}

TEST(Physics, OverlappingBoxesPartGently) {
    Scene scene;
    scene.physics.AddFloor(0, GROUND);
    // Eight boxes of 6 metres sit at most 1.5 metres apart along each axis; number 5, for one, is
    // at (1, 4.5, 0).
    for (int i = 0; i < 8; i++) scene.Add(Vec3(6), {1.0f * (i % 2), 3.0f + 1.5f * (i / 4), 1.5f * (i / 2 % 2)});
    float parting = 0, fastest = 0;
    for (int step = 0; step < 240; step++) {
        std::vector<Vec3> before;
        for (RigidBody* body : scene.boxes) before.push_back(body->Position());
        scene.physics.Step(STEP);
        for (size_t i = 0; i < before.size(); i++) {
            RigidBody& body = *scene.boxes[i];
            // What moves a body beyond its own speed is the parting.
            parting = std::max(parting, glm::length((body.Position() - before[i]) / STEP - body.Velocity()));
            fastest = std::max(fastest, glm::length(body.Velocity()));
        }
    }
    EXPECT_LE(parting, Physics::MAX_PARTING * 1.001f);
    // The lower bound shows that the parting was at work, as the upper one would also hold if
    // nothing moved.
    EXPECT_GT(parting, 6);
    // Pushing apart must not turn into speed of the bodies' own, or they would fly off.
    EXPECT_LT(fastest, Physics::MAX_PARTING);
    for (size_t i = 0; i < scene.boxes.size(); i++) {
        for (size_t j = 0; j < i; j++) {
            // The boxes are 5.82 wide, so this allows a small rest of overlap.
            EXPECT_GT(glm::length(scene.boxes[i]->Position() - scene.boxes[j]->Position()), 5.5f) << i << " and " << j;
        }
    }
}

// How far a box slides tells the friction: the average of both surfaces, or the smaller one if either side wants that.
TEST(Physics, SurfacesCombine) {
    struct Case {
        Surface ground;
        float friction;
    };
    // 0.75 is the average of 0.55 and 0.95; 0.3 is the smaller of 0.55 and 0.3.
    for (const Case& c : {Case{GROUND, 0.75f}, Case{KAIJU, 0.3f}}) {
        Scene scene;
        scene.physics.AddGround({0, -5, 0}, {1800, 10, 1800}, c.ground);
        RigidBody& box = scene.Add(Vec3(8, 1, 8), {0, 0.5f, 0});
        box.SetVelocity({12, 0, 0});
        scene.Run(3);
        // The way to a stop is v² / (2 · friction · gravity), with a gravity of 24: 144 / 36 = 4
        // metres for the first case, 144 / 14.4 = 10 for the second.
        EXPECT_NEAR(box.Position().x, 12 * 12 / (2 * c.friction * 24), 1);
    }
}

TEST(Physics, SameInputSameMotion) {
    auto run = [] {
        Scene scene;
        scene.physics.AddFloor(0, GROUND);
        scene.Heap(40);
        scene.Run(2);
        // Taking a body out and putting it back is part of the run, so that reuse has to be
        // repeatable as well.
        scene.boxes[3]->SetEnabled(false);
        scene.Run(1);
        scene.boxes[3]->SetPose({0, 30, 0}, UPRIGHT);
        scene.boxes[3]->SetEnabled(true);
        scene.Run(1);
        std::vector<Vec3> places;
        for (RigidBody* body : scene.boxes) places.push_back(body->Position());
        return places;
    };
    // Compared without tolerance: every coordinate has to be equal.
    EXPECT_EQ(run(), run());
}

TEST(Physics, AnchoredSupportsLetASleeperSleep) {
    Scene scene;
    scene.physics.AddFloor(0, GROUND);
    scene.Stack(5);
    for (int i = 0; i < 4; i++) scene.boxes[i]->SetAnchored(true);
    scene.boxes[4]->Sleep();
    scene.Run(1);
    EXPECT_TRUE(scene.boxes[4]->Asleep());
    // An anchored box counts as asleep.
    EXPECT_TRUE(scene.boxes[0]->Asleep());
    EXPECT_EQ(scene.boxes[4]->Position(), Vec3(0, 27, 0));

    // Without its support it wakes and falls, onto supports that don't give way.
    scene.boxes[3]->SetEnabled(false);
    scene.Run(1.5f);
    // Box 3 is gone, so the top one lands on box 2, whose top is at 18: 18 + 3 = 21.
    EXPECT_NEAR(scene.boxes[4]->Position().y, 21, 0.1f);
    EXPECT_EQ(scene.boxes[2]->Position(), Vec3(0, 15, 0));
    // Freed, the supports are boxes like others.
    scene.boxes[0]->SetAnchored(false);
    scene.boxes[0]->SetVelocity({30, 0, 0});
    scene.Run(1);
    EXPECT_GT(scene.boxes[0]->Position().x, 5);
}

TEST(Physics, NothingStaysHangingInTheAir) {
    // What is done to the support, and the height at which the upper box must then rest: 3 on the
    // floor, or 7 on a support that still has its centre at 3 but is just 2 high.
    const std::pair<std::function<void(RigidBody&)>, float> cases[] = {
        {[](RigidBody& support) {
             support.SetPose({50, 3, 0}, UPRIGHT);
         },
         3},
        {[](RigidBody& support) {
             support.SetBox({6, 2, 6});
         },
         7},
        {[](RigidBody& support) {
             support.SetPose({NAN, 3, 0}, UPRIGHT);
         },
         3},
    };
    for (const auto& [change, height] : cases) {
        Scene scene;
        scene.physics.AddFloor(0, GROUND);
        scene.Stack(2);
        scene.boxes[0]->SetAnchored(true);
        scene.Run(1);
        // The change has to meet a sleeping box, since one that is awake would fall anyway.
        ASSERT_TRUE(scene.AllAsleep());
        change(*scene.boxes[0]);
        scene.Run(2);
        EXPECT_NEAR(scene.boxes[1]->Position().y, height, 0.1f);
    }
}

TEST(Physics, ABodyUsedAgainBeginsAfresh) {
    Scene scene;
    scene.physics.AddFloor(0, GROUND);
    RigidBody& body = scene.Add(Vec3(6), {0, 40, 0});
    body.SetVelocity({50, 0, 0});
    body.SetSpin({100, 0, 0});
    scene.Run(0.5f);
    EXPECT_LE(glm::length(body.Spin()), Physics::MAX_SPIN * 1.001f);
    body.SetEnabled(false);
    scene.Run(0.5f);
    body.SetBox(Vec3(2));
    body.SetPose({100, 1, 0}, UPRIGHT);
    body.SetEnabled(true);
    scene.Run(1);
    // Speed or spin left from its former life would carry the box away from this place.
    EXPECT_LT(glm::length(body.Position() - Vec3(100, 1, 0)), 0.02f);
    EXPECT_TRUE(body.Asleep());
    // A new size counts from the next step on.
    body.SetBox(Vec3(6));
    scene.Run(1);
    // Grown from 2 to 6 metres in place, the box is sunk in the floor; it must wake and be lifted
    // until its centre is at 3.
    EXPECT_NEAR(body.Position().y, 3, 0.1f);
}

TEST(Physics, TheKaijuPushesWithItsOwnSpeedAndItsLeapsFlingNothing) {
    Scene scene;
    scene.physics.AddFloor(0, GROUND);
    PushingBody& kaiju = scene.physics.AddPusher(KAIJU);
    const PushingBody::Sphere SPHERES[] = {{{0, 4, 0}, 4}, {{0, 10, 0}, 3}};
    kaiju.SetSpheres(SPHERES);
    // Its near side is at 8 - 1.94 = 6.06 and the lower sphere reaches to 4, so they touch after
    // about 2 metres of walking.
    RigidBody& near = scene.Add({4, 8, 4}, {8, 4, 0}, 5);
    RigidBody& far = scene.Add(Vec3(4), {103, 2, 0}, 5);
    kaiju.Move({0, 0, 0}, UPRIGHT, {0, 0, 0}, UPRIGHT);
    scene.Run(1);
    ASSERT_TRUE(scene.AllAsleep());

    // Walking at 10 m/s pushes at 10 m/s, from the first touch on.
    float x = 0;
    for (; near.Velocity().x == 0; x += 10 * STEP) {
        // Ends the loop in case the two never touch.
        ASSERT_LT(x, 3);
        // The two poses are one step's walk apart, about 0.167 metres, and this difference makes
        // the pushing speed.
        kaiju.Move({x, 0, 0}, UPRIGHT, {x + 10 * STEP, 0, 0}, UPRIGHT);
        scene.physics.Step(STEP);
    }
    EXPECT_NEAR(near.Velocity().x, 10, 0.2f);

    // A leap of 100 m in one frame: what it lands on is pressed aside, not struck.
    kaiju.Move({100, 0, 0}, UPRIGHT, {100, 0, 0}, UPRIGHT);
    float fastest = 0;
    for (int step = 0; step < 60; step++) {
        scene.physics.Step(STEP);
        fastest = std::max(fastest, glm::length(far.Velocity()));
    }
    // The sphere reaches to 104 and the box began at 103, so it has to be moved out by at least a
    // metre.
    EXPECT_GT(far.Position().x, 104);
    EXPECT_LT(fastest, 8);
}

TEST(Physics, ABrokenBodyHarmsNoOther) {
    Scene scene;
    scene.physics.AddFloor(0, GROUND);
    scene.Stack(3);
    scene.Run(0.1f);
    scene.boxes[1]->SetVelocity({NAN, 0, 0});
    scene.Run(1);
    EXPECT_TRUE(std::isnan(scene.boxes[1]->Position().x));
    EXPECT_NEAR(scene.boxes[0]->Position().y, 3, 0.05f);
    // It fell from 15 to 9, onto box 0, past the one that is no longer anywhere.
    EXPECT_NEAR(scene.boxes[2]->Position().y, 9, 0.1f);
    scene.boxes[1]->SetEnabled(false);
    scene.boxes[1]->SetPose({50, 3, 0}, UPRIGHT);
    // Enabled again with a valid pose, the body has lost its NaN speed too.
    scene.boxes[1]->SetEnabled(true);
    scene.Run(1);
    EXPECT_NEAR(scene.boxes[1]->Position().y, 3, 0.05f);
}
