/*
 * Reads and writes UTF-8 one code point at a time. Next decodes and Append encodes; Valid and
 * Utf16Length walk a text with Next, so broken bytes count there as the replacement character.
 */
#include "Engine/Unicode.h"

#include <hb.h>

#include <cstdint>

namespace vantorel {

static bool Encodable(char32_t c) { return c < 0x110000 && !(c >= 0xD800 && c < 0xE000); }

char32_t Unicode::Next(std::string_view text, size_t& at) {
    uint8_t first = text[at++];
    if (first < 0x80) return first;
    int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    // Stray continuation bytes, leads that could only begin overlong forms, and leads beyond
    // Unicode use up just this one byte.
    if (first < 0xC2 || first > 0xF4) return REPLACEMENT;
    char32_t c = first & (0x3F >> more);
    for (int i = 0; i < more; i++) {
        // The byte that doesn't fit isn't consumed, so it begins the next character.
        if (at >= text.size() || (text[at] & 0xC0) != 0x80) return REPLACEMENT;
        c = c << 6 | (text[at++] & 0x3F);
    }
    static constexpr char32_t SMALLEST[] = {0, 0x80, 0x800, 0x10000};
    // Refuses values written with more bytes than they need. E2 82 AC gives 0x20AC, which is above
    // 0x800 and passes.
    return c >= SMALLEST[more] && Encodable(c) ? c : REPLACEMENT;
}

void Unicode::Append(std::string& text, char32_t c) {
    if (!Encodable(c)) c = REPLACEMENT;
    if (c < 0x80) {
        text += static_cast<char>(c);
        return;
    }
    int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    static constexpr int LEAD[] = {0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(LEAD[more] | c >> (6 * more));
    for (int i = more - 1; i >= 0; i--) text += static_cast<char>(0x80 | (c >> (6 * i) & 0x3F));
}

bool Unicode::IsLetterOrDigit(char32_t c) {
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), c)) {
        case HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_MODIFIER_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_TITLECASE_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_UPPERCASE_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER:
            return true;
        default:
            return false;
    }
}

std::string Unicode::Valid(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();) Append(result, Next(text, at));
    return result;
}

size_t Unicode::Utf16Length(std::string_view text) {
    size_t length = 0;
    // Code points from 0x10000 on take a surrogate pair.
    for (size_t at = 0; at < text.size();) length += Next(text, at) >= 0x10000 ? 2 : 1;
    return length;
}

}  // namespace vantorel
