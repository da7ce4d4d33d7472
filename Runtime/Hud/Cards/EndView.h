// What a lost run ends on.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class EndView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildEnd();
    void ShowEnd();  // a run or a duel is over
    void ShowEndPortal(float m);
    void FitEnd();  // into the window
    void LayGrid(int cols, float colW);
    static void CountRun();
    void RiseAgain();
    void EndToMap();

    Rect *endCard = nullptr, *endInner = nullptr, *endGrid = nullptr;
    Label *tEndM = nullptr, *tEndD = nullptr, *tEndPrize = nullptr, *tEndPortal = nullptr;
    std::vector<Rect*> endCells;
    Label *tFL = nullptr, *tFK = nullptr, *tFT = nullptr, *tFS = nullptr, *tFB = nullptr, *tFBLab = nullptr;
    std::vector<RowButton> endBtns;  // Revive, Rise again, Map, Share

private:
    void ShowEndCard();
    void ReviveTap();
};

}  // namespace vantorel
