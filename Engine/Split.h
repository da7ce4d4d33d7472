// Texts taken apart: the parts between separators, as they stand in the text, which must outlive them.
//
//     for (std::string_view line : Split(table, '\n')) …
#pragma once

#include <algorithm>
#include <concepts>
#include <string>
#include <string_view>
#include <vector>

namespace vantorel {

// An empty text has one part, an empty one.
inline std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t from = 0; from <= text.size();) {
        size_t to = std::min(text.find(separator, from), text.size());
        parts.push_back(text.substr(from, to - from));
        from = to + 1;
    }
    return parts;
}

// A temporary text would be gone before its parts are read.
template <std::same_as<std::string> Temporary>
std::vector<std::string_view> Split(Temporary&& text, char separator) = delete;

// With its letters from A to Z as small ones.
inline std::string Lowered(std::string text) {
    for (char& c : text)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return text;
}

// Without the white space at both ends.
inline std::string Trimmed(std::string_view text) {
    constexpr std::string_view space = " \t\r\n";
    const size_t from = text.find_first_not_of(space);
    return from == text.npos ? "" : std::string(text.substr(from, text.find_last_not_of(space) - from + 1));
}

}  // namespace vantorel
