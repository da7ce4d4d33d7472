// The change of level into a duel.
#pragma once

#include "Runtime/Duels/DuelRec.h"

namespace vantorel {

struct DuelLevel {
    // Into the city of `seed`, against `rival`; or to watch `replay`, or to open the lobby before it begins.
    static void LoadDuel(int seed, const RunRef& rival, const RunRef& replay, bool lobby);
};

}  // namespace vantorel
