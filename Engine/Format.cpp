/*
 * Turns values into text and text into numbers. TryFormat copies the text and hands the value and
 * format of each placeholder to a Formatter. Apart from hexadecimal, which is made from the
 * integer itself, a finite number becomes a Decimal, so that rounding, grouping and patterns work
 * on digits and not on floating point. FormatNumber then picks the plain text, Fixed or Patterned.
 * Parsing goes through std::from_chars, which knows no locale.
 */
#include "Engine/Format.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <vector>

#include "Engine/Log.h"

namespace vantorel {

namespace {

// A number as its decimal digits: 0.<digits> * 10^point. Zero has none.
struct Decimal {
    // 1234.5 is "12345" with point 4, and 0.05 is "5" with point -1.
    bool negative = false;
    std::string digits;
    int point = 0;

    // Digit number i after the point, or before it for i < 0 (−1 is the units).
    char At(int i) const {
        // For 1234.5, At(0) is digits[4], the 5, and At(-4) is the leading 1. Places outside of
        // the digits are zeros.
        int place = point + i;
        return place >= 0 && place < static_cast<int>(digits.size()) ? digits[place] : '0';
    }
    // How many digits there are after the point.
    int Decimals() const { return std::max(0, static_cast<int>(digits.size()) - point); }

    // Brings the number into the one form that the others count on: no zeros at either end, and
    // zero without digits or sign. Only leading zeros move the point: "0050" with point 2 becomes
    // "5" with point 0.
    void Trim() {
        digits.erase(digits.find_last_not_of('0') + 1);
        size_t zeros = std::min(digits.find_first_not_of('0'), digits.size());
        digits.erase(0, zeros);
        point = digits.empty() ? 0 : point - static_cast<int>(zeros);
        negative = negative && !digits.empty();
    }
    // Ties away from zero.
    void Round(int decimals) {
        // How many digits stay. For 0.05 with one decimal that is 0, and the 5 rounds up: no digit
        // is left to raise, so a 1 is inserted and the point goes from -1 to 0, which is 0.1.
        // Below 0 the result is zero.
        int keep = point + decimals;
        if (keep >= static_cast<int>(digits.size())) return;
        bool up = keep >= 0 && digits[keep] >= '5';
        digits.resize(std::max(keep, 0));
        if (up) {
            int i = keep - 1;
            // 9.96 with one decimal: "99" becomes "00", a 1 goes before it and the point moves to
            // 2. Trim leaves "1", which is 10.
            for (; i >= 0 && digits[i] == '9'; i--) digits[i] = '0';
            if (i >= 0) {
                digits[i]++;
            } else {
                digits.insert(0, "1");
                point++;
            }
        }
        // Also takes the sign from what was rounded to zero: -0.4 without decimals is 0, not -0.
        Trim();
    }
};

Decimal DecimalOf(uint64_t value, bool negative) {
    Decimal number{negative, std::to_string(value), 0};
    // Set before Trim, which drops zeros at the end without moving the point: 1200 is "12" with
    // point 4.
    number.point = static_cast<int>(number.digits.size());
    number.Trim();
    return number;
}

// From the shortest text that reads back as the same number.
template <class Real>
Decimal DecimalOfReal(Real value) {
    char text[64];
    char* end = std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific).ptr;
    char* exponent = std::find(text, end, 'e');
    // Scientific text has one digit before its point, hence 1 plus the exponent: 1.25e-03 is "125"
    // with point -2.
    Decimal number{std::signbit(value), {}, 1};
    for (char* c = text; c < exponent; c++) {
        if (*c != '.') number.digits += *c;
    }
    int power = 0;
    std::from_chars(exponent[1] == '+' ? exponent + 2 : exponent + 1, end, power);
    number.point += power;
    number.Trim();
    return number;
}

// Fixed decimals, with the groups of thousands parted if wanted.
std::string Fixed(Decimal number, int decimals, bool groups) {
    number.Round(decimals);
    std::string text = number.negative ? "-" : "";
    // At least one place, so that 0.5 gets its 0. Commas follow places 4, 7 and so on: 1,234,567.
    for (int i = std::max(number.point, 1); i > 0; i--) {
        text += number.At(-i);
        if (groups && i > 1 && i % 3 == 1) text += ',';
    }
    if (decimals > 0) text += '.';
    for (int i = 0; i < decimals; i++) text += number.At(i);
    return text;
}

// As it is, or with an exponent when that is shorter to read than many zeros.
std::string General(const Decimal& number, int precision) {
    int size = static_cast<int>(number.digits.size());
    // With precision 7, 1000000 stays as it is and 10000000, whose point is 8, becomes 1E+07;
    // 0.0001 stays and 0.00001 becomes 1E-05. Zero has point 0 and returns here, so there is a
    // digits[0] below.
    if (number.point <= std::max(size, precision) && number.point > -4) {
        return Fixed(number, number.Decimals(), false);
    }
    std::string text = number.negative ? "-" : "";
    text += number.digits[0];
    if (size > 1) text += "." + number.digits.substr(1);
    int power = number.point - 1;
    text += power < 0 ? "E-" : "E+";
    std::string digits = std::to_string(std::abs(power));
    return text + (digits.size() < 2 ? "0" : "") + digits;
}

// The sections of a pattern, parted by ';' outside quotes.
std::vector<std::string_view> Sections(std::string_view pattern) {
    std::vector<std::string_view> sections;
    size_t start = 0;
    bool quoted = false;
    for (size_t i = 0; i < pattern.size(); i++) {
        if (pattern[i] == '\\')
            i++;
        else if (pattern[i] == '\'' || pattern[i] == '"')
            quoted = !quoted;
        else if (pattern[i] == ';' && !quoted) {
            sections.push_back(pattern.substr(start, i - start));
            start = i + 1;
        }
    }
    // Even an empty pattern gives one section, so Patterned can rely on sections[0].
    sections.push_back(pattern.substr(start));
    return sections;
}

// What one section asks for: digits before the point (whole), after it (decimals), and how many of them always show.
struct Section {
    // "#,##0.0#" has whole 4, wholeShown 1, decimals 2, decimalsShown 1 and groups.
    int whole = 0, wholeShown = 0, decimals = 0, decimalsShown = 0;
    bool groups = false;

    explicit Section(std::string_view pattern) {
        bool point = false, comma = false;
        ForEach(pattern, [&](char c, bool literal) {
            if (literal) return;
            if (c == '.')
                point = true;
            else if (c == ',')
                comma = whole > 0 && !point;
            else if (point) {
                decimals++;
                if (c == '0') decimalsShown = decimals;
            } else {
                whole++;
                // A comma counts only between two places before the point: "#,#" groups, "#," and
                // ",#" don't.
                groups = groups || comma;
                if (c == '0' || wholeShown > 0) wholeShown++;
            }
        });
    }

    // Calls f(letter, literal) for every letter; digits, point and comma are not literal unless quoted.
    template <class F>
    static void ForEach(std::string_view pattern, F f) {
        // A quote is closed by its own kind only, so the other kind can stand inside it.
        char quote = 0;
        for (size_t i = 0; i < pattern.size(); i++) {
            char c = pattern[i];
            if (quote) {
                if (c == quote)
                    quote = 0;
                else
                    f(c, true);
            } else if (c == '\'' || c == '"')
                quote = c;
            else if (c == '\\' && i + 1 < pattern.size())
                f(pattern[++i], true);
            else
                f(c, c != '0' && c != '#' && c != '.' && c != ',');
        }
    }
};

// Section counts the places first, then ForEach walks the same pattern and fills them: 1234.56 in
// "#,##0.#" gives 1,234.6.
std::string Patterned(Decimal number, std::string_view pattern) {
    std::vector<std::string_view> sections = Sections(pattern);
    std::string_view chosen = sections[0];
    if (number.negative && sections.size() > 1 && !sections[1].empty()) chosen = sections[1];
    // Compares addresses, not letters, so a second section with the same text as the first still
    // counts as its own.
    bool ownSign = chosen.data() != sections[0].data();  // a section for negative numbers writes its sign itself
    Decimal rounded = number;
    // Rounding comes before the final choice, as it decides what is zero: -0.04 in "0.0;-0.0;none"
    // loses its only digit and takes the third section.
    rounded.Round(Section(chosen).decimals);
    if (rounded.digits.empty()) {  // zero, perhaps only after rounding
        chosen = sections.size() > 2 && !sections[2].empty() ? sections[2] : sections[0];
        ownSign = false;
    }
    Section section(chosen);

    std::string text = rounded.negative && !ownSign ? "-" : "";
    int left = section.whole;                                 // places before the point that are still to come
    // For 0.5 the point is 0, so "#.0" gives .5 and "0.0" gives 0.5.
    int shown = std::max(rounded.point, section.wholeShown);  // digits before the point
    int after = 0;                                            // places after the point so far
    bool pointSeen = false;
    // '0' places always show, '#' places only as far as there are digits: in "0.0##", 1.25 stays
    // 1.25 and 2 becomes 2.0.
    int lastDecimal = std::max(section.decimalsShown, std::min(section.decimals, rounded.Decimals()));
    auto whole = [&](int place) {
        text += rounded.At(-place);
        if (section.groups && place > 1 && place % 3 == 1) text += ',';
    };
    Section::ForEach(chosen, [&](char c, bool literal) {
        if (literal)
            text += c;
        else if (c == '.') {
            if (!pointSeen && lastDecimal > 0) text += '.';
            pointSeen = true;
        } else if (c == ',') {
            return;
        } else if (pointSeen) {
            if (after < lastDecimal) text += rounded.At(after);
            after++;
        } else {
            // The first place takes all digits that have no place of their own.
            if (left == section.whole) {
                // 12345 in "00-00" has shown 5 and left 4: the 1 goes out here, the 2 below, and
                // the whole is 123-45.
                for (int place = shown; place > left; place--) whole(place);
            }
            // Places beyond the digits write nothing: 7 in "##0" is just 7.
            if (left <= shown) whole(left);
            left--;
        }
    });
    return text;
}

// Letter and figure of a format like "F2"; no letter when it is a pattern.
struct Standard {
    char letter = 0;
    int figure = -1;

    explicit Standard(std::string_view format) {
        // A format longer than three letters is a pattern, as is one whose letter isn't followed
        // by a number. A letter alone never is: FormatNumber refuses those it doesn't know.
        if (format.empty() || !std::isalpha(static_cast<unsigned char>(format[0])) || format.size() > 3) return;
        int read = -1;
        if (format.size() > 1) {
            auto [end, fault] = std::from_chars(format.data() + 1, format.data() + format.size(), read);
            if (fault != std::errc() || end != format.data() + format.size()) return;
        }
        letter = static_cast<char>(std::toupper(static_cast<unsigned char>(format[0])));
        figure = read;
    }
};

std::string Padded(std::string text, int digits) {
    size_t sign = text.starts_with('-') ? 1 : 0;
    // A figure of -1 means none was given; without the max it would turn into a huge unsigned
    // number.
    if (text.size() - sign < static_cast<size_t>(std::max(digits, 0)))
        text.insert(sign, digits + sign - text.size(), '0');
    return text;
}

std::optional<std::string> FormatNumber(const Decimal& number, std::string_view format, const std::string& plain) {
    Standard standard(format);
    int decimals = standard.figure < 0 ? 2 : standard.figure;
    switch (standard.letter) {
        case 0:
            return format.empty() ? plain : Patterned(number, format);
        case 'F':
            return Fixed(number, decimals, false);
        case 'N':
            return Fixed(number, decimals, true);
        default:
            return std::nullopt;
    }
}

std::optional<std::string> FormatWhole(uint64_t size, bool negative, std::string_view format) {
    Standard standard(format);
    std::string plain = (negative ? "-" : "") + std::to_string(size);
    if (standard.letter == 'X') {
        char text[20];
        // Negative numbers show as 64-bit two's complement, whatever their type was: -1 gives
        // sixteen F.
        char* end = std::to_chars(text, text + sizeof text, negative ? 0 - size : size, 16).ptr;
        std::transform(text, end, text, [](char c) { return static_cast<char>(std::toupper(c)); });
        return Padded(std::string(text, end), standard.figure);
    }
    return FormatNumber(DecimalOf(size, negative), format, plain);
}

template <class Real>
std::optional<std::string> FormatReal(Real value, std::string_view format) {
    // These have no digits or exponent for DecimalOfReal to read, so they return first, whatever
    // the format.
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    // The type is kept up to here: 0.1f gives 0.1, but widened to double it would show many more
    // digits.
    Decimal number = DecimalOfReal(value);
    return FormatNumber(number, format, General(number, std::is_same_v<Real, float> ? 7 : 15));
}

struct Formatter {
    std::string_view format;

    std::optional<std::string> operator()(int64_t v) const {
        // Negated as unsigned, since -v would overflow for the smallest int64_t.
        return FormatWhole(v < 0 ? 0 - static_cast<uint64_t>(v) : static_cast<uint64_t>(v), v < 0, format);
    }
    std::optional<std::string> operator()(uint64_t v) const { return FormatWhole(v, false, format); }
    std::optional<std::string> operator()(float v) const { return FormatReal(v, format); }
    std::optional<std::string> operator()(double v) const { return FormatReal(v, format); }
    std::optional<std::string> operator()(bool v) const { return v ? "True" : "False"; }
    std::optional<std::string> operator()(std::string_view v) const { return std::string(v); }
    std::optional<std::string> operator()(DateTime v) const {
        return v.Text(format.empty() ? "MM/dd/yyyy HH:mm:ss" : format);
    }
};

// Letters of a UTF-8 text.
int Length(std::string_view text) {
    // Skips continuation bytes (10xxxxxx), so a two-byte "é" counts once when a column is padded.
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xc0) != 0x80; }));
}

}  // namespace

std::optional<std::string> TryFormat(std::string_view text, std::span<const FormatArg> values) {
    std::string out;
    for (size_t i = 0; i < text.size(); i++) {
        char c = text[i];
        if (c != '{' && c != '}') {
            out += c;
        } else if (i + 1 < text.size() && text[i + 1] == c) {
            out += c;
            i++;
        } else {
            size_t end = text.find('}', i);
            if (c == '}' || end == text.npos) return std::nullopt;
            std::string_view inside = text.substr(i + 1, end - i - 1), format;
            // The format is cut off before the search for a width, or the comma in "{0:#,##0}"
            // would be taken for one.
            if (size_t colon = inside.find(':'); colon != inside.npos) {
                format = inside.substr(colon + 1);
                inside = inside.substr(0, colon);
            }
            int width = 0;
            if (size_t comma = inside.find(','); comma != inside.npos) {
                std::optional<int32_t> read = ParseInt(inside.substr(comma + 1));
                // Bounds the padding, and keeps std::abs below away from the smallest int, where
                // it is undefined.
                if (!read || *read < -1000 || *read > 1000) return std::nullopt;
                width = *read;
                inside = inside.substr(0, comma);
            }
            std::optional<int32_t> index = ParseInt(inside);
            if (!index || *index < 0 || *index >= static_cast<int>(values.size())) return std::nullopt;
            std::optional<std::string> value = std::visit(Formatter{format}, values[*index].value);
            if (!value) return std::nullopt;
            int missing = std::max(0, std::abs(width) - Length(*value));
            out.append(width > 0 ? missing : 0, ' ').append(*value).append(width < 0 ? missing : 0, ' ');
            i = end;
        }
    }
    return out;
}

std::string Format(std::string_view text, std::span<const FormatArg> values) {
    std::optional<std::string> done = TryFormat(text, values);
    if (done) return std::move(*done);
    Log::Error("[format] broken: " + std::string(text));
    return std::string(text);
}

std::string ToText(const FormatArg& value, std::string_view format) {
    return std::visit(Formatter{format}, value.value).value_or("");
}

template <class Number>
static std::optional<Number> ParseNumber(std::string_view text) {
    static constexpr std::string_view SPACE = " \t\r\n\v\f";
    text.remove_prefix(std::min(text.find_first_not_of(SPACE), text.size()));
    text = text.substr(0, text.find_last_not_of(SPACE) + 1);
    // from_chars takes no plus sign, but words for infinity and not-a-number.
    size_t first = text.starts_with('-') || text.starts_with('+') ? 1 : 0;
    // Looks behind the sign, which also stops "+-5" before the plus is removed.
    if (first >= text.size() || (text[first] != '.' && !(text[first] >= '0' && text[first] <= '9')))
        return std::nullopt;
    if (text[0] == '+') text.remove_prefix(1);
    Number value;
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (fault != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

std::optional<int32_t> ParseInt(std::string_view text) { return ParseNumber<int32_t>(text); }
std::optional<int64_t> ParseLong(std::string_view text) { return ParseNumber<int64_t>(text); }
std::optional<float> ParseFloat(std::string_view text) { return ParseNumber<float>(text); }
std::optional<double> ParseDouble(std::string_view text) { return ParseNumber<double>(text); }

}  // namespace vantorel
