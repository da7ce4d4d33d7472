#include "Runtime/App/LocFonts.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "Engine/Scene.h"
#include "Engine/Unicode.h"
#include "Runtime/App/L.h"

namespace vantorel {

namespace {

// The interface's fonts by name, and whether their letters are heavy.
constexpr std::pair<std::string_view, bool> UNDER[] = {
    {"BigShouldersDisplay-Black SDF", true},    {"BigShouldersDisplay-ExtraBold SDF", true},
    {"BigShouldersDisplay-SemiBold SDF", true}, {"Courier10Pitch-Bold SDF", false},
    {"LibreFranklin-SemiBold SDF", false},      {"LibreFranklin-Medium SDF", false},
};

// Families to try, in this order.
constexpr std::pair<std::string_view, std::string_view> SYSTEM[] = {
    {"ja", "Noto Sans CJK JP"}, {"ja", "Hiragino Sans"},       {"ja", "Hiragino Kaku Gothic ProN"},
    {"ko", "Noto Sans CJK KR"}, {"ko", "Apple SD Gothic Neo"}, {"zh-Hant", "Noto Sans CJK TC"},
    {"zh-Hant", "PingFang TC"}, {"zh-Hant", "Heiti TC"},
};

}  // namespace

FontRef LocFonts::Fallback(std::string_view code, bool heavy) {
    static std::map<std::pair<std::string, bool>, FontRef> made;
    auto [entry, isNew] = made.try_emplace({std::string(code), heavy});
    FontRef& font = entry->second;
    if (!isNew) return font;
    for (auto [language, family] : SYSTEM) {
        if (language != code || font) continue;
        const std::string name = "Loc OS " + std::string(family);
        if (heavy) font = FontAsset::FromSystem(name + " Bold", family, "Bold");
        if (!font) font = FontAsset::FromSystem(name, family);
    }
    return font;
}

void LocFonts::Apply(std::string_view code) {
    // What each font fell back to before any language was chosen.
    static std::map<std::weak_ptr<FontAsset>, std::vector<FontRef>, std::owner_less<>> original;
    for (const FontRef& font : FontAsset::All()) {
        auto known =
            std::find_if(std::begin(UNDER), std::end(UNDER), [&](auto& row) { return row.first == font->name; });
        if (known == std::end(UNDER)) continue;
        font->fallbacks = original.try_emplace(font, font->fallbacks).first->second;
        if (FontRef more = Fallback(code, known->second)) font->fallbacks.push_back(more);
    }
}

Task<void> LocFonts::Preload(std::string chars) {
    constexpr int A_FRAME = 24;
    if (!L::CJK()) co_return;
    const SceneToken scene;  // the next one begins anew
    for (bool heavy : {true, false}) {
        FontRef font = Fallback(L::Lang, heavy);
        if (!font) continue;
        for (size_t from = 0, to = 0; from < chars.size(); from = to) {
            for (int i = 0; i < A_FRAME && to < chars.size(); i++) Unicode::Next(chars, to);
            font->AddCharacters(std::string_view(chars).substr(from, to - from));
            if (!co_await Tasks::NextFrame().While(scene)) co_return;
        }
    }
}

}  // namespace vantorel
