// What every screen is built from: fonts, pictures and small widgets on one canvas. Lengths are canvas units.
//
//     Rect& row = Box(column, "name", 46);
//     Btn(row, L::T("Play"), TL, {0, 0}, {120, 46}, fXBold, 17, 8, [this] { … });
//
// Widgets live as long as the canvas, so screens keep plain pointers to them. What goes earlier is kept by a Ref.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Canvas/Canvas.h"
#include "Runtime/Hud/Kit/HudWidgets.h"
#include "Runtime/Render/VantAssets.h"

namespace vantorel {

class HudKit : public HudWidgets {
public:
    explicit HudKit(std::shared_ptr<const VantAssets> assets);

    std::shared_ptr<const VantAssets> assets;
    Canvas canvas{"HUD", 10};
    Rect* root = &canvas.Root();

    // Display black and extra-bold, typewriter, body text and semibold. Each may be absent: labels then show in the
    // machine's usual font, and its materials are absent too.
    FontRef fBlack, fXBold, fType, fText, fTextB;
    TextMaterialRef matType, matText, matTextB;  // dark halos that keep small texts readable
    TextMaterialRef matTypeGlow, matShadow, matCallout;

    // --- Pictures and texts on a rectangle ---
    Label& Typed(Rect& r, float size, const Color& c, std::string s = {}, Align align = Align::TopLeft,
                 float spacing = 0, bool upper = true) const;
    ImageGraphic& Shade(Rect& group, float pad = 20);
    std::vector<ImageGraphic*> shades;

    // --- Columns and cards ---
    // A kicker: a small caption in capitals.
    Label& Lab(Rect& parent, std::string s, Vec2 anchor, Vec2 pos, float w, float size = 9.5f,
               Align align = Align::TopLeft) const;
    // Covers the screen with a veil that takes all taps. Its content goes into `inner`, a column at the lower left.
    Rect& Card(const char* name, Rect*& inner);
    Rect& Veiled(const char* name, bool takesTaps);  // the card alone, with its child "safe"
    SpriteRef veilH, veilV;
    std::vector<ImageGraphic*> veils;  // one or the other, as the screen lies or stands

    // --- Buttons ---
    Button& Btn(Rect& parent, const std::string& text, Vec2 anchor, Vec2 pos, Vec2 size, const FontRef& font, float fs,
                float spacing, Action onClick) const;
    Button& Go(Rect& column, const std::string& label, Action onClick) const;
    Label& MenuBtn(Rect& column, const std::string& label, bool primary, Action onClick) const;
    Button& TabBtn(Rect& parent, const std::string& label, Vec2 pos, float w, Action onClick) const;
    Button& Arrow(Rect& parent, Vec2 anchor, Vec2 pos, float angle, Action onClick) const;
    RowButton RowBtn(Rect& row, const std::string& label, bool primary, Action onClick) const;
    // An icon at the left of a button, whose text makes room for it.
    ImageGraphic& BtnIcon(const Button& b, Ic ic, float size, const Color& c, float left = 11) const;

    // --- Icons ---
    Rect& Badge(Rect& on, Label*& count) const;

private:
    FontRef Font(const char* name) const;
    void PrewarmGlyphs() const;
    static void MakeSprites();
    static void MakeGlassSprites();
    void LoadIcons() const;
};

}  // namespace vantorel
