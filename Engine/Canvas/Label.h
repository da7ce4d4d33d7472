// A text on the interface. Tags in it change how it goes on:
//     <b>bold</b>  <color=#rrggbb>…</color>  <alpha=#80>  <size=62%> or <size=12> …</size>  <nobr>stays together</nobr>
//     <pos=98> goes on 98 units from the line's start  <br> or a line feed begins a new line
// What isn't a known tag is shown as text.
#pragma once

#include <memory>
#include <string>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Text/FontAsset.h"

namespace vantorel {

struct TextBox;
struct TextLayout;
struct TextSource;

class Label : public Graphic {
public:
    enum class Overflow : uint8_t { Run, Ellipsis };  // past the rectangle, or cut with "…"

    explicit Label(Rect& rect, FontRef font = nullptr, float size = 12, const Color& color = {1, 1, 1, 1},
                   std::string text = {});
    ~Label() override;

    std::string text;
    FontRef font;                        // none: FontAsset::Default
    TextMaterialRef material;            // none: the font's own
    float size;                          // units per em
    float spacing = 0, lineSpacing = 0;  // beside the font's own, in hundredths of an em
    Align align = Align::TopLeft;
    bool wrap = false;
    bool upper = false;
    bool tags = true;
    Overflow overflow = Overflow::Run;
    // The largest size from `smallest` to `size` at which the text fits the rectangle.
    bool autoSize = false;
    float smallest = 0;

    // What the text takes now, at its full size: unwrapped, or wrapped at a width. Exact at once, whatever changed.
    float PreferredWidth() const { return Preferred(0).x; }
    Vec2 Preferred(float width) const override;
    // As it is shown in its rectangle.
    float ShownSize() const;
    int LineCount() const;
    bool Cut() const;       // it ends in an ellipsis
    PixelRect Ink() const;  // what its letters cover, in the rectangle's own space

protected:
    void Describe(Fingerprint& print) const override;
    void Paint(Painter& painter) const override;

private:
    struct Cache;
    const FontAsset* Font() const;
    const TextSource& Source() const;
    const TextLayout& Shown() const;
    TextBox BoxOf(float em, Vec2 room) const;
    void DescribeText(Fingerprint& print) const;
    void DescribeLayout(Fingerprint& print) const;
    std::unique_ptr<Cache> cache;
};

}  // namespace vantorel
