// The hub's way in and out, what pops up on it, and where its buttons lead.
#include <algorithm>
#include <utility>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Duel/PromotionCard.h"
#include "Runtime/Hud/Home/BeatenCard.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Home/ReminderCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Rewards/SeasonCard.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// Open and closed -----------------------------------------------------------------------------------------------------

static void NoteVisit() {
    if (Store::Int(HubScreen::VISITED) == 1) return;
    Store::SetInt(HubScreen::VISITED, 1);
    Store::Save();
}

void HubScreen::ChooseRival() {
    onlineShown = OnlineDuels::Changed;
    rival = Duel::NextRival();
    Refresh();
}

void HubScreen::Hide(Menu next) {
    card->active = false;
    hud.calendar.Close();
    sim.kaiju.SkinView(next == Menu::Kaiju || next == Menu::Ladder);
}

void HubScreen::Open() {
    if (sim.G.state != GS::Title || sim.warmFrames > 0 || sim.duel.InDuel() || Level::StartOnLoad) return;
    if (!hud.At(Menu::Hub)) {
        quiet = true;
        openedAt = hud.uiNow;
    }
    hud.Go(Menu::Hub);
    card->active = true;
    sim.kaiju.SkinView(true);
    Hud::HomeIsMap = false;
    Season::Check();
    NoteVisit();
    OnlineDuels::Prefetch(Duel::MatchLeague(), Duel::MyPower(Duel::League()));
    ChooseRival();
    if (std::exchange(upgradeNext, false))
        hud.kaiju.Open();
    else if (std::exchange(ladderNext, false))
        hud.ladder.Open();
}

// Every frame ---------------------------------------------------------------------------------------------------------

// Whoever came by the launcher without seeing it arrive sees it now.
static bool BeginLauncherShow(Sim& sim) {
    return Gear::GearShowPending() && AddOns::Current().Has(AddOn::Rockets) &&
           sim.gear.BeginGearShow(Gear::GearShowKind::Full, 0);
}

void HubScreen::Update() {
    if (!hud.At(Menu::Hub)) return;
    card->active = !hud.pause.mapSettings;
    sim.kaiju.SkinView(true);
    if (PopUp()) quiet = false;
    if (hud.gearShow.on || BeginLauncherShow(sim)) return;

    hud.crates.MaybeLeftPrize();
    sim.LeftDaily.reset();  // told on the map only
    hud.season.MaybeOpen();
    if (!hud.season.IsOpen()) hud.calendar.MaybeOpen();
    hud.reminder.MaybeAsk();
    hud.ladder.MaybeFirstReach();
    hud.ladder.MaybeOpen();
    hud.crates.Update();
    if (OnlineDuels::Changed != onlineShown) ChooseRival();
    hud.beaten.MaybeOpen();
    if (Count() == shown) return;
    Season::Check();  // a month may have ended meanwhile
    Refresh();
}

bool HubScreen::PopUp() const {
    return hud.calendar.IsOpen() || hud.gearShow.on || hud.reveal.IsOpen() || hud.season.IsOpen() ||
           hud.beaten.IsOpen() || hud.reminder.IsOpen() || hud.promotion.IsOpen();
}

bool HubScreen::Covered() const { return hud.pause.mapSettings || hud.quests.IsOpen() || hud.pass.IsOpen(); }

float HubScreen::QuietFor() const { return quiet ? hud.uiNow - openedAt : 0; }

// Ways out ------------------------------------------------------------------------------------------------------------

void HubScreen::Leave() {
    hud.Leave(Menu::Hub);
    chosen = -1;
}

void HubScreen::ToMap(int pick, float fades) {
    auto open = [&] {
        Leave();
        Hud::HomeIsMap = true;
        hud.choice.pick = pick;
        hud.map.Open();
        if (!hud.mapShow.on && hud.map.selected != pick) hud.map.ShowTown(pick);
    };
    hud.frozen.FadeInto(hud.frozen.Grab(), open, fades);
}

void HubScreen::DiveInto(int pick) {
    if (!Progress::IsUnlocked(pick)) return;
    ToMap(pick, 0.25f);  // or else it would hide half of the dive
    hud.map.Go();
    if (hud.map.diving >= 0) hud.map.pins.layer->alpha = hud.map.safe->alpha = 0;  // nobody asked for the map
}

void HubScreen::GoDuel() {
    if (!hud.At(Menu::Hub) || !Duel::Open()) return;
    Leave();
    DuelWays::ToDuel(rival);
}

void HubScreen::GoCampaign() {
    if (hud.At(Menu::Hub)) DiveInto(CityToPlay());
}

void HubScreen::GoMap() {
    if (hud.At(Menu::Hub)) ToMap(CityToPlay());
}

void HubScreen::GoDaily() {
    if (hud.At(Menu::Hub)) DiveInto(Progress::EndlessOf(DailyRegion()));
}

void HubScreen::Press() {
    if (chosen >= 0)
        GoCampaign();
    else
        PressMain(*card);
}

}  // namespace vantorel
