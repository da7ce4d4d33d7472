#include "Runtime/App/Shell/Game.h"

#include "Engine/Scene.h"

namespace vantorel {

static void BuildScene() {}

void Game::SetUp() { Scene::Build = BuildScene; }

}  // namespace vantorel
