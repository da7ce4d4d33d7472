// The name of the city, over the dive into it.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class ArrivalView : public HudPart {
public:
    using HudPart::HudPart;

    void UpdateArrive();
    void FitArrival();  // into the window

    Rect *arriveCard = nullptr, *arriveRule = nullptr;
    Label *tArrKick = nullptr, *tArrName = nullptr, *tArrGoal = nullptr;
    bool arriveFilled = false;

private:
    void FillArrival();
    void BuildArriveCard();
};

}  // namespace vantorel
