#include "Engine/ContactSolver.h"

#include <algorithm>

namespace vantorel {

static btVector3 Limited(const btVector3& speed, float most) {
    const float length = speed.length();
    return length > most ? speed * (most / length) : speed;
}

inline float ContactSolver::Along(const Row& row, const Speed& a, const Speed& b) {
    const Lanes sum = row.along * (a.move - b.move) + row.armA * a.turn - row.armB * b.turn;
    return sum[0] + sum[1] + sum[2];
}

inline void ContactSolver::Push(const Row& row, float impulse, float lightA, float lightB, Speed& a, Speed& b) {
    a.move += row.along * (impulse * lightA);
    b.move -= row.along * (impulse * lightB);
    a.turn += row.spinA * impulse;
    b.turn -= row.spinB * impulse;
}

// What an impulse of 1 along `by` adds to the speed along `along`, which is square to it.
inline float ContactSolver::Coupling(const Row& by, const Row& along) {
    const Lanes sum = by.spinA * along.armA + by.spinB * along.armB;
    return sum[0] + sum[1] + sum[2];
}

btScalar ContactSolver::solveGroup(btCollisionObject** bodies, int bodyCount, btPersistentManifold** manifolds,
                                   int manifoldCount, btTypedConstraint**, int, const btContactSolverInfo& info,
                                   btIDebugDraw*, btDispatcher*) {
    AddBodies(bodies, bodyCount);
    contacts_.clear();
    overlaps_.clear();
    // Neighbours in the list seldom share a body, so the processor works on several at once.
    for (int k = 0; k < 4; k++)
        for (int i = 0; i < manifoldCount; i++)
            if (k < manifolds[i]->getNumContacts()) AddContact(*manifolds[i], k, info);
    AddForces(bodies, bodyCount, info.m_timeStep);
    for (int i = 0; i < info.m_numIterations; i++) Solve();
    parting_.assign(movers_.size(), {});
    for (int i = 0; i < info.m_numIterations && !overlaps_.empty(); i++) Part();
    WriteBack(bodies, bodyCount, info);
    return 0;
}

void ContactSolver::AddBodies(btCollisionObject** bodies, int count) {
    movers_.assign(1, {});
    for (int i = 0; i < count; i++) {
        btRigidBody* body = btRigidBody::upcast(bodies[i]);
        bodies[i]->setCompanionId(-1);
        if (!body || body->getInvMass() == 0) continue;
        body->setCompanionId(static_cast<int>(movers_.size()));
        movers_.push_back({{Load(body->getLinearVelocity()), Load(body->getAngularVelocity())}, body->getInvMass()});
    }
}

// Weight and gyration, and the impulses that held the bodies in the last step: most of the answer is known already.
void ContactSolver::AddForces(btCollisionObject** bodies, int count, float seconds) {
    for (int i = 0; i < count; i++) {
        const int at = bodies[i]->getCompanionId();
        if (at < 0) continue;
        const btRigidBody& body = *btRigidBody::upcast(bodies[i]);
        movers_[at].speed.move += Load(body.getTotalForce() * (body.getInvMass() * seconds));
        movers_[at].speed.turn += Load(body.computeGyroscopicImpulseImplicit_Body(seconds));
    }
    for (const Contact& c : contacts_) {
        Mover &a = movers_[c.a], &b = movers_[c.b];
        for (const Row* row : {&c.normal, &c.side[0], &c.side[1]})
            Push(*row, row->impulse, a.lightness, b.lightness, a.speed, b.speed);
    }
}

int ContactSolver::MoverOf(const btCollisionObject& object) {
    const btRigidBody* body = btRigidBody::upcast(&object);
    if (!body) return 0;
    if (body->getInvMass() != 0) return std::max(0, body->getCompanionId());
    if (body->getLinearVelocity().isZero() && body->getAngularVelocity().isZero()) return 0;
    movers_.push_back({{Load(body->getLinearVelocity()), Load(body->getAngularVelocity())}, 0});
    return static_cast<int>(movers_.size()) - 1;
}

void ContactSolver::AddContact(btPersistentManifold& manifold, int i, const btContactSolverInfo& info) {
    const btCollisionObject &objectA = *manifold.getBody0(), &objectB = *manifold.getBody1();
    const int a = MoverOf(objectA), b = MoverOf(objectB);
    const bool movesA = movers_[a].lightness > 0, movesB = movers_[b].lightness > 0;
    if (!movesA && !movesB) return;
    btManifoldPoint& point = manifold.getContactPoint(i);
    Contact& c = contacts_.emplace_back();
    c.a = a;
    c.b = b;
    c.point = &point;
    c.friction = point.m_combinedFriction;

    // The same two directions in every step: what friction held in the last one is where this one begins.
    btVector3 side[2];
    btPlaneSpace1(point.m_normalWorldOnB, side[0], side[1]);
    const Sides sides = {
        movesA ? btRigidBody::upcast(&objectA) : nullptr,
        movesB ? btRigidBody::upcast(&objectB) : nullptr,
        point.getPositionWorldOnA() - objectA.getWorldTransform().getOrigin(),
        point.getPositionWorldOnB() - objectB.getWorldTransform().getOrigin(),
    };
    c.normal = MakeRow(sides, point.m_normalWorldOnB);
    for (int k = 0; k < 2; k++) c.side[k] = MakeRow(sides, side[k]);
    c.bySide = Coupling(c.side[0], c.side[1]);
    for (int k = 0; k < 2; k++) c.byNormal[k] = Coupling(c.side[k], c.normal);

    const float speed = Along(c.normal, movers_[a].speed, movers_[b].speed), gap = point.getDistance();
    if (speed < -info.m_restitutionVelocityThreshold) c.target = -speed * point.m_combinedRestitution;
    if (gap > 0) c.target -= gap / info.m_timeStep;
    if (gap < 0) overlaps_.push_back({contacts_.size() - 1, -gap * info.m_erp2 / info.m_timeStep});

    c.normal.impulse = point.m_appliedImpulse * info.m_warmstartingFactor;
    c.side[0].impulse = point.m_appliedImpulseLateral1 * info.m_warmstartingFactor;
    c.side[1].impulse = point.m_appliedImpulseLateral2 * info.m_warmstartingFactor;
}

ContactSolver::Row ContactSolver::MakeRow(const Sides& sides, const btVector3& along) {
    const btVector3 armA = sides.fromA.cross(along), armB = sides.fromB.cross(along), none(0, 0, 0);
    const btVector3 spinA = sides.a ? sides.a->getInvInertiaTensorWorld() * armA : none;
    const btVector3 spinB = sides.b ? sides.b->getInvInertiaTensorWorld() * armB : none;
    const float lightness = (sides.a ? sides.a->getInvMass() : 0) + (sides.b ? sides.b->getInvMass() : 0);
    return {.along = Load(along),
            .armA = Load(armA),
            .armB = Load(armB),
            .spinA = Load(spinA),
            .spinB = Load(spinB),
            .mass = 1 / (lightness + armA.dot(spinA) + armB.dot(spinB))};
}

void ContactSolver::Solve() {
    for (Contact& c : contacts_) {
        Mover &moverA = movers_[c.a], &moverB = movers_[c.b];
        Speed &a = moverA.speed, &b = moverB.speed;
        // One direction after the other, friction first: that the bodies don't sink into each other matters more.
        const float most = c.friction * c.normal.impulse;
        const float side0 = Along(c.side[0], a, b), side1 = Along(c.side[1], a, b), normal = Along(c.normal, a, b);
        const float before[] = {c.side[0].impulse, c.side[1].impulse, c.normal.impulse};
        c.side[0].impulse = std::clamp(before[0] - side0 * c.side[0].mass, -most, most);
        const float push0 = c.side[0].impulse - before[0];
        c.side[1].impulse = std::clamp(before[1] - (side1 + push0 * c.bySide) * c.side[1].mass, -most, most);
        const float push1 = c.side[1].impulse - before[1];
        const float parting = normal + push0 * c.byNormal[0] + push1 * c.byNormal[1];
        c.normal.impulse = std::max(0.0f, before[2] + (c.target - parting) * c.normal.mass);
        const float push2 = c.normal.impulse - before[2];

        const Lanes push = c.side[0].along * push0 + c.side[1].along * push1 + c.normal.along * push2;
        a.move += push * moverA.lightness;
        b.move -= push * moverB.lightness;
        a.turn += c.side[0].spinA * push0 + c.side[1].spinA * push1 + c.normal.spinA * push2;
        b.turn -= c.side[0].spinB * push0 + c.side[1].spinB * push1 + c.normal.spinB * push2;
    }
}

void ContactSolver::Part() {
    for (Overlap& o : overlaps_) {
        const Contact& c = contacts_[o.contact];
        Speed a = parting_[c.a], b = parting_[c.b];
        const float before = o.impulse;
        o.impulse = std::max(0.0f, before + (o.target - Along(c.normal, a, b)) * c.normal.mass);
        Push(c.normal, o.impulse - before, movers_[c.a].lightness, movers_[c.b].lightness, a, b);
        parting_[c.a] = a;
        parting_[c.b] = b;
    }
}

void ContactSolver::WriteBack(btCollisionObject** bodies, int count, const btContactSolverInfo& info) {
    for (const Contact& c : contacts_) {
        c.point->m_appliedImpulse = c.normal.impulse;
        c.point->m_appliedImpulseLateral1 = c.side[0].impulse;
        c.point->m_appliedImpulseLateral2 = c.side[1].impulse;
    }
    for (int i = 0; i < count; i++) {
        const int at = bodies[i]->getCompanionId();
        if (at < 0) continue;
        btRigidBody& body = *btRigidBody::upcast(bodies[i]);
        body.setCompanionId(-1);
        body.setLinearVelocity(Store(movers_[at].speed.move));
        body.setAngularVelocity(Limited(Store(movers_[at].speed.turn), mostSpin_));
        const btVector3 parting = Limited(Store(parting_[at].move), mostParting_), turn = Store(parting_[at].turn);
        if (parting.isZero() && turn.isZero()) continue;
        btTransform pose;
        btTransformUtil::integrateTransform(body.getWorldTransform(), parting, turn * info.m_splitImpulseTurnErp,
                                            info.m_timeStep, pose);
        body.setWorldTransform(pose);
        // This motion isn't part of the body's speed; without a word it would fall asleep halfway.
        if (parting.length() > still_) body.setDeactivationTime(0);
    }
}

}  // namespace vantorel
