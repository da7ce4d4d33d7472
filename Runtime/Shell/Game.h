// What makes the engine this game.
#pragma once

namespace vantorel {

struct Game {
    // Before App::Start: registers the launch hooks and says how the scene is built.
    static void SetUp();
};

}  // namespace vantorel
