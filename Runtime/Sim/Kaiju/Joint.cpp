#include "Runtime/Sim/Kaiju/Joint.h"

#include "Engine/Node.h"
#include "Runtime/App/M3.h"

namespace vantorel {

namespace {

bool IsZero(const Vec3& v) { return glm::dot(v, v) < 1e-10f; }

}  // namespace

Joint::Joint(Ref<Node> t, const Vec3& hinge, float x0) : t(t), hinge(hinge), x0(x0), rest(M3::EulerXYZ(x0, 0, 0)) {}

Joint Joint::Shoulder(const KaijuRigParts& rig, int arm) {
    Joint joint(rig.arms[arm].shoulder, true);
    for (const KaijuRigParts::Follower& follower : rig.followers)
        if (follower.arm == arm && follower.t) joint.follow.push_back(follower);
    return joint;
}

Joint Joint::Elbow(const KaijuRigParts& rig, int arm) {
    const Ref<Node>& elbow = rig.arms[arm].elbow;
    if (arm < static_cast<int>(rig.elbowHinge.size()) && !IsZero(rig.elbowHinge[arm]))
        return Joint(elbow, rig.elbowHinge[arm], ELBOW_REST);
    return Joint(elbow);
}

void Joint::Apply() {
    Node* node = t.Get();
    if (!node) return;
    Quat turn = !IsZero(hinge) ? rest * M3::AxisAngle(hinge, x0 - x)
                : yxz          ? M3::EulerYXZ(x, y, z)
                               : M3::EulerXYZ(x, y, z);
    node->SetLocalRotation(turn);
    for (const KaijuRigParts::Follower& follower : follow)
        if (Node* other = follower.t.Get()) other->SetLocalRotation(Slerp(follower.rest, turn, follower.weight));
}

}  // namespace vantorel
