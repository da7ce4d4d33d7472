// What is drawn of the props: only those in sight, and far ones as plainer shapes.
#pragma once

#include <memory>
#include <vector>

#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Props/PropState.h"
#include "Runtime/Sim/Props/Props.h"

namespace vantorel {

class Camera;

class PropView {
public:
    PropView(const Camera& camera, const Vec3& toSun);

    // Metres in front of the eye; below 0 where nothing is in sight that reaches so far around the point.
    float Depth(const Vec3& at, float reach) const;
    // Whether its shadow may be in sight, on the ground or on the way there.
    bool SeesShadow(const Vec3& at, float reach) const;

private:
    Vec3 eye, right, up, ahead;
    Vec2 slope;   // of the picture's edges
    Vec2 spread;  // across the axis, for each metre of reach
    Vec3 fall;    // of a shadow, for each metre of height
};

// A kind of prop on the screen, packed anew for each frame. The kind's own batch holds all of them, in or out of sight,
// and is never drawn itself; nor are those of its extras.
class PropPicture {
public:
    using Batch = InstanceBatch<InstData>;

    // `all` has the plain mesh.
    PropPicture(MeshRef nearMesh, const Batch& all, const std::vector<PropState::Extra>& extras, bool shadow);

    void Draw(const PropView& view, const Batch& all, const std::vector<PropState::Extra>& extras);
    const MeshRef& Mesh() const { return near->mesh; }

private:
    static constexpr float FAR = 60;  // metres

    std::shared_ptr<Batch> near, far, shadows;   // shadows: none where the kind throws none
    std::vector<std::shared_ptr<Batch>> lights;  // one for each extra
    std::vector<int> seen;                       // instances
    float reach = 0;                             // metres from a prop's own point to the end of its mesh or its light
};

}  // namespace vantorel
