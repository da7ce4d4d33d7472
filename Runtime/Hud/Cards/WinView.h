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

    void Build();
    void Ended();
    void UpdateStars();
    void Continue();

    Rect *card = nullptr, *inner = nullptr;
    Label *tCity = nullptr, *tStars = nullptr, *tScore = nullptr, *tMoney = nullptr, *tStats = nullptr,
          *tNote = nullptr;
    std::array<ImageGraphic*, 3> star{};
    std::array<GoalLine, 3> goals{};
    std::vector<RowButton> buttons;  // Continue, Replay
    int newStars = 0;                // mask of the stars that this run earned first
    int next = -1;                   // the pick that Continue leads on to
    float shownAt = 0;

private:
    void FillGoals(int stars, int before);
    void Show();
    void ShowNext();
};

}  // namespace vantorel
