// The running combo, in the free band between score and alarm.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class ComboView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildComboHud();
    void UpdateComboHud(float udt);
    void LayoutTop();  // the top band

    Rect* comboRect = nullptr;
    Label *tComboKick = nullptr, *tCombo = nullptr, *tChain = nullptr;
    int comboWas = -1;  // tenths of the multiplier
    int chainWas = -1;
    float comboBump = 0;
    int comboLaid = -2;  // what the top band was laid out for
    bool bossLaid = false, duelLaid = false;
};

}  // namespace vantorel
