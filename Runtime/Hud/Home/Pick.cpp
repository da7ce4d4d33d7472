// The city that the menu is about: stepping through the open ones, and loading the chosen one behind the menu.
#include <algorithm>

#include "Runtime/App/Level.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// Region by region, each with its daily city at the end, up to the first city of the first locked one.
void CityPick::BuildOrder() {
    order.clear();
    for (int region = 0; region < static_cast<int>(City::Regions().size()); ++region) {
        const int first = City::Regions()[region].first;
        order.push_back(first);
        if (Progress::RegionLock(region) != Progress::Lock::Open) break;
        for (int slot = 1; slot <= Progress::CAPITAL; ++slot) order.push_back(first + slot);
        if (int daily = Progress::EndlessOf(region); Progress::IsUnlocked(daily)) order.push_back(daily);
    }
    if (std::find(order.begin(), order.end(), pick) == order.end()) order.push_back(pick);
}

void CityPick::Step(int d) {
    if (sim.G.state != GS::Title || sim.duel.InDuel() || hud.At(Menu::Map) || hud.At(Menu::Kaiju)) return;
    BuildOrder();
    const int count = static_cast<int>(order.size());
    const int at = static_cast<int>(std::find(order.begin(), order.end(), pick) - order.begin());
    pick = HubScreen::chosen = order[((at + d) % count + count) % count];
    KeepValid();
    if (hud.At(Menu::Hub)) hud.hub.Refresh();
}

void CityPick::Reset() {
    pick = Level::CityIndex;
    KeepValid();
}

void CityPick::KeepValid() {
    if (pick < 0 || pick >= Progress::Picks()) pick = 0;
}

// Whoever is somewhere else in the menu, or reads a card, would be thrown out by a new scene.
bool CityPick::Elsewhere() const {
    return hud.At(Menu::Map) || hud.At(Menu::Kaiju) || hud.pause.mapSettings || hud.gearShow.on ||
           hud.At(Menu::Ladder) || hud.cards.Top();
}

void CityPick::Update(bool onTitle) {
    if (pick != settledPick) {
        settledPick = pick;
        pickAt = hud.uiNow;
    }
    const bool wanted = onTitle && !Elsewhere() && sim.warmFrames <= 0 && pick != Level::CityIndex && pick >= 0 &&
                        pick < Progress::Picks() && hud.uiNow - pickAt > PREVIEW_WAIT;
    if (!wanted && !previewDim) return;
    if (!previewDim) {
        Rect& dim = Rect::Make("preview dim", *hud.root);
        dim.Stretch();
        Img(dim, white, {0.03f, 0.05f, 0.08f, 0});
        dim.SetBefore(*hud.menuFloor);  // above the city, below the menu
        previewDim = &dim;
    }
    float& alpha = previewDim->graphic->color.a;
    const float step = hud.uiDt / PREVIEW_DIM;
    alpha = std::clamp(alpha + (wanted ? step : -step), 0.0f, 1.0f);
    if (wanted && alpha == 1 && !previewLoading) {
        previewLoading = true;
        Level::LoadCity(pick, false, true);
    }
    if (!wanted && alpha == 0) previewDim->Destroy();
}

}  // namespace vantorel
