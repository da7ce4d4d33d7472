// Full-screen passes between the scene and the interface. A pass is called for each camera that draws, also for those
// rendered on demand, in the order in which the passes were asked to run.
#pragma once

#include <functional>
#include <string_view>

#include "Engine/Event.h"
#include "Engine/Material.h"
#include "Engine/Texture.h"

namespace vantorel {

class Camera;

// One camera's picture on its way from the scene to the screen.
class PostFrame {
public:
    virtual ~PostFrame() = default;

    const Camera* camera = nullptr;
    int width = 0, height = 0;  // of the scene's picture: the window's size times the render scale
    TextureRef color;           // the picture so far, linear, one sample. Put another one here to replace it.

    // The scene's depth, for the shader functions LinearDepth() and ViewPosition(). Costs a copy in the frames that
    // ask.
    virtual TextureRef Depth() = 0;
    // A texture to draw into, clamped, without depth, gone after the last pass. Its contents are undefined.
    virtual TextureRef Transient(std::string_view name, int width, int height, TextureFormat format,
                                 TextureFilter filter = TextureFilter::Linear) = 0;
    // Fills `target` with a pass of the material's shader, which is compiled with PASS = `pass`. `values` win over the
    // material's.
    virtual void Draw(const Material& material, int pass, const TextureRef& target, const Properties& values) = 0;
};

struct PostPass {
    using Function = std::function<void(PostFrame&)>;

    // Lower `order` runs first. The pass ends with the subscription.
    [[nodiscard]] static Subscription Add(int order, Function function);
    // Whether the graphics card can draw into such a texture.
    static bool CanDrawInto(TextureFormat format);
};

}  // namespace vantorel
