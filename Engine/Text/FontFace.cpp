/*
 * Opens a font file with FreeType, shapes text with HarfBuzz and draws glyphs into the shared
 * atlas. Shape gives glyph indices; Field takes such an index and calls Draw the first time it is
 * asked for. Draw flattens the outline through Pen, finds room in the atlas and has DistanceField
 * fill it. Results are cached per face, and loading a glyph overwrites the FreeType face's single
 * slot, so one face can't serve two threads at once.
 */
#include "Engine/Text/FontFace.h"

#include <ft2build.h>
#include <hb-ft.h>
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Text/DistanceField.h"
#include "Engine/Text/FontAsset.h"
#include "Engine/Text/GlyphAtlas.h"
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

namespace vantorel {

// Pixels per em in the atlas.
static constexpr int USUAL = 60, FINE = 160;

struct FontFace::Handles {
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;  // none for formats without its tables
    float em = 1000;              // units

    ~Handles() {
        if (shaper) hb_font_destroy(shaper);
        if (face) FT_Done_Face(face);
    }
};

FontFace::FontFace() = default;
FontFace::~FontFace() = default;

std::unique_ptr<FontFace> FontFace::Open(const std::filesystem::path& file, int index) {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    auto handles = std::make_unique<Handles>();
    if (!library || FT_New_Face(library, file.c_str(), index, &handles->face) != 0) return nullptr;
    FT_Face face = handles->face;
    // Only outlines can become distance fields, and `em` is a divisor from here on. On an early
    // return, Handles closes the face.
    if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0) return nullptr;
    handles->em = face->units_per_EM;

    std::unique_ptr<FontFace> made(new FontFace);
    made->ascent = static_cast<float>(face->ascender) / handles->em;
    // FreeType gives the descender as negative below the base line: -250 of 1000 units becomes
    // 0.25.
    made->descent = static_cast<float>(-face->descender) / handles->em;
    made->lineHeight = static_cast<float>(face->height) / handles->em;
    auto* metrics = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    // sCapHeight exists from version 2 of the table on, and 0xFFFF is FreeType's mark for a
    // missing table. Without a usable value the preset 0.7 stays.
    if (metrics && metrics->version >= 2 && metrics->version != 0xFFFF && metrics->sCapHeight > 0)
        made->capHeight = static_cast<float>(metrics->sCapHeight) / handles->em;
    if (FT_IS_SFNT(face)) {
        hb_face_t* tables = hb_ft_face_create_referenced(face);
        handles->shaper = hb_font_create(tables);
        hb_face_destroy(tables);
        hb_ot_font_set_funcs(handles->shaper);
        // With this scale positions come out in font units, which Shape divides by `em`.
        hb_font_set_scale(handles->shaper, face->units_per_EM, face->units_per_EM);
    }
    made->handles = std::move(handles);
    return made;
}

uint32_t FontFace::GlyphOf(char32_t c) const {
    auto known = glyphs.find(c);
    // A missing character is cached too, as glyph 0, which is what Has tests for.
    if (known == glyphs.end()) known = glyphs.emplace(c, FT_Get_Char_Index(handles->face, c)).first;
    return known->second;
}

void FontFace::Shape(std::u32string_view text, uint32_t firstCharacter, std::vector<ShapedGlyph>& out) const {
    if (!handles->shaper) {
        for (uint32_t i = 0; i < text.size(); ++i) {
            uint32_t glyph = GlyphOf(text[i]);
            auto known = advances.find(glyph);
            if (known == advances.end()) {
                bool loaded = FT_Load_Glyph(handles->face, glyph, FT_LOAD_NO_SCALE) == 0;
                // FT_LOAD_NO_SCALE leaves advances in font units: 600 of 1000 becomes 0.6 em. A
                // glyph that fails to load takes half an em.
                float advance = loaded ? static_cast<float>(handles->face->glyph->advance.x) / handles->em : 0.5f;
                known = advances.emplace(glyph, advance).first;
            }
            out.push_back({glyph, firstCharacter + i, known->second, Vec2(0)});
        }
        return;
    }
    static hb_buffer_t* buffer = hb_buffer_create();
    // Letters are spaced, typed and coloured one by one, which joined ones can't be.
    static const hb_feature_t features[] = {
        {HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
        {HB_TAG('c', 'l', 'i', 'g'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
    };
    hb_buffer_reset(buffer);
    static_assert(sizeof(char32_t) == sizeof(uint32_t));
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), static_cast<int>(text.size()), 0,
                        static_cast<int>(text.size()));
    // Set before the guess, which fills in only what is still open, so glyphs run left to right in
    // any script.
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(handles->shaper, buffer, features, std::size(features));
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
    for (unsigned i = 0; i < count; ++i) {
        Vec2 offset(static_cast<float>(places[i].x_offset), static_cast<float>(places[i].y_offset));
        // After shaping, `codepoint` holds a glyph index and `cluster` the index of the character
        // it came from. There can be more or fewer glyphs than characters, so `i` can't stand in
        // for it.
        out.push_back({infos[i].codepoint, firstCharacter + infos[i].cluster,
                       static_cast<float>(places[i].x_advance) / handles->em, offset / handles->em});
    }
}

const GlyphField& FontFace::Field(uint32_t glyph, bool fine) {
    auto known = fields[fine].find(glyph);
    // Empty fields are kept too, so blanks aren't tried again. References handed out stay valid as
    // the map grows, since an unordered_map doesn't move its elements.
    if (known == fields[fine].end()) known = fields[fine].emplace(glyph, Draw(glyph, fine)).first;
    return known->second;
}

// Collects an outline as straight pieces, in pixels.
namespace {
struct Pen {
    std::vector<OutlinePiece> pieces;
    Vec2 at{0}, start{0};
    float scale;

    Vec2 Point(const FT_Vector* v) const { return Vec2(static_cast<float>(v->x), static_cast<float>(v->y)) * scale; }
    void LineTo(Vec2 to) {
        if (to != at) pieces.push_back({at, to});
        at = to;
    }
    void Close() { LineTo(start); }

    static int MoveTo(const FT_Vector* to, void* pen) {
        Pen& self = *static_cast<Pen*>(pen);
        self.Close();
        self.at = self.start = self.Point(to);
        return 0;
    }
    static int LineTo(const FT_Vector* to, void* pen) {
        Pen& self = *static_cast<Pen*>(pen);
        self.LineTo(self.Point(to));
        return 0;
    }
    // As many steps as keep the pieces within a fiftieth of a pixel of the curve.
    static int Steps(float bend) { return std::clamp(static_cast<int>(std::sqrt(bend * 6)) + 1, 1, 32); }
    static int ConicTo(const FT_Vector* control, const FT_Vector* to, void* pen) {
        Pen& self = *static_cast<Pen*>(pen);
        Vec2 a = self.at, b = self.Point(control), c = self.Point(to);
        int steps = Steps(glm::length(a - 2.0f * b + c));
        for (int i = 1; i <= steps; ++i) {
            float t = static_cast<float>(i) / static_cast<float>(steps), u = 1 - t;
            // The last step has t = 1 and lands exactly on `c`, so the next stroke starts where
            // the outline says.
            self.LineTo(a * (u * u) + b * (2 * u * t) + c * (t * t));
        }
        return 0;
    }
    static int CubicTo(const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to, void* pen) {
        Pen& self = *static_cast<Pen*>(pen);
        Vec2 a = self.at, b = self.Point(control1), c = self.Point(control2), d = self.Point(to);
        // A cubic's second derivative reaches up to 6 times the larger of these bends, while a
        // conic's is twice its own; the 3 brings both to one measure.
        int steps = Steps(3 * std::max(glm::length(a - 2.0f * b + c), glm::length(b - 2.0f * c + d)));
        for (int i = 1; i <= steps; ++i) {
            float t = static_cast<float>(i) / static_cast<float>(steps), u = 1 - t;
            self.LineTo(a * (u * u * u) + b * (3 * u * u * t) + c * (3 * u * t * t) + d * (t * t * t));
        }
        return 0;
    }
};
}  // namespace

GlyphField FontFace::Draw(uint32_t glyph, bool fine) const {
    FT_Face face = handles->face;
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) != 0 || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    auto perEm = static_cast<float>(fine ? FINE : USUAL);
    float spread = FontAsset::SPREAD * perEm;
    Pen pen;
    pen.scale = perEm / handles->em;
    const FT_Outline_Funcs strokes = {Pen::MoveTo, Pen::LineTo, Pen::ConicTo, Pen::CubicTo, 0, 0};
    FT_Outline_Decompose(&face->glyph->outline, &strokes, &pen);
    pen.Close();
    if (pen.pieces.empty()) return {};

    // Contours are closed, so each piece's `from` is also the `to` of another, and looking at `to`
    // alone covers every point.
    Vec2 low = pen.pieces[0].from, high = low;
    for (const OutlinePiece& piece : pen.pieces) {
        low = glm::min(low, piece.to);
        high = glm::max(high, piece.to);
    }
    // At 60 pixels per em the spread is 6: a shape from 3.4 to 30.2 gets a field from -3 to 37,
    // which is 40 pixels wide.
    low = glm::floor(low - spread);
    high = glm::ceil(high + spread);
    int width = static_cast<int>(high.x - low.x), height = static_cast<int>(high.y - low.y);
    // GlyphAtlas::Find adds a pixel for the gap, so a side of PAGE itself would leave no room for
    // it.
    if (width >= GlyphAtlas::PAGE || height >= GlyphAtlas::PAGE) return {};
    // DistanceField counts from the image's corner. `low` itself stays as it is, because it places
    // the field around the glyph's origin below.
    for (OutlinePiece& piece : pen.pieces) {
        piece.from -= low;
        piece.to -= low;
    }
    GlyphAtlas::Place place = GlyphAtlas::Find(width, height);
    DistanceField::Draw(pen.pieces, width, height, spread, place.bytes, GlyphAtlas::PAGE);
    Vec2 corner(static_cast<float>(place.x), static_cast<float>(place.y));
    return {place.page, low / perEm, high / perEm, corner / static_cast<float>(GlyphAtlas::PAGE),
            (corner + high - low) / static_cast<float>(GlyphAtlas::PAGE)};
}

}  // namespace vantorel
