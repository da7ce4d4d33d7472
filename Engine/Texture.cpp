/*
 * Makes textures and keeps their pixels in ordinary memory, along with a note of which rows still
 * have to go to the GPU. Make and Load fill `pixels`, while Target leaves it empty. SetPixels and
 * EditRows change the bytes and widen the pending range in `changedFrom` and `changedTo`; while
 * `changed` is set, an empty range stands for the whole texture.
 */
#include "Engine/Texture.h"

#include <algorithm>
#include <cassert>
#include <fstream>
#include <iterator>
#include <utility>

#include "Engine/Image.h"
#include "Engine/Log.h"

namespace vantorel {

int Texture::BytesPerPixel(TextureFormat format) {
    switch (format) {
        case TextureFormat::R8:
            return 1;
        case TextureFormat::R16F:
            return 2;
        case TextureFormat::Rgba16F:
            return 8;
        case TextureFormat::Rgba32F:
            return 16;
        // Besides the 8-bit colours this covers R32F and R11G11B10F.
        default:
            return 4;
    }
}

// Sizes below 1 become 1, and a target gets no mipmaps whatever the options say.
Texture::Texture(std::string name, int width, int height, Options options, bool target)
    : name(std::move(name)),
      width(std::max(width, 1)),
      height(std::max(height, 1)),
      format(options.format),
      mipmaps(options.mipmaps && !target),
      target(target) {
    if (target) wrap = TextureWrap::Clamp;
}

TextureRef Texture::Make(std::string name, int width, int height, Options options, std::span<const uint8_t> pixels) {
    auto texture = std::make_shared<Texture>(std::move(name), width, height, options, false);
    // Measured by the texture's own size, which may have been raised to 1. The new bytes are zero,
    // which is what an empty `pixels` leaves.
    texture->pixels.resize(static_cast<size_t>(texture->width) * texture->height * BytesPerPixel(texture->format));
    if (!pixels.empty()) texture->SetPixels(pixels);
    return texture;
}

TextureRef Texture::Make(std::string name, int width, int height, Options options, std::vector<uint8_t>&& pixels) {
    auto texture = std::make_shared<Texture>(std::move(name), width, height, options, false);
    assert(pixels.size() == size_t(texture->width) * texture->height * BytesPerPixel(texture->format));
    texture->pixels = std::move(pixels);
    return texture;
}

TextureRef Texture::Target(std::string name, int width, int height, TextureFormat format) {
    return std::make_shared<Texture>(std::move(name), width, height, Options{.format = format}, true);
}

TextureRef Texture::Load(const std::filesystem::path& file, TextureFormat format) {
    std::ifstream in(file, std::ios::binary);
    std::vector<uint8_t> bytes{std::istreambuf_iterator<char>(in), {}};
    std::optional<Image> image;
    // Reading through buffer iterators leaves the stream's state alone, so `in` still tells
    // whether the file could be opened.
    if (in) image = Image::Decode(bytes);
    if (!image) {
        Log::Error("[texture] can't read " + file.string());
        return nullptr;
    }
    return Make(file.stem().string(), image->width, image->height, {.format = format, .mipmaps = true}, image->pixels);
}

void Texture::SetPixels(std::span<const uint8_t> values) {
    assert(!target && values.size() == pixels.size());
    std::copy_n(values.begin(), std::min(values.size(), pixels.size()), pixels.begin());
    changed = true;
    changedFrom = changedTo = 0;
}

std::span<uint8_t> Texture::EditRows(int first, int count) {
    assert(!target && first >= 0 && count > 0 && first + count <= height);
    // True when just a part is pending. A pending upload of the whole texture must stay whole, so
    // the range is then left alone.
    bool some = changed && changedTo > changedFrom;
    if (!changed || some) {
        // One range has to cover all edits: rows 2 and 3, then 8 and 9, give 2 to 10, with the
        // rows between sent along.
        changedFrom = some ? std::min(changedFrom, first) : first;
        changedTo = some ? std::max(changedTo, first + count) : first + count;
        changed = true;
    }
    size_t row = static_cast<size_t>(width) * BytesPerPixel(format);
    // The span points into `pixels` itself, so what is written there needs no further call.
    return std::span(pixels).subspan(static_cast<size_t>(first) * row, static_cast<size_t>(count) * row);
}

// Alpha is 255 whatever the value, so black is opaque too.
static TextureRef OnePixel(const char* name, uint8_t value) {
    const uint8_t pixel[] = {value, value, value, 255};
    return Texture::Make(name, 1, 1, {.format = TextureFormat::Rgba8}, pixel);
}

const TextureRef& Texture::White() {
    static TextureRef white = OnePixel("white", 255);
    return white;
}

const TextureRef& Texture::Black() {
    static TextureRef black = OnePixel("black", 0);
    return black;
}

}  // namespace vantorel
