// The crowns of many trees in two levels of detail: full meshes near the eye, cheap ones beyond, with a gap between the
// two distances so that a tree doesn't flicker. Every tree starts far.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "Engine/Material.h"
#include "Engine/Math.h"
#include "Engine/Mesh.h"
#include "Runtime/Render/InstanceBatch.h"

namespace vantorel {

class TreeLod {
public:
    using Batch = InstanceBatch<InstData>;

    static constexpr float NEAR = 200, GAP = 20;  // metres: near below NEAR, far again beyond NEAR + GAP
    static inline bool CheapShadows = true;       // near crowns cast the shadow of their far mesh
    static inline std::optional<Vec3> Eye;        // a fixed eye, for tools
    static inline std::function<std::optional<Vec3>()> CameraEye;  // where the simulation's camera is; it fills this in

    static Vec3 EyeNow();

    std::shared_ptr<Batch> near;        // near crowns, packed in the order of the trees
    std::shared_ptr<Batch> far;         // one slot for each tree, hidden while the tree is near
    std::shared_ptr<Batch> nearShadow;  // the shadows of the near crowns, drawn with the far mesh

    TreeLod(MeshRef nearMesh, MeshRef farMesh, MaterialRef material, int count);

    void Set(int i, const InstData& d, const Vec3& position);
    void Update(const Vec3& eye);  // once a frame, before `Draw`
    void Draw();
    void SetBounds(const Bounds& bounds);
    void Dispose();

    int NearCount() const { return near->count; }
    int Count() const { return n; }

private:
    int n;
    std::vector<InstData> full;  // the record of every tree, near or far
    std::vector<Vec3> at;
    std::vector<char> isNear;
    std::vector<int> slot;  // a near tree's place in `near`
};

}  // namespace vantorel
