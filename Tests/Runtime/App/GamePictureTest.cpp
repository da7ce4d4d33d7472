#include <gtest/gtest.h>

#include <set>

#include "Runtime/Hud/Hud.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

// The game as a player starts it: a smooth sky above, a city full of detail below.
TEST(GamePicture, ShowsACityUnderTheSky) {
    test::GameDriver game({.width = 320, .height = 180});
    game.Frame();
    Hud::live->canvas.shown = false;
    game.Frames(5);
    Image picture = game.Picture();
    ASSERT_EQ(picture.height, 180);
    auto colours = [&](int fromRow, int toRow) {
        std::set<int> seen;
        for (int y = fromRow; y < toRow; ++y)
            for (int x = 0; x < picture.width; ++x) {
                Image::Pixel pixel = picture.At(x, y);
                seen.insert(pixel[0] >> 4 << 8 | pixel[1] >> 4 << 4 | pixel[2] >> 4);
            }
        return seen.size();
    };
    EXPECT_GT(colours(30, 90), 50u);
    EXPECT_LT(colours(168, 180), 15u);

    game.Resize(90, 160);
    game.Frame();
    EXPECT_EQ(game.Picture().height, 160);
}
