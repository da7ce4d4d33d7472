#include <gtest/gtest.h>

#include "Engine/Input.h"
#include "Engine/Screen.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Kit/HudKit.h"

using namespace vantorel;

namespace {

class HudKitTest : public testing::Test {
protected:
    HudKitTest() {
        Screen::Width = 1280;
        Screen::Height = 720;
    }
    ~HudKitTest() override { L::Lang = "en"; }

    HudKit kit{nullptr};
};

}  // namespace

TEST_F(HudKitTest, ARowLeavesOutHiddenButtonsAndShrinksAsAWholeWithoutRoom) {
    Rect& column = HudKit::Column(*kit.root, "card", 9);
    column.size.x = 400;
    Rect& row = HudKit::Box(column, "btns", 46);
    HudKit::RowButton buttons[3];
    for (auto& b : buttons) b = kit.RowBtn(row, "Rise again", false, {});
    buttons[1].node->active = false;
    HudKit::LayRow(buttons);
    EXPECT_FLOAT_EQ(buttons[2].node->position.x, buttons[0].node->size.x + 10);
    EXPECT_EQ(row.scale, Vec2(1));

    column.size.x = 100;
    HudKit::LayRow(buttons);
    const float width = buttons[2].node->position.x + buttons[2].node->size.x;
    EXPECT_NEAR(row.scale.x * width, 100, 0.01f);
    EXPECT_EQ(row.pivot, HudKit::BL);
}

TEST_F(HudKitTest, TextsShrinkAndTranslatedOnesHaveRoomForAccents) {
    Rect& r = Rect::Make("t", *kit.root).Place(HudKit::TL, HudKit::TL, {0, 0}, {60, 20});
    Label& t = HudKit::Txt(r, nullptr, 20, HudKit::Ink, "Einstellungen");
    HudKit::Fit(t, 0.6f);
    EXPECT_FLOAT_EQ(t.smallest, 12);
    EXPECT_LT(t.ShownSize(), 20);
    EXPECT_FLOAT_EQ(r.size.y, 20);
    L::Lang = "de";
    HudKit::Fit(t, 0.6f);
    EXPECT_FLOAT_EQ(r.size.y, 26.4f);
}

TEST_F(HudKitTest, StampsPutTheAmountOnALineOfItsOwn) {
    EXPECT_EQ(HudKit::StampText("Leveled", "#fff"), "Leveled");
    EXPECT_EQ(HudKit::StampText("Tower <em>+$4M</em>", "#9cf3ff"),
              "<size=62%>Tower</size>\n<color=#9cf3ff>+$4M</color>");
    EXPECT_EQ(HudKit::StampText("<em>+$4M</em>", "#9cf3ff"), "<color=#9cf3ff>+$4M</color>");
}

TEST_F(HudKitTest, BarsGlideFromWhatTheyShow) {
    HudKit::FillTw bar;
    EXPECT_FLOAT_EQ(HudKit::Tw(bar, 0, 0.06f), 0);
    EXPECT_FLOAT_EQ(HudKit::Tw(bar, 1, 0.06f), 0.5f);
    EXPECT_FLOAT_EQ(HudKit::Tw(bar, 0, 0.06f), 0.25f);
    EXPECT_FLOAT_EQ(HudKit::Tw(bar, 0, 0.06f), 0);
}

TEST_F(HudKitTest, NothingUnderACardCanBePressed) {
    Rect& below = Rect::Make("below", *kit.root).Place(HudKit::MID, HudKit::MID, {0, 0}, {100, 100});
    HudKit::Img(below, HudKit::white, HudKit::White, false, true);
    EXPECT_EQ(Pointers::Top({640, 360}), &below);
    Rect* inner = nullptr;
    Rect& card = kit.Card("card", inner);
    EXPECT_TRUE(Pointers::Top({640, 360})->IsWithin(card));
}
