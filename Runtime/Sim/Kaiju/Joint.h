// Drives one transform of a rig by three angles: an Euler joint, or an elbow that bends about a measured hinge.
#pragma once

#include <vector>

#include "Runtime/Sim/Kaiju/KaijuRigParts.h"

namespace vantorel {

class Joint {
public:
    static constexpr float ELBOW_REST = -0.9f;

    Joint() = default;
    explicit Joint(Ref<Node> t, bool yxz = false) : t(t), yxz(yxz) {}
    Joint(Ref<Node> t, const Vec3& hinge, float x0);
    static Joint Shoulder(const KaijuRigParts& rig, int arm);
    static Joint Elbow(const KaijuRigParts& rig, int arm);

    void Set(float ax, float ay, float az) {
        x = ax, y = ay, z = az;
        Apply();
    }
    // Writes the rotation: after changes of x, y and z by hand.
    void Apply();

    Ref<Node> t;
    float x = 0, y = 0, z = 0;
    bool yxz = false;  // order of the turns; else x, y, z

    // With a hinge, only x counts: at x0 the joint stands at `rest`.
    Vec3 hinge{0};
    float x0 = 0;
    Quat rest{1, 0, 0, 0};

    std::vector<KaijuRigParts::Follower> follow;
};

}  // namespace vantorel
