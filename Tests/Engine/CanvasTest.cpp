// Where the interface's rectangles lie, and what the player's fingers do with them.
#include "Engine/Canvas/Canvas.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Label.h"
#include "Engine/Canvas/Pointer.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Screen.h"

using namespace vantorel;

namespace {

// A canvas whose units are the pixels of a screen of 800 x 400.
class CanvasTest : public testing::Test {
protected:
    CanvasTest() {
        Screen::Width = 800;
        Screen::Height = 400;
        canvas.reference = {800, 400};
        Input::Reset();
        Pointers::Cancel();
        Clock::UnscaledStep = 0.02f;
        Pause();
    }
    ~CanvasTest() override {
        Input::Reset();
        Pointers::Cancel();
        Screen::Width = 1280;
        Screen::Height = 720;
    }

    // A target for taps with its lower left corner there.
    static Rect& Target(const char* name, Rect& parent, Vec2 corner, Vec2 size) {
        Rect& rect = Rect::Make(name, parent).Place({0, 0}, {0, 0}, corner, size);
        rect.Show<ImageGraphic>(nullptr, Color(0, 0, 0, 0)).takesTaps = true;
        return rect;
    }
    Rect& AddButton(const char* name, Rect& parent, Vec2 corner, Vec2 size) {
        Rect& rect = Target(name, parent, corner, size);
        rect.MakeButton([this, name] { log += std::string(name) + " "; });
        return rect;
    }
    void Touch(int id, TouchPhase phase, Vec2 at) {
        Input::FeedTouch(id, phase, at);
        Frame();
    }
    static void Frame() {
        Input::BeginFrame();
        Pointers::Step();
    }
    static void Pause() {  // what is tapped then is no second tap
        for (int i = 0; i < 12; ++i) Frame();
    }
    std::string Tap(Vec2 at) {
        log.clear();
        Touch(1, TouchPhase::Down, at);
        Touch(1, TouchPhase::Up, at);
        Frame();
        return log;
    }

    Canvas canvas{"test"};
    std::string log;
};

void ExpectPoint(Vec2 point, Vec2 wanted) {
    EXPECT_NEAR(point.x, wanted.x, 0.01f);
    EXPECT_NEAR(point.y, wanted.y, 0.01f);
}

}  // namespace

TEST_F(CanvasTest, UnitsFollowTheScreen) {
    struct {
        int width, height;
        Vec2 reference;
        float match;
        Vec2 units;
    } cases[] = {
        {2400, 1080, {844, 390}, 1, {866.67f, 390}},
        {1920, 1080, {750, 421.875f}, 1, {750, 421.875f}},
        {1080, 2400, {390, 844}, 0, {390, 866.67f}},
        {800, 400, {400, 400}, 0.5f, {565.69f, 282.84f}},
    };
    for (const auto& one : cases) {
        Screen::Width = one.width;
        Screen::Height = one.height;
        canvas.reference = one.reference;
        canvas.match = one.match;
        ExpectPoint(canvas.Size(), one.units);
        ExpectPoint(canvas.Root().Corners()[2], {one.width, one.height});
    }
}

TEST_F(CanvasTest, AnchorsPivotsTurnsAndScalesPlaceARectangle) {
    Rect& half = Rect::Make("half", canvas.Root());
    half.anchorMin = {0.5f, 0};
    half.anchorMax = {1, 1};
    half.SetInsets({10, 20, 30, 40});
    EXPECT_EQ(half.Insets(), (Margins{10, 20, 30, 40}));
    ExpectPoint(half.Size(), {370, 330});
    ExpectPoint(half.Corners()[0], {410, 40});

    Rect& corner = Rect::Make("corner", half).Place({1, 1}, {1, 1}, {-5, -5}, {40, 20});
    ExpectPoint(corner.Corners()[0], {735, 345});
    corner.degrees = 90;  // about its upper right corner, counter-clockwise
    ExpectPoint(corner.Corners()[0], {795, 325});
    corner.scale = {2, 2};
    ExpectPoint(corner.Corners()[0], {815, 285});
    ExpectPoint(corner.WorldScale(), {2, 2});
    ExpectPoint(corner.FromScreen({815, 285}), {-40, -20});
    ExpectPoint(half.From(corner, {-40, -20}), half.FromScreen({815, 285}));

    Rect& twin = Rect::Make("twin", half);
    twin.SetFirst();
    corner.SetBefore(twin);
    EXPECT_EQ(corner.SiblingIndex(), 0u);
    corner.SetLast();
    EXPECT_EQ(twin.SiblingIndex(), 0u);
    EXPECT_EQ(half.Child("corner"), &corner);
    half.active = false;
    EXPECT_FALSE(corner.Visible());
}

TEST_F(CanvasTest, AColumnStacksItsRowsAndFitsThem) {
    Rect& card = Rect::Make("card", canvas.Root()).Place({0, 0}, {0, 0}, {30, 22}, {200, 300});
    card.column = std::make_unique<VerticalGroup>(VerticalGroup{9, {10, 20, 5, 7}, Align::BottomLeft});
    card.fitsHeight = true;
    Rect& box = Rect::Make("box", card);
    box.preferredHeight = 46;
    Rect& backing = Rect::Make("fill", card);
    backing.Stretch();
    backing.ignoresLayout = true;
    Label& text = Rect::Make("row", card).Show<Label>(nullptr, 20.0f);
    text.text = "one line";
    text.wrap = true;
    Rect& hidden = Rect::Make("hidden", card);
    hidden.preferredHeight = 100;
    hidden.active = false;

    card.LayOut();
    float line = text.Preferred(0).y;
    EXPECT_GT(line, 20);
    EXPECT_NEAR(card.Size().y, 5 + 46 + 9 + line + 7, 0.01f);
    ExpectPoint(box.Size(), {170, 46});
    ExpectPoint(box.Corners()[1], {40, 22 + card.Size().y - 5});
    ExpectPoint(text.rect.Corners()[0], {40, 29});
    ExpectPoint(backing.Size(), card.Size());

    // Sizes are right in the very frame in which a text is set.
    text.text = "several lines of text in a column that is narrow";
    hidden.active = true;
    card.LayOut();
    int lines = text.LineCount();
    EXPECT_GT(lines, 1);
    EXPECT_NEAR(text.rect.Size().y, text.Preferred(170).y, 0.01f);
    EXPECT_NEAR(card.Size().y, 5 + 46 + 9 + text.rect.Size().y + 9 + 100 + 7, 0.01f);
}

TEST_F(CanvasTest, ATapGoesToTheTopmostTargetAndUpToItsButton) {
    Rect& root = canvas.Root();
    AddButton("below", root, {0, 0}, {200, 100});
    Rect& plate = AddButton("plate", root, {100, 0}, {200, 100});
    Target("icon", plate, {0, 0}, {20, 20});
    Rect::Make("text", plate).Place({0, 0}, {0, 0}, {0, 0}, {400, 400}).Show<Label>(nullptr, 12.0f).text = "text";

    EXPECT_EQ(Tap({50, 50}), "below ");
    EXPECT_EQ(Tap({150, 50}), "plate ");
    EXPECT_EQ(Tap({110, 10}), "plate ") << "the icon has no button of its own";
    EXPECT_EQ(Tap({400, 300}), "") << "texts take no taps";
    std::vector<Rect*> hits;
    Pointers::All({110, 10}, hits);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_EQ(hits[0]->name + hits[1]->name + hits[2]->name, "iconplatebelow");

    plate.SetFirst();
    EXPECT_EQ(Tap({150, 50}), "below ");
    plate.SetLast();
    plate.takesTaps = false;
    EXPECT_EQ(Tap({150, 50}), "below ");
    plate.takesTaps = true;
    plate.button->interactable = false;
    EXPECT_EQ(Tap({150, 50}), "") << "a disabled button still covers what lies beneath";

    Canvas above("above", 5);
    above.reference = {800, 400};
    AddButton("card", above.Root(), {0, 0}, {800, 400});
    EXPECT_EQ(Tap({50, 50}), "card ");
    EXPECT_EQ(Tap({50, 50}), "card ");
    above.shown = false;
    EXPECT_EQ(Tap({50, 50}), "") << "the second tap of two was meant for the card";
    Pause();
    EXPECT_EQ(Tap({50, 50}), "below ");
}

TEST_F(CanvasTest, OnlyAPressAndAReleaseOnOneButtonAreAClick) {
    AddButton("a", canvas.Root(), {0, 0}, {100, 100});
    AddButton("b", canvas.Root(), {100, 0}, {100, 100});
    Touch(1, TouchPhase::Down, {50, 50});
    Touch(1, TouchPhase::Up, {150, 50});
    Touch(1, TouchPhase::Down, {50, 50});
    Touch(1, TouchPhase::Cancelled, {50, 50});
    EXPECT_EQ(log, "");

    // Two fingers at once, each with its own press; and the mouse.
    Touch(1, TouchPhase::Down, {50, 50});
    Touch(2, TouchPhase::Down, {150, 50});
    Touch(1, TouchPhase::Up, {60, 50});
    EXPECT_EQ(log, "a ");
    Touch(2, TouchPhase::Up, {150, 50});
    EXPECT_EQ(log, "a b ");
    Input::FeedMouse({50, 50});
    Input::FeedButton(MouseButton::Left, true);
    Frame();
    Input::FeedButton(MouseButton::Left, false);
    Frame();
    EXPECT_EQ(log, "a b a ");
}

TEST_F(CanvasTest, AButtonThatMovesAwayBelowTheFingerIsPressed) {
    Rect& town = AddButton("town", canvas.Root(), {0, 0}, {40, 40});
    Target("card", canvas.Root(), {200, 0}, {100, 100});
    Touch(1, TouchPhase::Down, {20, 20});
    town.position.x = 100;
    Touch(1, TouchPhase::Up, {20, 20});
    EXPECT_EQ(log, "town ");
    Touch(1, TouchPhase::Down, {120, 20});
    town.position.x = 200;
    Touch(1, TouchPhase::Up, {120, 20});
    EXPECT_EQ(log, "town ") << "the card covers it by now";
}

TEST_F(CanvasTest, AClickMayTakeDownWhatWasClicked) {
    Rect& card = Target("card", canvas.Root(), {0, 0}, {100, 100});
    RectRef held = &card;
    Rect& close = AddButton("close", card, {0, 0}, {50, 50});
    close.button->onClick = [&] {
        card.Destroy();
        log += "closed";
    };
    EXPECT_EQ(Tap({20, 20}), "closed");
    EXPECT_FALSE(held);
    EXPECT_EQ(Tap({20, 20}), "");
}

TEST_F(CanvasTest, ADragBeginsAfterTenPixelsAndIsNoClick) {
    Rect& map = Target("map", canvas.Root(), {0, 0}, {400, 400});
    AddButton("town", map, {0, 0}, {100, 100});
    DragHandlers& drag = map.MakeDraggable();
    Vec2 moved(0);
    drag.onBegin = [&](const PointerEvent& e) { log += "begin" + std::to_string(e.id) + " "; };
    drag.onDrag = [&](const PointerEvent& e) { moved += e.delta; };
    drag.onEnd = [&](const PointerEvent& e) {
        log += "end" + std::to_string(static_cast<int>(e.position.x - e.pressedAt.x));
    };
    drag.onScroll = [&](Vec2 notches) { log += "wheel" + std::to_string(static_cast<int>(notches.y)); };

    Touch(1, TouchPhase::Down, {50, 50});
    Touch(1, TouchPhase::Move, {58, 50});
    Touch(1, TouchPhase::Up, {58, 50});
    EXPECT_EQ(log, "town ");
    log.clear();
    Touch(3, TouchPhase::Down, {50, 50});
    Touch(3, TouchPhase::Move, {58, 50});
    Touch(3, TouchPhase::Move, {70, 50});
    Touch(3, TouchPhase::Move, {75, 53});
    Touch(3, TouchPhase::Up, {52, 50});  // back over the button
    EXPECT_EQ(log, "begin3 end2");
    ExpectPoint(moved, {-6, 0});

    log.clear();
    Input::FeedMouse({50, 50});
    Input::FeedWheel({0, 2});
    Frame();
    EXPECT_EQ(log, "wheel2");

    // Who only wants the wheel leaves the click alone.
    log.clear();
    drag.onBegin = drag.onDrag = drag.onEnd = nullptr;
    Touch(1, TouchPhase::Down, {20, 50});
    Touch(1, TouchPhase::Move, {60, 50});
    Touch(1, TouchPhase::Up, {60, 50});
    EXPECT_EQ(log, "town ");
}

TEST_F(CanvasTest, AScrollerRollsOutAndStopsAtItsEnds) {
    Rect& view = Target("view", canvas.Root(), {100, 0}, {200, 100});
    view.clips = true;
    Rect& strip = Rect::Make("strip", view).Place({0, 1}, {0, 1}, {0, 0}, {1000, 100});
    view.MakeScroller(strip);
    AddButton("first", strip, {0, 0}, {50, 100});
    AddButton("sixth", strip, {250, 0}, {50, 100});
    EXPECT_EQ(Tap({120, 50}), "first ");
    EXPECT_EQ(Tap({360, 50}), "") << "outside of the view";

    Touch(1, TouchPhase::Down, {200, 50});
    for (int i = 1; i <= 8; ++i) Touch(1, TouchPhase::Move, {200 - 15 * i, 50});
    EXPECT_NEAR(strip.position.x, -120, 0.01f);
    Touch(1, TouchPhase::Up, {80, 50});
    for (int i = 0; i < 200; ++i) Frame();
    EXPECT_LT(strip.position.x, -200) << "it had speed";
    float rest = strip.position.x;
    Frame();
    EXPECT_EQ(strip.position.x, rest);

    for (float way : {-500.0f, 900.0f}) {
        for (int i = 0; i < 3; ++i) {
            Touch(1, TouchPhase::Down, {200, 50});
            Touch(1, TouchPhase::Move, {200 + way, 50});
            Touch(1, TouchPhase::Up, {200 + way, 50});
        }
        EXPECT_NEAR(strip.position.x, way < 0 ? -800 : 0, 0.01f);
    }
}
