// A picture of rectangles, counted from its upper left corner: what signs and billboards are painted on.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "Engine/Texture.h"
#include "Runtime/App/Col.h"

namespace vantorel {

struct SignCanvas {
    using Pixel = std::array<std::uint8_t, 4>;

    int width, height;
    std::vector<std::uint8_t> pixels = std::vector<std::uint8_t>(static_cast<std::size_t>(width) * height * 4);

    // `cover` below 1 lets what is there shine through.
    void Rect(int x0, int y0, int w, int h, const Pixel& col, float cover = 1) {
        for (int y = std::max(0, y0); y < std::min(height, y0 + h); y++)
            for (int x = std::max(0, x0); x < std::min(width, x0 + w); x++) {
                std::uint8_t* at = &pixels[(static_cast<std::size_t>(height - 1 - y) * width + x) * 4];
                if (cover == 1) {
                    std::ranges::copy(col, at);
                    continue;
                }
                for (int i = 0; i < 4; i++)
                    at[i] = static_cast<std::uint8_t>(static_cast<float>(at[i]) +
                                                      static_cast<float>(col[i] - at[i]) * cover);
            }
    }
    static Pixel Hex(std::string_view hex) {
        const Color c = ToSrgb(Col::Hex(hex));
        const auto byte = [](float v) { return static_cast<std::uint8_t>(v * 255 + 0.01f); };
        return {byte(c.r), byte(c.g), byte(c.b), 255};
    }
    // Leaves the canvas without its pixels.
    TextureRef ToTexture(const char* name, bool mipmaps) {
        return Texture::Make(name, width, height, {TextureFormat::Srgb8, mipmaps}, std::move(pixels));
    }
};

}  // namespace vantorel
