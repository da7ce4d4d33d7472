// A model made by one of our tools: a mesh and, for bodies that move, the bones that its weights count by.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Bytes.h"
#include "Engine/Mesh.h"

namespace vantorel {

struct Model {
    struct Bone {
        std::string name;
        Vec3 at{0};  // at rest, in the mesh's space
    };

    MeshRef mesh;
    std::vector<Bone> bones;  // none: the mesh stands still

    const Bone* Find(std::string_view bone) const;  // the first of that name, or none

    Bytes Write() const;
    // Nothing when the bytes are no model or a damaged one. The mesh gets the name.
    static std::optional<Model> Read(const std::string& name, ByteView file);

    // Assets/Models/NAME.model, or none. For VantAssets::extra.
    static std::shared_ptr<Model> Load(const std::string& name);
};

}  // namespace vantorel
