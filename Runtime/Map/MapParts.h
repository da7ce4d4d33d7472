// The nodes of the world map, all on its own layer.
#pragma once

#include <string>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"

namespace vantorel {

struct MapParts {
    static Node& Group(const std::string& name, Node* parent = nullptr);
    static MeshRenderer& Part(const std::string& name, Node& parent, const MeshRef& mesh, const MaterialRef& material,
                              bool cast);
};

}  // namespace vantorel
