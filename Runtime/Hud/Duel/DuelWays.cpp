#include "Runtime/Hud/Duel/DuelWays.h"

#include <utility>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

void Tell(const char* choice) {
    const Duel::Outcome& o = Duel::LastOutcome;
    Telemetry::Event("duel_next", {{"choice", choice},
                                   {"outcome", o.draw  ? "draw"
                                               : o.won ? "won"
                                                       : "lost"},
                                   {"rival_kind", Duel::RivalKind(Duel::Rival.get())}});
}

void Home(Hud&) {
    Tell("home");
    DuelWays::ToHub();
}

// Against somebody else than in this duel. The first add-on is looked at first.
void Next(Hud&) {
    if (Duel::LastOutcome.gift) {
        Tell("see_rockets");
        return DuelWays::ToHub();
    }
    Tell("next");
    DuelEndView::liveEnd.reset();
    DuelWays::ToDuel(Duel::NextRival(Duel::Rival));
}

// The hub gives way to them as soon as it opens.
void Upgrade(Hud&) {
    Tell("upgrade");
    HubScreen::upgradeNext = true;
    DuelWays::ToHub();
}

void Leagues(Hud&) {
    Tell("leagues");
    HubScreen::ladderNext = true;
    DuelWays::ToHub();
}

void Rematch(Hud&) {
    Tell("rematch");
    const RunRef rival = Duel::Rival;
    DuelEndView::rematched = Duel::KeyOf(rival.get());
    DuelEndView::liveEnd.reset();
    DuelLevel::LoadDuel(rival->seed, Duel::SameRules(rival.get()) ? rival : nullptr, nullptr, true);
}

void Watch(Hud& hud);

// The level may have changed by the time that the answer comes, and with it the rival.
void WaitForReplay(Hud& hud, const RunRef& rival) {
    if (std::exchange(hud.duelEnd.waiting, true)) return;
    const std::string before = std::exchange(hud.duelEnd.buttons[1].label->text, L::T("Loading…"));
    HudKit::LayRow(hud.duelEnd.buttons);
    OnlineDuels::WhenReplay(rival, [button = RectRef(hud.duelEnd.buttons[1].node), rival, before](const RunRef& got) {
        if (!button || rival != Duel::Rival) return;
        Hud& hud = *Hud::live;
        hud.duelEnd.waiting = false;
        hud.duelEnd.buttons[1].label->text = got ? before : L::T("Replay unavailable");
        HudKit::LayRow(hud.duelEnd.buttons);
        button->interactable = got != nullptr;
        if (got && hud.duelEnd.card->active) Watch(hud);
    });
}

// Who lost sees the rival's best seconds, and the rest of the run at double speed.
void Watch(Hud& hud) {
    const RunRef rival = Duel::Rival, run = rival->trackOnly ? OnlineDuels::Watchable(rival) : rival;
    if (!run) return WaitForReplay(hud, rival);
    const Duel::Outcome& o = Duel::LastOutcome;
    const bool lost = !o.own && !o.won && !o.draw;
    Tell(lost ? "see_how_they_won" : "watch");
    DuelEndView::liveEnd = DuelWays::EndNow(hud);
    Duel::ReplaySpeed = lost ? 2 : 1;
    Duel::ReplayBest = lost ? Duel::BestMoment(run.get()) : -1;
    DuelLevel::LoadDuel(run->seed, nullptr, run, false);
}

void Back(Hud& hud) {
    if (DuelEndView::liveEnd && Duel::Rival)
        hud.duelEnd.Show(DuelEndView::Kind::Again);
    else
        DuelWays::ToHub();
}

void Double(Hud& hud) {
    if (hud.duelEnd.doubled) return;
    Ads::Rewarded("duel_double").Then(RectRef(hud.duelEnd.doubleButton.node), [&hud](bool granted) {
        if (!granted || hud.duelEnd.doubled) return;
        const int coins = Duel::LastOutcome.coins;
        hud.duelEnd.doubled = true;
        if (DuelEndView::liveEnd) DuelEndView::liveEnd->doubled = true;
        Coins::Add(coins, "duel_double");
        hud.sim.sound.Sfx("route", 0.5f);
        Tell("double");
        hud.duelEnd.doubleButton.label->text = L::F("Doubled: +{0:N0} coins", 2 * coins);
        hud.duelEnd.doubleButton.node->interactable = false;
        HudKit::LayRow({&hud.duelEnd.doubleButton, 1});
    });
}

void Stay(Hud&) {}

// Where each press leads, by what the card shows. Enter presses the first button.
using Way = void (*)(Hud&);
constexpr Way WAYS[][8] = {
    // clang-format off
    // First  Watch  Home  Rematch  Upgrade  Leagues  Double  Escape
    {  Next,  Watch, Home, Rematch, Upgrade, Leagues, Double, Home },  // the result of a duel
    {  Next,  Watch, Home, Rematch, Upgrade, Leagues, Double, Home },  // the same, after the rival's run
    {  Next,  Stay,  Home, Stay,    Upgrade, Stay,    Double, Home },  // a duel without a rival
    {  Back,  Stay,  Stay, Stay,    Stay,    Stay,    Stay,   Back },  // the result of a watched run
    // clang-format on
};

}  // namespace

void DuelWays::Press(Hud& hud, DuelPress which) {
    if (hud.duelEnd.held) {
        hud.duelEnd.hurry = true;
    } else if (hud.duelEnd.card->active && !Ads::Showing()) {
        WAYS[static_cast<int>(hud.duelEnd.kind)][static_cast<int>(which)](hud);
    }
}

DuelEndView::LiveEnd DuelWays::EndNow(const Hud& hud) {
    if (hud.duelEnd.kind == DuelEndView::Kind::Again && DuelEndView::liveEnd) return *DuelEndView::liveEnd;
    const Sim& sim = hud.sim;
    return {sim.G.damage, !sim.M.alive, hud.duelEnd.doubled, sim.gear.AbilityUses};
}

void DuelWays::ToHub() {
    Hud::HomeIsMap = false;
    DuelEndView::liveEnd.reset();
    Duel::Rival = nullptr;
    Level::LoadCity(Level::CityIndex, false, false);
}

void DuelWays::Leave(Sim& sim) {
    sim.duel.LeaveDuel();
    ToHub();
}

void DuelWays::ToDuel(const RunRef& named) {
    Hud::TitleSeen = true;
    // The way back from the duel leads to the town that was chosen on the map.
    const Hud* hud = Hud::live;
    if (hud && Hud::HomeIsMap && hud->map.world && Progress::IsUnlocked(hud->map.selected))
        Store::SetInt(Level::PREF, hud->map.selected);
    if (named != Duel::LastRunAtStart) Duel::LastRunAtStart = nullptr;
    const RunRef rival = Duel::SameRules(named.get()) ? named : Duel::LocalRival();
    DuelLevel::LoadDuel(rival ? rival->seed : Duel::NextDistrict(), rival, nullptr, true);
}

}  // namespace vantorel
