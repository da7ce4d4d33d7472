// How often ads between runs may come, as set from afar. None come at present, so the values only reach the log and
// the statistics.
#pragma once

#include <string>

#include "Runtime/Services/RemoteService.h"

namespace vantorel {

struct AdsConfig {
    float grace = 60;          // seconds after the start of the game without any
    float gap = 90;            // seconds between two
    float afterRewarded = 90;  // seconds after one that the player asked for
    int firstAfter = 1;        // runs before the first
    int levelEvery = 1, duelEvery = 2;
    bool duelWinsOnly = true;
    std::string variant = "default";  // the experiment that this player is part of

    static AdsConfig Now;
    static void Set(AdsConfig wanted);  // with every value in its bounds

    static RemoteService::Values Defaults();
    static void Fetch();  // once in a process
    static std::string Summary();
};

inline AdsConfig AdsConfig::Now;

}  // namespace vantorel
