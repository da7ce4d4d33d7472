// Numbers, dates and texts into text and back, the same on every computer: the point is '.', groups are parted by ','.
//
//     Format("{0:N0} of {1:0.#} m", 12500, 8.25f)   // "12,500 of 8.3 m"
//
// A placeholder is {index[,width][:format]}; a negative width aligns to the left; "{{" and "}}" are braces. Formats:
//     none               the shortest text that reads back as the same number; whole numbers as they are
//     F0 F2 …, N0 N2 …   fixed decimals (2 if no figure follows), N with groups of thousands
//     X, X8              hexadecimal, with at least so many digits
//     0 00 0.0 0.# #,0   patterns: '0' always a digit, '#' only where needed, other characters as they stand,
//     +0.0;-0.0;none     with sections for positive, negative and zero
//     yyyy MM dd HH …    dates, see DateTime.h
// Ties round away from zero.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "Engine/DateTime.h"

namespace vantorel {

// One value to be formatted. Refers to texts without copying them, so it lives only as long as the call.
struct FormatArg {
    std::variant<int64_t, uint64_t, float, double, bool, std::string_view, DateTime> value;

    FormatArg(bool v) : value(v) {}
    FormatArg(float v) : value(v) {}
    FormatArg(double v) : value(v) {}
    FormatArg(DateTime v) : value(v) {}
    FormatArg(std::signed_integral auto v) : value(static_cast<int64_t>(v)) {}
    FormatArg(std::unsigned_integral auto v) : value(static_cast<uint64_t>(v)) {}
    FormatArg(char) = delete;  // a letter or a number? Say it with a text or an int
    FormatArg(const char* v) : value(std::string_view(v ? v : "")) {}
    FormatArg(const std::string& v) : value(std::string_view(v)) {}
    FormatArg(std::string_view v) : value(v) {}
};

// Nothing when the text has a broken placeholder or names a value that isn't there: for texts from outside, such as
// translations.
std::optional<std::string> TryFormat(std::string_view text, std::span<const FormatArg> values);

// For texts of our own: a broken one comes back as it is, with a line in the log.
std::string Format(std::string_view text, std::span<const FormatArg> values);

template <std::convertible_to<FormatArg>... Values>
std::string Format(std::string_view text, const Values&... values) {
    std::initializer_list<FormatArg> list = {FormatArg(values)...};
    return Format(text, std::span<const FormatArg>(list.begin(), list.size()));
}

// One value alone: ToText(0.5f) is "0.5", ToText(7, "00") is "07".
std::string ToText(const FormatArg& value, std::string_view format = {});

// The whole text must be a number; white space around it is allowed. Nothing when it isn't one or is out of range.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<int64_t> ParseLong(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

}  // namespace vantorel
