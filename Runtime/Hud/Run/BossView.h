// The boss: its health, and its entrance.
#pragma once

#include <string>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class BossView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Update();
    void UpdateCut();
    void Lay();  // into the window

    Rect* rect = nullptr;
    Label* tName = nullptr;
    std::string named;  // in English, whose translation it shows
    ImageGraphic *fill = nullptr, *trail = nullptr;

    Rect *lbTop = nullptr, *lbBot = nullptr, *card = nullptr, *rule = nullptr;
    Label *tCardKick = nullptr, *tCardName = nullptr, *tCardSub = nullptr;
    bool cardFilled = false;
    float cutAlpha = 1;  // what a boss's entrance leaves of the run's interface

private:
    void BuildCard();
};

}  // namespace vantorel
