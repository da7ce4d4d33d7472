// The studio's name, at the launch.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class IntroView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Update();

    static constexpr int TRACE_N = 360;
    static constexpr float PEN_START = 0.2f, PEN_DUR = 1.45f, SPIKE_X = 0.58f, FADE_AT = 2.45f, FADE = 0.45f;

    RectRef rect;  // the rest lives as long
    Rect *inner = nullptr, *word = nullptr, *pen = nullptr;
    TraceGraphic *trace = nullptr, *traceGlow = nullptr;
    Label *tWord = nullptr, *tPresents = nullptr;
    double start = -1;  // on Clock::Real
    float skip = -1;    // seconds into the intro
    bool hit = false;
    inline static float ClockOverride = -1;  // 0 or more stands in for the intro's clock
};

}  // namespace vantorel
