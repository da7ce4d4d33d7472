// The hub's way in and out, what pops up on it, and where its buttons lead.
#include <algorithm>
#include <utility>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Services/Ads.h"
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

// Who keeps losing is spared a rival found online that is clearly too strong.
static bool TooStrong(const DuelRec* run) {
    return DuelMatch::Streak(DuelMatch::Form(), 'L') >= 3 && DuelMatch::ChanceAgainst(run) < DuelMatch::Target() - 0.2f;
}

RunRef Hud::HubRival() {
    const auto& online = OnlineDuels::Ready;
    return online && !TooStrong(online->rec.get()) ? online->rec : DuelWays::LocalRival();
}

static void ChooseRival(Hud& hud) {
    hud.hubScreen->hubOnlineShown = OnlineDuels::Changed;
    hud.hubScreen->hubRival = Hud::HubRival();
    hud.RefreshHub();
}

void Hud::ShowHub(bool on) {
    if (!on) {
        hubOpen = hubScreen->hubCard->active = false;
        if (calOpen) ShowCalendar(false);
        return sim.kaiju.SkinView(skinOpen || LadderOpen());
    }
    if (sim.G.state != GS::Title || sim.warmFrames > 0 || sim.duel.InDuel() || Level::StartOnLoad) return;
    if (!std::exchange(hubOpen, true)) {
        hubQuiet = true;
        hubOpenedAt = uiNow;
    }
    hubScreen->hubCard->active = true;
    sim.kaiju.SkinView(true);
    HomeIsMap = false;
    Season::Check();
    NoteVisit();
    OnlineDuels::Prefetch(Duel::MatchLeague(), Duel::MyPower(Duel::League()));
    ChooseRival(*this);
    if (std::exchange(upgradeAfterHub, false))
        ShowSkins(true, true);
    else if (std::exchange(ladderAfterHub, false))
        ShowLadder(true);
}

// Every frame ---------------------------------------------------------------------------------------------------------

// Whoever came by the launcher without seeing it arrive sees it now.
static bool BeginLauncherShow(Sim& sim) {
    return Gear::GearShowPending() && AddOns::Current().Has(AddOn::Rockets) &&
           sim.gear.BeginGearShow(Gear::GearShowKind::Full, 0);
}

void Hud::UpdateHub() {
    if (!hubOpen) return;
    HubScreen& s = *hubScreen;
    s.hubCard->active = !pause.mapSettings;
    sim.kaiju.SkinView(true);
    if (HubPopUp()) hubQuiet = false;
    if (gsOn || BeginLauncherShow(sim)) return;

    MaybeLeftPrize();
    sim.LeftDaily.reset();  // told on the map only
    MaybeSeasonCard();
    if (!seasonCard || !seasonCard->active) MaybeCalendar();
    MaybeNotifyAsk();
    MaybeFirstReach();
    MaybeLadder();
    UpdateChestTray();
    if (OnlineDuels::Changed != s.hubOnlineShown) ChooseRival(*this);
    MaybeBeats();
    if (HubCounters() == s.shown) return;
    Season::Check();  // a month may have ended meanwhile
    RefreshHub();
}

bool Hud::HubPopUp() const {
    const Rect* cards[] = {reveal, seasonCard, beatsCard, promoCard, notifyCard};
    return calOpen || gsOn || std::any_of(std::begin(cards), std::end(cards), [](auto* c) { return c && c->active; });
}

bool Hud::HubCovered() const {
    return skinOpen || pause.mapSettings || (questCard && questCard->active) || (passCard && passCard->active);
}

// The crate of a daily run that was left. Coins need no notice.
void Hud::MaybeLeftPrize() {
    if (!sim.LeftPrize || sim.G.state != GS::Title || Ads::Showing() || (reveal && reveal->active)) return;
    const CityStreak::Prize prize = *std::exchange(sim.LeftPrize, std::nullopt);
    if (prize.chest) ShowReveal(prize.contents, L::F("Daily city streak · day {0}", prize.day));
}

// Ways out ------------------------------------------------------------------------------------------------------------

static void Leave(Hud& hud) {
    hud.ShowHub(false);
    HubScreen::chosen = -1;
}

static void OpenMap(Hud& hud, int pick, float fades = 0.75f) {
    auto open = [&] {
        Leave(hud);
        Hud::HomeIsMap = true;
        hud.pick = pick;
        hud.ShowMap(true);
        if (!hud.showOn && hud.map->mapSel != pick) ShowTown(hud, pick);
    };
    FadeInto(hud, hud.GrabGameFrame(), open, fades);
}

static void DiveInto(Hud& hud, int pick) {
    if (!Progress::IsUnlocked(pick)) return;
    OpenMap(hud, pick, 0.25f);  // or else it would hide half of the dive
    hud.MapGo();
    if (hud.diving >= 0) hud.map->pinsRT->alpha = hud.map->mapSafe->alpha = 0;  // nobody asked for the map
}

void HubDuel(Hud& hud) {
    if (!hud.hubOpen || !Duel::Open()) return;
    Leave(hud);
    Hud::MapDuel(hud.hubScreen->hubRival);
}

void HubCampaign(Hud& hud) {
    if (hud.hubOpen) DiveInto(hud, HubCity());
}

void HubMap(Hud& hud) {
    if (hud.hubOpen) OpenMap(hud, HubCity());
}

void HubDaily(Hud& hud) {
    if (hud.hubOpen) DiveInto(hud, Progress::EndlessOf(HubDailyRegion()));
}

void PressHub(Hud& hud) {
    if (HubScreen::chosen >= 0)
        HubCampaign(hud);
    else
        PressMain(*hud.hubScreen->hubCard);
}

}  // namespace vantorel
