/*
 * Collects vertices and triangles in parts by texture, and builds grids whose outer edge can be
 * smoothed. A Painter starts a Painted afresh but keeps its old parts, whose vectors are filled
 * again without new memory where they are large enough. Entries of `parts` from `used` on are
 * leftovers and not part of the picture.
 */
#include "Engine/Canvas/Painter.h"

namespace vantorel {

uint32_t PaintedPart::Add(Vec2 position, Vec2 at, const Color& color, const Vec4& more) {
    // Clear leaves the old bounds in place, so the first vertex has to set them.
    if (positions.empty()) min = max = position;
    min = glm::min(min, position);
    max = glm::max(max, position);
    positions.emplace_back(position, 0);
    uv.push_back(at);
    colors.push_back(color);
    data.push_back(more);
    return static_cast<uint32_t>(positions.size() - 1);
}

void PaintedPart::Clear() {
    texture.reset();
    positions.clear();
    uv.clear();
    colors.clear();
    data.clear();
    indices.clear();
}

Painter::Painter(Painted& out, const Affine& toPixels, const PixelRect& area, const Color& color, const Color& tint)
    : toPixels(toPixels),
      area(area),
      color(color),
      tint(tint),
      unit(glm::length(toPixels.x), glm::length(toPixels.y)),
      upright(toPixels.x.y == 0 && toPixels.y.x == 0),
      out(out) {
    out.used = 0;
}

PaintedPart& Painter::Part(const TextureRef& texture, bool text) {
    // Joins just the latest part, which keeps the drawing order: textures A, B, A make three
    // parts. A new part can move the others in memory, so a reference from an earlier call mustn't
    // be used after that.
    if (out.used > 0 && out.parts[out.used - 1].texture == texture) return out.parts[out.used - 1];
    if (out.used == out.parts.size()) out.parts.emplace_back();
    PaintedPart& part = out.parts[out.used++];
    part.Clear();
    part.texture = texture;
    part.text = text;
    return part;
}

void Painter::Grid(const TextureRef& texture, const float* x, const float* y, const float* u, const float* v, int lines,
                   const Color& tone) {
    int last = lines - 1;
    // Written with a negation so that NaN is turned away as well. A scale of 0 would divide by
    // zero below.
    if (!(x[last] > x[0]) || !(y[last] > y[0]) || unit.x == 0 || unit.y == 0) return;
    PaintedPart& part = Part(texture);
    auto first = static_cast<uint32_t>(part.positions.size());
    // The outermost lines lie a little further out, where the edge has faded.
    Vec2 out = 0.6f / unit;
    auto place = [&](const float* at, const float* texel, int i, float margin) {
        if (i != 0 && i != last) return Vec2(at[i], texel[i]);
        int next = i == 0 ? 1 : last - 1;
        // The texture goes on at the slope of the neighbouring cell, so the picture isn't
        // stretched. With 100 units for u from 0 to 1 and 2 pixels per unit, the edge moves by 0.3
        // and u by 0.003.
        float width = at[next] - at[i], slope = width != 0 ? (texel[next] - texel[i]) / width : 0;
        float move = i == 0 ? -margin : margin;
        return Vec2(at[i] + move, texel[i] + slope * move);
    };
    for (int row = 0; row < lines; ++row) {
        Vec2 vertical = place(y, v, row, out.y);
        for (int column = 0; column < lines; ++column) {
            Vec2 across = place(x, u, column, out.x);
            // Distances in pixels to the true edges, not the moved ones: -0.6 at the outermost
            // vertices. They are taken before toPixels, so they also hold for a turned rectangle.
            Vec4 edges((across.x - x[0]) * unit.x, (x[last] - across.x) * unit.x, (vertical.x - y[0]) * unit.y,
                       (y[last] - vertical.x) * unit.y);
            part.Add(toPixels({across.x, vertical.x}), {across.y, vertical.y}, tone, edges);
        }
    }
    auto n = static_cast<uint32_t>(lines);
    for (uint32_t row = 0; row + 1 < n; ++row)
        for (uint32_t column = 0; column + 1 < n; ++column) {
            // Equal lines come from a side without a border or a middle squeezed to nothing.
            if (x[column] == x[column + 1] || y[row] == y[row + 1]) continue;
            uint32_t corner = first + row * n + column;
            part.Triangle(corner, corner + n, corner + n + 1);
            part.Triangle(corner, corner + n + 1, corner + 1);
        }
}

}  // namespace vantorel
