// Notices that the player gets while the game is closed. Only the time of the next crate is kept so far.
#pragma once

#include "Engine/DateTime.h"

namespace vantorel {

struct Notify {
    static void ChestReady(DateTime utc);  // without saving the store
};

}  // namespace vantorel
