// What the scene brings along beside its nodes: shaders made ready in advance, and named objects of any kind.
#pragma once

#include <any>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Engine/Shader.h"

namespace vantorel {

class VantAssets {
public:
    std::vector<ShaderRef> shaders;
    std::vector<std::pair<std::string, std::any>> extra;  // shared pointers

    ShaderRef Get(std::string_view name) const {
        for (const ShaderRef& shader : shaders)
            if (shader && shader->name == name) return shader;
        return nullptr;
    }
    // The first object of that name which is a T, or none.
    template <class T>
    std::shared_ptr<T> Extra(std::string_view name) const {
        for (const auto& [key, object] : extra)
            if (key == name)
                if (auto* found = std::any_cast<std::shared_ptr<T>>(&object)) return *found;
        return nullptr;
    }
};

}  // namespace vantorel
