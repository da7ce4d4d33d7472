// The six leagues, one above the other, and the kaiju of each.
#pragma once

#include <array>

#include "Runtime/Hud/Duel/LeagueStrip.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

class Hud;

struct LadderScreen {
    static constexpr float LROW_H = 42, LROW_GAP = 4, LROW_W = 420;
    static constexpr const char* K_LADDER_SEEN = "vantorel.ladder.seen";

    struct LRow {
        ImageGraphic *plate = nullptr, *icon = nullptr;
        Rect *check = nullptr, *bar = nullptr, *barFill = nullptr;
        Label *name = nullptr, *need = nullptr, *pay = nullptr, *kaiju = nullptr;
    };
    std::array<LRow, LeagueStrip::LEAGUES> lRows{};
    Label *tLadSub = nullptr, *tLadPreview = nullptr;
    Rect* sheet = nullptr;  // holds everything: the safe area, or the lower part of an upright one
    StageShade shade;
    int ladPreview = -1;  // league whose kaiju is shown
};

void LayLadder(const Hud& hud);  // into the window

}  // namespace vantorel
