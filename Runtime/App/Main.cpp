#include "Engine/App.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Runtime/App/Shell/Game.h"

int main() {
    if (!vantorel::Store::Open(vantorel::Files::Data() / "preferences")) {
        vantorel::Log::Error("Vantorel can't save its progress, so it doesn't start");
        return 1;
    }
    vantorel::Game::SetUp();
    return vantorel::App::Run({});
}
