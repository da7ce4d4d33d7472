// The studio's name, at the launch.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class IntroView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildIntro();
    void UpdateIntro();

    static constexpr int TraceN = 360;
    static constexpr float PenStart = 0.2f, PenDur = 1.45f, SpikeX = 0.58f, IntroFadeAt = 2.45f, IntroFade = 0.45f;

    RectRef intro;  // the rest lives as long
    Rect *introInner = nullptr, *introWord = nullptr, *pen = nullptr;
    TraceGraphic *trace = nullptr, *traceGlow = nullptr;
    Label *tWord = nullptr, *tPresents = nullptr;
    double introStart = -1;  // on Clock::Real
    float introSkip = -1;    // seconds into the intro
    bool introHit = false;
    inline static float IntroClock = -1;  // 0 or more stands in for the intro's clock
};

}  // namespace vantorel
