// Today's three quests.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudKit.h"
#include "Runtime/Hud/Rewards/RewardPops.h"
#include "Runtime/Meta/Quests.h"

namespace vantorel {

struct QuestCard {
    struct Row {
        ImageGraphic* plate = nullptr;
        Label *text = nullptr, *reward = nullptr, *count = nullptr;
        Rect* fill = nullptr;
        Button* claim = nullptr;
    };
    std::array<Row, Quests::COUNT> rows{};
    Label* foot = nullptr;
    int shown = -1;        // Quests::Changed
    int minuteShown = -1;  // of the day, that were left

    RewardPops pops;  // of all cards
};

QuestCard& QuestsOf(Hud& hud);
void QuestClaim(Hud& hud, int i);

}  // namespace vantorel
