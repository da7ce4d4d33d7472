// A picture for shaders, made from bytes or from a file, or a target that cameras and passes draw into.
// Row 0 is the bottom row, everywhere.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Engine/GpuHandle.h"

namespace vantorel {

class Texture;
using TextureRef = std::shared_ptr<Texture>;

enum class TextureFormat : uint8_t {
    Rgba8,       // numbers as they are: data, noise, masks
    Srgb8,       // colours; the shader reads them linear, a target encodes what is drawn
    R8,          // one channel of bytes
    R16F,        // half floats, one channel
    Rgba16F,     // half floats, four channels
    R11G11B10F,  // targets only
    R32F,        // single floats, one channel
    Rgba32F,     // single floats, four channels
    Depth,       // the renderer's own
};
enum class TextureWrap : uint8_t { Repeat, Clamp };
enum class TextureFilter : uint8_t { Point, Linear };

class Texture {
public:
    struct Options {
        TextureFormat format = TextureFormat::Srgb8;
        bool mipmaps = false;
    };

    // From rows of pixels, the bottom row first, tightly packed in the format's own type. Empty `pixels`: all zero.
    static TextureRef Make(std::string name, int width, int height, Options options,
                           std::span<const uint8_t> pixels = {});
    // The same, keeping the bytes instead of copying them; there must be exactly as many as the texture has.
    static TextureRef Make(std::string name, int width, int height, Options options, std::vector<uint8_t>&& pixels);
    // Something to draw into. It has no pixels in ordinary memory; Readback fetches them. Cameras bring their own
    // depth.
    static TextureRef Target(std::string name, int width, int height, TextureFormat format);
    // From a PNG or JPEG file, with mipmaps. A file that can't be read gives one error line and none.
    static TextureRef Load(const std::filesystem::path& file, TextureFormat format = TextureFormat::Srgb8);
    // One pixel.
    static const TextureRef& White();
    static const TextureRef& Black();

    Texture(std::string name, int width, int height, Options options, bool target);

    void SetPixels(std::span<const uint8_t> pixels);
    // Some rows to write into at once; only these go to the graphics card again.
    std::span<uint8_t> EditRows(int first, int count);
    std::span<const uint8_t> Pixels() const { return pixels; }
    // It may look different than when it was last drawn.
    bool Changes() const { return changed || target; }
    static int BytesPerPixel(TextureFormat format);

    std::string name;
    const int width, height;
    const TextureFormat format;
    const bool mipmaps, target;

    // May be changed at any time.
    TextureWrap wrap = TextureWrap::Repeat;
    TextureFilter filter = TextureFilter::Linear;  // with mipmaps: between them too
    int anisotropy = 1;

private:
    friend struct GpuTexture;

    std::vector<uint8_t> pixels;
    bool changed = true;
    int changedFrom = 0, changedTo = 0;  // rows; none: all of them
    uint32_t sampling = 0;               // the wrap, filter and anisotropy that the GPU copy has
    GpuHandle gpu{GpuKind::Texture}, framebuffer{GpuKind::Framebuffer};
};

}  // namespace vantorel
