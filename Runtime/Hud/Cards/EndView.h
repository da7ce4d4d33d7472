// What a lost run ends on.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class EndView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Show();  // a run or a duel is over
    void ShowPortal(float m);
    void Lay();  // into the window
    void LayGrid(int cols, float colW);
    static void CountRun();
    void RiseAgain();
    void ToMap();

    Rect *card = nullptr, *inner = nullptr, *grid = nullptr;
    Label *tScore = nullptr, *tMoney = nullptr, *tPrize = nullptr, *tPortal = nullptr;
    std::vector<Rect*> cells;
    // Buildings leveled, units destroyed, time survived, peak size, the best score and its caption.
    Label *tFL = nullptr, *tFK = nullptr, *tFT = nullptr, *tFS = nullptr, *tFB = nullptr, *tFBLab = nullptr;
    std::vector<RowButton> buttons;  // Revive, Rise again, Map, Share

private:
    void ShowCard();
    void ReviveTap();
};

}  // namespace vantorel
