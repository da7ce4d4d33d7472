// The home screen: duel, campaign, today's city and reward, what the player owns, and the ways to everything else. The
// kaiju stands in the city beside its cards.
#pragma once

#include <array>

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Hud/Duel/LeagueStrip.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

enum class Menu;

class HubScreen : public HudPart {
public:
    using HudPart::HudPart;

    static constexpr const char* VISITED = "vantorel.hub.visited";  // 1 once it was open
    // Asked for by a duel's result: what it leads to as soon as it opens.
    inline static bool upgradeNext = false, ladderNext = false;
    // The city that the arrow keys chose for "Play", or -1. It outlives the scene, which changes to that city.
    inline static int chosen = -1;

    void Build();
    void Lay();  // into the window, without what the player hasn't met yet
    void Open();
    void Hide(Menu next);
    void Update();
    void Refresh();  // rewrites what it says
    void Press();    // Enter

    bool PopUp() const;      // one is up
    bool Covered() const;    // a full card hides it
    float QuietFor() const;  // seconds since it opened, if nothing has popped up
    static void NoteSeen(const char* part, bool shown);

    RunRef rival;  // who the next duel is against, or none

    Rect *card = nullptr, *area = nullptr;  // all cards are on the area
    Rect *duel = nullptr, *campaign = nullptr, *daily = nullptr, *tomorrow = nullptr, *unsaved = nullptr;
    Rect *duelGo = nullptr, *duelShut = nullptr;  // the duel's last row: one or the other
    Rect *dailyGo = nullptr, *dailyShut = nullptr;
    Rect *gemsB = nullptr, *tray = nullptr, *questsB = nullptr, *passB = nullptr, *kaiju = nullptr;
    Button* campaignGo = nullptr;
    Label *tLeague = nullptr, *tNext = nullptr, *tRival = nullptr, *tReward = nullptr, *tShut = nullptr,
          *tCamp = nullptr;

private:
    // Widgets, and their places: HubLayout.cpp.
    void AddLines(Rect& card, float width, Label*& kick, Label*& name, Label*& sub) const;
    Button& AddButton(Rect& card, const char* label, Vec2 pos, Vec2 size, const FontRef& font, float em, float spacing,
                      Action go);
    void BuildDuel();
    void BuildCities();
    void BuildReward();
    void BuildPurse();
    void BuildBar();
    void LayWide() const;
    float LayUpright() const;  // answers how high that is

    // What it says: HubCards.cpp.
    using Counters = std::array<int, 9>;
    static Counters Count();
    static void NoteFirstDay();
    static int CityToPlay();   // that the campaign's card offers
    static int DailyRegion();  // whose daily city is offered
    void FillNextLeague() const;
    void FillDuel() const;
    void FillCampaign() const;
    void FillDaily() const;
    void FillReward() const;
    void FillQuests() const;
    void FillPass() const;
    void FillKaiju() const;
    void ShowWhatIsMet() const;

    // Where its buttons lead: Hub.cpp.
    void ChooseRival();
    void Leave();
    void ToMap(int pick, float fades = 0.75f);
    void DiveInto(int pick);
    void GoDuel();
    void GoCampaign();
    void GoMap();
    void GoDaily();

    Counters shown{};      // what the texts were written from: counters of everything shown, and the minute
    int onlineShown = -1;  // OnlineDuels::Changed, when the rival was chosen
    bool quiet = false;    // nothing has popped up since it opened
    float openedAt = -1;   // unscaled seconds

    StageShade shade;
    ImageGraphic* edge = nullptr;  // more of it, at the bottom or behind the name of the game
    Rect* title = nullptr;
    ImageGraphic* duelPlate = nullptr;
    LeagueStrip::Strip strip;
    Rect *passFill = nullptr, *questBadge = nullptr, *passBadge = nullptr;
    Label *tRP = nullptr, *tCampKick = nullptr, *tCampSub = nullptr;
    Label *tDailyKick = nullptr, *tDaily = nullptr, *tDailySub = nullptr;
    Label *tTomorrowKick = nullptr, *tTomorrow = nullptr, *tTomorrowSub = nullptr;
    Label *tCoins = nullptr, *tGems = nullptr, *tKaiju = nullptr, *tPower = nullptr;
    Label *tQuests = nullptr, *tQuestsSub = nullptr, *tQuestBadge = nullptr;
    Label *tPass = nullptr, *tPassSub = nullptr, *tPassBadge = nullptr;
};

}  // namespace vantorel
