// What is drawn of the props: only those in sight, and far ones as plainer shapes.
#pragma once

#include <memory>
#include <vector>

#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Dressing/PropState.h"

namespace vantorel {

class Camera;

class PropView {
public:
    explicit PropView(const Camera& camera);

    // Metres in front of the eye; below 0 where nothing is in sight that reaches so far around the point.
    float Depth(const Vec3& at, float reach) const;

private:
    Vec3 eye, right, up, ahead;
    Vec2 slope;   // of the picture's edges
    Vec2 spread;  // across the axis, for each metre of reach
};

// A kind of prop on the screen, packed anew for each frame. The kind's own batch holds all of them, in or out of sight,
// and throws their shadows.
class PropPicture {
public:
    using Batch = InstanceBatch<InstData>;

    PropPicture(MeshRef nearMesh, const Batch& all, const std::vector<PropState::Extra>& extras);

    void Draw(const PropView& view, Batch& all, const std::vector<PropState::Extra>& extras);
    const MeshRef& Mesh() const { return near->mesh; }

private:
    static constexpr float FAR = 60;  // metres

    std::shared_ptr<Batch> near, far;
    std::vector<std::shared_ptr<Batch>> lights;  // one for each extra
    std::vector<int> seen;                       // instances
    float reach = 0;                             // metres from a prop's own point to the end of its mesh or its light
};

}  // namespace vantorel
