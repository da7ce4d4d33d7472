// How much room texts take, and how they use the room they have.
#include "Engine/Canvas/Label.h"

#include <gtest/gtest.h>

#include <string>

#include "Engine/Canvas/Canvas.h"
#include "Engine/Text/TextLayout.h"

using namespace vantorel;

namespace {

// GoogleTest builds a new fixture for each test, so settings such as spacing, tags or upper that
// one test leaves behind don't reach the next.
class LabelTest : public testing::Test {
protected:
    LabelTest() { label.rect.Place({0, 0}, {0, 0}, {0, 0}, {200, 100}); }
    // Measures with whatever font, spacing and switches the label has at that moment, and leaves
    // the text in place for later calls.
    float Width(std::string text) {
        label.text = std::move(text);
        return label.PreferredWidth();
    }

    // The canvas has to stand before the label, since members are initialised in this order and
    // the label is made under the canvas's root.
    Canvas canvas{"test"};
    Label& label = Rect::Make("t", canvas.Root()).Show<Label>(FontAsset::Default(), 20.0f);
};

}  // namespace

TEST_F(LabelTest, TagsChangeTheLookAndNotTheWords) {
    float plain = Width("Rampage");
    EXPECT_GT(plain, 40);
    EXPECT_FLOAT_EQ(Width("Ram<color=#ff5040>page</color>"), plain);
    EXPECT_FLOAT_EQ(Width("<alpha=#00>Rampage"), plain);
    EXPECT_FLOAT_EQ(Width("<size=50%>Rampage</size>"), plain / 2);
    EXPECT_FLOAT_EQ(Width("<size=40>Rampage</size>"), plain * 2);
    // The width counts from the label's left edge, so a word that begins at 98 is wider by just
    // that.
    EXPECT_FLOAT_EQ(Width("<pos=98>Rampage"), plain + 98);
    // The widest line decides, and "no" is the shorter of the two.
    EXPECT_FLOAT_EQ(Width("Rampage<br>no"), plain);
    label.spacing = 10;  // a tenth of an em between letters, none after the last
    // Seven letters have six gaps, each 10 hundredths of the size 20, which is 2.
    EXPECT_NEAR(Width("Rampage"), plain + 6 * 2, 0.01f);
    label.spacing = 0;
    label.tags = false;
    // With tags off, the seven characters of the markup take room like letters.
    EXPECT_GT(Width("<b>Rampage</b>"), plain * 1.3f);
}

TEST_F(LabelTest, UnknownAndBrokenTagsAreText) {
    float letters = Width("x");
    // A tag that can't be read has to show, which makes the text wider than the x alone.
    for (const char* text : {"<em>x", "<color=red>x", "<color=#12>x", "<size=>x", "<size=-4>x", "<pos=a>x", "<x", "<",
                             "<>x", "<b x", "1 < 2 > 0x"})
        EXPECT_GT(Width(text), letters) << text;
    // Nothing is compared here: measuring and wrapping merely have to come back from empty text,
    // closing tags without opening ones, bytes that aren't UTF-8 and a huge size.
    for (const char* text : {"", "</color></size></b></nobr>", "\n", "\xff\xfe<\x80>", "\U000F1234", "<size=99999>"})
        label.text = text, label.Preferred(10), label.LineCount();
}

TEST_F(LabelTest, UpperCaseFollowsUnicodeAndLeavesTagsAlone) {
    // The ß becomes two letters, so the five of the first word must measure like the six of
    // GRÖSSE.
    float wanted = Width("GRÖSSE ÉCLAIR");
    label.upper = true;
    EXPECT_FLOAT_EQ(Width("Größe <color=#ff5040>éclair</color>"), wanted);
}

TEST_F(LabelTest, WrapsAtBlanksAndBetweenEastAsianCharacters) {
    label.wrap = true;
    label.font = FontAsset::FromSystem("cjk", "Noto Sans CJK JP");
    // The cases below count on this family's widths; where it isn't installed, the test ends here
    // as failed.
    ASSERT_TRUE(label.font);
    struct {
        const char* text;
        // Multiplied by the size: 5.01 gives 100.2, room for five characters of 20 each, so ten
        // make two lines. The odd hundredth absorbs rounding.
        float em;  // of the room
        int lines;
    } cases[] = {
        {"one two", 30, 1},
        {"one two", 2.4f, 2},
        {"one\ntwo", 30, 2},
        {"<nobr>one two</nobr> six", 4.2f, 2},
        {"街を壊して大きくなれ", 5.01f, 2},
        {"거대해지세요", 3.01f, 2},
        {"壊して、大きく", 3.01f, 3},  // the comma doesn't begin a line
        {"mm mm : mm", 4, 3},          // nor does a colon after a blank
        {"mm 24 s mm", 3.4f, 3},       // a number keeps its unit
        {"unbreakable", 1, 11},        // what fits nowhere is cut anywhere
    };
    for (const auto& one : cases) {
        label.rect.size.x = one.em * label.size;
        label.text = one.text;
        // How many letters share a line depends on their widths, so the last case asks for more
        // than five lines and not for an exact count.
        if (one.lines < 11)
            EXPECT_EQ(label.LineCount(), one.lines) << one.text;
        else
            EXPECT_GT(label.LineCount(), 5) << one.text;
    }
}

TEST_F(LabelTest, FitsByShrinkingOrEndsInDots) {
    const char* text = "Das passt hier nicht hinein";
    float full = Width(text);
    label.rect.size.x = full * 0.7f;
    label.autoSize = true;
    label.smallest = 5;
    // 70 % of the room asks for 70 % of the size: 20 becomes 14.
    EXPECT_NEAR(label.ShownSize(), 14, 0.06f);
    EXPECT_FLOAT_EQ(label.PreferredWidth(), full) << "measured at the full size";
    // Fitting would need 14, but the lower limit wins, even though the text is then too wide.
    label.smallest = 18;
    EXPECT_EQ(label.ShownSize(), 18);
    label.rect.size.x = full + 1;
    EXPECT_EQ(label.ShownSize(), 20);

    TextSource source;
    source.Read(text, *label.font, true, false);
    TextLayout layout;
    // A first pass with ample room tells the height of one line, from which the tight boxes below
    // are made.
    TextBox box{.size = 20, .box = {full, 1000}};
    layout.Place(source, *label.font, box);
    float line = layout.size.y;
    box.ellipsis = true;
    box.box = {full * 0.5f, line * 1.5f};
    layout.Place(source, *label.font, box);
    EXPECT_TRUE(layout.cut);
    EXPECT_LE(layout.size.x, full * 0.5f);
    // The cut may waste at most a fifth of the room, so the dots have to follow as many letters as
    // fit.
    EXPECT_GT(layout.size.x, full * 0.4f);
    box.wrap = true;
    box.box.y = line * 2.5f;
    layout.Place(source, *label.font, box);
    EXPECT_EQ(layout.lines, 2);
    // Breaking at blanks may leave too little room for everything, but a cut text must keep at
    // least 15 letters over its two lines.
    EXPECT_FALSE(layout.cut && layout.letters.size() < 15);
}

TEST(FontAsset, OnlyTheExactFamilyCounts) {
    // An unknown family gives null instead of some substitute font.
    EXPECT_EQ(FontAsset::FromSystem("none", "No Such Family"), nullptr);
    EXPECT_EQ(FontAsset::FromFiles("none", {"/no/such/file.woff"}), nullptr);
    FontRef japanese = FontAsset::FromSystem("cjk", "Noto Sans CJK JP");
    ASSERT_TRUE(japanese);
    EXPECT_TRUE(japanese->AddCharacters("街を"));
    // False tells that the font has no glyph for a character of the text.
    EXPECT_FALSE(japanese->AddCharacters("\U000F1234"));
}
