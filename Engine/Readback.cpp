#include "Engine/Readback.h"

#include <algorithm>
#include <memory>

#include "Engine/Draw/GpuObjects.h"
#include "Engine/Draw/Post.h"
#include "Engine/Draw/Program.h"
#include "Engine/Guard.h"
#include "Engine/Renderer.h"

namespace vantorel {

namespace {

// Memory that the graphics card copies into. It is kept for a while: who films asks thirty times a second.
struct Stage {
    GpuHandle buffer{GpuKind::Buffer};
    size_t size = 0;
    int idle = 0;  // polls since its last use
};
std::vector<std::unique_ptr<Stage>> spare;

struct Waiting {
    Readback::Answer answer;
    std::unique_ptr<Stage> stage;  // none: failed from the start
    GLsync done = nullptr;
};
std::vector<Waiting> waiting;

// The texture itself where it holds bytes; else an sRGB copy.
TextureRef Readable(const TextureRef& texture) {
    if (texture->target && (texture->format == TextureFormat::Srgb8 || texture->format == TextureFormat::Rgba8))
        return texture;
    TextureRef copy = Texture::Target("readback", texture->width, texture->height, TextureFormat::Srgb8);
    Post::Copy(texture, copy);
    return copy;
}

void ReadInto(Texture& texture, void* to) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GpuTexture::Framebuffer(texture));
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, texture.width, texture.height, GL_RGBA, GL_UNSIGNED_BYTE, to);
}

// Bound to `target`.
std::unique_ptr<Stage> TakeStage(GLenum target, size_t size) {
    auto fits = [size](const std::unique_ptr<Stage>& one) { return one->size == size && one->buffer; };
    std::unique_ptr<Stage> stage;
    if (auto found = std::find_if(spare.begin(), spare.end(), fits); found != spare.end()) {
        stage = std::move(*found);
        spare.erase(found);
        glBindBuffer(target, stage->buffer.id);
        return stage;
    }
    stage = std::make_unique<Stage>();
    stage->size = size;
    glGenBuffers(1, stage->buffer.New());
    glBindBuffer(target, stage->buffer.id);
    glBufferData(target, static_cast<GLsizeiptr>(size), nullptr, GL_STREAM_READ);
    return stage;
}

}  // namespace

std::vector<uint8_t> Readback::Pixels(const TextureRef& texture) {
    if (!Renderer::Running() || !texture) return {};
    TextureRef from = Readable(texture);
    std::vector<uint8_t> pixels(static_cast<size_t>(from->width) * from->height * 4);
    ReadInto(*from, pixels.data());
    return pixels;
}

void Readback::Request(const TextureRef& texture, Answer answer) {
    Waiting request{std::move(answer)};
    if (Renderer::Running() && texture) {
        TextureRef from = Readable(texture);
        request.stage = TakeStage(GL_PIXEL_PACK_BUFFER, static_cast<size_t>(from->width) * from->height * 4);
        ReadInto(*from, nullptr);
        glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
        request.done = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    }
    waiting.push_back(std::move(request));
}

void Readback::Request(const GpuBufferRef& buffer, Answer answer) {
    Waiting request{std::move(answer)};
    if (GLuint id = Renderer::Running() && buffer ? GpuRecords::Id(*buffer) : 0) {
        const size_t size = static_cast<size_t>(buffer->count) * buffer->stride;
        request.stage = TakeStage(GL_COPY_WRITE_BUFFER, size);
        glBindBuffer(GL_COPY_READ_BUFFER, id);
        glCopyBufferSubData(GL_COPY_READ_BUFFER, GL_COPY_WRITE_BUFFER, 0, 0, static_cast<GLsizeiptr>(size));
        request.done = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    }
    waiting.push_back(std::move(request));
}

void Readback::Poll() {
    for (size_t ready = waiting.size(); ready > 0; --ready) {
        Waiting& first = waiting.front();
        const bool lost = !first.stage || !first.stage->buffer;
        if (!lost && glClientWaitSync(first.done, GL_SYNC_FLUSH_COMMANDS_BIT, 0) == GL_TIMEOUT_EXPIRED) break;
        Waiting request = std::move(first);
        waiting.erase(waiting.begin());
        std::span<const uint8_t> bytes;
        if (!lost) {
            glDeleteSync(request.done);
            glBindBuffer(GL_COPY_READ_BUFFER, request.stage->buffer.id);
            const auto size = static_cast<GLsizeiptr>(request.stage->size);
            const void* at = glMapBufferRange(GL_COPY_READ_BUFFER, 0, size, GL_MAP_READ_BIT);
            if (at) bytes = {static_cast<const uint8_t*>(at), request.stage->size};
        }
        Guarded("readback", [&] { request.answer(bytes); });
        if (lost) continue;
        glBindBuffer(GL_COPY_READ_BUFFER, request.stage->buffer.id);  // the answer may have bound another
        glUnmapBuffer(GL_COPY_READ_BUFFER);
        request.stage->idle = 0;
        spare.push_back(std::move(request.stage));
    }
    std::erase_if(spare, [](const std::unique_ptr<Stage>& stage) { return !stage->buffer || ++stage->idle > 60; });
}

bool Compute::Supported() { return Renderer::Running(); }

void Compute::Dispatch(const Material& material, const Properties& values, std::initializer_list<GpuBufferRef> buffers,
                       int x, int y, int z) {
    if (!Renderer::Running()) return;
    Program* program = Program::Get(material, Purpose::Compute);
    if (!program) return;
    program->Use(material, &values);
    GLuint binding = 0;
    for (const GpuBufferRef& buffer : buffers) {
        GLuint id = buffer ? GpuRecords::Id(*buffer) : 0;
        glBindBufferBase(GL_SHADER_STORAGE_BUFFER, binding++, id);
    }
    glDispatchCompute(static_cast<GLuint>(x), static_cast<GLuint>(y), static_cast<GLuint>(z));
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
}

}  // namespace vantorel
