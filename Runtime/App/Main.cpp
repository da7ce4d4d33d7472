#include "Engine/App.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Runtime/App/Shell/Game.h"
#include "Runtime/DevTools/DevTools.h"

int main(int count, char** arguments) {
    vantorel::AppOptions options;
    if (count > 1) {
        // Their progress stays in memory: the player's isn't touched.
        if (const auto ended = vantorel::DevTools::Begin({arguments + 1, arguments + count}, options)) return *ended;
    } else if (!vantorel::Store::Open(vantorel::Files::Data() / "preferences")) {
        vantorel::Log::Error("Vantorel can't save its progress, so it doesn't start");
        return 1;
    }
    vantorel::Game::SetUp();
    return vantorel::App::Run(options);
}
