// A shader with its values, keywords and place in the order of drawing. Changes count from the end of the frame on.
// Render state comes from values: "_Cull" 0 off, 2 back; "_Src" and "_Dst" blend factors (0 zero, 1 one, 5 source
// alpha, 10 one minus source alpha); "_ZWrite" and "_ZTest" 0 or 1. Copying a material gives an independent one.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Engine/Properties.h"
#include "Engine/Shader.h"

namespace vantorel {

class Material;
using MaterialRef = std::shared_ptr<Material>;

class Material : public Properties {
public:
    // Without a shader the material exists and draws nothing.
    explicit Material(ShaderRef shader, std::string name = {});
    static MaterialRef Make(ShaderRef shader, std::string name = {}) {
        return std::make_shared<Material>(std::move(shader), std::move(name));
    }
    Material(const Material& other);
    Material& operator=(const Material&) = delete;

    void Keyword(std::string_view keyword, bool on = true);
    bool HasKeyword(std::string_view keyword) const;

    std::string name;
    const ShaderRef shader;
    int queue;  // lower is drawn first; above 2500 from back to front

    // For the renderer.
    const uint32_t serial;
    uint64_t keywords = 0;
};

}  // namespace vantorel
