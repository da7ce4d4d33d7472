// The copy of a mesh, texture or buffer on the graphics card. The renderer makes it on first use; when the owner dies,
// it goes onto a list that the renderer empties at its next frame. Without a renderer the handle stays empty.
#pragma once

#include <cstdint>

namespace vantorel {

enum class GpuKind : uint8_t { Buffer, Texture, Renderbuffer, VertexArray, Framebuffer };

class GpuHandle {
public:
    explicit GpuHandle(GpuKind kind) : kind(kind) {}
    ~GpuHandle() { Release(); }
    GpuHandle(const GpuHandle&) = delete;
    GpuHandle& operator=(const GpuHandle&) = delete;

    void Release();
    explicit operator bool() const { return id != 0; }

    const GpuKind kind;
    uint32_t id = 0;
};

}  // namespace vantorel
