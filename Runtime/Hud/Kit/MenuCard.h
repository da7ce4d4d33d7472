// A modal card of the menu. Each builds its own with MenuCards::Modal, most when they are first shown.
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

    Rect* card = nullptr;  // none until it is built

protected:
    void Raise() const {  // in front of all others
        card->SetLast();
        card->active = true;
    }
};

}  // namespace vantorel
