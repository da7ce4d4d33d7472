// Draws a mesh whose vertices follow up to four bones each. Its bounds don't follow the bones: set `localBounds` to
// hold every pose.
#pragma once

#include <vector>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"

namespace vantorel {

class SkinnedRenderer : public MeshRenderer {
public:
    using MeshRenderer::MeshRenderer;

    std::vector<NodeRef> bones;  // as many as the mesh has bind poses

    // Writes the mesh as it stands now into `result`, in the space of this node.
    void Bake(Mesh& result) const;

    // For the renderer: the mesh as it stands now, baked anew only when a bone has moved. Colours and texture
    // coordinates are taken over once.
    const MeshRef& Pose();

private:
    void FindMoves(std::vector<Mat4>& moves) const;

    MeshRef posed;
    uint32_t posedFrom = 0;  // the mesh's serial
    std::vector<Mat4> posedMoves;
};

}  // namespace vantorel
