#include "Runtime/App/L.h"

#include <algorithm>
#include <cstdlib>
#include <set>

#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Engine/Unicode.h"
#include "Runtime/App/LocFonts.h"

namespace vantorel {

namespace {

constexpr std::string_view PREF = "vantorel.lang";

L::Table table;

const std::string* Entry(std::string_view key) {
    auto found = table.find(key);
    return found == table.end() ? nullptr : &found->second;
}

std::string Unescape(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        char c = text[i];
        if (c == '\\' && i + 1 < text.size()) {
            c = text[++i];
            if (c == 'n') c = '\n';
            if (c == 't') c = '\t';
        }
        plain += c;
    }
    return plain;
}

// The distinct characters of all translations from `first` to `last`, in their order.
std::string CharsBetween(char32_t first, char32_t last) {
    std::set<char32_t> chars;
    for (const auto& [key, value] : table)
        for (size_t at = 0; at < value.size();)
            if (char32_t c = Unicode::Next(value, at); c >= first && c <= last) chars.insert(c);
    std::string all;
    for (char32_t c : chars) Unicode::Append(all, c);
    return all;
}

bool Offered(std::string_view code) { return std::find(L::CODES.begin(), L::CODES.end(), code) != L::CODES.end(); }

}  // namespace

std::string L::Next() {
    const std::string picked = Picked();
    return Offered(picked) ? picked : Device();
}

void L::Init(std::string_view force) {
    std::string code = force.empty() ? Next() : std::string(force);
    if (!Offered(code)) code = Device();
    Lang = code;
    table = Load(code);
    Ready = true;
    LocFonts::Apply(code);
}

std::string L::T(std::string_view en) {
    const std::string* found = Entry(en);
    return found ? *found : std::string(en);
}

std::string L::Tc(std::string_view context, std::string_view en) {
    const std::string* found = table.empty() ? nullptr : Entry(std::string(context).append("::").append(en));
    return found ? *found : std::string(en);
}

// A translation may be broken, and then the English text stands in; an English one may not.
std::string L::Fill(std::string_view format, std::span<const FormatArg> values) {
    if (const std::string* found = Entry(format))
        if (auto text = TryFormat(*found, values)) return *text;
    return Format(format, values);
}

std::string L::Plural(int64_t n, std::string_view one, std::string_view other, std::span<const FormatArg> values) {
    const std::string* found = table.empty() ? nullptr : Entry(std::string(one).append("|").append(other));
    if (found) {
        std::string_view format = *found;
        size_t bar = format.find('|');
        if (bar != format.npos) format = One(n) ? format.substr(0, bar) : format.substr(bar + 1);
        if (auto text = TryFormat(format, values)) return *text;
    }
    return Format(n == 1 ? one : other, values);
}

std::string L::Sentences(std::initializer_list<std::string_view> texts) {
    std::string all;
    for (std::string_view text : texts) {
        const bool gap = all.empty() || text.empty() || all.ends_with("。");  // which is as wide as a letter
        all.append(gap ? "" : " ").append(text);
    }
    return all;
}

bool L::One(int64_t n) { return n == 1 || (n == 0 && (Lang == "pt-BR" || Lang == "fr")); }

std::string L::Picked() { return Store::Text(PREF); }

void L::Pick(std::string_view code) {
    Store::SetText(PREF, code);
    Store::Save();
}

std::string L::NameOf(std::string_view code) {
    auto found = std::find(CODES.begin(), CODES.end(), code);
    return found == CODES.end() ? std::string(code) : NAMES[found - CODES.begin()];
}

// The locale of the environment: "pt_BR.UTF-8", "zh_TW", "C".
std::string L::Device() {
    std::string_view locale;
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        locale = value;
        break;
    }
    std::string_view language = locale.substr(0, locale.find_first_of("_-.@"));
    for (const char* code : {"fr", "de", "ja", "ko", "es"})
        if (language == code) return code;
    if (language == "pt") return "pt-BR";
    if (language == "zh")
        for (const char* traditional : {"TW", "HK", "Hant"})
            if (locale.find(traditional) != locale.npos) return "zh-Hant";
    return "en";
}

std::string L::Chars() { return CharsBetween(0x2001, 0x10FFFF); }
std::string L::Latin() { return CharsBetween(0x80, 0x2000); }

bool L::Untranslated(std::string_view shown) {
    const std::string* found = Entry(shown);
    return found && *found != shown;
}

int L::Count() { return static_cast<int>(table.size()); }

L::Table L::Load(std::string_view code) {
    if (code == "en") return {};
    if (auto text = Resources::Text(std::string("Loc/").append(code))) return Parse(*text);
    Log::Error(std::string("L: no table for ").append(code));
    return {};
}

// A line is the English text, a tab, the translation; "# " begins a comment.
L::Table L::Parse(std::string_view text) {
    Table entries;
    for (std::string_view line : Split(text, '\n')) {
        size_t tab = line.find('\t');
        if (line.starts_with("# ") || tab == line.npos || tab == 0) continue;
        std::string_view value = line.substr(tab + 1);
        while (value.ends_with('\r')) value.remove_suffix(1);
        if (!value.empty()) entries.insert_or_assign(Unescape(line.substr(0, tab)), Unescape(value));
    }
    return entries;
}

}  // namespace vantorel
