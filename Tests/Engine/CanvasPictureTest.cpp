// The interface as a player sees it.
#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <string>

#include "Engine/RenderSettings.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/LitScene.h"
#include "Tests/Support/SampleScreen.h"

using namespace vantorel;
using test::GameDriver;
using test::LitScene;
using test::SampleScreen;

TEST(CanvasPicture, SampleScreen) {
    RenderSettings::samples = 1;
    GameDriver game({.width = 2400, .height = 1080, .scene = [] { LitScene::Make(); }});
    SampleScreen sample;
    const char* folder = std::getenv("PICTURES");
    for (auto [width, height] : {std::pair(2400, 1080), std::pair(1920, 1080), std::pair(1080, 2400)}) {
        game.Resize(width, height);
        game.Frame();
        sample.Fit();
        game.Frame();
        if (folder) game.SavePicture(std::string(folder) + "/sample-" + std::to_string(width) + ".png");
    }
}
