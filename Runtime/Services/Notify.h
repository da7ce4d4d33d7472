// Notices that the player gets while the game is closed. Only the time of the next crate is kept so far.
#pragma once

#include "Engine/DateTime.h"

namespace vantorel {

struct Notify {
    static void ChestReady(DateTime utc);  // without saving the store
    static void Schedule() {}              // when the game goes: plans those that the player wants
    static void Resumed() {}               // when it is back: says which one opened it, and cancels the rest
};

}  // namespace vantorel
