// Finds the speeds with which touching bodies neither sink into each other nor slide more than friction allows. Most of
// what a falling city costs is spent here, so it does just what boxes need: no joints, no rolling resistance.
#pragma once

#include <btBulletDynamicsCommon.h>

#include <cstddef>
#include <vector>

namespace vantorel {

class ContactSolver : public btConstraintSolver {
public:
    // Overlapping bodies move apart at `mostParting` metres a second at most, and a body whose parting is faster than
    // `still` doesn't fall asleep. No body turns faster than `mostSpin`.
    ContactSolver(float mostParting, float still, float mostSpin)
        : mostParting_(mostParting), still_(still), mostSpin_(mostSpin) {}

    btScalar solveGroup(btCollisionObject** bodies, int bodyCount, btPersistentManifold** manifolds, int manifoldCount,
                        btTypedConstraint** joints, int jointCount, const btContactSolverInfo& info,
                        btIDebugDraw* drawer, btDispatcher* dispatcher) override;
    void reset() override {}
    btConstraintSolverType getSolverType() const override { return BT_SEQUENTIAL_IMPULSE_SOLVER; }

private:
    // Three coordinates and a zero, worked on at once.
    using Lanes = float __attribute__((vector_size(16), may_alias));
    static Lanes Load(const btVector3& v) { return Lanes{v.x(), v.y(), v.z(), 0}; }
    static btVector3 Store(Lanes v) { return btVector3(v[0], v[1], v[2]); }

    struct Speed {
        Lanes move = {}, turn = {};
    };
    struct Mover {
        Speed speed;
        float lightness = 0;  // 1 / mass; 0: nothing moves it
    };
    // One direction in which two bodies act on each other at a point.
    struct Row {
        Lanes along, armA, armB;  // speed along it = along·(moveA − moveB) + armA·turnA − armB·turnB
        Lanes spinA, spinB;       // what an impulse of 1 adds to the turns
        float mass = 0;           // impulse that changes this speed by 1
        float impulse = 0;
    };
    struct Sides {  // bodies that can move, and where the point lies from their middles
        const btRigidBody *a, *b;
        btVector3 fromA, fromB;
    };
    struct Contact {
        Row normal, side[2];
        float bySide = 0, byNormal[2] = {};  // couplings: what one direction changes for the next is known beforehand
        float target = 0;                    // speed at which they are to part
        float friction = 0;
        int a = 0, b = 0;
        btManifoldPoint* point = nullptr;
    };
    struct Overlap {
        std::size_t contact = 0;
        float target = 0, impulse = 0;
    };

    void AddBodies(btCollisionObject** bodies, int count);
    void AddForces(btCollisionObject** bodies, int count, float seconds);
    int MoverOf(const btCollisionObject& object);
    void AddContact(btPersistentManifold& manifold, int i, const btContactSolverInfo& info);
    static Row MakeRow(const Sides& sides, const btVector3& along);
    static float Coupling(const Row& by, const Row& along);
    static float Along(const Row& row, const Speed& a, const Speed& b);
    static void Push(const Row& row, float impulse, float lightA, float lightB, Speed& a, Speed& b);
    void Solve();
    void Part();
    void WriteBack(btCollisionObject** bodies, int count, const btContactSolverInfo& info);

    const float mostParting_, still_, mostSpin_;
    std::vector<Mover> movers_;  // 0: whatever stands still for good
    std::vector<Contact> contacts_;
    std::vector<Overlap> overlaps_;
    std::vector<Speed> parting_;  // by mover: moves overlapping bodies apart, and is forgotten afterwards
};

}  // namespace vantorel
