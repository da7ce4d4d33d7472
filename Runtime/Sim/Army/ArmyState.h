// Those who fight back.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "Runtime/Sim/Army/AlertLevel.h"
#include "Runtime/Sim/Army/Shot.h"
#include "Runtime/Sim/Army/Unit.h"

namespace vantorel {

struct ArmyWork;

struct ArmyState {
    std::vector<std::unique_ptr<Unit>> units;  // in the order in which they came, wrecks included
    std::vector<Shot> shots;
    std::set<UType> announced;  // in this run
    int unitSeq = 0;            // the last unit's id
    float pressureShown = 1;    // the last one that a banner told

    std::shared_ptr<ArmyWork> work;  // the military's own matters
};

}  // namespace vantorel
