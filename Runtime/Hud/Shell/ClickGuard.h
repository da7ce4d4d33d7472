// Which presses are meant. A card that opens by itself, or because a run ends, takes none for a moment: they were meant
// for what lay there before. What a click or key has opened takes other clicks at once.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class ClickGuard : public HudPart {
public:
    using HudPart::HudPart;
    ~ClickGuard();

    void Update();       // after the screens
    bool Holds() const;  // keys that lead on are not meant now

    // What costs something asks this first, with the button that was pressed: one press, one purchase. False for the
    // second click of a double one.
    bool FirstClick(const Rect& button);

private:
    float toKeys = 0, toAll = 0;       // seconds for which keys that lead on, and all presses, are still refused
    float hammers = 0;                 // seconds for which each refused one makes the player wait anew
    float sincePress = 9;              // seconds
    const Rect* boughtWith = nullptr;  // the button that something was last paid for with
    float boughtAt = -9;               // and when, on the interface's clock
};

}  // namespace vantorel
