// Size and health.
#pragma once

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct VitalsView {
    Rect *barsPlate = nullptr, *sizeBadge = nullptr;
    ImageGraphic *fXp = nullptr, *fHp = nullptr;
    Label *tSize = nullptr, *tHp = nullptr;
    int hpShown = -1, sizeWas = -1;
    float sizePop = 0;
    HudKit::FillTw twHp, twXp;
};

}  // namespace vantorel
