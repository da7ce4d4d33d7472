#include "Engine/MeshRenderer.h"

#include "Engine/Node.h"

namespace vantorel {

const MaterialRef& MeshRenderer::OwnMaterial() {
    if (!ownMaterial && material) {
        material = std::make_shared<Material>(*material);
        ownMaterial = true;
    }
    return material;
}

Bounds MeshRenderer::WorldBounds() const {
    Bounds local = localBounds ? *localBounds : mesh ? mesh->bounds : Bounds{};
    return local.Transformed(GetNode().World());
}

}  // namespace vantorel
