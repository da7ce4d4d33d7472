#include "Engine/App.h"
#include "Engine/Files.h"
#include "Engine/Store.h"
#include "Runtime/App/Shell/Game.h"

int main() {
    vantorel::Store::Open(vantorel::Files::Data() / "preferences");
    vantorel::Game::SetUp();
    return vantorel::App::Run({});
}
