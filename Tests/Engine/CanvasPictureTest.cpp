// The interface as a player sees it. With PICTURES set to a folder, the sample screen is kept there to be looked at.
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Camera.h"
#include "Engine/Node.h"
#include "Engine/Picture.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/LitScene.h"
#include "Tests/Support/PictureTest.h"
#include "Tests/Support/SampleScreen.h"

using namespace vantorel;
using test::GameDriver;
using test::LitScene;
using test::SampleScreen;

namespace {

class CanvasPictureTest : public test::PictureTest {
protected:
    static Rect& AddBox(Rect& parent, Vec2 corner, Vec2 size, const Color& color,
                        TextureRef texture = Texture::White()) {
        Rect& rect = Rect::Make("box", parent).Place({0, 0}, {0, 0}, corner, size);
        rect.Show<ImageGraphic>(Sprite::Make(std::move(texture)), color);
        return rect;
    }
    static int Red(const Image& picture, int x, int y) { return picture.At(x, y)[0]; }
};

constexpr Color RED(1, 0, 0), GREEN(0, 1, 0), WHITE(1, 1, 1), BLACK(0, 0, 0);

}  // namespace

TEST_F(CanvasPictureTest, ColoursEdgesAndOrderAreExact) {
    GameDriver game({.width = 64, .height = 64, .scene = [] {}});
    auto canvas = Canvas::ForTextures("test", 100, 60);
    TextureRef target = Texture::Target("target", 100, 60, TextureFormat::Srgb8);
    Rect& root = canvas->Root();

    AddBox(root, {10, 10}, {10, 10}, WHITE);
    AddBox(root, {30.5f, 10}, {10, 10}, WHITE);
    AddBox(root, {50, 10}, {10, 10}, WHITE).alpha = 0.5f;
    // Boxes of two textures lie over each other in turn; draws may be joined, the order may not change.
    TextureRef other = Texture::Make("other", 1, 1, {}, std::vector<uint8_t>{255, 255, 255, 255});
    AddBox(root, {70, 10}, {20, 20}, RED);
    AddBox(root, {75, 15}, {20, 20}, GREEN, other);
    Rect& last = AddBox(root, {80, 20}, {8, 8}, RED);
    // Half of a turn, clockwise from the top; and what a mask leaves of a box.
    Rect& half = AddBox(root, {10, 30}, {20, 20}, WHITE);
    half.Get<ImageGraphic>()->kind = ImageGraphic::Kind::Radial;
    half.Get<ImageGraphic>()->fill = 0.5f;
    Rect& mask = Rect::Make("mask", root).Place({0, 0}, {0, 0}, {40, 30}, {20, 20});
    mask.Show<ImageGraphic>(test::RoundedSprite(64, 32, 100, 0), RED);
    mask.masks = true;
    AddBox(mask, {-10, -10}, {40, 40}, WHITE);

    canvas->Draw(target, BLACK);
    Image seen = TakePicture(target);
    for (int x : {10, 19}) EXPECT_EQ(Red(seen, x, 15), 255) << x;
    for (int x : {9, 20}) EXPECT_EQ(Red(seen, x, 15), 0) << x;
    EXPECT_EQ(Red(seen, 15, 9) + Red(seen, 15, 20), 0);
    for (int x : {30, 40}) EXPECT_NEAR(Red(seen, x, 15), 188, 2) << "half a pixel of light, at " << x;
    EXPECT_NEAR(Red(seen, 55, 15), 188, 2);
    EXPECT_EQ(seen.At(73, 13), (Image::Pixel{255, 0, 0, 255}));
    EXPECT_EQ(seen.At(77, 17), (Image::Pixel{0, 255, 0, 255}));
    EXPECT_EQ(seen.At(84, 24), (Image::Pixel{255, 0, 0, 255}));
    EXPECT_EQ(Red(seen, 24, 33), 255);
    EXPECT_EQ(Red(seen, 15, 47), 0);
    EXPECT_EQ(seen.At(50, 40), (Image::Pixel{255, 255, 255, 255}));
    EXPECT_EQ(Red(seen, 41, 31), 0);
    EXPECT_EQ(Red(seen, 35, 40), 0);

    // Only what changed is drawn anew, and nothing is forgotten.
    last.Get<ImageGraphic>()->color = GREEN;
    half.active = false;
    canvas->Draw(target, BLACK);
    seen = TakePicture(target);
    EXPECT_EQ(seen.At(84, 24), (Image::Pixel{0, 255, 0, 255}));
    EXPECT_EQ(Red(seen, 24, 33), 0);
    EXPECT_EQ(Red(seen, 15, 15), 255);
}

// Over a scene that stands still only what changed is drawn, yet each frame looks as if all of it were.
TEST_F(CanvasPictureTest, OverAStillSceneOnlyChangesAreDrawn) {
    GameDriver game({.width = 64, .height = 64, .scene = [] { Node::Make("camera").Add<Camera>().clear = GREEN; }});
    Canvas canvas("test"), above("above", 1);
    canvas.reference = above.reference = {64, 64};
    TextureRef texture = Texture::Make("own", 1, 1, {}, std::vector<uint8_t>{255, 255, 255, 255});
    Rect& still = AddBox(canvas.Root(), {0, 0}, {64, 64}, {1, 1, 1, 0.5f});
    Rect& box = AddBox(canvas.Root(), {10, 10}, {12, 12}, {1, 0, 0, 0.5f}, texture);
    Rect& window = Rect::Make("window", canvas.Root()).Place({0, 0}, {0, 0}, {30, 30}, {16, 16});
    window.clips = true;
    Rect& within = AddBox(window, {2, 2}, {20, 20}, {0, 0, 1, 0.5f});
    AddBox(above.Root(), {16, 16}, {20, 20}, {0, 0, 0, 0.5f});

    const auto frame = [&](Scenery scenery) {
        RenderSettings::scenery = scenery;
        game.Frame();
        return game.Picture();
    };
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"nothing", [] {}},
        {"moves",
         [&] {
             box.position = {30, 12};
         }},
        {"scrolls",
         [&] {
             within.position = {-8, 4};
         }},
        {"clips",
         [&] {
             window.size = {8, 30};
         }},
        {"new pixels",
         [&] {
             texture->SetPixels(std::array<uint8_t, 4>{0, 255, 255, 255});
         }},
        {"goes", [&] { box.active = false; }},
        {"comes",
         [&] {
             AddBox(canvas.Root(), {2, 50}, {8, 8}, WHITE).SetBefore(still);
         }},
        {"a canvas goes", [&] { above.shown = false; }},
    };
    for (const auto& [name, change] : changes) {
        frame(Scenery::Still);
        change();
        const Image seen = frame(Scenery::Still);
        if (name == std::string("nothing")) EXPECT_EQ(Renderer::Last().draws, 0);
        EXPECT_EQ(seen.pixels, frame(Scenery::Renewed).pixels) << name;
    }
    RenderSettings::scenery = Scenery::Live;
}

TEST_F(CanvasPictureTest, LettersAreSharpAtEverySize) {
    GameDriver game({.width = 64, .height = 64, .scene = [] {}});
    auto canvas = Canvas::ForTextures("test", 400, 400);
    TextureRef target = Texture::Target("target", 400, 400, TextureFormat::Srgb8);
    Label& label = Rect::Make("t", canvas->Root()).Show<Label>(FontAsset::Default(), 12.0f, WHITE, "I");
    label.rect.Stretch();
    label.align = Align::Center;
    for (float size : {12.0f, 40.0f, 88.0f, 92.0f, 300.0f}) {
        label.size = size;
        canvas->Draw(target, BLACK);
        Image seen = TakePicture(target);
        int full = 0, between = 0;
        for (int x = 0; x < 400; ++x) {
            int light = Red(seen, x, 200);
            full += light > 250;
            between += light > 5 && light <= 250;
        }
        EXPECT_GE(full + between, 1) << size;
        EXPECT_LE(between, 3) << size;
        if (size > 30) EXPECT_GE(full, between) << size;
    }
}

// What the daily card and the frozen frames of the game do.
TEST_F(CanvasPictureTest, APictureTakenInATapShowsACanvasBuiltInThatTap) {
    LitScene* scene = nullptr;
    GameDriver game({.width = 320, .height = 180, .scene = [&] { scene = &LitScene::Make(); }});
    game.Frames(2);
    Image before = game.Picture();

    Canvas canvas("button");
    canvas.reference = {320, 180};
    Rect& button = Rect::Make("button", canvas.Root());
    button.Stretch();
    button.Show<ImageGraphic>().takesTaps = true;
    Image taken;
    button.MakeButton([&] {
        Canvas fresh("fresh");
        fresh.reference = {320, 180};
        AddBox(fresh.Root(), {0, 0}, {100, 100}, RED);
        TextureRef target = Texture::Target("taken", 320, 180, TextureFormat::Srgb8);
        Renderer::Render(*scene->camera, target);
        fresh.Draw(target);
        taken = TakePicture(target);
    });
    game.Tap({160, 90});
    ASSERT_EQ(taken.width, 320);
    EXPECT_EQ(taken.At(50, 50), (Image::Pixel{255, 0, 0, 255}));
    int same = 0;
    for (int x = 110; x < 320; ++x)
        for (int channel = 0; channel < 3; ++channel)
            same += std::abs(taken.At(x, 120)[channel] - before.At(x, 120)[channel]) < 12;
    EXPECT_GT(same, 560) << "of 630: the same boxes";
}

TEST_F(CanvasPictureTest, TheSampleScreenFitsEveryScreen) {
    GameDriver game({.width = 2400, .height = 1080, .scene = [] { LitScene::Make(); }});
    SampleScreen sample;
    const char* folder = std::getenv("PICTURES");
    for (auto [width, height] : {std::pair(2400, 1080), std::pair(1920, 1080), std::pair(1080, 2400)}) {
        game.Resize(width, height);
        game.Frame();
        sample.Fit();
        game.Frame();
        EXPECT_LT(Renderer::Last().draws, 120);
        if (folder) game.SavePicture(std::string(folder) + "/sample-" + std::to_string(width) + ".png");
    }
    std::array<Vec2, 4> corners = sample.button->rect.Corners();
    game.Tap((corners[0] + corners[2]) * 0.5f);
    EXPECT_EQ(sample.clicks, 1);
}
