#include "Runtime/Sim/Dressing/LampTextures.h"

#include <cmath>

#include "Runtime/App/M3.h"

namespace vantorel {

namespace {

// `light` answers how much there is at a pixel, counted from the lower left.
template <class Light>
TextureRef Paint(const char* name, int width, int height, Light light) {
    std::vector<uint8_t> pixels;
    pixels.reserve(static_cast<std::size_t>(width * height * 4));
    for (int row = 0; row < height; row++)
        for (int column = 0; column < width; column++) {
            const float alpha = light(static_cast<float>(column), static_cast<float>(row));
            pixels.insert(pixels.end(), {255, 255, 255, static_cast<uint8_t>(alpha * 255 + 0.5f)});
        }
    TextureRef made = Texture::Make(name, width, height, {.format = TextureFormat::Rgba8, .mipmaps = true}, pixels);
    made->wrap = TextureWrap::Clamp;
    return made;
}

}  // namespace

TextureRef MakeSoft() {
    return Paint("soft", 64, 64, [](float x, float y) {
        const float r = M3::Hypot(x + 0.5f - 32, y + 0.5f - 32) / 32;
        if (r < 0.45f) return 1 - r;
        return 0.55f - 0.55f * M3::Clamp((r - 0.45f) / 0.55f, 0, 1);
    });
}

TextureRef BeamTex() {
    return Paint("headbeam", 64, 128, [](float x, float y) {
        const float along = (127 - y) / 127, aside = std::abs(x / 63 - 0.5f) * 2;
        const float core = 0.5f * (0.3f + 0.7f * std::sqrt(along));
        const float edge = M3::Clamp((aside - core) / core, 0, 1);
        return std::min(10 * along, 1.0f) * std::pow(1 - along, 1.4f) * (1 - edge * edge * (3 - 2 * edge));
    });
}

}  // namespace vantorel
