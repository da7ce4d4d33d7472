// The permission to follow the player across apps. Some systems want the player to be asked before the first ad; here
// it isn't needed.
#pragma once

#include <functional>

#include "Engine/Task.h"

namespace vantorel {

struct Tracking {
    enum class State { NotDetermined = 0, Restricted = 1, Denied = 2, Authorized = 3, NotNeeded = 4 };

    static std::function<State()> Read;
    static std::function<Task<State>()> Prompt;  // the system's own question

    // Asks where it must, then goes on, whatever the answer.
    static void Ask(bool adsAllowed, std::function<void()> then);
};

}  // namespace vantorel
