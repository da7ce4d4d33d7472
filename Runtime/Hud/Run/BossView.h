// The boss: its health, and its entrance.
#pragma once

#include <string>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class BossView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildBossBar();
    void UpdateBossBar();
    void UpdateBossCut();
    void FitBossCard();  // into the window

    Rect* bossBar = nullptr;
    Label* tBossName = nullptr;
    std::string bossNamed;  // in English, whose translation it shows
    ImageGraphic *bossFill = nullptr, *bossTrail = nullptr;

    Rect *lbTop = nullptr, *lbBot = nullptr, *bossCard = nullptr, *bossRule = nullptr;
    Label *tBcKick = nullptr, *tBcName = nullptr, *tBcSub = nullptr;
    bool bossCardFilled = false;
    float cutHudA = 1;  // what a boss's entrance leaves of the run's interface

private:
    void BuildBossCard();
};

}  // namespace vantorel
