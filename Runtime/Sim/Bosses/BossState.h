// The fight with the one who waits at the end of a region.
#pragma once

#include <memory>

#include "Engine/Event.h"
#include "Runtime/Sim/Bosses/Boss.h"

namespace vantorel {

struct BossWork;

struct BossState {
    std::unique_ptr<Boss> boss;  // stays after its death
    Event<Boss&> OnBossSpawn{"boss"};
    static constexpr float BOSS_CUT = 3.1f, BOSS_BACK = 0.55f;  // seconds around the boss, and back to the kaiju
    float bossCutT = -1;  // seconds into the cut that shows its entrance; -1: none

    std::shared_ptr<BossWork> work;  // the bosses' own matters
};

}  // namespace vantorel
