// What a duel ends on: its result, or that of a run that was watched.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelView.h"
#include "Runtime/Hud/Duel/LeagueStrip.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class DuelEndView : public HudPart {
public:
    using HudPart::HudPart;

    // The card is the same for all of them. DuelWays.cpp says where each one's buttons lead.
    enum class DuelCard { Result, Again, Solo, Replay };

    void BuildDuelEnd();
    void HoldDuelEnd();  // until the victory roar is over
    void UpdateHeldDuelEnd();
    void DuelEnded();
    void ShowDuelEnd(DuelCard card);
    void FitDuelEnd();
    void UpdateDuelEndAnim(float udt);
    void ShowLeagueRow();

    DuelCard duelCard = DuelCard::Result;

    Rect *duelEnd = nullptr, *duelEndInner = nullptr, *deShade = nullptr;
    Label *tDeKick = nullptr, *tDeHead = nullptr, *tDeYou = nullptr, *tDeRiv = nullptr, *tDeEco = nullptr,
          *tDeTip = nullptr;
    std::vector<RowButton> deBtns;   // Next, Watch, Home
    std::vector<RowButton> deBtns2;  // Rematch, an upgrade
    Rect *deRow2 = nullptr, *deDouble = nullptr;
    RowButton bDeDouble{};

    Rect *deGoal = nullptr, *deGoalBar = nullptr, *deGoalFill = nullptr;
    IconPair deGoalIc{};
    std::array<Rect*, 5> deGoalPips{};
    Label* tDeGoal = nullptr;

    // The word slams in while the bar runs on from where the race left it.
    DuelView::Tug deTug;
    float deSlam = -1, deTugFrom = 0.5f, deTugTo = 0.5f;
    bool deSlammed = false;

    Rect* deLeague = nullptr;
    LeagueStrip::Strip deStrip;
    Label *tDeLeague = nullptr, *tDeLeagueN = nullptr;
    Color deLgCol;
    float deLgT = -1, deLgFrom = 0, deLgTo = 0;

    // The card waits while the kaiju rages.
    bool deHeld = false, deHurry = false;
    float deHeldAt = 0;
    // Until then it takes neither press nor key: they were meant for the kaiju.
    static constexpr float DE_DEAF = 0.8f;
    float deOpenAt = 0;

    // What follows on the result, one after the other.
    float deMomentT = -1;
    int dePromo = 0, dePromoSlot = 0;
    bool deFirst = false;
    LeagueStrip::Strip prStrip;
    Rect* promoCard = nullptr;  // none until it was shown
    Label *tPrName = nullptr, *tPrLines = nullptr;

    bool deWaiting = false;  // for the rival's run to come
    bool deDoubled = false;

    // The result, while the rival's run is watched.
    struct LiveEnd {
        double you = 0;  // dollars
        bool fell = false;
        bool doubled = false;
        int abilityUses = 0;
    };
    inline static std::optional<LiveEnd> liveEnd;
    inline static std::string rematched;  // the run that was raced again last

private:
    void BuildPromotion();
    void BuildGoal();
    void BuildButtons();
    void ShowReplayEnd();
    void ShowWord(const Duel::Outcome& o, bool fell);
    void ShowDuelGoal(const Duel::Outcome& o);
    void ShowActions(const Duel::Outcome& o, const LiveEnd& end);
    void ShowResult(const LiveEnd& end);
    void Slam();
    void BuildLeagueRow();
    void UpdateLeagueRow(float udt);
    void ArmDuelMoments();
    void UpdateDuelMoments(float udt);
    void ShowPromotion(int league);
};

}  // namespace vantorel
