// The studio's name, at the launch.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class IntroView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildIntro();
    void UpdateIntro();

    static constexpr int TRACE_N = 360;
    static constexpr float PEN_START = 0.2f, PEN_DUR = 1.45f, SPIKE_X = 0.58f, INTRO_FADE_AT = 2.45f,
                           INTRO_FADE = 0.45f;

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
