// The score: its number, its dollars, and a seismograph on its way to the portal.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class MeterView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildMeter();
    void ResetMeter();
    void UpdateMeter(float udt);

    static constexpr int METER_N = 117;
    static constexpr float METER_W = 232, METER_H = 17, RULE_H = 6;

    Rect *tlPlate = nullptr, *meterPen = nullptr, *meterFlag = nullptr, *goalChip = nullptr;
    Label *tVant = nullptr, *tGoal = nullptr, *tDmg = nullptr, *tGoalChip = nullptr;
    ImageGraphic *meterGold = nullptr, *meterFlagPole = nullptr, *goalStar = nullptr;
    IconPair meterFlagIcon{};
    InkLine *meterTrace = nullptr, *meterTraceSh = nullptr;

    std::array<float, METER_N> meterYs{};  // samples in [-1, 1]
    int meterAt = 0;                       // the last one written
    float meterNoise = 0, meterClock = 0;
    bool meterRolling = false;

    // What is written; texts change only with it.
    int magShown = -1;  // hundredths of the score
    float magJolt = 0;
    float dmgShown = -1;
    int goalShown = -1, chipShown = -1;

private:
    float MeterSample(float swing);
    void Trace(float m, float swing, float udt);
    void ShowScore(float score, float udt);
    void ShowChallenge();
};

}  // namespace vantorel
