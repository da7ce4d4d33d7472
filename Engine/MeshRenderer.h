// Draws a mesh where its node stands. Renderers with the same mesh and material, and without values of their own, are
// drawn together.
#pragma once

#include <optional>
#include <vector>

#include "Engine/Bounds.h"
#include "Engine/Component.h"
#include "Engine/Draw.h"
#include "Engine/Material.h"
#include "Engine/Mesh.h"

namespace vantorel {

class MeshRenderer : public Component {
public:
    MeshRenderer() = default;
    MeshRenderer(MeshRef mesh, MaterialRef material) : mesh(std::move(mesh)), material(std::move(material)) {}

    MeshRef mesh;
    MaterialRef material;
    std::vector<MaterialRef> further;  // for submeshes 1, 2 …; where one is missing, `material` serves
    Properties values;                 // win over the material's; Clear() ends that
    ShadowMode shadows = ShadowMode::On;
    bool receiveShadows = true;
    std::optional<Bounds> localBounds;  // none: the mesh's

    Bounds WorldBounds() const;
};

}  // namespace vantorel
