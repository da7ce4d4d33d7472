/*
 * Turns images, textures and meshes into triangles through a Painter, and condenses what decides
 * their look into a Fingerprint. Describe feeds in state that Paint depends on, so a field that
 * Paint begins to use has to go into Describe too, or a change to it goes unnoticed. Images work
 * out matching lines in the rectangle and the texture and hand them to Painter::Grid, except for a
 * partial turn, which becomes a fan. Meshes are collected by Fill in one shared MeshFill, moved to
 * pixels, and then given faded strips along their outer edges.
 */
#include "Engine/Canvas/Graphic.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numbers>
#include <utility>

#include "Engine/Canvas/Painter.h"

namespace vantorel {

// The count goes in first, so "ab" followed by "c" gives another value than "a" followed by "bc".
// The order of calls matters as well, since each word is mixed into the value so far.
void Fingerprint::Add(const void* bytes, std::size_t count) {
    auto mix = [this](uint64_t word) {
        value = (value ^ word) * 0xD6E8FEB86659FD93u;
        value ^= value >> 32;
    };
    auto* at = static_cast<const char*>(bytes);
    mix(count);
    for (; count >= 8; count -= 8, at += 8) {
        uint64_t word;
        std::memcpy(&word, at, 8);
        mix(word);
    }
    // At most 7 bytes are left here; the zeroes fill up the word so that no stray memory gets into
    // the value.
    uint64_t rest = 0;
    std::memcpy(&rest, at, count);
    mix(rest);
}

Graphic::Graphic(Rect& rect, const Color& color) : rect(rect), color(color) {}
// Defined here because the unique_ptr needs the whole of Painted, which the header only declares.
Graphic::~Graphic() = default;

SpriteRef Sprite::Make(TextureRef texture, float pixelsPerUnit, float border) {
    if (!texture) return nullptr;
    PixelRect area{0, 0, static_cast<float>(texture->width), static_cast<float>(texture->height)};
    SpriteRef sprite = Make(std::move(texture), area, pixelsPerUnit);
    sprite->border = {border, border, border, border};
    return sprite;
}

SpriteRef Sprite::Make(TextureRef texture, const PixelRect& area, float pixelsPerUnit) {
    if (!texture) return nullptr;
    // This changes the texture itself, so everyone who shares it gets clamping as well.
    texture->wrap = TextureWrap::Clamp;
    auto sprite = std::make_shared<Sprite>();
    sprite->name = texture->name;
    sprite->texture = std::move(texture);
    sprite->area = area;
    sprite->pixelsPerUnit = pixelsPerUnit;
    return sprite;
}

// Sprites -------------------------------------------------------------------------------------------------------------

SpriteLines SpriteLines::Of(const Sprite& sprite, const PixelRect& area, bool sliced) {
    auto width = static_cast<float>(sprite.texture->width), height = static_cast<float>(sprite.texture->height);
    const Margins border = sliced ? sprite.border : Margins();
    float unit = 100 / sprite.pixelsPerUnit;
    auto axis = [unit](float start, float length, float before, float after, std::array<float, 4>& lines) {
        float first = before * unit, last = after * unit;
        // Borders that don't fit shrink by the same factor. Borders of 20 and 40 in a length of 30
        // are halved to 10 and 20, and both inner lines meet at start + 10.
        if (first + last > length) {
            float shrink = length / (first + last);
            first *= shrink;
            last *= shrink;
        }
        lines = {start, start + first, start + length - last, start + length};
    };
    SpriteLines lines;
    axis(area.x, area.width, border.left, border.right, lines.x);
    axis(area.y, area.height, border.bottom, border.top, lines.y);
    const PixelRect& part = sprite.area;
    // The texture's lines keep the full border even where the box shrank it, so corners are
    // squeezed and not cropped.
    lines.u = {part.x / width, (part.x + border.left) / width, (part.x + part.width - border.right) / width,
               (part.x + part.width) / width};
    lines.v = {part.y / height, (part.y + border.bottom) / height, (part.y + part.height - border.top) / height,
               (part.y + part.height) / height};
    return lines;
}

// Takes in the sprite's fields beside its address, so a change within a sprite that several images
// share is noticed by them all.
void ImageGraphic::Describe(Fingerprint& print) const {
    print.Add(sprite.get());
    if (sprite) {
        print.Add(sprite->texture.get());
        print.Add(sprite->area);
        print.Add(sprite->border);
        print.Add(sprite->pixelsPerUnit);
    }
    print.Add(kind);
    print.Add(fill);
}

void ImageGraphic::Paint(Painter& painter) const {
    if (!sprite || !sprite->texture) return;
    // Without a border the sprite goes on as a single cell. `fill` has no effect on either kind of
    // sliced image.
    bool sliced = kind == Kind::Sliced && sprite->border != Margins();
    SpriteLines lines = SpriteLines::Of(*sprite, painter.area, sliced);
    if (sliced) {
        painter.Grid(sprite->texture, lines.x, lines.y, lines.u, lines.v, painter.color);
        return;
    }
    std::array<float, 2> x{lines.x[0], lines.x[3]}, y{lines.y[0], lines.y[3]}, u{lines.u[0], lines.u[3]},
        v{lines.v[0], lines.v[3]};
    float share = std::clamp(fill, 0.0f, 1.0f);
    // A full turn falls through to the plain rectangle below, and an empty one draws nothing.
    if (kind == Kind::Radial && share < 1) {
        if (share > 0) PaintTurn(painter, x, y, u, v, share);
        return;
    }
    // Place and texture are cut by the same share, so the picture is cropped and not squeezed. At
    // 0.25 of a width of 200, FromRight keeps the last 50 units and the last quarter of u. A share
    // of 0 leaves no width, which Grid turns away.
    if (kind == Kind::FromLeft) {
        x[1] = x[0] + (x[1] - x[0]) * share;
        u[1] = u[0] + (u[1] - u[0]) * share;
    } else if (kind == Kind::FromRight) {
        x[0] = x[1] - (x[1] - x[0]) * share;
        u[0] = u[1] - (u[1] - u[0]) * share;
    }
    painter.Grid(sprite->texture, x, y, u, v, painter.color);
}

// A fan from the middle to the rectangle's outline, with faded strips along its two cuts.
void ImageGraphic::PaintTurn(Painter& painter, const std::array<float, 2>& x, const std::array<float, 2>& y,
                             const std::array<float, 2>& u, const std::array<float, 2>& v, float share) const {
    PaintedPart& part = painter.Part(sprite->texture);
    auto add = [&](Vec2 at, const Color& tone) {  // from -1 to 1
        Vec2 t = at * 0.5f + 0.5f;
        Vec2 position(x[0] + (x[1] - x[0]) * t.x, y[0] + (y[1] - y[0]) * t.y);
        return part.Add(painter.toPixels(position), {u[0] + (u[1] - u[0]) * t.x, v[0] + (v[1] - v[0]) * t.y}, tone,
                        Painter::NO_EDGES);
    };
    // Dividing by the larger component pushes the direction out to the square from -1 to 1. A turn
    // of 0.125 gives (0.71, 0.71) and so the corner (1, 1), whatever the rectangle's proportions.
    auto outline = [](float turn) {
        float angle = turn * 2 * std::numbers::pi_v<float>;
        Vec2 direction(std::sin(angle), std::cos(angle));
        return direction / std::max(std::abs(direction.x), std::abs(direction.y));
    };
    uint32_t middle = add(Vec2(0), painter.color), before = add({0, 1}, painter.color);
    // The corners lie at turns 0.125, 0.375, 0.625 and 0.875. A share of 0.5 passes two of them
    // and then ends at (0, -1), which makes three triangles.
    for (int corner = 0; corner < 4; ++corner) {
        float turn = 0.125f + 0.25f * static_cast<float>(corner);
        if (turn >= share) break;
        uint32_t next = add(outline(turn), painter.color);
        part.Triangle(middle, before, next);
        before = next;
    }
    uint32_t end = add(outline(share), painter.color);
    part.Triangle(middle, before, end);

    Color faded = painter.color;
    faded.a = 0;
    // One pixel in the space from -1 to 1, which is 2 wide: 100 units at 2 pixels each give 2 /
    // 200 = 0.01.
    Vec2 pixel = 2.0f / (Vec2(x[1] - x[0], y[1] - y[0]) * painter.unit);
    auto fade = [&](float turn, float side) {
        Vec2 edge = outline(turn), along = glm::normalize(edge);
        // Points clockwise from the cut when side is 1. The fan runs clockwise from the top, so
        // its start fades to the other side, -1, and its end to this one.
        Vec2 out = Vec2(along.y, -along.x) * pixel * side;
        uint32_t a = add(Vec2(0), painter.color), b = add(edge, painter.color), c = add(edge + out, faded),
                 d = add(out, faded);
        part.Triangle(a, b, c);
        part.Triangle(a, c, d);
    };
    // Just before the full turn the cuts all but touch, and the strips would lie over the fan's
    // other end.
    if (share < 0.999f) {
        fade(0, -1);
        fade(share, 1);
    }
}

void RawGraphic::Describe(Fingerprint& print) const {
    print.Add(texture.get());
    print.Add(uv);
}

void RawGraphic::Paint(Painter& painter) const {
    if (!texture) return;
    const PixelRect& a = painter.area;
    painter.Grid<2>(texture, {a.x, a.x + a.width}, {a.y, a.y + a.height}, {uv.x, uv.x + uv.width},
                    {uv.y, uv.y + uv.height}, painter.color);
}

// Meshes --------------------------------------------------------------------------------------------------------------

int MeshFill::Vertex(Vec2 position, const Color& color) {
    corners.push_back({position, color});
    return static_cast<int>(corners.size()) - 1;
}

void MeshFill::Triangle(int a, int b, int c) {
    for (int corner : {a, b, c}) indices.push_back(static_cast<uint32_t>(corner));
}

void MeshFill::Quad(float x0, float y0, float x1, float y1, const Color& color) {
    // Sorted corners, because Grid draws nothing unless its lines rise.
    boxes.push_back({{std::min(x0, x1), std::min(y0, y1)}, {std::max(x0, x1), std::max(y0, y1)}, color});
}

void MeshFill::Clear() {
    corners.clear();
    indices.clear();
    boxes.clear();
    // The mesh is used again for the next graphic, which must not inherit a shape's own setting.
    smooth = true;
}

// Whatever else Fill reads isn't seen here, so a change to it needs a Rebuild().
void MeshGraphic::Describe(Fingerprint& print) const { print.Add(revision); }

// Edges that only one triangle has are the outer ones: a strip there fades out over a pixel.
static void SmoothEdges(PaintedPart& part, uint32_t firstVertex) {
    struct Edge {
        uint32_t a, b, other;
    };
    static std::vector<Edge> edges;
    edges.clear();
    for (size_t i = 0; i + 2 < part.indices.size(); i += 3) {
        const uint32_t* t = &part.indices[i];
        // The part may begin with triangles of boxes or earlier meshes; those have lower vertex
        // numbers and stay as they are.
        if (t[0] < firstVertex) continue;
        for (int k = 0; k < 3; ++k) edges.push_back({t[k], t[(k + 1) % 3], t[(k + 2) % 3]});
    }
    // Sorting by the two ends, whichever comes first, puts the copies of a shared edge side by
    // side. Edges are matched by vertex number: two corners at the same place count as different,
    // and both sides would get a strip.
    std::sort(edges.begin(), edges.end(), [](const Edge& x, const Edge& y) {
        return std::pair(std::min(x.a, x.b), std::max(x.a, x.b)) < std::pair(std::min(y.a, y.b), std::max(y.a, y.b));
    });
    auto same = [](const Edge& x, const Edge& y) {
        return std::min(x.a, x.b) == std::min(y.a, y.b) && std::max(x.a, x.b) == std::max(y.a, y.b);
    };
    for (size_t i = 0; i < edges.size(); ++i) {
        const Edge& edge = edges[i];
        if ((i > 0 && same(edge, edges[i - 1])) || (i + 1 < edges.size() && same(edge, edges[i + 1]))) continue;
        // Copies, as the colours below are, because part.Add can move the vectors to new memory.
        Vec2 a(part.positions[edge.a]), b(part.positions[edge.b]), c(part.positions[edge.other]);
        Vec2 along = b - a;
        float length = glm::length(along);
        if (length < 1e-3f) continue;
        Vec2 out = Vec2(along.y, -along.x) / length;
        // The third corner tells which side is inside, so triangles may wind either way. For (0,
        // 0), (10, 0) and third corner (0, 10), out is (0, -1) and stays.
        if (glm::dot(out, c - a) > 0) out = -out;
        Color toneA = part.colors[edge.a], toneB = part.colors[edge.b];
        uint32_t first = part.Add(a, Vec2(0.5f), toneA, Painter::NO_EDGES);
        part.Add(b, Vec2(0.5f), toneB, Painter::NO_EDGES);
        toneA.a = toneB.a = 0;
        part.Add(b + out, Vec2(0.5f), toneB, Painter::NO_EDGES);
        part.Add(a + out, Vec2(0.5f), toneA, Painter::NO_EDGES);
        part.Triangle(first, first + 1, first + 2);
        part.Triangle(first, first + 2, first + 3);
    }
}

void MeshGraphic::Paint(Painter& painter) const {
    static MeshFill mesh;
    mesh.Clear();
    Fill(mesh);
    // The graphic's own `color` isn't in the tint, so a Fill that wants it has to put it into its
    // vertices.
    auto tone = [&](const Color& own) {
        Color c = ToLinear(own);
        return Color(c.r * painter.tint.r, c.g * painter.tint.g, c.b * painter.tint.b, c.a * painter.tint.a);
    };
    const TextureRef& white = Texture::White();
    // Boxes go in ahead of the triangles, in whatever order Fill added them.
    for (const MeshFill::Box& box : mesh.boxes)
        painter.Grid<2>(white, {box.min.x, box.max.x}, {box.min.y, box.max.y}, {0.5f, 0.5f}, {0.5f, 0.5f},
                        tone(box.color));
    if (mesh.indices.empty()) return;
    PaintedPart& part = painter.Part(white);
    // Boxes may have left vertices in this very part. With 16 of them there, corner 2 of the mesh
    // becomes vertex 18.
    auto first = static_cast<uint32_t>(part.positions.size());
    for (const MeshFill::Corner& corner : mesh.corners)
        part.Add(painter.toPixels(corner.position), Vec2(0.5f), tone(corner.color), Painter::NO_EDGES);
    for (uint32_t index : mesh.indices)
        if (index < mesh.corners.size()) part.indices.push_back(first + index);
    if (mesh.smooth) SmoothEdges(part, first);
}

}  // namespace vantorel
