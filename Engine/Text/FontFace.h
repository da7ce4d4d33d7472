// One font file. Everything it answers is in em, so it holds for every size.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Texture.h"

namespace vantorel {

// Where a glyph's distance field lies in the atlas, and around the glyph's origin.
struct GlyphField {
    TextureRef page;  // none: nothing to see, like a blank
    Vec2 min, max;    // em; the spread around the shape included
    Vec2 uvMin, uvMax;
};

struct ShapedGlyph {
    uint32_t glyph;
    uint32_t character;  // index into the shaped text
    float advance;
    Vec2 offset;
};

class FontFace {
public:
    static std::unique_ptr<FontFace> Open(const std::filesystem::path& file, int index = 0);
    ~FontFace();

    bool Has(char32_t c) const { return GlyphOf(c) != 0; }
    // Places a piece of text that this face draws; kerning and marks included. Appends to `glyphs`.
    void Shape(std::u32string_view text, uint32_t firstCharacter, std::vector<ShapedGlyph>& glyphs) const;

    // Fields come in two finenesses: for texts, and for letters as large as a title's.
    static constexpr float FINE_FROM = 90;  // pixels per em
    const GlyphField& Field(uint32_t glyph, bool fine);
    void Prepare(char32_t c) { Field(GlyphOf(c), false); }

    float ascent = 0.9f, descent = 0.25f, lineHeight = 1.2f, capHeight = 0.7f;

private:
    FontFace();
    uint32_t GlyphOf(char32_t c) const;
    GlyphField Draw(uint32_t glyph, bool fine) const;

    struct Handles;
    std::unique_ptr<Handles> handles;
    mutable std::unordered_map<char32_t, uint32_t> glyphs;
    mutable std::unordered_map<uint32_t, float> advances;  // for formats without a shaper
    std::unordered_map<uint32_t, GlyphField> fields[2];
};

}  // namespace vantorel
