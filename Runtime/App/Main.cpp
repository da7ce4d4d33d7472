#include "Engine/App.h"
#include "Runtime/App/Shell/Game.h"

int main() {
    vantorel::Game::SetUp();
    return vantorel::App::Run({});
}
