/*
 * Gives a renderer's box in world space, its own box before the mesh's.
 */
#include "Engine/MeshRenderer.h"

#include "Engine/Node.h"

namespace vantorel {

Bounds MeshRenderer::WorldBounds() const {
    Bounds local = localBounds ? *localBounds : mesh ? mesh->bounds : Bounds{};
    return local.Transformed(GetNode().World());
}

}  // namespace vantorel
