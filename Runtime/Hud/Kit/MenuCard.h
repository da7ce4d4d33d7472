// A modal card of the menu, made when it is first shown.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class MenuCard : public HudPart {
public:
    using HudPart::HudPart;

    bool IsOpen() const { return card && card->active; }
    void Close() {
        if (card) card->active = false;
    }

    Rect* card = nullptr;  // none until it was shown

protected:
    void Raise() const {  // in front of all others
        card->SetLast();
        card->active = true;
    }
};

}  // namespace vantorel
