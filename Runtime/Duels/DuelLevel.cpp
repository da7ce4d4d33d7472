#include "Runtime/Duels/DuelLevel.h"

#include "Engine/App.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/Duels/Duel.h"

namespace vantorel {

void DuelLevel::LoadDuel(int seed, const RunRef& rival, const RunRef& replay, bool lobby) {
    RunRef fullRival = Duel::Full(rival), fullReplay = Duel::Full(replay);
    Duel::LobbyPending = lobby && !replay;
    Duel::PendingSeed = seed;
    if (!replay) Duel::Rival = fullRival;  // a replay keeps the rival that it was run against
    Duel::PendingReplay = fullReplay;
    Level::StartOnLoad = !Duel::LobbyPending;
    Level::Previewing = false;
    Level::Reloading = true;
    LoadClock::Begin(replay ? "replay" : lobby ? "lobby" : "duel");
    App::Reload();
}

}  // namespace vantorel
