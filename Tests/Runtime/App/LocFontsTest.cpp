#include "Runtime/App/LocFonts.h"

#include <gtest/gtest.h>

#include "Runtime/App/L.h"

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
