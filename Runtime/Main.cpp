#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Shell/Game.h"
#include "Runtime/Shell/Splash.h"

using namespace vantorel;

// On a slow disk, a game that was just closed is still writing when the next one starts.
static void OpenProgress() {
    constexpr double FOR_ENDING = 60, FOR_PLAYING = 4;  // seconds
    const double began = Clock::Real();
    bool closed = false, taken = false;
    const auto wait = [&](bool ending) {
        Splash::Show();
        closed = !App::Idle(0.1);
        taken = Clock::Real() > began + (ending ? FOR_ENDING : FOR_PLAYING);
        return !closed && !taken;
    };
    if (Store::Open(Files::Data() / "preferences", wait)) return Files::ClearUnfinished(Duel::Dir());
    if (closed) return;
    if (!taken) return App::Fail("Vantorel can't save its progress, so it doesn't start:\n" + Log::LastError());
    L::Init();
    App::Fail(L::T("Vantorel is already running."));
}

int main(int count, char** arguments) {
    AppOptions options;
    if (count > 1) {
        // Their progress stays in memory: the player's isn't touched.
        if (const auto ended = DevTools::Begin({arguments + 1, arguments + count}, options)) return *ended;
    }
    Game::SetUp();
    if (count == 1) App::Opened += OpenProgress;
    return App::Run(options);
}
