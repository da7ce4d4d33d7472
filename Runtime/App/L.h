// The player's language. The key of a translation is the English text itself: code writes English literals, passes them
// through L, and gets the text to show, or the English one where a table has none.
//
//     L::T("Play")                                        // a text
//     L::F("{0} of {1} cities", won, all)                 // with values
//     L::P(n, "{0} building", "{0} buildings")            // {0} is n
//     L::Tc("verb", "Light")                              // where one English word is several elsewhere
//     static constexpr const char* NAMES[] = {L::N("Harbour"), …};  // marks what is translated later, by L::T
//
// Tables are "Assets/Loc/<code>.txt"; a language takes effect at the next start of the scene. Tools/Texts.cpp lists
// what the tables lack.
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "Engine/Format.h"

namespace vantorel {

struct L {
    static constexpr std::array<const char*, 8> CODES = {"en", "ja", "ko", "zh-Hant", "es", "pt-BR", "de", "fr"};
    static constexpr std::array<const char*, 8> NAMES = {
        "English", "日本語", "한국어", "繁體中文", "Español", "Português (Brasil)", "Deutsch", "Français"};

    // Chooses the language (a code, or the player's pick, or the device's) and loads its table.
    static void Init(std::string_view force = {});
    inline static std::string Lang = "en";
    inline static bool Ready = false;  // Init has run

    static std::string T(std::string_view en);
    static constexpr const char* N(const char* en) { return en; }
    static std::string Tc(std::string_view context, std::string_view en);

    template <class... Values>
    static std::string F(std::string_view format, const Values&... values) {
        std::initializer_list<FormatArg> list = {FormatArg(values)...};
        return Fill(format, {list.begin(), list.size()});
    }
    template <class... Values>
    static std::string P(int64_t n, std::string_view one, std::string_view other, const Values&... more) {
        std::initializer_list<FormatArg> list = {FormatArg(n), FormatArg(more)...};
        return Plural(n, one, other, {list.begin(), list.size()});
    }
    static bool One(int64_t n);  // the language speaks of n things as of one
    // One after the other; empty ones are left out.
    static std::string Sentences(std::initializer_list<std::string_view> texts);

    // The player's choice; empty: as the device. Stored at once, in force from the next Init on.
    static std::string Picked();
    static std::string Next();  // the language that the next Init loads
    static void Pick(std::string_view code);
    static std::string Device();
    static std::string NameOf(std::string_view code);
    static bool CJK() { return Lang == "ja" || Lang == "ko" || Lang == "zh-Hant"; }

    // What the fonts must be able to show: every character of the table above U+2000, and from U+0080 to U+2000.
    static std::string Chars();
    static std::string Latin();

    static bool Untranslated(std::string_view shown);  // the English side of an entry that has another text
    static int Count();                                // entries of the table

    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    using Table = std::unordered_map<std::string, std::string, Hash, std::equal_to<>>;
    static Table Load(std::string_view code);
    static Table Parse(std::string_view text);

private:
    static std::string Fill(std::string_view format, std::span<const FormatArg> values);
    static std::string Plural(int64_t n, std::string_view one, std::string_view other,
                              std::span<const FormatArg> values);
};

}  // namespace vantorel
