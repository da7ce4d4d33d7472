// The ways out of a finished duel.
#pragma once

#include "Runtime/Hud/Duel/DuelEndView.h"

namespace vantorel {

class Hud;

// A button of the card, or a key. Enter presses the card's first button.
enum class DuelPress { First, Watch, Home, Rematch, Double, Escape };

struct DuelWays {
    static void Press(Hud& hud, DuelPress which);
    static DuelEndView::LiveEnd EndNow(const Hud& hud);  // the player's result, also while the rival's run is watched
};

}  // namespace vantorel
