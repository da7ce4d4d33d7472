// The campaign map: where the next town is chosen.
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Hud::BuildMap() { map = std::make_shared<MapScreen>(); }
void Padlock(Rect& parent, Vec2 at, float k, const Color& c) {
    HudKit::Img(Rect::Make("shackle", parent).Place({0.5f, 0.5f}, {0.5f, 0.5f}, at + Vec2(0, 5 * k), Vec2(10, 12) * k),
                HudKit::ringThick, c);
    HudKit::Img(Rect::Make("body", parent).Place({0.5f, 0.5f}, {0.5f, 0.5f}, at - Vec2(0, 1.5f * k), Vec2(14, 10) * k),
                HudKit::white, c);
}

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
