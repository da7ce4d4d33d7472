// The copy of a mesh, texture or buffer on the graphics card. The renderer makes it on first use; when the owner dies,
// it goes onto a list that the renderer empties at its next frame. Without a renderer the handle stays empty, and when
// the renderer stops, all handles are: who is drawn by the next one gets a new copy there.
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
    explicit operator bool() const { return id != 0 && renderer == Renderer; }
    // Where the new name goes.
    uint32_t* New() {
        renderer = Renderer;
        return &id;
    }

    const GpuKind kind;
    uint32_t id = 0;

    static inline uint32_t Renderer = 1;  // the running or next one, counted

private:
    uint32_t renderer = 0;  // that made the copy
};

}  // namespace vantorel
