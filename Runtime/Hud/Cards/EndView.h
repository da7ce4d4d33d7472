// What a lost run ends on.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct EndView {
    Rect *endCard = nullptr, *endInner = nullptr, *endGrid = nullptr;
    Label *tEndM = nullptr, *tEndD = nullptr, *tEndPrize = nullptr, *tEndPortal = nullptr;
    std::vector<Rect*> endCells;
    Label *tFL = nullptr, *tFK = nullptr, *tFT = nullptr, *tFS = nullptr, *tFB = nullptr, *tFBLab = nullptr;
    std::vector<HudKit::RowButton> endBtns;  // Revive, Rise again, Map, Share
};

}  // namespace vantorel
