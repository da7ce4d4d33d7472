#include "Engine/Readback.h"

#include <deque>

#include "Engine/Draw/GpuObjects.h"
#include "Engine/Draw/Post.h"
#include "Engine/Draw/Program.h"
#include "Engine/Guard.h"
#include "Engine/Renderer.h"

namespace vantorel {

namespace {

struct Waiting {
    Readback::Answer answer;
    GLuint buffer = 0;  // 0: failed from the start
    size_t size = 0;
    GLsync done = nullptr;
};
std::deque<Waiting> waiting;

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

GLuint NewStage(GLenum target, size_t size) {
    GLuint buffer = 0;
    glGenBuffers(1, &buffer);
    glBindBuffer(target, buffer);
    glBufferData(target, static_cast<GLsizeiptr>(size), nullptr, GL_STREAM_READ);
    return buffer;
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
        request.size = static_cast<size_t>(from->width) * from->height * 4;
        request.buffer = NewStage(GL_PIXEL_PACK_BUFFER, request.size);
        ReadInto(*from, nullptr);
        glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
        request.done = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    }
    waiting.push_back(std::move(request));
}

void Readback::Request(const GpuBufferRef& buffer, Answer answer) {
    Waiting request{std::move(answer)};
    if (GLuint id = Renderer::Running() && buffer ? GpuRecords::Id(*buffer) : 0) {
        request.size = static_cast<size_t>(buffer->count) * buffer->stride;
        request.buffer = NewStage(GL_COPY_WRITE_BUFFER, request.size);
        glBindBuffer(GL_COPY_READ_BUFFER, id);
        glCopyBufferSubData(GL_COPY_READ_BUFFER, GL_COPY_WRITE_BUFFER, 0, 0, static_cast<GLsizeiptr>(request.size));
        request.done = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    }
    waiting.push_back(std::move(request));
}

void Readback::Poll() {
    for (size_t ready = waiting.size(); ready > 0; --ready) {
        Waiting& first = waiting.front();
        bool lost = first.buffer == 0 || !Renderer::Running();
        if (!lost && glClientWaitSync(first.done, GL_SYNC_FLUSH_COMMANDS_BIT, 0) == GL_TIMEOUT_EXPIRED) return;
        Waiting request = std::move(first);
        waiting.pop_front();
        std::span<const uint8_t> bytes;
        if (!lost) {
            glDeleteSync(request.done);
            glBindBuffer(GL_COPY_READ_BUFFER, request.buffer);
            const void* at =
                glMapBufferRange(GL_COPY_READ_BUFFER, 0, static_cast<GLsizeiptr>(request.size), GL_MAP_READ_BIT);
            if (at) bytes = {static_cast<const uint8_t*>(at), request.size};
        }
        Guarded("readback", [&] { request.answer(bytes); });
        if (!lost) glDeleteBuffers(1, &request.buffer);  // ends the mapping, too
    }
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
