// A text on its way to the screen: first its letters in their fonts, which holds for every size, then their places in a
// box.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Text/FontAsset.h"

namespace vantorel {

// What the tags said, for some letters.
struct TextSpan {
    Color color{1, 1, 1, 1};  // sRGB
    bool colored = false;
    float alpha = 1;
    static constexpr float BOLD = 0.02f;  // em that strokes grow on each side
    bool bold = false;
    bool together = false;
    float relative = 1, absolute = 0;  // size, of the text's or in units
    float SizeIn(float size) const { return absolute > 0 ? absolute : relative * size; }
};

struct TextSource {
    enum class Kind : uint8_t { Letter, Blank, NewLine, Position };
    struct Glyph {
        FontFace* face;
        uint32_t glyph;
        Kind kind;
        bool mayBreak;  // a line may end before it
        uint16_t span;
        float advance;  // em; for a position, units from the line's start
        Vec2 offset;
    };
    std::vector<Glyph> glyphs;
    std::vector<TextSpan> spans;

    void Read(std::string_view text, const FontAsset& font, bool tags, bool upper);
};

struct TextBox {
    float size = 12;  // units per em
    float spacing = 0, lineSpacing = 0;
    int column = 0, row = 0;  // 0 left or top, 1 middle, 2 right or bottom
    bool wrap = false, ellipsis = false;
    Vec2 box{0};
};

struct TextLayout {
    struct Letter {
        FontFace* face;
        uint32_t glyph;
        uint16_t span;
        float size;
        Vec2 at;  // on the base line, from the box's upper left corner; y up
    };
    std::vector<Letter> letters;
    Vec2 size{0};  // taken
    int lines = 0;
    bool cut = false;

    void Place(const TextSource& source, const FontAsset& font, const TextBox& in);

private:
    struct Line {
        size_t first, last;
        float width, size;
    };
    std::vector<Line> rows;
    void BreakLines(const TextSource& source, const TextBox& in);
    static float Shorten(Line& line, const TextSource& source, const TextBox& in, float behind);
};

}  // namespace vantorel
