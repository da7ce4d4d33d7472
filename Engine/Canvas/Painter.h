// Where graphics leave their triangles, in pixels of the target.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Engine/Canvas/Rect.h"
#include "Engine/Math.h"
#include "Engine/Texture.h"

namespace vantorel {

// Triangles that share a texture.
struct PaintedPart {
    TextureRef texture;
    bool text = false;
    std::vector<Vec3> positions;
    std::vector<Vec2> uv;
    std::vector<Color> colors;  // linear
    std::vector<Vec4> data;     // for the shader: distances to the edges, or the letter's sharpness
    std::vector<uint32_t> indices;
    Vec2 min{0}, max{0};

    uint32_t Add(Vec2 position, Vec2 at, const Color& color, const Vec4& more);
    void Triangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }
    void Clear();
};

// A graphic as it was last drawn; `print` tells whether it still looks like that.
struct Painted {
    uint64_t print = 0;
    Affine place;
    std::vector<PaintedPart> parts;
    size_t used = 0;
};

class Painter {
public:
    Painter(Painted& out, const Affine& toPixels, const PixelRect& area, const Color& color, const Color& tint);

    const Affine toPixels;
    const PixelRect area;  // the rectangle, in its own units
    const Color color;     // linear, with everything around it
    const Color tint;      // the same without the graphic's own colour
    const Vec2 unit;       // pixels per own unit
    const bool upright;
    bool still = true;  // false while it moves or grows

    static constexpr Vec4 NO_EDGES{1e6f};

    PaintedPart& Part(const TextureRef& texture, bool text = false);

    // A grid of cells from line to line, with a smooth outer edge. The lines rise, in own units.
    template <size_t N>
    void Grid(const TextureRef& texture, const std::array<float, N>& x, const std::array<float, N>& y,
              const std::array<float, N>& u, const std::array<float, N>& v, const Color& color) {
        Grid(texture, x.data(), y.data(), u.data(), v.data(), static_cast<int>(N), color);
    }

private:
    void Grid(const TextureRef& texture, const float* x, const float* y, const float* u, const float* v, int lines,
              const Color& color);
    Painted& out;
};

}  // namespace vantorel
