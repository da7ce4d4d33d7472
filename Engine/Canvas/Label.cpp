/*
 * Lays out a text, measures it and paints its letters as rectangles of a distance field. Work is
 * kept in stages, each with a fingerprint of what it depends on: Source reads the text and its
 * tags, Shown places the letters in the rectangle, and Preferred places them for measuring. Source
 * has to run before the others build their prints, since its own print is part of theirs. Paint
 * then goes over the shown layout up to three times, for the underlay, the outline and the text.
 */
#include "Engine/Canvas/Label.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "Engine/Canvas/Painter.h"
#include "Engine/Text/FontFace.h"
#include "Engine/Text/TextLayout.h"

namespace vantorel {

// The letters, and two layouts of them: the one on screen, and the last one that was only measured.
struct Label::Cache {
    TextSource source;
    uint64_t sourcePrint = 0;
    TextLayout shown, measured;
    uint64_t shownPrint = 0, measuredPrint = 0;
    float shownSize = 0;
};

Label::Label(Rect& rect, FontRef font, float size, const Color& color, std::string text)
    : Graphic(rect, color),
      text(std::move(text)),
      font(std::move(font)),
      size(size),
      cache(std::make_unique<Cache>()) {}
// Defined here, where Cache is complete, as the unique_ptr needs to destroy it.
Label::~Label() = default;

const FontAsset* Label::Font() const { return font ? font.get() : FontAsset::Default().get(); }

// What the letters depend on, and not their places.
void Label::DescribeText(Fingerprint& print) const {
    const FontAsset* by = Font();
    print.Add(text);
    print.Add(by);
    if (by)
        for (const FontRef& fallback : by->fallbacks) print.Add(fallback.get());
    print.Add(upper);
    print.Add(tags);
}

const TextSource& Label::Source() const {
    Fingerprint print;
    DescribeText(print);
    // The print is stored even without a font. The font's address is part of it, so the text is
    // read once a font is there.
    if (print.Value() != cache->sourcePrint) {
        if (const FontAsset* by = Font()) cache->source.Read(text, *by, tags, upper);
        cache->sourcePrint = print.Value();
    }
    return cache->source;
}

TextBox Label::BoxOf(float em, Vec2 room) const {
    TextBox box;
    box.size = em;
    box.spacing = spacing;
    box.lineSpacing = lineSpacing;
    // Takes alignments as rows of three: a value of 5 is column 2 in row 1.
    box.column = static_cast<int>(align) % 3;
    box.row = static_cast<int>(align) / 3;
    box.wrap = wrap;
    box.ellipsis = overflow == Overflow::Ellipsis;
    box.box = room;
    return box;
}

const TextLayout& Label::Shown() const {
    const FontAsset* by = Font();
    const TextSource& source = Source();
    Vec2 room = rect.Size();
    Fingerprint print;
    print.Add(cache->sourcePrint);
    print.Add(room);
    DescribeLayout(print);
    // Without a font the last layout stays, and its print isn't renewed.
    if (print.Value() == cache->shownPrint || !by) return cache->shown;
    cache->shownPrint = print.Value();

    // Steps of a twentieth of a unit; a text that grows by a letter doesn't shiver.
    float em = size;
    if (autoSize && smallest < size) {
        // Tries a size in the layout that is to be shown, which leaves it in an arbitrary state
        // until the last Place below. The ellipsis is off so that the whole text is measured. A
        // single line counts as fitting even when it is taller than the box.
        auto fits = [&](float tried) {
            TextBox box = BoxOf(tried, room);
            box.ellipsis = false;
            cache->shown.Place(source, *by, box);
            return cache->shown.size.x <= room.x + 0.01f &&
                   (cache->shown.lines < 2 || cache->shown.size.y <= room.y + 0.05f * tried);
        };
        if (!fits(size)) {
            // Halves the range in twentieths; `high` is known not to fit, while `low` is taken
            // without a trial. From 8 to 12 the range is 160 to 240. If the text fits up to 9.33,
            // 200 fails, 180 fits, 190 fails, 185 fits, 187 fails and 186 fits, so 9.3 is used.
            int low = static_cast<int>(std::ceil(smallest * 20)), high = static_cast<int>(std::ceil(size * 20));
            while (high - low > 1) {
                int middle = (low + high) / 2;
                (fits(static_cast<float>(middle) / 20) ? low : high) = middle;
            }
            // When no tried size fits, this ends at about `smallest`, and the text may still run
            // over.
            em = std::max(smallest, static_cast<float>(low) / 20);
        }
    }
    cache->shownSize = em;
    cache->shown.Place(source, *by, BoxOf(em, room));
    return cache->shown;
}

Vec2 Label::Preferred(float width) const {
    const FontAsset* by = Font();
    if (!by) return Vec2(0);
    const TextSource& source = Source();
    Fingerprint print;
    print.Add(cache->sourcePrint);
    print.Add(width);
    DescribeLayout(print);
    if (print.Value() != cache->measuredPrint) {
        cache->measuredPrint = print.Value();
        // Measures at the full `size`, even where autoSize shows the text smaller. A width of 0
        // means one without wrapping.
        TextBox box = BoxOf(size, {width, 0});
        box.wrap = wrap && width > 0;
        box.ellipsis = false;
        cache->measured.Place(source, *by, box);
    }
    return cache->measured.size;
}

float Label::ShownSize() const {
    // Called for its effect: it brings shownSize up to date.
    Shown();
    return cache->shownSize;
}

int Label::LineCount() const { return Shown().lines; }

bool Label::Cut() const { return Shown().cut; }

// Letters are placed from the top left corner of the area. Without any visible letter the result
// is an empty rectangle at that corner.
PixelRect Label::Ink() const {
    const PixelRect area = rect.Area();
    const Vec2 corner(area.x, area.y + area.height);
    std::optional<Vec2> low, high;
    for (const TextLayout::Letter& letter : Shown().letters) {
        const GlyphField& field = letter.face->Field(letter.glyph, false);
        // A glyph without a page has nothing to draw and mustn't widen the result.
        if (!field.page) continue;
        const Vec2 at = corner + letter.at;
        // The field reaches a spread beyond the shape on each side, which is taken off again here.
        const Vec2 from = at + (field.min + FontAsset::SPREAD) * letter.size;
        const Vec2 to = at + (field.max - FontAsset::SPREAD) * letter.size;
        low = glm::min(low.value_or(from), from);
        high = glm::max(high.value_or(to), to);
    }
    if (!low) return {corner.x, corner.y, 0, 0};
    return {low->x, low->y, high->x - low->x, high->y - low->y};
}

void Label::DescribeLayout(Fingerprint& print) const {
    print.Add(size);
    print.Add(spacing);
    print.Add(lineSpacing);
    print.Add(align);
    print.Add(wrap);
    print.Add(overflow);
    print.Add(autoSize);
    print.Add(smallest);
}

void Label::Describe(Fingerprint& print) const {
    DescribeText(print);
    DescribeLayout(print);
    const FontAsset* by = Font();
    // The values of the material count and not its address, so a change within a shared material
    // is noticed.
    const TextMaterial* look = material ? material.get() : by ? by->material.get() : nullptr;
    if (!look) return;
    print.Add(look->dilate);
    print.Add(look->underlay);
    print.Add(look->underlayColor);
    print.Add(look->underlayOffset);
    print.Add(look->underlayDilate);
    print.Add(look->underlaySoftness);
    print.Add(look->outline);
    print.Add(look->outlineColor);
}

namespace {

// One copy of all letters: the text itself, its outline, or what lies beneath.
struct Copy {
    Vec2 offset{0};                // in units of the spread
    float grow = 0;                // of the edge, likewise
    float soft = 0;                // half of the edge's width, likewise
    const Color* color = nullptr;  // instead of the text's own
};

Color ToneOf(const TextSpan& span, const Copy& copy, float alpha, const Painter& painter) {
    Color tone = painter.color;
    if (copy.color || span.colored) {
        const Color own = ToLinear(copy.color ? *copy.color : span.color);
        // The tint lacks the label's own alpha, so copies get it here: a half transparent label
        // has a half transparent shadow too. A colour from a tag brings its own alpha instead, and
        // the span's alpha comes on top of all.
        const float cover = copy.color ? own.a * alpha : own.a;
        tone = {own.r * painter.tint.r, own.g * painter.tint.g, own.b * painter.tint.b, cover * painter.tint.a};
    }
    tone.a *= span.alpha;
    return tone;
}

// Adds a letter's rectangle of the distance field. `corner`: of the label's area, `scale`: pixels in a unit.
void PaintLetter(Painter& painter, const TextLayout::Letter& letter, const Copy& copy, const Color& tone, float dilate,
                 const Vec2& corner, float scale) {
    // The choice of the field goes by the letter's size in pixels, so it can change with the scale
    // alone.
    const GlyphField& field = letter.face->Field(letter.glyph, letter.size * scale > FontFace::FINE_FROM);
    if (!field.page) return;

    const float spread = FontAsset::SPREAD * letter.size;  // units
    const float spreadPixels = spread * scale;
    float grow = copy.grow + dilate;
    float width = std::max(1.0f, 2 * copy.soft * spreadPixels);
    // The field ends a spread away from the shape: nothing may be left of the letter there.
    float reach = grow * spreadPixels + width * 0.5f;
    // Scales growth and softness down together until they end at the field's border. With a spread
    // of 4 pixels, grow 0.5 and soft 0.75, the width is 6 and the reach 5; times 0.8 they become
    // 0.4, 4.8 and 4.
    if (copy.soft > 0 && reach > spreadPixels) {
        grow *= spreadPixels / reach;
        width *= spreadPixels / reach;
        reach = spreadPixels;
    }
    const Vec2 texels = (field.uvMax - field.uvMin) / (field.max - field.min);
    // Trims the empty margin, in ems, but leaves a pixel beyond the reach. With a spread of 10
    // pixels and a reach of 0.5, 8.5 pixels go on each side. The texture coordinates move along,
    // so the letter keeps its size.
    const float spare = std::max(0.0f, FontAsset::SPREAD - (reach + 1) / (scale * letter.size));
    const Vec2 low = field.min + spare, high = field.max - spare;
    const Vec2 uvLow = field.uvMin + texels * spare, uvHigh = field.uvMax - texels * spare;

    const Vec2 at = corner + letter.at + copy.offset * spread;
    Vec2 origin = painter.toPixels(at);
    if (painter.upright && painter.still) {
        // Base lines rest on whole pixels; on their way they would tremble.
        const float line = painter.toPixels(corner + letter.at).y;
        origin.y += std::floor(line + 0.5f) - line;
    }
    // The axes of the em in pixels; through them the rectangle follows a turned label.
    const Vec2 right = painter.toPixels.x * letter.size, up = painter.toPixels.y * letter.size;
    const Vec4 data(spreadPixels, grow * spreadPixels, width, 0);
    PaintedPart& part = painter.Part(field.page, true);
    const uint32_t first = part.Add(origin + right * low.x + up * low.y, uvLow, tone, data);
    part.Add(origin + right * low.x + up * high.y, {uvLow.x, uvHigh.y}, tone, data);
    part.Add(origin + right * high.x + up * high.y, uvHigh, tone, data);
    part.Add(origin + right * high.x + up * low.y, {uvHigh.x, uvLow.y}, tone, data);
    part.Triangle(first, first + 1, first + 2);
    part.Triangle(first, first + 2, first + 3);
}

}  // namespace

void Label::Paint(Painter& painter) const {
    const FontAsset* by = Font();
    // Has to come before the spans are read, since it may read the text anew, and letter.span is
    // an index into them.
    const TextLayout& layout = Shown();
    if (!by || layout.letters.empty()) return;
    const TextMaterial& look = material ? *material : *by->material;
    const std::vector<TextSpan>& spans = cache->source.spans;
    // The geometric mean, for labels stretched unevenly: 2 by 8 pixels per unit count as 4.
    const float scale = std::sqrt(painter.unit.x * painter.unit.y);
    const Vec2 corner(painter.area.x, painter.area.y + painter.area.height);

    // A copy covers all letters before the next one begins, so that no letter's shadow falls on
    // its neighbour.
    auto paint = [&](const Copy& copy) {
        for (const TextLayout::Letter& letter : layout.letters) {
            const TextSpan& span = spans[letter.span];
            const Color tone = ToneOf(span, copy, color.a, painter);
            if (tone.a <= 0) continue;
            const float dilate = look.dilate + (span.bold ? TextSpan::BOLD / FontAsset::SPREAD : 0.0f);
            PaintLetter(painter, letter, copy, tone, dilate, corner, scale);
        }
    };
    // The softness stays above 0 because PaintLetter limits the reach just for soft copies.
    if (look.underlay && look.underlayColor.a > 0)
        paint({look.underlayOffset, look.underlayDilate, std::max(look.underlaySoftness, 0.001f), &look.underlayColor});
    if (look.outline > 0) paint({Vec2(0), look.outline, 0, &look.outlineColor});
    paint({});
}

}  // namespace vantorel
