// The card of the daily reward: a tile for each of the seven days.
#pragma once

#include <array>
#include <limits>

#include "Runtime/Hud/Kit/MenuCard.h"
#include "Runtime/Meta/Calendar.h"

namespace vantorel {

class CalendarCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    struct Tile {
        ImageGraphic* plate = nullptr;
        Label *day = nullptr, *amount = nullptr;
        Rect* tick = nullptr;
    };

    void Build();
    void Open();
    void MaybeOpen();

    std::array<Tile, 7> tiles{};
    Label* sub = nullptr;
    Button *claim = nullptr, *twice = nullptr;

private:
    Tile BuildTile(Rect& panel, const Calendar::Day& day) const;
    void Lay();
    void Refresh() const;
    void Take(bool doubled);
    // Takes the day's reward, or closes the card where it is taken. `doubled`: an ad is watched for it.
    void Claim(bool doubled);

    bool tall = false;                               // the days stand in two rows
    int dayShown = std::numeric_limits<int>::min();  // the game day on which it was last opened
};

}  // namespace vantorel
