// Size and health.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class VitalsView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Update(float udt);

    Rect *rect = nullptr, *sizeBadge = nullptr;
    ImageGraphic *fXp = nullptr, *fHp = nullptr;
    Label *tSize = nullptr, *tHp = nullptr;
    int hpShown = -1, sizeWas = -1;
    float sizePop = 0;
    FillTw twHp, twXp;
};

}  // namespace vantorel
