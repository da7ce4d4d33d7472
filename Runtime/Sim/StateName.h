// The states of a run by name, for the log.
#pragma once

#include "Runtime/Sim/GState.h"

namespace vantorel {

inline const char* StateName(GS state) {
    static constexpr const char* NAMES[] = {"Title", "Play", "Dying", "Over", "Escape", "Won"};
    return NAMES[static_cast<int>(state)];
}

}  // namespace vantorel
