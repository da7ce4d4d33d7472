// Escape and the device's back key: one step back for each press.
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Runtime/App/Platform.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Hud::Back() {
    if (backAt >= 0 && Clock::Real() - backAt < 0.25) return;
    backAt = Clock::Real();
    if (Ads::Showing() || diving >= 0) return;

    if (moments.ReplayOpen()) return moments.CloseReplay();
    if (showOn) return EndShow();
    if (rshowOn) return RivalBack();
    if (gsOn) return HurryGearShow();
    if (lobPickSlot >= 0) return LobbyPick(-1);
    if (BackCard()) return;
    if (skinOpen) return ShowSkins(false, true);
    if (pause.inSettings && pause.langList->active) {
        pause.langList->active = false;
        return;
    }
    if (pause.mapSettings) return pause.ShowSettings(false);

    const GS state = sim.G.state;
    if (lobbyOpen && state == GS::Title) return LobbyHome();
    // Only a phone's own key may end at the home screen; who has a keyboard expects the window to stay.
    const bool phone = Platform::TouchUI() && !Input::KeyPressed(KeyCode::Escape);
    if (phone && (mapOpen || state == GS::Title)) return Platform::ToBackground();
    if (mapOpen) return MapHome();
    if (state == GS::Title) return MapSettings();
    if (sim.Paused) return pause.inSettings ? pause.ShowSettings(false) : sim.SetPaused(false);
    if (state == GS::Won) return win.WinContinue();
    if (state == GS::Over) return sim.duel.InDuel() ? DuelWays::Press(*this, DuelPress::Escape) : end.EndToMap();
    sim.SetPaused(true);
}

bool Hud::BackCard() {
    struct Candidate {
        Rect* card;
        void (*close)(Hud& hud, Rect& card);
    };
    auto hide = [](Hud&, Rect& card) { card.active = false; };
    const Candidate candidates[] = {
        {reveal, hide},
        {notifyCard,
         [](Hud&, Rect& card) {
             Notify::Asked(false);
             card.active = false;
         }},
        {promoCard, hide},
        {seasonCard, hide},
        {calOpen ? calCard : nullptr, [](Hud& hud, Rect&) { hud.ShowCalendar(false); }},
        {beatsCard,
         [](Hud&, Rect& card) {
             OnlineDuels::InboxSeen();
             card.active = false;
         }},
        {chestSheet, hide},
        {questCard, [](Hud& hud, Rect&) { hud.ShowQuests(false); }},
        {passCard, [](Hud& hud, Rect&) { hud.ShowPass(false); }},
        {gemCard, [](Hud& hud, Rect&) { hud.ShowGemShop(false, 0, {}); }},
        {ladderCard, [](Hud& hud, Rect&) { hud.ShowLadder(false); }},
    };
    const Candidate* top = nullptr;
    for (const Candidate& one : candidates)
        if (one.card && one.card->active && (!top || one.card->SiblingIndex() > top->card->SiblingIndex())) top = &one;
    if (top) top->close(*this, *top->card);
    return top != nullptr;
}

}  // namespace vantorel
