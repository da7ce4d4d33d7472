// The lobby of a duel: the player against the rival, before both drop in.
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Hud::BuildLobby() {}
void Hud::ShowLobby(bool on) {
    if (!on) return;
    Duel::LobbyPending = false;
    sim.StartGame(false);
}
void Hud::RefreshLobby() {}
void Hud::LobbyHome() {}
void Hud::LobbyPick(int) {}

}  // namespace vantorel
