#include "Runtime/App/LocFonts.h"

#include <algorithm>
#include <map>
#include <memory>
#include <utility>

#include "Engine/App.h"
#include "Engine/Unicode.h"
#include "Runtime/App/L.h"

namespace vantorel {

namespace {

struct Original {
    std::weak_ptr<FontAsset> font;
    std::vector<FontRef> fallbacks;
};
std::vector<Original> originals;
std::map<std::string, FontRef> made;
FontRef osFont;
std::string osFor;

const std::vector<FontRef>& OriginalOf(const FontRef& font) {
    for (const Original& known : originals)
        if (known.font.lock() == font) return known.fallbacks;
    return originals.emplace_back(Original{font, font->fallbacks}).fallbacks;
}

}  // namespace

const std::vector<std::string>& LocFonts::OS(std::string_view code) {
    static const std::map<std::string, std::vector<std::string>, std::less<>> families = {
        {"ja", {"Noto Sans CJK JP", "Hiragino Sans", "Hiragino Kaku Gothic ProN"}},
        {"ko", {"Noto Sans CJK KR", "Apple SD Gothic Neo"}},
        {"zh-Hant", {"Noto Sans CJK TC", "PingFang TC", "Heiti TC"}},
    };
    static const std::vector<std::string> none;
    auto found = families.find(code);
    return found == families.end() ? none : found->second;
}

FontRef LocFonts::Asset(std::string_view code, std::string_view weight) {
    if (OS(code).empty()) return nullptr;
    std::string key = std::string(code) + "-" + std::string(weight);
    FontRef& font = made[key];
    if (!font) font = FontAsset::FromSystem(key, OS(code).front(), weight == "heavy" ? "Bold" : "Regular");
    return font;
}

FontRef LocFonts::OsFont(std::string_view code) {
    if (osFor == code) return osFont;
    osFor = code;
    osFont = nullptr;
    for (const std::string& family : OS(code))
        if ((osFont = FontAsset::FromSystem("Loc OS " + family, family))) break;
    return osFont;
}

void LocFonts::Apply(std::string_view code) {
    static const bool hooked = [] {
        App::Quitting += Restore;
        return true;
    }();
    (void)hooked;
    FontRef system = OsFont(code);
    for (const FontRef& font : FontAsset::All()) {
        auto under = std::find_if(std::begin(UNDER), std::end(UNDER), [&](auto& u) { return u.font == font->name; });
        if (under == std::end(UNDER)) continue;
        std::vector<FontRef> fallbacks = OriginalOf(font);
        if (FontRef own = Asset(code, under->weight)) fallbacks.push_back(std::move(own));
        if (system) fallbacks.push_back(system);
        font->fallbacks = std::move(fallbacks);
    }
}

void LocFonts::Restore() {
    for (const Original& known : originals)
        if (FontRef font = known.font.lock()) font->fallbacks = known.fallbacks;
}

Routine LocFonts::Preload(std::string chars) {
    if (chars.empty() || !L::CJK()) co_return;
    std::string code = L::Lang;
    for (std::string_view weight : {"heavy", "text"}) {
        FontRef font = Asset(code, weight);
        if (!font) continue;
        for (size_t at = 0; at < chars.size();) {
            size_t from = at;
            for (int i = 0; i < 24 && at < chars.size(); ++i) Unicode::Next(chars, at);
            font->AddCharacters(std::string_view(chars).substr(from, at - from));
            co_await NextFrame();
        }
    }
}

}  // namespace vantorel
