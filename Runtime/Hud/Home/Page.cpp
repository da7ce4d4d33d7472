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

void Hud::BuildTitle() {
    titleCard = &Rect::Make("title", *root);
    titleCard->Stretch();
    titleCard->takesTaps = false;
}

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

void Hud::ShowTitleScreen(bool on) { titleOn = on; }
void Hud::ShowHub(bool on) { hubOpen = on; }
void Hud::ShowMap(bool on) {
    Celebrate.reset();
    ShowHub(on);
}
void Hud::CloseMap() {}

void Hud::UpdateHub() {
    const bool was = std::exchange(page->active, (titleOn || hubOpen) && !mapSettings);
    if (!page->active || (was && pick == pageShown)) return;
    pageShown = pick;
    pageBtns[1].node->active = Duel::Open();
    FitCard(*pageInner, pageBtns);
    const std::string region = L::T(City::Regions()[Progress::RegionOf(pick)].name);
    tPageKick->text = region + " · " + SlotName(Progress::Slot(pick));
    tPageCity->text = Progress::Name(pick);
}

void Hud::UpdateTitleKeys() {
    if (!page->active) return;
    if (Input::KeyPressed(KeyCode::Left)) Step(*this, -1);
    if (Input::KeyPressed(KeyCode::Right)) Step(*this, 1);
}

void Hud::MenuGo() {
    if (ReplayOpen()) return;
    if (sim.G.state == GS::Over && sim.InDuel()) {
        if (!BackCard()) DuelWays::Press(*this, DuelPress::First);
        return;
    }
    if (sim.G.state == GS::Over) return RiseAgain();
    if (sim.G.state == GS::Won) return WinContinue();
    if (sim.G.state != GS::Title || !page->active) return;
    if (pick == Level::CityIndex)
        sim.StartGame(true);
    else
        Level::LoadCity(pick, true, false);
}

void Hud::MapSettings() {
    if (sim.G.state != GS::Title) return;
    mapSettings = true;
    ShowSettings(true);
}

void Hud::BeginDissolve() { Level::LoadCity(winNext >= 0 ? winNext : Level::CityIndex, false, false); }

// Screens that aren't there yet ---------------------------------------------------------------------------------------

void Hud::BuildMap() {}
void Hud::BuildSkins() {}
void Hud::BuildUpgrades() {}
void Hud::BuildLobby() {}
void Hud::BuildCalendar() {}

void Hud::UpdateTitleScreen() {}
void Hud::UpdateMap() {}
void Hud::LayoutMap(bool) {}
const char* Hud::MapAmbience() const { return ""; }
void Hud::EndShow() {}
void Hud::UpdateDissolve() {}
void Hud::RivalBack() {}

void Hud::ShowCalendar(bool) {}
void Hud::RefreshChestSheet() {}
void Hud::ShowReveal(const ChestContents&, const std::string&) {}

void Hud::ShowSkins(bool, bool) {}
void Hud::RefreshSkins(bool) {}
void Hud::UpdateUpgrades() {}
void Hud::UpdateAddOnsTab() {}
void Hud::UpdateGearShowUi() {}
void Hud::ShowGemShop(bool, int, const std::string&) {}
void Hud::UpdateGemShop() {}

void Hud::ShowQuests(bool) {}
void Hud::UpdateQuests() {}
void Hud::ShowPass(bool) {}
void Hud::UpdatePass() {}

void Hud::ShowLobby(bool on) {
    if (!on) return;
    Duel::LobbyPending = false;
    sim.StartGame(false);
}
void Hud::LobbyHome() {}
void Hud::LobbyPick(int) {}
void Hud::ShowLadder(bool) {}
bool Hud::LadderOpen() const { return ladderCard && ladderCard->active; }

}  // namespace vantorel
