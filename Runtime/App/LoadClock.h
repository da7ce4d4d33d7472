// Times the phases of a level load, from the wish for another level to its first visible frame, and the steps of the
// big builders. It speaks ("[load] …") only in the development environment; elsewhere it keeps the clock in silence.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "Engine/Event.h"

namespace vantorel {

struct LoadClock {
    static void Begin(std::string_view phase);  // "city", "preview", "duel", "lobby", "replay"
    static void Mark(std::string_view step);
    static void End(std::string_view step);
    static bool On() { return t0 >= 0; }  // a phase runs
    static bool Say();

    // The named steps of one builder; Part runs its action in any case.
    static void PartsBegin() { parts.clear(); }
    static void Part(std::string_view name, const std::function<void()>& action);
    static void PartsSay(std::string_view label);

    static inline Event<> Stepped{"load"};  // a step of a load has been done

    // Once per process, before the first scene: the phase "launch" begins.
    static void Hook();

private:
    inline static double t0 = -1, last = 0;  // seconds since the process started
    inline static std::string what = "launch", parts;
};

}  // namespace vantorel
