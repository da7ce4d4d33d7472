// Buildings whose base is gone lean over and come down.
#include "Runtime/App/M3.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::TriggerCollapse(Building*) {}

void Sim::UpdateDoom(float) {}

void Sim::TiltPose(const Chunk* c, const Doom& d, Vec3& pos, Quat& quat) {
    quat = M3::AxisAngle(d.axis, d.ang);
    pos = quat * (c->home - d.pivot) + d.pivot - Vec3(0, d.sag, 0);
}

}  // namespace vantorel
