#include "Engine/App.h"
#include "Engine/Desktop.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Shell/Game.h"

int main(int count, char** arguments) {
    vantorel::AppOptions options;
    if (count > 1) {
        // Their progress stays in memory: the player's isn't touched.
        if (const auto ended = vantorel::DevTools::Begin({arguments + 1, arguments + count}, options)) return *ended;
    } else if (!vantorel::Store::Open(vantorel::Files::Data() / "preferences")) {
        const std::string refusal = "Vantorel can't save its progress, so it doesn't start",
                          why = vantorel::Log::LastError();
        vantorel::Log::Error(refusal);
        vantorel::Desktop::Say(options.title, refusal + ":\n" + why);
        return 1;
    } else {
        vantorel::Files::ClearUnfinished(vantorel::Duel::Dir());
    }
    vantorel::Game::SetUp();
    return vantorel::App::Run(options);
}
