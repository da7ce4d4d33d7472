// The card about what is chosen on the campaign map, a town or a daily city: its stars, its goals and the way there.
#pragma once

#include <array>
#include <vector>

#include "Runtime/Hud/Cards/GoalLine.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class TownCard : public HudPart {
public:
    using HudPart::HudPart;

    void Build(Rect& area);
    void Open();
    void Refresh();  // writes it anew
    void Update();

    bool on = false;  // it is there, unless a show hides it
    bool goalsOn = false;

    Rect *card = nullptr, *goalBox = nullptr;
    Label *tRegion = nullptr, *tName = nullptr, *tInfo = nullptr, *tBest = nullptr;
    std::array<GoalLine, 3> goals{};
    std::vector<RowButton> buttons;  // Play, Goals, Leaderboard

private:
    void AddButton(const char* label, bool primary, Action action);
    void BuildButtons();
    void FillGoals(int pick) const;
    void FillButtons(bool open, bool daily) const;
    float LayButtons() const;
    void Place() const;

    float openedAt = 0;  // on the interface's clock
    Rect *starRow = nullptr, *buttonRow = nullptr;
    Label* tLock = nullptr;
    std::array<ImageGraphic*, 3> stars{};
    ImageGraphic* playIcon = nullptr;
};

}  // namespace vantorel
