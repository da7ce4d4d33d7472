// Which presses are meant. A screen or card that has just come to the front takes none for a moment: they were meant
// for what lay there before. On a button that stays where it is, each quick click counts.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class ClickGuard : public HudPart {
public:
    using HudPart::HudPart;
    ~ClickGuard();

    void Update();  // after the screens
    bool Holds() const { return left > 0; }

    // What costs something asks this first, with the button that was pressed: one press, one purchase. False for the
    // second click of a double one.
    bool FirstClick(const Rect& button);

private:
    float left = 0;                    // seconds
    const Rect* boughtWith = nullptr;  // the button that something was last paid for with
    float boughtAt = -9;               // and when, on the interface's clock
};

}  // namespace vantorel
