// The name of the city, over the dive into it.
#pragma once

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct ArrivalView {
    Rect *arriveCard = nullptr, *arriveRule = nullptr;
    Label *tArrKick = nullptr, *tArrName = nullptr, *tArrGoal = nullptr;
    bool arriveFilled = false;
};

}  // namespace vantorel
