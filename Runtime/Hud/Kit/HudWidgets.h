// Small widgets that need no canvas: each is built on the rectangle that it is given. Lengths are canvas units.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Engine/Canvas/Canvas.h"
#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Label.h"
#include "Engine/Canvas/Pointer.h"
#include "Engine/Canvas/Rect.h"
#include "Runtime/Hud/Kit/HudPalette.h"
#include "Runtime/Hud/Kit/MeshGraphics.h"
#include "Runtime/Render/VantAssets.h"

namespace vantorel {

struct HudWidgets : HudPalette {
    // Made once for all levels. White, to be tinted, but for the plate.
    inline static SpriteRef white, circle, ring, ringMed, ringThick, ringFat, tickRing, softDisc, softRect;
    inline static SpriteRef plate;        // dark glass with a pale rim
    inline static SpriteRef solid, pill;  // rounded
    inline static SpriteRef starOn, starOff;
    inline static std::array<SpriteRef, IC_COUNT> icons, iconHalos;
    static const SpriteRef& EdgeSprite();  // for pulses around the screen

    // --- Pictures and texts on a rectangle ---
    static ImageGraphic& Img(Rect& r, const SpriteRef& sprite, const Color& c, bool sliced = false, bool ray = false);
    static Label& Txt(Rect& r, const FontRef& font, float size, const Color& c, std::string s = {},
                      Align align = Align::TopLeft, float spacing = 0, bool upper = false, bool wrap = false);
    // On a rectangle of its own, at a corner or side of its parent, and aligned to it.
    static Label& TxtAt(Rect& parent, const char* name, Vec2 anchor, Vec2 pos, Vec2 size, const FontRef& font, float em,
                        const Color& c, std::string s = {}, float spacing = 0, bool upper = false, bool wrap = false);
    // Lets a translated text shrink down to that part of its size.
    static Label& Fit(Label& t, float k);
    // A title right below a kicker. Accents and the letters of East Asia are higher than English ones.
    static Label& Below(Label& t);
    // Dark under a plate's content.
    static void Fill(Rect& plateRect);
    // Soft dark glass behind a text that stands before the city, as wide as that is now.
    static void Ground(const Label& t);
    // A line or ruler with its shadow; `set` gives both their numbers.
    template <class T, class Set>
    static T& Inked(Rect& parent, const char* name, Vec2 pos, Vec2 size, const Color& c, Set set, float shadow = 0.5f) {
        auto copy = [&](std::string called, Vec2 at, const Color& tone) -> T& {
            T& made = Rect::Make(std::move(called), parent).Place(BL, BL, at, size).template Show<T>(tone);
            set(made);
            return made;
        };
        if (shadow > 0) copy(std::string(name) + " shadow", pos + Vec2(0.7f, -0.8f), Color(0, 0, 0, shadow));
        return copy(name, pos, c);
    }

    // --- Columns and cards ---
    static Rect& Box(Rect& column, const char* name, float h);
    static Rect& Column(Rect& parent, const char* name, float spacing, const Margins& pad = {});
    static Label& Row(Rect& column, const FontRef& font, float size, const Color& c, std::string s, float spacing = 0,
                      bool upper = false, bool wrap = false);
    // A column that is higher than its room is scaled down as a whole.
    static void FitHeight(Rect& column, float room);

    // --- Buttons ---
    using Action = std::function<void()>;
    static Label* LabelOf(const Button& b);  // none on a button without text
    // A solid plate in the colour of what the player should press, or glass again.
    static void Primary(const Button& b, const Color& plateColor = Breath, const Color& text = OnBreath);
    static void Plain(const Button& b, const Color& text = InkDim);
    // Buttons side by side, as wide as their texts. A row without room is scaled down as a whole.
    struct RowButton {
        Rect* node;
        Label* label;
    };
    static void LayRow(std::span<const RowButton> buttons);
    static float IconExtra(const Rect& button);

    // --- Icons ---
    struct IconPair {
        ImageGraphic *icon, *halo;  // no halo unless it was asked for
        void Set(Ic ic) const;
    };
    static IconPair Icon(Rect& parent, Ic ic, float size, const Color& c, Vec2 anchor, Vec2 pos, bool halo = true);

    // A pale track; answers what fills it, whose width is the caller's.
    static Rect& Bar(Rect& parent, const char* name, Vec2 anchor, Vec2 pos, Vec2 size, const Color& c = Breath);

    // --- Bars that glide to their value in 0.12 s ---
    struct FillTw {
        float from = 0, to = -1, t = 1;
    };
    static float Tw(FillTw& w, float target, float dt);

    // --- Making of sprites and text materials ---
    static SpriteRef Disc(int n, const std::function<float(float r, float R)>& alpha);
    static SpriteRef Star(int n, bool outline);
    static SpriteRef Rounded(int n, float radius, float pixelsPerUnit, float border);
    static SpriteRef Veil(const Color& c, bool vertical, std::span<const Stop> stops);
    static SpriteRef Grad(const Color& a, const Color& b);
    static TextMaterialRef Halo(const FontRef& font, float a = 0.92f, float dilate = 0.62f, float soft = 0.3f);
    static TextMaterialRef Underlay(const FontRef& font, const Color& c, float softness, float offY);

    // "Office tower <em>+$42M</em>" becomes two lines, the second in that colour.
    static std::string StampText(const std::string& text, const std::string& color);
};

}  // namespace vantorel
