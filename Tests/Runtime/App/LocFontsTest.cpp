#include "Runtime/App/LocFonts.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/Node.h"
#include "Runtime/App/InterfaceFonts.h"
#include "Runtime/App/L.h"
#include "Tests/Support/Fonts.h"

using namespace vantorel;

TEST(LocFonts, FallbacksComeAndGoWithTheLanguage) {
    if (!LocFonts::Fallback("ja", true) || !LocFonts::Fallback("ko", false)) GTEST_SKIP() << "no such fonts here";
    auto title = FontAsset::FromSystem("BigShouldersDisplay-Black SDF", "Noto Sans CJK JP");
    auto other = FontAsset::FromSystem("Own", "Noto Sans CJK JP");
    title->fallbacks = {other};

    LocFonts::Apply("ja");
    LocFonts::Apply("ko");
    LocFonts::Apply("ja");
    ASSERT_EQ(title->fallbacks.size(), 2u);
    EXPECT_EQ(title->fallbacks[0], other);
    EXPECT_TRUE(title->fallbacks[1]->Has(U'街'));
    EXPECT_TRUE(other->fallbacks.empty());

    LocFonts::Apply("fr");
    EXPECT_EQ(title->fallbacks, std::vector<FontRef>{other});
}

TEST(LocFonts, EveryInterfaceFontHasEveryLanguagesCharacters) {
    if (!LocFonts::Fallback("ja", true)) GTEST_SKIP() << "no such fonts here";
    struct {
        const char* code;
        std::u32string_view characters;
    } languages[] = {
        {"ja", U"街を壊して、"}, {"ko", U"도시를"}, {"zh-Hant", U"摧毀，"}, {"es", U"¡ñ¿"},
        {"pt-BR", U"ãçõ"},       {"de", U"äÖüß„“"}, {"fr", U"éÈœ«»’"},      {"en", U"→街도"},
    };
    for (const std::filesystem::path& folder : test::FontFolders()) {
        const test::Fonts fonts(folder);
        const std::vector<FontRef>& all = InterfaceFonts::All();
        for (const auto& language : languages) {
            LocFonts::Apply(language.code);
            for (const FontRef& font : all)
                for (char32_t c : language.characters)
                    EXPECT_TRUE(font->FaceFor(c)) << font->name << " " << language.code << " " << static_cast<int>(c);
        }
    }
}

TEST(LocFonts, PreloadingDrawsAFewCharactersEachFrame) {
    if (!LocFonts::Fallback("ja", true)) GTEST_SKIP() << "no such fonts here";
    std::string chars;
    for (int i = 0; i < 50; ++i) chars += "街";
    std::string before = std::exchange(L::Lang, "ja");
    const Task<void> preload = LocFonts::Preload(chars);
    int frames = 0;
    for (; !preload.Done() && frames < 100; ++frames) Tasks::Step();
    EXPECT_EQ(frames, 6) << "24, 24 and 2 for each weight";
    L::Lang = before;
}
