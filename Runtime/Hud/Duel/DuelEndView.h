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
    enum class Kind { Result, Again, Solo, Replay };

    void Build();
    void Hold();  // until the victory roar is over
    void UpdateHeld();
    void Ended();
    void Show(Kind card);
    void Lay();
    void Update(float udt);
    void ShowLeagueRow();

    Kind kind = Kind::Result;

    Rect *card = nullptr, *inner = nullptr, *shade = nullptr;
    Label *tKick = nullptr, *tHead = nullptr, *tYou = nullptr, *tRival = nullptr, *tEconomy = nullptr, *tTip = nullptr;
    std::vector<RowButton> buttons;   // Next, Watch, Home
    std::vector<RowButton> buttons2;  // Rematch, an upgrade
    Rect *row2 = nullptr, *doubleRow = nullptr;
    RowButton doubleButton{};

    Rect *goal = nullptr, *goalBar = nullptr, *goalFill = nullptr;
    IconPair goalIcon{};
    std::array<Rect*, 5> goalPips{};
    Label* tGoal = nullptr;

    // The word slams in while the bar runs on from where the race left it.
    DuelView::Tug tug;
    float slam = -1, tugFrom = 0.5f, tugTo = 0.5f;
    bool slammed = false;

    Rect* leagueRow = nullptr;
    LeagueStrip::Strip strip;
    Label *tLeague = nullptr, *tPoints = nullptr;
    Color leagueColor;
    float leagueT = -1, leagueFrom = 0, leagueTo = 0;

    // The card waits while the kaiju rages.
    bool held = false, hurry = false;
    float heldAt = 0;

    // What follows on the result, one after the other.
    float momentT = -1;
    int promotion = 0, promotionSlot = 0;
    bool firstReach = false;

    bool waiting = false;  // for the rival's run to come
    bool doubled = false;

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
    void BuildGoal();
    void BuildButtons();
    void ShowReplayEnd();
    void ShowWord(const Duel::Outcome& o, bool fell);
    void ShowGoal(const Duel::Outcome& o);
    void ShowActions(const Duel::Outcome& o, const LiveEnd& end);
    void ShowResult(const LiveEnd& end);
    void Slam();
    void BuildLeagueRow();
    void UpdateLeagueRow(float udt);
    void ArmMoments();
    void UpdateMoments(float udt);
};

}  // namespace vantorel
