// The season pass, and the card that says how the last season ended.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudKit.h"
#include "Runtime/Meta/Eco.h"

namespace vantorel {

class Hud;

struct PassCards {
    static constexpr float PITCH = 96;  // units from one tier of the strip to the next

    struct Track {
        ImageGraphic* plate = nullptr;
        Label* text = nullptr;
        Button* claim = nullptr;
    };
    struct Tier {
        Label* number = nullptr;
        Track free, paid;
        Rect* lock = nullptr;
    };
    std::array<Tier, Eco::PASS_TIERS> tiers{};  // the first one at 0
    Rect* strip = nullptr;
    Scroller* scroller = nullptr;
    Label *kick = nullptr, *title = nullptr, *xp = nullptr;
    Rect* fill = nullptr;
    Button *buy = nullptr, *all = nullptr;
    int shown = -1;     // Season::Changed
    bool tall = false;  // the buttons have a row of their own

    Label *overHead = nullptr, *overSub = nullptr, *overReward = nullptr;
};

void PassClaim(Hud& hud, int tier, bool paid);
void PassClaimAll(Hud& hud);
void PassBuy(Hud& hud);

}  // namespace vantorel
