// The first screen after the start.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

// Times are in seconds since it was shown; they stand still while the intro covers it.
class TitleScreen : public HudPart {
public:
    using HudPart::HudPart;

    static constexpr int SAMPLES = 240;

    void Hide();
    void Open();
    bool ComesIn() const;  // its name and button do
    void Update();
    void Play();

private:
    void BuildPlay(Rect& area);
    void Build();
    void AddSample();
    void OpenFirstMap();

    Rect *card = nullptr, *word = nullptr, *play = nullptr, *glow = nullptr;
    Label* kick = nullptr;
    std::array<TraceGraphic*, 2> traces{};  // the line and its glow
    float t = 0;
    float quakeAt = 0;  // the next one
    float quake = -1;   // age of the last one; below 0 none
    float noise = 0;    // where the trace is in its noise
};

}  // namespace vantorel
