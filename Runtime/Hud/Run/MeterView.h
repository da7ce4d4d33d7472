// The score: its number, its dollars, and a seismograph on its way to the portal.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class MeterView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Reset();
    void Update(float udt);

    struct Aim;  // what the run is after: Meter.cpp

    static constexpr int SAMPLES = 117;
    static constexpr float WIDTH = 232, HEIGHT = 17, RULE_H = 6;

    Rect *rect = nullptr, *pen = nullptr, *flag = nullptr, *goalChip = nullptr;
    Label *tVant = nullptr, *tGoal = nullptr, *tDmg = nullptr, *tGoalChip = nullptr;
    ImageGraphic *gold = nullptr, *flagPole = nullptr, *goalStar = nullptr;
    IconPair flagIcon{};
    InkLine *trace = nullptr, *traceShadow = nullptr;

    std::array<float, SAMPLES> ys{};  // samples in [-1, 1]
    int last = 0;                     // the last one written
    float noise = 0, sampleClock = 0;
    bool rolling = false;

    // What is written; texts change only with it.
    int magShown = -1;  // hundredths of the score
    float magJolt = 0;
    float dmgShown = -1;
    int goalShown = -1, chipShown = -1;

private:
    float Sample(float swing);
    void Trace(float m, float swing, float udt);
    void ShowScore(float score, float udt);
    void ShowAim(const Aim& aim);
    void ShowChallenge();
};

}  // namespace vantorel
