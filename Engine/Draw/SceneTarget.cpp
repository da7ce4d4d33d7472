#include "Engine/Draw/SceneTarget.h"

#include <memory>
#include <vector>

#include "Engine/Draw/GpuObjects.h"

namespace vantorel {

static std::vector<std::unique_ptr<SceneTarget>>& All() {
    static std::vector<std::unique_ptr<SceneTarget>> all;
    return all;
}

SceneTarget& SceneTarget::Get(int width, int height, int samples) {
    for (auto& target : All()) {
        if (target->width != width || target->height != height || target->samples != samples) continue;
        target->idleFrames = 0;
        return *target;
    }
    return *All().emplace_back(std::make_unique<SceneTarget>(width, height, samples));
}

void SceneTarget::EndFrame() {
    std::erase_if(All(), [](auto& target) { return ++target->idleFrames > 3; });
}

void SceneTarget::Forget() { All().clear(); }

SceneTarget::SceneTarget(int width, int height, int samples)
    : color(Texture::Target("scene", width, height, TextureFormat::Rgba16F)),
      width(width),
      height(height),
      samples(samples),
      depth(Texture::Target("depth", width, height, TextureFormat::Depth)) {
    depth->filter = TextureFilter::Point;
    glGenFramebuffers(1, direct.New());
    GLuint colorId = GpuTexture::Id(*color), depthId = GpuTexture::Id(*depth);
    glBindFramebuffer(GL_FRAMEBUFFER, direct.id);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, colorId, 0);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depthId, 0);
    if (samples <= 1) return;

    glGenRenderbuffers(1, sampledColor.New());
    glBindRenderbuffer(GL_RENDERBUFFER, sampledColor.id);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA16F, width, height);
    glGenRenderbuffers(1, sampledDepth.New());
    glBindRenderbuffer(GL_RENDERBUFFER, sampledDepth.id);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT32F, width, height);
    glGenFramebuffers(1, sampled.New());
    glBindFramebuffer(GL_FRAMEBUFFER, sampled.id);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, sampledColor.id);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, sampledDepth.id);
}

void SceneTarget::Bind() {
    glBindFramebuffer(GL_FRAMEBUFFER, samples > 1 ? sampled.id : direct.id);
    glViewport(0, 0, width, height);
    depthReady = samples <= 1;
}

void SceneTarget::CopySamples(GLbitfield what) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, sampled.id);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, direct.id);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, what, GL_NEAREST);
}

void SceneTarget::Resolve() {
    if (samples > 1) CopySamples(GL_COLOR_BUFFER_BIT);
}

const TextureRef& SceneTarget::Depth() {
    if (!depthReady) CopySamples(GL_DEPTH_BUFFER_BIT);
    depthReady = true;
    return depth;
}

}  // namespace vantorel
