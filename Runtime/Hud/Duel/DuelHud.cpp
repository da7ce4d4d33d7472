// The screens of a duel aren't there yet; every way out of one leads home.
#include "Runtime/App/Level.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Hud::BuildDuelHud() {}
void Hud::UpdateDuelHud() {}
void Hud::BuildDuelEnd() {}
void Hud::HoldDuelEnd() { DuelEnded(0); }
void Hud::UpdateHeldDuelEnd() {}
void Hud::DuelEnded(float) { DuelToMap(); }
void Hud::UpdateDuelEndAnim(float) {}
void Hud::NextDuel() { DuelToMap(); }
void Hud::DuelToMap() { Level::LoadCity(Level::CityIndex, false, false); }
void Hud::LeaveDuel() {
    sim.LeaveDuel();
    DuelToMap();
}

}  // namespace vantorel
