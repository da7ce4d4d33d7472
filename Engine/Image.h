// A picture in ordinary memory: RGBA, a byte a channel, rows from the bottom up as in textures. Reads PNG and JPEG and
// writes both. Colours are the bytes of the file; nothing here converts them.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "Engine/Bytes.h"

namespace vantorel {

struct Image {
    using Pixel = std::array<uint8_t, 4>;

    Image() = default;
    Image(int width, int height, Pixel fill = {0, 0, 0, 255});

    int width = 0, height = 0;
    Bytes pixels;  // width * height * 4

    // (0, 0) is the bottom left.
    Pixel At(int x, int y) const;
    void Set(int x, int y, Pixel pixel);

    // Nothing when the bytes are neither format, are damaged, or hold a picture wider or higher than 16384 pixels.
    static std::optional<Image> Decode(ByteView file);

    Bytes Png() const;
    Bytes Jpeg(int quality) const;  // 1 to 100; alpha is dropped
};

}  // namespace vantorel
