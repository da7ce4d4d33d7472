// How far the military is provoked, and the button that pauses.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class AlertView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Update(float udt);
    void BuildPauseButton();

    static constexpr float WIDTH = 172, X0 = 58, STEP = 26;

    Rect* rect = nullptr;
    std::array<Label*, 5> defconT{};
    Rect* pointer = nullptr;
    Label* tForce = nullptr;
    float pointerX = -1, pointerV = 0;  // a spring
    int defcon = -1;
    float jolt = 0;

    Rect* pauseBtn = nullptr;
    ImageGraphic* pauseDisc = nullptr;
};

}  // namespace vantorel
