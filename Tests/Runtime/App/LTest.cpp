#include "Runtime/App/L.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "Engine/Resources.h"
#include "Engine/Store.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

namespace {

// A French table of this test's own, in force while the object lives.
class French {
public:
    explicit French(const std::string& table) {
        std::filesystem::create_directories(folder_.path / "Loc");
        std::ofstream(folder_.path / "Loc/fr.txt") << table;
        Resources::AddFolder(folder_.path);
        L::Init("fr");
    }
    ~French() { L::Init("en"); }

private:
    test::TempFolder folder_;
};

}  // namespace

TEST(L, ReadsTables) {
    L::Table t = L::Parse(
        "# comment\tnone\nHello\tBonjour\r\nEmpty\t\r\n\tno key\nno "
        "tab\nTwo\\nlines\ta\\tb\\\\c\nHello\tSalut\n#{0}\tn° {0}");
    EXPECT_EQ(t.size(), 3u);
    EXPECT_EQ(t["Hello"], "Salut");
    EXPECT_EQ(t["Two\nlines"], "a\tb\\c");
    EXPECT_EQ(t["#{0}"], "n° {0}");
}

TEST(L, TranslatesAndFallsBackToEnglish) {
    French table(
        "Play\tJouer\nverb::Light\tAllumer\n{0} stars of {1}\t{1} étoiles, dont {0}\nBroken {0}\tCassé {7\n"
        "{0} city|{0} cities\t{0} ville|{0} villes\n{0} sheep|{0} sheep\t{0} moutons\nOne {0}|Many {0}\tUn {|Des {\n");
    EXPECT_EQ(L::T("Play"), "Jouer");
    EXPECT_EQ(L::T("Quit"), "Quit");
    EXPECT_EQ(L::Tc("verb", "Light"), "Allumer");
    EXPECT_EQ(L::Tc("noun", "Play"), "Play");
    EXPECT_EQ(L::F("{0} stars of {1}", 2, 3), "3 étoiles, dont 2");
    EXPECT_EQ(L::F("Broken {0}", 5), "Broken 5");
    EXPECT_EQ(L::P(0, "{0} city", "{0} cities"), "0 ville");
    EXPECT_EQ(L::P(2, "{0} city", "{0} cities"), "2 villes");
    EXPECT_EQ(L::P(1, "{0} sheep", "{0} sheep"), "1 moutons");
    EXPECT_EQ(L::P(3, "One {0}", "Many {0}"), "Many 3");
    EXPECT_TRUE(L::Untranslated("Play"));
    EXPECT_FALSE(L::Untranslated("Jouer"));
    EXPECT_EQ(L::Latin(), "é");
    EXPECT_EQ(L::Chars(), "");
}

TEST(L, ChoosesTheLanguage) {
    struct {
        const char *locale, *code;
    } cases[] = {{"fr_CA.UTF-8", "fr"},
                 {"pt_PT", "pt-BR"},
                 {"zh_TW.UTF-8", "zh-Hant"},
                 {"zh_Hant_HK", "zh-Hant"},
                 {"zh_CN", "en"},
                 {"C", "en"},
                 {"ja", "ja"},
                 {"nl_NL", "en"}};
    for (auto& c : cases) {
        setenv("LC_ALL", c.locale, 1);
        EXPECT_EQ(L::Device(), c.code) << c.locale;
    }
    setenv("LC_ALL", "de_AT.UTF-8", 1);
    L::Pick("ja");
    L::Init();
    EXPECT_EQ(L::Lang, "ja");
    EXPECT_TRUE(L::CJK());
    L::Pick("tlh");  // no such language: the device's
    L::Init();
    EXPECT_EQ(L::Lang, "de");
    unsetenv("LC_ALL");
    Store::Close();
    L::Init("en");
}
