// Today's three quests.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/MenuCard.h"
#include "Runtime/Meta/Quests.h"

namespace vantorel {

class QuestCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    struct Row {
        ImageGraphic* plate = nullptr;
        Label *text = nullptr, *reward = nullptr, *count = nullptr;
        Rect* fill = nullptr;
        Button* claim = nullptr;
    };

    void Open();
    void Update();

    std::array<Row, Quests::COUNT> rows{};

private:
    Row BuildRow(Rect& panel, int i);
    void Build();
    void Refresh();
    void Claim(int i);

    Label* foot = nullptr;
    int shown = -1;        // Quests::Changed
    int minuteShown = -1;  // of the day, that were left
};

}  // namespace vantorel
