// How far the military is provoked, and the button that pauses.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class AlertView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildAlert();
    void UpdateAlert(float udt);
    void BuildPauseButton();

    static constexpr float ALERT_W = 172, ALERT_X0 = 58, ALERT_STEP = 26;

    Rect* trPlate = nullptr;
    std::array<Label*, 5> defconT{};
    Rect* alertPtr = nullptr;
    Label* tForce = nullptr;
    float alertX = -1, alertV = 0;  // a spring
    int alertLevel = -1;
    float alertJolt = 0;

    Rect* pauseBtn = nullptr;
    ImageGraphic* pauseDisc = nullptr;
};

}  // namespace vantorel
