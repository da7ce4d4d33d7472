// The campaign map: where the next town is chosen.
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Hud::BuildMap() {}
void Hud::ShowMap(bool on) {
    Celebrate.reset();
    ShowHub(on);
}
void Hud::CloseMap() {}

void Hud::UpdateMap() {}
void Hud::RefreshMap() {}
void Hud::LayoutMap(bool) {}
const char* Hud::MapAmbience() const { return ""; }

void Hud::MapSettings() {
    if (sim.G.state != GS::Title) return;
    mapSettings = true;
    ShowSettings(true);
}

void Hud::MapHome() {}
void Hud::MapTap(int) {}
void Hud::MapEnter() {}
void Hud::MapGo() { Play(pick); }
void Hud::MapStep(int) {}
void Hud::TurnPage(int) {}
int Hud::PageTown(int region) const { return Progress::CAPITAL * region; }
void Hud::BoardsChanged() {}

}  // namespace vantorel
