// The running combo, in the free band between score and alarm.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class ComboView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Update(float udt);
    void LayTop();  // the top band

    Rect* rect = nullptr;
    Label *tKick = nullptr, *tTimes = nullptr, *tChain = nullptr;
    int was = -1;  // tenths of the multiplier
    int chainWas = -1;
    float bump = 0;
    int laid = -2;  // what the top band was laid out for
    bool bossLaid = false, duelLaid = false;
};

}  // namespace vantorel
