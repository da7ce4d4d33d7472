// The passes between the scene's picture and where it goes.
#pragma once

#include "Engine/Draw/SceneTarget.h"
#include "Engine/PostPass.h"

namespace vantorel {

class Post final : public PostFrame {
public:
    Post(const Camera& camera, SceneTarget& scene);
    ~Post() override;

    void RunPasses();

    TextureRef Depth() override { return scene.Depth(); }
    TextureRef Transient(std::string_view name, int width, int height, TextureFormat format,
                         TextureFilter filter) override;
    void Draw(const Material& material, int pass, const TextureRef& target, const Properties& values) override;

    // One pass over all of what is bound for drawing.
    static void FillBound(const Material& material, int pass, const Properties& values);
    // The picture into a texture of any size and format, as light.
    static void Copy(const TextureRef& from, const TextureRef& to);

    static void EndFrame();
    static void Forget();

private:
    SceneTarget& scene;
};

}  // namespace vantorel
