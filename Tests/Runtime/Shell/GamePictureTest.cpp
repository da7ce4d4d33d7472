#include <gtest/gtest.h>

#include <set>

#include "Engine/Node.h"
#include "Engine/Scene.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Shell/GameMain.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

// The game as a player starts it: a smooth sky above, a city full of detail below.
TEST(GamePicture, ShowsACityUnderTheSky) {
    test::GameDriver game({.width = 320, .height = 180});
    game.Frame();
    Hud::live->canvas.shown = false;
    game.Frames(4);
    auto* shell = Scene::Root().Find("Game")->Get<GameMain>();
    shell->autoStep = false;  // the camera stays where it is put
    shell->cam->GetNode().SetPose({-95, 62, 205}, M3::EulerYXZ(0.1f, 2.65f, 0));
    game.Frame();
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
    const size_t city = colours(30, 90), sky = colours(168, 180);
    EXPECT_GT(city, 50u);
    EXPECT_LT(sky * 2, city);

    game.Resize(90, 160);
    game.Frame();
    EXPECT_EQ(game.Picture().height, 160);
}
