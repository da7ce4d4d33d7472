#include "Runtime/Sim/Props/PropTextures.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "Runtime/App/M3.h"
#include "Runtime/Sim/Props/Font5.h"
#include "Runtime/Sim/Props/SignCanvas.h"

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

// One line in block letters as high as `height`, and as narrow as it takes to stay within `width`.
void BlockText(SignCanvas& canvas, std::u32string_view text, int x, int y, float width, float height,
               const SignCanvas::Pixel& ink) {
    const float n = static_cast<float>(text.size());
    const float letter = std::min(height * 5 / 7, (width - 0.15f * height * (n - 1)) / n);
    const int w = static_cast<int>(std::ceil(letter / 5)), h = static_cast<int>(std::ceil(height / 7));
    float pen = static_cast<float>(x);
    for (char32_t c : text) {
        const std::string_view dots = Font5(c);
        for (int dot = 0; dot < static_cast<int>(dots.size()); dot++)
            if (dots[dot] == '1')
                canvas.Rect(M3::RoundEven(pen + letter / 5 * static_cast<float>(dot % 5)),
                            M3::RoundEven(static_cast<float>(y) + height / 7 * static_cast<float>(dot / 5)), w, h, ink);
        pen += 1.2f * letter;
    }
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

TextureRef AdTex() {
    struct Ad {
        std::string_view ground, ink;
        std::u32string_view headline, line;
    };
    static constexpr Ad ADS[4] = {
        {"#e8483a", "#ffe9c2", U"FIZZ", U"ICE-COLD SINCE 1962"},
        {"#1f5a8a", "#ffd35c", U"HARBOR", U"SAVINGS & LOAN"},
        {"#f2c230", "#1d1d1d", U"OPEN 24H", U"DINER · EXIT 9"},
        {"#2f7d5b", "#f4efe2", U"SKYLINE", U"LUXURY CONDOS — NOW LEASING"},
    };
    SignCanvas canvas{1024, 256};
    for (int i = 0; i < 4; i++) {
        const Ad& ad = ADS[i];
        const SignCanvas::Pixel ink = SignCanvas::Hex(ad.ink);
        const int left = 256 * i;
        canvas.Rect(left, 0, 256, 256, SignCanvas::Hex(ad.ground));
        for (int y = 0; y < 256; y++)  // a pale sun in the upper right corner
            for (int x = 0; x < 256; x++)
                if ((y - 60) * (y - 60) + (x - 210) * (x - 210) < 90 * 90) canvas.Rect(left + x, y, 1, 1, ink, 0.18f);
        BlockText(canvas, ad.headline, left + 18, 80, 224, 58, ink);
        BlockText(canvas, ad.line, left + 20, 166, 216, 16, ink);
    }
    TextureRef texture = canvas.ToTexture("ads", true);
    texture->wrap = TextureWrap::Clamp;
    return texture;
}

}  // namespace vantorel
