// What a camera draws the scene into: half floats, with as many samples as wanted and a depth buffer that can be read.
#pragma once

#include "Engine/Draw/Gl.h"
#include "Engine/GpuHandle.h"
#include "Engine/Texture.h"

namespace vantorel {

class SceneTarget {
public:
    // The one of that size, made anew where it doesn't exist yet. Those that nobody asks for any more go.
    static SceneTarget& Get(int width, int height, int samples);
    static void EndFrame();
    static void Forget();

    void Bind();
    // The samples become one picture.
    void Resolve();
    const TextureRef& Depth();

    TextureRef color;

    SceneTarget(int width, int height, int samples);

private:
    void CopySamples(GLbitfield what);

    int width, height, samples;
    int idleFrames = 0;
    bool depthReady = false;
    TextureRef depth;
    GpuHandle direct{GpuKind::Framebuffer};  // colour and depth as textures
    GpuHandle sampled{GpuKind::Framebuffer}, sampledColor{GpuKind::Renderbuffer}, sampledDepth{GpuKind::Renderbuffer};
};

}  // namespace vantorel
