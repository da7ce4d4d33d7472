// A tree of rectangles (Rect.h) that is drawn over the frame, or into a texture on demand. It keeps what it has drawn:
// as long as nothing changes, a frame costs a glance at each visible rectangle and a few draws.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Canvas/Rect.h"
#include "Engine/Texture.h"

namespace vantorel {

class Canvas {
public:
    // Over every frame for as long as it lives; a higher order lies above a lower one. Its units come from
    // `reference` and `match`.
    explicit Canvas(std::string name, int order = 0);
    // For textures of that size only: its units are their pixels.
    static std::unique_ptr<Canvas> ForTextures(std::string name, int width, int height);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    Rect& Root() const { return *root; }
    bool shown = true;
    const int order;

    // The size in units that the screen is matched to: by its width (0), its height (1), or something between.
    Vec2 reference{844, 390};
    float match = 1;

    float Scale() const;  // pixels per unit
    Vec2 Size() const;    // in units

    // Draws it into a texture now, over what that holds or over a colour (sRGB).
    void Draw(const TextureRef& target, std::optional<Color> clear = {});

    // All that are shown over the frame, the lowest first.
    static const std::vector<Canvas*>& Shown();

    // For the frame loop: frees what was destroyed.
    static void CollectDestroyed();

private:
    friend class Rect;
    struct Drawn;
    Canvas(std::string name, int order, bool overlay);
    void Prepare(Vec2 size);  // finds out what there is to draw
    static void DrawAll(const TextureRef& picture);
    static void FindChanges(PixelRect& area);
    Vec2 TargetSize() const;
    static void Bury(std::unique_ptr<Rect> rect);  // its memory lives until the frame ends

    const bool overlay;
    Vec2 textureSize{0};
    std::unique_ptr<Rect> root;
    std::unique_ptr<Drawn> drawn;
};

}  // namespace vantorel
