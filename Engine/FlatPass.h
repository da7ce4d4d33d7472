// Draws meshes flat onto a target, in its pixels from the lower left, in the order of the calls and without depth: what
// the interface is made of. Renderer::DrawInterface is the moment for the frame's own picture; targets of one's own can
// be drawn into at any time. Colours blend in linear light; the target encodes them.
#pragma once

#include <optional>

#include "Engine/Material.h"
#include "Engine/Math.h"
#include "Engine/Mesh.h"
#include "Engine/Texture.h"

namespace vantorel {

class FlatPass {
public:
    // Keeps what the target shows, unless there is a colour (linear) to begin with.
    explicit FlatPass(const TextureRef& target, std::optional<Color> clear = {});
    ~FlatPass();
    FlatPass(const FlatPass&) = delete;
    FlatPass& operator=(const FlatPass&) = delete;

    void Draw(const MeshRef& mesh, const Material& material, const Properties* values = nullptr,
              const Mat4& toPixels = Mat4(1), int submesh = 0);

    // Nothing outside of the rectangle is drawn; none ends that.
    void Clip(std::optional<PixelRect> pixels);

private:
    TextureRef target;
    std::optional<PixelRect> limit;  // where the frame changes
};

}  // namespace vantorel
