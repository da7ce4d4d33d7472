// What a rectangle of the interface shows: a sprite, a texture, a mesh of one's own, or a text (Label.h). Colours are
// sRGB and may exceed 1; they are blended in linear light, alpha as it is.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Canvas/Rect.h"
#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Engine/Texture.h"

namespace vantorel {

class Painter;
struct Painted;

// Tells whether a graphic looks as it did when it was last drawn.
class Fingerprint {
public:
    template <class T>
    requires std::is_trivially_destructible_v<T>
    void Add(const T& value) { Add(&value, sizeof value); }
    void Add(const std::string& text) { Add(text.data(), text.size()); }
    void Add(const void* bytes, std::size_t count);
    uint64_t Value() const { return value; }

private:
    uint64_t value = 0x9E3779B97F4A7C15u;
};

class Graphic : public Mortal {
public:
    explicit Graphic(Rect& rect, const Color& color = {1, 1, 1, 1});
    virtual ~Graphic();

    Rect& rect;
    Color color;
    bool enabled = true;
    bool takesTaps = false;  // also where it is transparent; texts never do
    Color tint{1, 1, 1, 1};  // by its button, on top of the colour

    // The size that its content would like, at a width when that is above 0.
    virtual Vec2 Preferred(float) const { return Vec2(0); }

protected:
    friend class Canvas;
    // Everything beside color, tint and place that decides how it looks.
    virtual void Describe(Fingerprint& print) const = 0;
    virtual void Paint(Painter& painter) const = 0;

private:
    std::unique_ptr<Painted> painted;  // as it was last drawn
};

// A part of a texture. The border is what 9-slicing keeps at the corners, in pixels of the texture.
struct Sprite {
    TextureRef texture;
    PixelRect area;  // in pixels
    float pixelsPerUnit = 100;
    Margins border;
    Vec2 pivot{0.5f};
    std::string name;

    static std::shared_ptr<Sprite> Make(TextureRef texture, float pixelsPerUnit = 100, float border = 0);
    static std::shared_ptr<Sprite> Make(TextureRef texture, const PixelRect& area, float pixelsPerUnit = 100);
};
using SpriteRef = std::shared_ptr<Sprite>;

// Where a sprite's cells lie in a rectangle and in the texture.
struct SpriteLines {
    std::array<float, 4> x, y, u, v;
    static SpriteLines Of(const Sprite& sprite, const PixelRect& area, bool sliced);
};

// Without a sprite nothing is seen of it; it can still take taps.
class ImageGraphic : public Graphic {
public:
    enum class Kind : uint8_t {
        Whole,
        Sliced,    // corners keep their size: border * 100 / pixels per unit, less where the box is too small
        FromLeft,  // the first `fill` of the width
        FromRight,
        Radial,  // `fill` of the full turn, clockwise from the top
    };

    explicit ImageGraphic(Rect& rect, SpriteRef sprite = nullptr, const Color& color = {1, 1, 1, 1},
                          bool sliced = false)
        : Graphic(rect, color), sprite(std::move(sprite)), kind(sliced ? Kind::Sliced : Kind::Whole) {}

    SpriteRef sprite;
    Kind kind;
    float fill = 1;

protected:
    void Describe(Fingerprint& print) const override;
    void Paint(Painter& painter) const override;

private:
    void PaintTurn(Painter& painter, const std::array<float, 2>& x, const std::array<float, 2>& y,
                   const std::array<float, 2>& u, const std::array<float, 2>& v, float share) const;
};

// A texture, or the part of it that `uv` names, stretched over the rectangle.
class RawGraphic : public Graphic {
public:
    explicit RawGraphic(Rect& rect, TextureRef texture = nullptr, const Color& color = {1, 1, 1, 1})
        : Graphic(rect, color), texture(std::move(texture)) {}

    TextureRef texture;
    PixelRect uv{0, 0, 1, 1};

protected:
    void Describe(Fingerprint& print) const override;
    void Paint(Painter& painter) const override;
};

// Triangles in a rectangle's own units. Their outer edges are smoothed when they are drawn.
class MeshFill {
public:
    int Vertex(Vec2 position, const Color& color);
    void Triangle(int a, int b, int c);
    // An upright one; it has its exact width even where that isn't a whole number of pixels.
    void Quad(float x0, float y0, float x1, float y1, const Color& color);
    void Clear();

    struct Corner {
        Vec2 position;
        Color color;
    };
    struct Box {
        Vec2 min, max;
        Color color;
    };
    std::vector<Corner> corners;
    std::vector<uint32_t> indices;
    std::vector<Box> boxes;
    bool smooth = true;  // false for shapes that fade out at their edges by themselves
};

// A shape of one's own. It is filled anew when its size or colour changed, and after Rebuild().
class MeshGraphic : public Graphic {
public:
    using Graphic::Graphic;
    void Rebuild() { ++revision; }

protected:
    virtual void Fill(MeshFill& mesh) const = 0;
    void Describe(Fingerprint& print) const override;
    void Paint(Painter& painter) const override;

private:
    uint32_t revision = 0;
};

}  // namespace vantorel
