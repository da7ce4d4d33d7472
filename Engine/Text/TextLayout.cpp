/*
 * Turns a UTF-8 text with optional tags into glyphs, then into letters placed in a box.
 * TextSource::Read splits the text into runs of one face and one look and has them shaped; its
 * advances are in em, so one result can be placed at many sizes. TextLayout::Place has BreakLines
 * cut the glyphs into rows, keeps the rows that fit, has Shorten make room for an ellipsis, and
 * writes the letters. Glyphs name their look by an index into `spans`, so the two lists belong
 * together. Read, Flush and Place work in static buffers, so calls must not overlap on several
 * threads.
 */
#include "Engine/Text/TextLayout.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <optional>
#include <string>

#include "Engine/Format.h"
#include "Engine/Text/FontFace.h"
#include "Engine/Unicode.h"

namespace vantorel {

// Characters ----------------------------------------------------------------------------------------------------------

namespace {

// The no-break space 0xA0 and the figure space 0x2007 are left out, so they count as letters and
// open no break behind them as a blank does.
bool IsBlank(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000 || (c >= 0x2000 && c <= 0x200A && c != 0x2007); }

// Read drops these before shaping. Line feed and tab lie in the first range too, so Read has to
// treat them apart from the rest.
bool IsUnseen(char32_t c) {
    return c < ' ' || (c >= 0x7F && c < 0xA0) || c == 0xAD || (c >= 0x200B && c <= 0x200F) || c == 0x2060 ||
           c == 0xFEFF || (c >= 0xFE00 && c <= 0xFE0F);
}

// Chinese, Japanese and Korean, written without regard to blanks.
bool IsEastAsian(char32_t c) {
    return (c >= 0x1100 && c <= 0x11FF) || (c >= 0x2E80 && c <= 0x9FFF) || (c >= 0xAC00 && c <= 0xD7AF) ||
           (c >= 0xF900 && c <= 0xFAFF) || (c >= 0xFF00 && c <= 0xFFEF) || (c >= 0x20000 && c <= 0x3FFFF);
}

bool OneOf(char32_t c, std::u32string_view set) { return set.find(c) != set.npos; }

// The order of the tests matters. A break before a blank is refused first, so of several blanks in
// a row the line ends behind the last.
bool MayBreak(char32_t before, char32_t after) {
    if (IsBlank(after)) return false;
    // Read drops 0x200B from the glyphs but still passes it here as `before`, which is how it
    // opens a break.
    if (IsBlank(before) || before == 0x200B) return !OneOf(after, U":;!?»%");  // French has a blank before them
    // "well-known" may part behind its hyphen, while "-5" and "1990-1995" stay whole because an
    // ASCII digit follows.
    if (OneOf(before, U"-–—") && Unicode::IsLetterOrDigit(after) && !(after >= '0' && after <= '9')) return true;
    // One East Asian neighbour is enough to go on, so a line may also end between a Latin letter
    // and an ideograph.
    if (!IsEastAsian(before) && !IsEastAsian(after)) return false;
    // Closing marks, small kana and signs that belong to what stands before them must not begin a
    // line.
    static constexpr std::u32string_view neverFirst =
        U"、。，．・：；？！‥…ー〜～）］｝〕〉》」』】〙〗”’゛゜ゝゞヽヾ々〻％‰℃"
        U"ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ,.:;!?)]}%°·";
    // Opening brackets and currency signs must not be left alone at a line's end.
    static constexpr std::u32string_view neverLast = U"（［｛〔〈《「『【〘〖“‘([{#$＄￥£€+＋";
    return !OneOf(after, neverFirst) && !OneOf(before, neverLast) && after != 0xA0 && before != 0xA0;
}

// "s" or "min": what follows a number and stays with it.
bool UnitAt(std::string_view text, size_t at) {
    size_t end = at;
    while (end < text.size() && std::isalpha(static_cast<unsigned char>(text[end]))) ++end;
    // A byte with its high bit set right behind the letters means that the word goes on beyond
    // ASCII, so it is no unit.
    const bool more = end < text.size() && (text[end] & 0x80);
    // "5 km" passes with two letters; "5 miles" has five and may be parted.
    return end > at && end - at <= 3 && !more;
}

// One character can become two letters here, which is why Read loops over the result and doesn't
// expect a single one.
void AppendUpper(char32_t c, std::u32string& out) {
    // The locale is made once and kept. If the system lacks it, letters other than ß stay as they
    // are.
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (c == U'ß')
        out += U"SS";
    else
        out += unicode ? static_cast<char32_t>(towupper_l(static_cast<wint_t>(c), unicode)) : c;
}

// Tags ----------------------------------------------------------------------------------------------------------------

std::optional<uint32_t> Hex(std::string_view digits) {
    uint32_t value = 0;
    auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
    // from_chars stops at the first character that is no hex digit, so "12G4" is caught by
    // comparing the end.
    if (digits.empty() || fault != std::errc() || end != digits.data() + digits.size()) return {};
    return value;
}

std::optional<float> Number(std::string_view digits) {
    const std::optional<float> value = ParseFloat(digits);
    // The bound also turns away infinity and NaN, since a comparison with NaN is false.
    return value && std::abs(*value) < 1e5f ? value : std::nullopt;
}

// The look of what follows, with what the closing tags go back to.
struct Look {
    TextSpan now;

    // What a tag does to the text itself. A tag that only changes `now` gives an Effect with
    // neither set, which still tells Read that the tag was taken.
    struct Effect {
        bool newLine = false;
        std::optional<float> position;
    };
    // None when it is no tag that we know.
    std::optional<Effect> Take(std::string_view tag) {
        const size_t equals = tag.find('=');
        if (equals == tag.npos) return Plain(tag);
        std::string_view value = tag.substr(equals + 1);
        // The size test keeps a lone quote from counting as both the opening and the closing one.
        if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
        return Valued(tag.substr(0, equals), value);
    }

private:
    std::optional<Effect> Plain(std::string_view name) {
        if (name == "br") return Effect{true, {}};
        if (name == "b" || name == "/b") {
            // Depth is counted, so in <b><b>x</b>y</b> the y is still bold. Stopping at zero keeps
            // a stray </b> from cancelling a later <b>.
            bold = std::max(0, bold + (name == "b" ? 1 : -1));
            now.bold = bold > 0;
        } else if (name == "nobr" || name == "/nobr") {
            together = std::max(0, together + (name == "nobr" ? 1 : -1));
            now.together = together > 0;
        } else if (name == "/color") {
            // Just the colour comes back from the saved look, so color and size tags may overlap
            // without undoing each other.
            const TextSpan before = Before(colors);
            now.color = before.color;
            now.colored = before.colored;
        } else if (name == "/size") {
            const TextSpan before = Before(sizes);
            now.relative = before.relative;
            now.absolute = before.absolute;
        } else if (name == "/alpha") {
            // Alpha keeps no stack; its closing tag goes back to 1 even inside another alpha tag.
            now.alpha = 1;
        } else {
            return {};
        }
        return Effect{};
    }

    std::optional<Effect> Valued(std::string_view name, std::string_view value) {
        if (name == "color" && value.starts_with('#') && (value.size() == 7 || value.size() == 9)) {
            std::optional<uint32_t> hex = Hex(value.substr(1));
            if (!hex) return {};
            // Six digits get full opacity appended: "#FF8000" becomes 0xFF8000FF, which gives red
            // 1, green 128/255, blue 0 and alpha 1.
            uint32_t bits = value.size() == 7 ? *hex << 8 | 0xFF : *hex;
            auto channel = [&](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255; };
            // Saved only after the digits proved valid, so a malformed tag leaves nothing for a
            // later closing tag to take.
            colors.push_back(now);
            now.color = {channel(24), channel(16), channel(8), channel(0)};
            now.colored = true;
            return Effect{};
        }
        if (name == "alpha" && value.starts_with('#') && value.size() == 3) {
            std::optional<uint32_t> hex = Hex(value.substr(1));
            if (!hex) return {};
            now.alpha = static_cast<float>(*hex) / 255;
            return Effect{};
        }
        if (name == "size") {
            bool share = value.ends_with('%');
            std::optional<float> number = Number(share ? value.substr(0, value.size() - 1) : value);
            if (!number || *number <= 0) return {};
            sizes.push_back(now);
            // SizeIn prefers `absolute`, so a share has to clear it. With a text size of 12,
            // "150%" gives 18 and "20" gives 20. Shares refer to the text's size and don't
            // multiply when nested.
            now.absolute = share ? 0 : *number;
            now.relative = share ? *number / 100 : 1;
            return Effect{};
        }
        if (name == "pos")
            if (std::optional<float> number = Number(value)) return Effect{false, number};
        return {};
    }

    // Where a closing tag goes back to; one that closes nothing, to the text's own look.
    static TextSpan Before(std::vector<TextSpan>& open) {
        if (open.empty()) return {};
        const TextSpan before = open.back();
        open.pop_back();
        return before;
    }

    std::vector<TextSpan> colors, sizes;
    int bold = 0, together = 0;
};

// Letters that are shaped together: one face, one look.
struct Run {
    std::u32string text;
    // One entry for each letter of `text`, at the same index.
    std::vector<bool> mayBreak;
    FontFace* face = nullptr;
    uint16_t span = 0;
    bool bold = false;

    // Shapes the collected letters and appends their glyphs. Shaping may yield more or fewer
    // glyphs than letters, so `character` leads each glyph back to its letter and its break flag.
    void Flush(std::vector<TextSource::Glyph>& glyphs) {
        if (text.empty()) return;
        static std::vector<ShapedGlyph> shaped;
        shaped.clear();
        face->Shape(text, 0, shaped);
        // This matches no letter, so the first glyph counts as the first of its letter.
        uint32_t previous = ~0u;
        for (const ShapedGlyph& glyph : shaped) {
            auto kind = IsBlank(text[glyph.character]) ? TextSource::Kind::Blank : TextSource::Kind::Letter;
            bool first = glyph.character != previous;  // marks stay with their letter
            // Bold strokes grow 0.02 em on each side. The advance gains 0.03 em, and half of that
            // shifts the glyph to keep it centred.
            float wider = bold ? TextSpan::BOLD * 1.5f : 0;
            previous = glyph.character;
            glyphs.push_back({face, glyph.glyph, kind, first && mayBreak[glyph.character], span, glyph.advance + wider,
                              glyph.offset + Vec2(wider * 0.5f, 0)});
        }
        Clear();
    }
    // `span` and `bold` may stay, because Read sets them again with every letter it adds.
    void Clear() {
        text.clear();
        mayBreak.clear();
        face = nullptr;
    }
};

}  // namespace

void TextSource::Read(std::string_view text, const FontAsset& font, bool tags, bool upper) {
    glyphs.clear();
    // Index 0 is the look without tags. It has to exist before the first glyph, since the current
    // index is taken as spans.size() - 1.
    spans.assign(1, TextSpan());
    Look look;
    static Run run;  // keeps its memory from text to text, and letters only where one was broken off
    run.Clear();
    char32_t previous = 0;
    // Set by a tag and acted on at the next character, so several tags in a row make one span.
    bool newSpan = false;
    static std::u32string letters;

    auto mark = [&](Kind kind, float value) {
        // Letters still waiting in the run must go in first, or the mark would overtake them.
        run.Flush(glyphs);
        glyphs.push_back({nullptr, 0, kind, false, static_cast<uint16_t>(spans.size() - 1), value, Vec2(0)});
        // With no letter before it, what follows gets no break in front of it.
        previous = 0;
    };
    for (size_t at = 0; at < text.size();) {
        if (tags && text[at] == '<') {
            size_t end = text.find('>', at);
            std::optional<Look::Effect> effect;
            // A tag that isn't closed or isn't known leaves `effect` empty, and its '<' is then
            // read as an ordinary character.
            if (end != text.npos) effect = look.Take(text.substr(at + 1, end - at - 1));
            if (effect) {
                at = end + 1;
                newSpan = true;
                if (effect->newLine) mark(Kind::NewLine, 0);
                if (effect->position) mark(Kind::Position, *effect->position);
                continue;
            }
        }
        char32_t c = Unicode::Next(text, at);
        if (newSpan) {
            run.Flush(glyphs);
            // Indices are 16 bits wide. Once 65535 looks exist, what follows shares the last one.
            if (spans.size() < 0xFFFF) spans.push_back(look.now);
            newSpan = false;
        }
        if (c == '\n') {
            mark(Kind::NewLine, 0);
            continue;
        }
        if (IsUnseen(c) && c != '\t') {
            // A zero-width space leaves no glyph but is remembered as a place to break. The others
            // leave `previous` alone, as if they weren't there.
            if (c == 0x200B) previous = c;
            continue;
        }
        // Taken before the loop below, which overwrites `previous` with the blank itself.
        const bool afterDigit = previous >= '0' && previous <= '9';
        letters.clear();
        if (upper)
            AppendUpper(c, letters);
        else
            letters += c == '\t' ? U' ' : c;
        for (char32_t letter : letters) {
            FontFace* face = font.FaceFor(letter);
            // A letter that no face has still goes to the first face; it is dropped only when the
            // font has no face at all.
            if (!face) face = font.FirstFace();
            if (!face) continue;
            auto span = static_cast<uint16_t>(spans.size() - 1);
            if (face != run.face || span != run.span) run.Flush(glyphs);
            run.face = face;
            run.span = span;
            run.bold = look.now.bold;
            run.text += letter;
            run.mayBreak.push_back(previous != 0 && !look.now.together && MayBreak(previous, letter));
            previous = letter;
        }
        // Makes the blank in "5 km" act as a no-break space for the next letter. `at` already
        // stands behind the blank, where the unit begins.
        if (c == ' ' && afterDigit && UnitAt(text, at)) previous = 0xA0;
    }
    run.Flush(glyphs);
}

// Places --------------------------------------------------------------------------------------------------------------

void TextLayout::BreakLines(const TextSource& source, const TextBox& in) {
    rows.clear();
    const auto& glyphs = source.glyphs;
    // Zero stands for no wrapping. The hundredth of a unit forgives rounding when a line fills the
    // box exactly.
    float limit = in.wrap && in.box.x > 0 ? in.box.x + 0.01f : 0;
    // While `breakAt` equals `first`, the current line has no place to break yet.
    size_t first = 0, breakAt = 0;
    float x = 0, seen = 0, seenAtBreak = 0;  // `seen`: the end of the last letter
    auto close = [&](size_t last, float width) {
        float size = 0;
        for (size_t i = first; i < last; ++i) size = std::max(size, source.spans[glyphs[i].span].SizeIn(in.size));
        // An empty row takes its height from the line break that ends it, or from the box's size
        // at the end of the text.
        if (size == 0) size = last < glyphs.size() ? source.spans[glyphs[last].span].SizeIn(in.size) : in.size;
        rows.push_back({first, last, width, size});
        first = breakAt = last;
        x = seen = 0;
    };
    for (size_t i = 0; i < glyphs.size(); ++i) {
        const TextSource::Glyph& glyph = glyphs[i];
        if (glyph.kind == TextSource::Kind::NewLine) {
            close(i, limit > 0 ? seen : std::max(seen, x));
            // Steps over the line break, so that it belongs to no row.
            first = breakAt = i + 1;
            continue;
        }
        if (glyph.kind == TextSource::Kind::Position) {
            x = glyph.advance;
            continue;
        }
        float size = source.spans[glyph.span].SizeIn(in.size);
        // A break before the line's own first glyph would close an empty row.
        if (glyph.mayBreak && i > first) {
            breakAt = i;
            seenAtBreak = seen;
        }
        bool letter = glyph.kind == TextSource::Kind::Letter;
        // Only letters can overflow, so blanks may hang past the edge. The test on `first` leaves
        // at least one glyph in each wrapped row, without which the loop would never advance. Say
        // the box is 30 wide, letters take 5 and the blank 2.5: in "aaa bbb" the third b would end
        // at 32.5, so the row closes before the first b with width 15.
        if (limit > 0 && letter && i > first && x + glyph.advance * size > limit) {
            if (breakAt > first)
                close(breakAt, seenAtBreak);
            else
                close(i, seen);
            // The loop's increment brings `i` back to `first`, which is above zero here because
            // the closed row wasn't empty.
            i = first - 1;  // the rest of the word begins the new line
            continue;
        }
        x += glyph.advance * size;
        // When wrapping, blanks at the end add nothing to the width, so they don't shift centred
        // or right-aligned lines.
        if (letter || limit == 0) seen = x;
        x += in.spacing * 0.01f * size;
    }
    // Runs even when nothing is left, so there is at least one row and Place may read rows[0].
    close(glyphs.size(), seen);
}

// Takes letters off the end until that many units fit behind them, and answers where those begin. They count as part of
// the line.
float TextLayout::Shorten(Line& line, const TextSource& source, const TextBox& in, float behind) {
    float x = 0, end = 0;
    size_t keep = line.first;
    for (size_t i = line.first; i < line.last; ++i) {
        const TextSource::Glyph& glyph = source.glyphs[i];
        if (glyph.kind == TextSource::Kind::Position) {
            x = glyph.advance;
            continue;
        }
        float em = source.spans[glyph.span].SizeIn(in.size);
        x += glyph.advance * em;
        // Nothing behind the first glyph that doesn't fit is tried, even if it were narrower.
        if (x + behind > in.box.x + 0.01f) break;
        x += in.spacing * 0.01f * em;
        // The end is moved by letters alone, so the ellipsis follows a letter and not a blank.
        if (glyph.kind != TextSource::Kind::Letter) continue;
        keep = i + 1;
        end = x;
    }
    // If not even one letter fits, the line becomes empty and its width is that of the ellipsis.
    line.last = keep;
    line.width = end + behind;
    return end;
}

void TextLayout::Place(const TextSource& source, const FontAsset& font, const TextBox& in) {
    letters.clear();
    size = Vec2(0);
    lines = 0;
    cut = false;
    if (source.glyphs.empty()) return;
    BreakLines(source, in);

    float gap = font.lineHeight - font.ascent;  // from a base line to the top of the next line
    // The way from one base line to the next. With a line height of 1.2 and an ascent of 0.9, a
    // row of size 10 above one of size 20 gives 3 + 18 = 21, plus the line spacing in hundredths
    // of the text size.
    auto step = [&](float above, float below) {
        return gap * above + font.ascent * below + in.lineSpacing * 0.01f * in.size;
    };
    // Until the loop ends, the height reaches to the last base line; the descent is added once the
    // last row is known.
    size.y = font.ascent * rows[0].size;
    // The first row is kept even when the box is too low for it.
    size_t count = 1;
    for (; count < rows.size(); ++count) {
        float more = step(rows[count - 1].size, rows[count].size);
        bool fits = size.y + more + font.descent * rows[count].size <= in.box.y + 0.05f * in.size;
        // Without both wrapping and an ellipsis, all rows stay and may run out of the box.
        if (in.ellipsis && in.wrap && !fits) break;
        size.y += more;
    }
    cut = count < rows.size();
    size.y += font.descent * rows[count - 1].size;
    lines = static_cast<int>(count);

    // The free height is shared out by `row`: none, half or all of it goes above the text. A text
    // 40 high in a box of 100 starts at -30 when in the middle.
    float y = -(in.box.y - size.y) * 0.5f * static_cast<float>(in.row) - font.ascent * rows[0].size;
    for (size_t row = 0; row < count; ++row) {
        // A copy, so that Shorten leaves `rows` as BreakLines made it.
        Line line = rows[row];
        if (row > 0) y -= step(rows[row - 1].size, line.size);

        // What is too long ends in an ellipsis.
        static std::vector<ShapedGlyph> dots;
        dots.clear();
        FontFace* face = nullptr;
        float dotsAt = 0;
        if (in.ellipsis && (line.width > in.box.x + 0.01f || (cut && row + 1 == count))) {
            cut = true;
            face = font.FaceFor(U'…');
            // Without a face for the ellipsis, `dots` stays empty and the line is merely
            // shortened.
            if (face) face->Shape(U"…", 0, dots);
            dotsAt = Shorten(line, source, in, dots.empty() ? 0 : dots[0].advance * in.size);
        }

        float x = (in.box.x - line.width) * 0.5f * static_cast<float>(in.column), start = x;
        for (size_t i = line.first; i < line.last; ++i) {
            const TextSource::Glyph& glyph = source.glyphs[i];
            if (glyph.kind == TextSource::Kind::Position) {
                x = start + glyph.advance;
                continue;
            }
            float em = source.spans[glyph.span].SizeIn(in.size);
            if (glyph.kind == TextSource::Kind::Letter)
                letters.push_back({glyph.face, glyph.glyph, glyph.span, em, Vec2(x, y) + glyph.offset * em});
            x += (glyph.advance + in.spacing * 0.01f) * em;
        }
        if (!dots.empty()) {
            // The ellipsis takes the look of the last letter kept, or the text's own look if none
            // was.
            const uint16_t span = line.last > line.first ? source.glyphs[line.last - 1].span : uint16_t{0};
            letters.push_back({face, dots[0].glyph, span, in.size, Vec2(start + dotsAt, y)});
        }
        size.x = std::max(size.x, line.width);
    }
}

}  // namespace vantorel
