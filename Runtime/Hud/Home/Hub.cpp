// One page for title, map and hub: the city behind it, the way to the others, and Play.
#include "Engine/Input.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// To the next city that is open.
static void Step(Hud& hud, int d) {
    for (int tries = 0; tries < Progress::Picks(); ++tries) {
        hud.Pick(d);
        if (Progress::IsUnlocked(hud.pick)) return;
    }
}

void Hud::BuildHub() {
    page = &Card("home", pageInner);
    page->active = false;
    tPageKick = &Fit(Row(*pageInner, fType, 10.5f, Kick, "", 10, true), 0.7f);
    Rect& title = Rect::Make("row", Box(*pageInner, "h1", 84));
    title.Stretch();
    tPageTitle = &Txt(title, fBlack, 88, Ink, "Vantorel", Align::BottomLeft, 0.5f);
    Rect& city = Box(*pageInner, "city", 40);
    Arrow(city, TL, {0, -2}, 180, [this] { Step(*this, -1); });
    Arrow(city, TL, {42, -2}, 0, [this] { Step(*this, 1); });
    tPageCity =
        &Txt(Rect::Make("t", city).Place(TL, TL, {92, -4}, {290, 34}), fXBold, 26, Ink, "", Align::Left, 2, true);
    tPageCity->autoSize = true;
    tPageCity->smallest = 14;

    Rect& row = Box(*pageInner, "btns", 46);
    pageBtns = {RowBtn(row, L::T("Play"), true, [this] { MenuGo(); }),
                RowBtn(row, L::T("Duel"), false, [] { MapDuel(); }),
                RowBtn(row, L::T("Settings"), false, [this] { MapSettings(); })};
    BtnIcon(*pageBtns[0].node->button, Ic::Play, 16, OnBreath, 14);
    BtnIcon(*pageBtns[1].node->button, Ic::Podium, 17, Ink, 13);
    BtnIcon(*pageBtns[2].node->button, Ic::Gear, 17, Ink, 13);
}

void Hud::ShowHub(bool on) { hubOpen = on; }

void Hud::UpdateHub() {
    const bool was = std::exchange(page->active, hubOpen && !mapSettings);
    if (!page->active || (was && pick == pageShown)) return;
    pageShown = pick;
    pageBtns[1].node->active = Duel::Open();
    FitCard(*pageInner, pageBtns);
    const std::string region = L::T(City::Regions()[Progress::RegionOf(pick)].name);
    tPageKick->text = region + " · " + SlotName(Progress::Slot(pick));
    tPageCity->text = Progress::Name(pick);
}

void Hud::RefreshHub() {}
bool Hud::HubPopUp() const { return false; }
bool Hud::HubCovered() const { return false; }
void Hud::HubSeen(const char*, bool) {}
RunRef Hud::HubRival() { return {}; }
bool Hud::NotifyAskForCrate() { return false; }
bool Hud::CrateOpening(std::string&, std::string&, int&) { return false; }
void Hud::MaybeLeftPrize() {}
void Hud::MaybeLeftNote() {}

}  // namespace vantorel
