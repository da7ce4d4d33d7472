// The boss: its health, and its entrance.
#pragma once

#include <string>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct BossView {
    Rect* bossBar = nullptr;
    Label* tBossName = nullptr;
    std::string bossNamed;  // in English, whose translation it shows
    ImageGraphic *bossFill = nullptr, *bossTrail = nullptr;

    Rect *lbTop = nullptr, *lbBot = nullptr, *bossCard = nullptr, *bossRule = nullptr;
    Label *tBcKick = nullptr, *tBcName = nullptr, *tBcSub = nullptr;
    bool bossCardFilled = false;
    float cutHudA = 1;  // what a boss's entrance leaves of the run's interface
};

}  // namespace vantorel
