// The home screen: duel, campaign, today's city and reward, what the player owns, and the ways to everything else. The
// kaiju stands in the city beside its cards.
#pragma once

#include <array>

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Hud/Duel/LeagueStrip.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

class Hud;

struct HubScreen {
    static constexpr const char* VISITED = "vantorel.hub.visited";  // 1 once it was open

    RunRef hubRival;  // who the next duel is against, or none

    // What the texts were written from: counters of everything shown, and the minute.
    using Counters = std::array<int, 9>;
    Counters shown{};
    int hubOnlineShown = -1;  // OnlineDuels::Changed, when the rival was chosen

    Rect *hubCard = nullptr, *area = nullptr;  // all cards are on the area
    StageShade shade;
    ImageGraphic* edge = nullptr;  // more of it, at the bottom or behind the name of the game

    // --- Duel
    Rect* duel = nullptr;
    ImageGraphic* hubDuelPlate = nullptr;
    Rect *hubDuelGo = nullptr, *hubDuelShut = nullptr;  // the row below: one or the other
    LeagueStrip::Strip hubStrip;
    Label *tHubLeague = nullptr, *tHubRP = nullptr, *tHubNext = nullptr, *tHubRival = nullptr, *tHubReward = nullptr,
          *tHubShut = nullptr;

    // --- Campaign and daily city
    Rect *campaign = nullptr, *daily = nullptr;
    Label *tHubCampKick = nullptr, *tHubCamp = nullptr, *tHubCampSub = nullptr;
    Button* campaignGo = nullptr;
    Label *tHubDailyKick = nullptr, *tHubDaily = nullptr, *tHubDailySub = nullptr;
    Rect *hubDailyGo = nullptr, *hubDailyShut = nullptr;
    // The city that the arrow keys chose for "Play", or -1. It outlives the scene, which changes to that city.
    inline static int chosen = -1;

    // --- Today's reward, and what the player owns
    Rect *title = nullptr, *hubTomorrow = nullptr, *unsaved = nullptr;
    Label *tHubTmKick = nullptr, *tHubTm = nullptr, *tHubTmSub = nullptr;
    Rect* hubGemsB = nullptr;
    Label *tHubCoins = nullptr, *tHubGems = nullptr;

    // --- The bar at the bottom
    Rect *hubTray = nullptr, *hubQuestsB = nullptr, *hubPassB = nullptr, *kaiju = nullptr;
    Label *tHubQuests = nullptr, *tHubQuestsSub = nullptr, *tHubQuestBadge = nullptr;
    Label *tHubPass = nullptr, *tHubPassSub = nullptr, *tHubPassBadge = nullptr;
    Rect *hubPassFill = nullptr, *hubQuestBadge = nullptr, *hubPassBadge = nullptr;
    Label *tHubKaiju = nullptr, *tHubPower = nullptr;
};

// Where its buttons lead (Hub.cpp).
void HubDuel(Hud& hud);
void HubCampaign(Hud& hud);
void HubMap(Hud& hud);
void HubDaily(Hud& hud);
void PressHub(Hud& hud);  // Enter

// What it says (HubCards.cpp).
HubScreen::Counters HubCounters();
void NoteFirstDay();
int HubCity();         // that the campaign's card offers
int HubDailyRegion();  // whose daily city is offered

void LayHub(Hud& hud);  // into the window, without what the player hasn't met yet (HubLayout.cpp)

}  // namespace vantorel
