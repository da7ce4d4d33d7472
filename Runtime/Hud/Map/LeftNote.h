// Says on the campaign map that a daily run which the player left has counted all the same.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class LeftNote : public HudPart {
public:
    using HudPart::HudPart;

    void Update();

private:
    void Build();

    static constexpr float LIFE = 4.6f;  // seconds
    Rect* rect = nullptr;                // none until it was shown
    Label* text = nullptr;
    float left = 0;  // seconds that it still shows
};

}  // namespace vantorel
