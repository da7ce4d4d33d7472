// The race of a duel: a large clock above a bar that player and rival share, and what is heard of the rival.
#pragma once

#include <string>

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Hud/Duel/DuelNews.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class DuelView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Update();

    static constexpr Color RivalC = H("#ffb347");

    // Lets a text with a name in it shrink, in every language.
    static Label& Shrinking(Label& t, float smallest) {
        t.autoSize = true;
        t.smallest = smallest;
        return t;
    }

    // A bar of two colours. Its mark stands where they meet.
    struct Tug {
        Rect* node = nullptr;
        ImageGraphic *you = nullptr, *rival = nullptr;
        Rect* mark = nullptr;
    };
    static Tug TugBar(Rect& parent, float y, float height);  // as wide as its parent, that far from its upper edge
    static void SetTug(const Tug& tug, float p);             // the player's part
    static float TugAt(double you, double rival);            // dollars

    static bool RivalIsOwn();  // the player races an earlier run
    static std::string RivalShort(const DuelRec* run, bool own);
    static std::string RivalName(const DuelRec* run, bool own);  // with its skin and league

    Rect* top = nullptr;  // in the top band, as wide as that allows
    Label *tKick = nullptr, *tClock = nullptr, *tTugYou = nullptr, *tTugRiv = nullptr;
    Tug tug;
    float tugPos = 0.5f;
    float clockShown = -1;  // seconds
    float kickBand = -1;    // the width that the line above the clock was chosen for

    // A single score, where there is nobody to compare it with.
    Rect* scoreRow = nullptr;
    Label *tScoreL = nullptr, *tScoreV = nullptr;
    ImageGraphic* scoreFill = nullptr;

    DuelNews news{hud};  // below the race

    ImageGraphic* edgePulse = nullptr;  // around the whole screen
    int lastTick = -1;                  // second
    float finalAt = -1;                 // when the last ten seconds began

    Rect* replayButtons = nullptr;  // of a replay: Skip, 2×
    Label* tFast = nullptr;

private:
    void BuildScoreRow();
    void BuildReplayButtons();
    void ShowKick();
    void ShowTug(double you, double rival);
    void ShowScoreRow(const char* name, const Color& c, double score, double full);
    void FinalTen(float left);
};

}  // namespace vantorel
