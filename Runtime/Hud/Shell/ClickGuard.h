// Which presses are meant. What a click has opened takes no second one at that place for a moment, what comes by itself
// none at all, and a run's end neither click nor key. On a button that stays where it is, each quick click counts.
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
    float toRepeated = 0, toAll = 0;   // seconds for which such presses are still refused
    float sincePress = 9;              // seconds
    const Rect* boughtWith = nullptr;  // the button that something was last paid for with
    float boughtAt = -9;               // and when, on the interface's clock
};

}  // namespace vantorel
