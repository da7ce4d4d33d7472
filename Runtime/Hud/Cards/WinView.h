// What a won run ends on.
#pragma once

#include <array>
#include <vector>

#include "Runtime/Hud/Cards/GoalLine.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class WinView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildWin();
    void WinEnded();
    void UpdateWinStars();
    void WinContinue();

    Rect *winCard = nullptr, *winInner = nullptr;
    Label *tWinCity = nullptr, *tWinStars = nullptr, *tWinM = nullptr, *tWinD = nullptr, *tWinStats = nullptr,
          *tWinNote = nullptr;
    std::array<ImageGraphic*, 3> winStar{};
    std::array<GoalLine, 3> winGoals{};
    std::vector<RowButton> winBtns;  // Continue, Replay
    int winNew = 0;                  // mask of the stars that this run earned first
    int winNext = -1;                // the pick that Continue leads on to
    float winShownAt = 0;

private:
    void FillGoals(int stars, int before);
    void ShowWin();
    void ShowWinNext();
};

}  // namespace vantorel
