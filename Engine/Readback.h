// Pixels and records from the graphics card back to ordinary memory, and compute programs that fill such records.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <vector>

#include "Engine/GpuBuffer.h"
#include "Engine/Material.h"
#include "Engine/Texture.h"

namespace vantorel {

struct Readback {
    // The texture's pixels at once, waiting for the graphics card: 4 bytes each, the bottom row first, colours in sRGB
    // as a PNG file wants them. Empty without a renderer.
    static std::vector<uint8_t> Pixels(const TextureRef& texture);

    // The same without waiting: answers come in a later frame, before its update, in the order of the requests.
    // A request that failed gets an empty answer.
    using Answer = std::function<void(std::span<const uint8_t>)>;
    static void Request(const TextureRef& texture, Answer answer);
    static void Request(const GpuBufferRef& buffer, Answer answer);
    // Gives the answers that are ready; the loop calls it at the start of a frame.
    static void Poll();
};

struct Compute {
    static bool Supported();
    // Runs x * y * z groups of the material's shader. Buffers are bound in the order given, from binding 0 on.
    static void Dispatch(const Material& material, const Properties& values,
                         std::initializer_list<GpuBufferRef> buffers, int x, int y, int z);
};

}  // namespace vantorel
