/*
 * Runs the Bullet library for boxes that fall and collide, figures made of spheres that push them,
 * and ground that stays put. What the library works out when a body is inserted, such as inertia
 * and sleeping thresholds, is changed by taking the body out, altering it and inserting it again.
 * Step() first throws out bodies with broken numbers, then gives each figure its start pose and
 * speed, lets the library make one step, and puts the figures at their end pose. A body with
 * broken numbers stays out of the world until SetPose() gives it a finite pose.
 */
#include "Engine/Physics.h"

#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/ContactSolver.h"
#include "Engine/Log.h"

namespace vantorel {

// Fixed things (ground, anchored boxes, figures) touch only what can move.
static constexpr int MOVABLE = 1, FIXED = 2;

// A body counts as still below this speed, and when turning moves its parts no faster.
static constexpr float STILL = 0.55f;
// Seconds of stillness before a body may fall asleep.
static constexpr float SLEEP_DELAY = 0.4f;

static btVector3 ToBullet(const Vec3& v) { return {v.x, v.y, v.z}; }
static btTransform ToBullet(const Vec3& position, const Quat& rotation) {
    // The library takes w last, Quat takes it first; Rotation() turns the order back.
    return btTransform(btQuaternion(rotation.x, rotation.y, rotation.z, rotation.w), ToBullet(position));
}
static Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

// One infinite or NaN part spoils the whole sum, so a single test is enough.
static bool IsFinite(const Vec3& v) { return std::isfinite(v.x + v.y + v.z); }
static bool IsFinite(const btVector3& v) { return IsFinite(FromBullet(v)); }

// The library asks two global functions how surfaces combine. A body carries its rule as its user index.
static btScalar Combined(const btCollisionObject* a, const btCollisionObject* b, btScalar valueA, btScalar valueB) {
    int minimum = static_cast<int>(Surface::Combine::Minimum);
    bool smaller = a->getUserIndex() == minimum || b->getUserIndex() == minimum;
    // Friction 0.2 on 0.8 gives 0.5, or 0.2 as soon as one of the two asks for the minimum.
    return smaller ? std::min(valueA, valueB) : (valueA + valueB) / 2;
}
static btScalar CombinedFriction(const btCollisionObject* a, const btCollisionObject* b) {
    return Combined(a, b, a->getFriction(), b->getFriction());
}
static btScalar CombinedBounce(const btCollisionObject* a, const btCollisionObject* b) {
    return Combined(a, b, a->getRestitution(), b->getRestitution());
}

static void Apply(const Surface& surface, btCollisionObject& object) {
    object.setFriction(surface.friction);
    object.setRestitution(surface.bounce);
    object.setUserIndex(static_cast<int>(surface.combine));
}

// The tree of boxes keeps each a little larger than it is, and finds more neighbours than there are.
static void MeetIfNear(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
    const btBroadphaseProxy &a = *pair.m_pProxy0, &b = *pair.m_pProxy1;
    const bool near = TestAabbAgainstAabb2(a.m_aabbMin, a.m_aabbMax, b.m_aabbMin, b.m_aabbMax);
    // A pair that already has an algorithm goes on even when apart, so that its old contacts are
    // brought up to date and dropped.
    if (near || pair.m_algorithm) btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

struct Physics::World : btDiscreteDynamicsWorld {
    // Apart from World because the base class wants pointers to these before any member of World
    // exists. The dispatcher needs the configuration, so that comes first.
    struct Machinery {
        btDefaultCollisionConfiguration configuration;
        btCollisionDispatcher dispatcher{&configuration};
        btDbvtBroadphase broadphase;
        ContactSolver solver{MAX_PARTING, STILL, MAX_SPIN};
    };
    // The object points to the shape, so it is declared second and destroyed first.
    struct Ground {
        std::unique_ptr<btCollisionShape> shape;
        std::unique_ptr<btCollisionObject> object;
    };

    // Moving the unique_ptr leaves the Machinery at its address, so the pointers given to the base
    // class stay good.
    explicit World(std::unique_ptr<Machinery> parts)
        : btDiscreteDynamicsWorld(&parts->dispatcher, &parts->broadphase, &parts->solver, &parts->configuration),
          machinery(std::move(parts)) {
        setGravity({0, GRAVITY, 0});
        // What sleeps stays where it is, and where something will be only matters when it is there.
        setForceUpdateAllAabbs(false);
        getDispatchInfo().m_useContinuous = false;
        machinery->dispatcher.setNearCallback(MeetIfNear);
        // Boxes in the tree reach ahead of what moves, by this share of its half size: it is sorted in less often.
        machinery->broadphase.setVelocityPrediction(0.4f);
    }

    void AddFixed(std::unique_ptr<btCollisionShape> shape, const Vec3& centre, const Surface& surface) {
        auto object = std::make_unique<btCollisionObject>();
        object->setCollisionShape(shape.get());
        object->setWorldTransform(ToBullet(centre, Quat(1, 0, 0, 0)));
        Apply(surface, *object);
        // A pair forms only if each side's mask has the other's group, so FIXED never meets FIXED.
        addCollisionObject(object.get(), FIXED, MOVABLE);
        ground.push_back({std::move(shape), std::move(object)});
    }

    std::unique_ptr<Machinery> machinery;
    std::vector<Ground> ground;
};

// The body points to the shape and must be declared after it. There is no motion state: poses are
// read from the body and written to it directly.
struct RigidBody::Parts {
    // Without a margin the implicit dimensions of the box are its full half sizes, which SetBox()
    // relies on.
    explicit Parts(btDiscreteDynamicsWorld& world) : world(world) { shape.setMargin(0); }

    btDiscreteDynamicsWorld& world;
    btBoxShape shape{btVector3(0.5f, 0.5f, 0.5f)};
    btRigidBody body{btRigidBody::btRigidBodyConstructionInfo(1, nullptr, &shape)};
    float mass = 1;
    bool enabled = false, anchored = false;
    bool lost = false;  // its numbers went wrong; out of the world until it gets a new pose
};

RigidBody::RigidBody(Physics& physics, const Surface& surface) : parts(std::make_unique<Parts>(*physics.world)) {
    Apply(surface, parts->body);
    // Step() gets from the library's body back to this object by it.
    parts->body.setUserPointer(this);
    // Roughly the share of speed lost per second: 4 percent of the movement, 12 percent of the
    // turning.
    parts->body.setDamping(0.04f, 0.12f);
}
RigidBody::~RigidBody() { Remove(); }

// Puts the body into the world as it now is. Its contacts begin anew.
void RigidBody::Insert() {
    // The body must be out of the world here; callers remove it first.
    btRigidBody& body = parts->body;
    Vec3 size = FromBullet(parts->shape.getHalfExtentsWithMargin() * 2);
    btVector3 inertia(0, 0, 0);
    // Zero mass and inertia mean that no push can move an anchored body.
    if (!parts->anchored) parts->shape.calculateLocalInertia(parts->mass, inertia);
    body.setMassProps(parts->anchored ? 0 : parts->mass, inertia);
    // setMassProps() sets the inertia along the body's own axes; this turns it to the present
    // rotation.
    body.updateInertiaTensor();
    int kinematic = btCollisionObject::CF_KINEMATIC_OBJECT;
    // Read after setMassProps(), which sets or clears the static flag itself; flags taken earlier
    // would undo that.
    int flags = body.getCollisionFlags() & ~kinematic;
    body.setCollisionFlags(parts->anchored ? flags | kinematic : flags);
    // A turn moves the mass of the box as fast as its speed times the radius of gyration, here for the slowest axis.
    float side = std::min({size.x, size.y, size.z});
    // For a box of 1 x 2 x 4 this is sqrt((21 - 1) / 12), about 1.29, so it counts as still below
    // 0.55 / 1.29, about 0.43 radians per second.
    float gyration = std::sqrt((glm::dot(size, size) - side * side) / 12);
    body.setSleepingThresholds(STILL, STILL / gyration);
    parts->world.addRigidBody(&body, parts->anchored ? FIXED : MOVABLE, parts->anchored ? MOVABLE : MOVABLE | FIXED);
    // Awake, it would keep awake whatever touches it.
    if (parts->anchored) body.forceActivationState(ISLAND_SLEEPING);
}

// Wakes nobody, unlike Leave(): right for changes that put the body straight back in the same
// place. Does nothing when it is already out.
void RigidBody::Remove() {
    if (parts->body.isInWorld()) parts->world.removeRigidBody(&parts->body);
}

// Removes the body from its place and wakes what rested on it there.
void RigidBody::Leave() {
    if (!parts->body.isInWorld()) return;
    struct Waker : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            // Without force this passes over static and kinematic objects, so ground, anchored
            // boxes and figures stay as they are.
            static_cast<btCollisionObject*>(proxy->m_clientObject)->activate();
            return true;
        }
    } waker;
    // As the last step knew it: the body's own numbers may be broken.
    const btBroadphaseProxy& place = *parts->body.getBroadphaseProxy();
    // Copied before Remove(), which frees the proxy. The reach of 5 centimetres takes in
    // neighbours that merely touch.
    const btVector3 reach(0.05f, 0.05f, 0.05f), low = place.m_aabbMin - reach, high = place.m_aabbMax + reach;
    Remove();
    // Asked after the removal, so the body does not find itself.
    parts->world.getBroadphase()->aabbTest(low, high, waker);
}

// Leaves `enabled` as it was, by which SetPose() knows whether to insert the body again.
void RigidBody::Lose() {
    Leave();
    parts->lost = true;
    Log::Error("[physics] a body is lost: its pose or speed is not a number");
}

void RigidBody::SetEnabled(bool enabled) {
    if (parts->enabled == enabled) return;
    parts->enabled = enabled;
    btRigidBody& body = parts->body;
    if (enabled) {
        // A body comes back at rest and awake, whatever it was doing when it was switched off.
        body.clearForces();
        body.setLinearVelocity({0, 0, 0});
        body.setAngularVelocity({0, 0, 0});
        body.forceActivationState(ACTIVE_TAG);
        body.setDeactivationTime(0);
        // A lost body is only noted as enabled; SetPose() inserts it.
        if (!parts->lost) Insert();
    } else {
        Leave();
    }
}
bool RigidBody::Enabled() const { return parts->enabled; }

void RigidBody::SetBox(const Vec3& size) {
    bool inWorld = parts->body.isInWorld();
    // Wakes the neighbours of the old size; Insert() then works out inertia and thresholds for the
    // new one.
    Leave();
    parts->shape.setImplicitShapeDimensions(ToBullet(size / 2.0f));
    if (inWorld) Insert();
    Wake();
}

void RigidBody::SetPose(const Vec3& position, const Quat& rotation) {
    if (!IsFinite(position) || !std::isfinite(rotation.x + rotation.y + rotation.z + rotation.w)) return Lose();
    btTransform pose = ToBullet(position, rotation);
    // A sleeping body that is given the very same pose every frame may sleep on.
    if (!parts->lost && pose == parts->body.getWorldTransform()) return;
    // Not isInWorld(): a lost body is out of the world, yet has to return with its new pose.
    bool inWorld = parts->enabled;
    Leave();
    parts->lost = false;
    parts->body.setWorldTransform(pose);
    parts->body.setInterpolationWorldTransform(pose);
    if (inWorld) Insert();
    Wake();
}

void RigidBody::SetMass(float mass) {
    bool inWorld = parts->body.isInWorld();
    Remove();
    // Outside the world the number just waits for the next Insert().
    parts->mass = mass;
    if (inWorld) Insert();
}

void RigidBody::SetAnchored(bool anchored) {
    if (parts->anchored == anchored) return;
    bool inWorld = parts->body.isInWorld();
    Remove();
    parts->anchored = anchored;
    parts->body.setLinearVelocity({0, 0, 0});
    parts->body.setAngularVelocity({0, 0, 0});
    // An anchored body was put to sleep by force; released, it has to be awake to fall. If it is
    // anchored now, Insert() sends it to sleep.
    parts->body.forceActivationState(ACTIVE_TAG);
    parts->body.setDeactivationTime(0);
    if (inWorld) Insert();
}

Vec3 RigidBody::Position() const {
    // Callers can tell a lost body by this; Rotation() still answers from the last numbers.
    if (parts->lost) return Vec3(std::numeric_limits<float>::quiet_NaN());
    return FromBullet(parts->body.getWorldTransform().getOrigin());
}
Quat RigidBody::Rotation() const {
    btQuaternion q = parts->body.getWorldTransform().getRotation();
    return Quat(q.w(), q.x(), q.y(), q.z());
}

Vec3 RigidBody::Velocity() const { return FromBullet(parts->body.getLinearVelocity()); }
Vec3 RigidBody::Spin() const { return FromBullet(parts->body.getAngularVelocity()); }

void RigidBody::SetVelocity(const Vec3& velocity) {
    // Tested before the anchor, so a broken number loses an anchored body too.
    if (!IsFinite(velocity)) return Lose();
    if (parts->anchored) return;
    parts->body.setLinearVelocity(ToBullet(velocity));
    // A new speed alone does not wake a body, and asleep it would not move.
    Wake();
}
void RigidBody::SetSpin(const Vec3& spin) {
    if (!IsFinite(spin)) return Lose();
    if (parts->anchored) return;
    parts->body.setAngularVelocity(ToBullet(spin));
    Wake();
}

bool RigidBody::Asleep() const { return parts->body.getActivationState() == ISLAND_SLEEPING; }

void RigidBody::Sleep() {
    // Otherwise the old motion would go on at the next waking.
    parts->body.setLinearVelocity({0, 0, 0});
    parts->body.setAngularVelocity({0, 0, 0});
    parts->body.forceActivationState(ISLAND_SLEEPING);
}
// Does nothing to an anchored body, which therefore stays asleep as Insert() left it.
void RigidBody::Wake() { parts->body.activate(); }

struct PushingBody::Parts {
    explicit Parts(btDiscreteDynamicsWorld& world) : world(world) {}

    btDiscreteDynamicsWorld& world;
    // The compound shape holds bare pointers to these, so they are declared before it and outlive
    // it.
    std::vector<std::unique_ptr<btSphereShape>> spheres;
    btCompoundShape shape;
    btRigidBody body{btRigidBody::btRigidBodyConstructionInfo(0, nullptr, &shape)};
    btTransform from = btTransform::getIdentity(), to = btTransform::getIdentity();
    bool reshaped = false;  // since the last step
};

PushingBody::PushingBody(Physics& physics, const Surface& surface) : parts(std::make_unique<Parts>(*physics.world)) {
    Apply(surface, parts->body);
    parts->body.setCollisionFlags(parts->body.getCollisionFlags() | btCollisionObject::CF_KINEMATIC_OBJECT);
}
PushingBody::~PushingBody() {
    if (parts->body.isInWorld()) parts->world.removeRigidBody(&parts->body);
}

void PushingBody::SetSpheres(std::span<const Sphere> spheres) {
    // Out of the world while its shape is taken apart; coming back, it gets a box in the tree that
    // fits the new spheres.
    if (parts->body.isInWorld()) parts->world.removeRigidBody(&parts->body);
    while (parts->shape.getNumChildShapes() > 0) parts->shape.removeChildShapeByIndex(0);
    // Freed only now that the compound shape has let go of them.
    parts->spheres.clear();
    for (const Sphere& sphere : spheres) {
        parts->spheres.push_back(std::make_unique<btSphereShape>(sphere.radius));
        parts->shape.addChildShape(ToBullet(sphere.centre, Quat(1, 0, 0, 0)), parts->spheres.back().get());
    }
    // A figure enters the world here and nowhere else; before the first call it touches nothing.
    parts->world.addRigidBody(&parts->body, FIXED, MOVABLE);
    parts->reshaped = true;
}

void PushingBody::Move(const Vec3& fromPosition, const Quat& fromRotation, const Vec3& toPosition,
                       const Quat& toRotation) {
    // Nothing moves until Step(); of several calls before it the last one counts.
    parts->from = ToBullet(fromPosition, fromRotation);
    parts->to = ToBullet(toPosition, toRotation);
}

Physics::Physics() : world(std::make_unique<World>(std::make_unique<World::Machinery>())) {
    // These four are globals of the library, shared by every world in the process.
    gDeactivationTime = SLEEP_DELAY;
    gDbvtMargin = 0.2f;  // metres that a body may move before its neighbours are looked up again
    gCalculateCombinedFrictionCallback = CombinedFriction;
    gCalculateCombinedRestitutionCallback = CombinedBounce;
}

Physics::~Physics() {
    // Everything leaves while the world is whole. The machinery, a member of World, dies before
    // the base class, whose destructor would turn to the broadphase for any object still inside.
    bodies.clear();
    pushers.clear();
    for (World::Ground& ground : world->ground) world->removeCollisionObject(ground.object.get());
}

RigidBody& Physics::AddBody(const Surface& surface) {
    // Held by pointer, so the reference given out stays good when the list grows.
    bodies.push_back(std::unique_ptr<RigidBody>(new RigidBody(*this, surface)));
    return *bodies.back();
}
PushingBody& Physics::AddPusher(const Surface& surface) {
    pushers.push_back(std::unique_ptr<PushingBody>(new PushingBody(*this, surface)));
    return *pushers.back();
}

void Physics::AddGround(const Vec3& centre, const Vec3& size, const Surface& surface) {
    auto box = std::make_unique<btBoxShape>(ToBullet(size / 2.0f));
    box->setMargin(0);
    world->AddFixed(std::move(box), centre, surface);
}
void Physics::AddFloor(float height, const Surface& surface) {
    // The plane itself lies at 0 and faces up; the object's position carries the height.
    world->AddFixed(std::make_unique<btStaticPlaneShape>(btVector3(0, 1, 0), 0), {0, height, 0}, surface);
}

// `seconds` must be above zero, since speeds are worked out by dividing by it.
void Physics::Step(float seconds) {
    // Whoever touches a body with broken numbers would catch them.
    const btAlignedObjectArray<btRigidBody*>& present = world->getNonStaticRigidBodies();
    // Backwards, because Lose() takes the body out of this very list: the last one moves into the
    // gap, and that one has been tested already.
    for (int i = present.size() - 1; i >= 0; i--) {
        const btRigidBody& body = *present[i];
        // Sleeping bodies are not moved by the step, so they are left out.
        if (!body.isActive() || !body.getUserPointer()) continue;
        if (!IsFinite(body.getWorldTransform().getOrigin() + body.getLinearVelocity() + body.getAngularVelocity()))
            static_cast<RigidBody*>(body.getUserPointer())->Lose();
    }
    // The speed of a figure is worked out from the pose it "had": one step before its start.
    for (const std::unique_ptr<PushingBody>& pusher : pushers) {
        PushingBody::Parts& parts = *pusher->parts;
        btVector3 velocity, spin;
        btTransformUtil::calculateVelocity(parts.from, parts.to, seconds, velocity, spin);
        btTransform before;
        // From 0 to 0.1 in 0.02 seconds is a speed of 5, so `before` is -0.1. The library compares
        // that with the start at 0 and finds 5 again, while contacts are sought at the start pose.
        btTransformUtil::integrateTransform(parts.from, -velocity, -spin, seconds, before);
        // The last test catches a figure that was set down elsewhere without any speed.
        bool still = velocity.fuzzyZero() && spin.fuzzyZero() && parts.from == parts.body.getWorldTransform();
        parts.body.setWorldTransform(parts.from);
        parts.body.setInterpolationWorldTransform(before);
        // A still figure sleeps, so boxes leaning on it can sleep too. After a change of spheres
        // it stays awake for one step.
        parts.body.forceActivationState(still && !parts.reshaped ? ISLAND_SLEEPING : ACTIVE_TAG);
        parts.reshaped = false;
    }
    // With 0 substeps the library makes one step of exactly this length and saves up no remainder.
    world->stepSimulation(seconds, 0);
    for (const std::unique_ptr<PushingBody>& pusher : pushers) {
        // The library does not move kinematic bodies itself. The next step's test for stillness
        // compares with this pose.
        pusher->parts->body.setWorldTransform(pusher->parts->to);
        pusher->parts->from = pusher->parts->to;  // it stays there until it is moved again
    }
}

}  // namespace vantorel
