// The ways out of a finished duel.
#pragma once

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Hud/Duel/DuelEndView.h"

namespace vantorel {

class Hud;
class Sim;

// A button of the card, or a key. Enter presses the card's first button.
enum class DuelPress { First, Watch, Home, Rematch, Upgrade, Leagues, Double, Escape };

struct DuelWays {
    static void Press(Hud& hud, DuelPress which);
    // Into a duel, through its lobby: against that run if it still counts, or else one that the game finds.
    static void ToDuel(const RunRef& named = {});
    static void ToHub();                                 // and home
    static void Leave(Sim& sim);                         // before its end
    static DuelEndView::LiveEnd EndNow(const Hud& hud);  // the player's result, also while the rival's run is watched
};

}  // namespace vantorel
