// The name of the city, over the dive into it.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class ArrivalView : public HudPart {
public:
    using HudPart::HudPart;

    void Update();
    void Lay();  // into the window

    Rect *card = nullptr, *rule = nullptr;
    Label *tKick = nullptr, *tName = nullptr, *tGoal = nullptr;
    bool filled = false;

private:
    void FillTexts();
    void Build();
};

}  // namespace vantorel
