// The card of the daily reward: a tile for each of the seven days.
#pragma once

#include <array>
#include <limits>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

class Hud;

struct CalendarCard {
    struct Tile {
        ImageGraphic* plate = nullptr;
        Label *day = nullptr, *amount = nullptr;
        Rect* tick = nullptr;
    };
    std::array<Tile, 7> tiles{};
    Label* sub = nullptr;
    Button *claim = nullptr, *twice = nullptr;
    bool tall = false;                               // the days stand in two rows
    int dayShown = std::numeric_limits<int>::min();  // the game day on which it was last opened
};

// Takes the day's reward, or closes the card where it is taken. `doubled`: an ad is watched for it.
void CalClaim(Hud& hud, bool doubled);

}  // namespace vantorel
