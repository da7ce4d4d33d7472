// The player's stat levels, bought with coins, the first ones also for a rewarded ad; and the perks at levels 5 and 10.
#pragma once

#include <array>
#include <string>

#include "Runtime/Meta/Kit.h"

namespace vantorel {

struct Upgrades {
    static inline int Changed = 0;

    static const std::array<const char*, Kit::TRACKS> NAMES;  // English, translated where shown
    static constexpr std::array<int, Kit::MAX> COST = {250, 500, 1000, 1800, 3000, 5000, 9000, 20000, 32000, 50000};
    static constexpr int AD_UNDER = 2000;  // an ad may grant a level that costs less than this

    static int Level(Stat t);
    static Kit Current();
    static int NextCost(Stat t);  // 0 at the last level
    static bool CanAd(Stat t);
    static bool Buy(Stat t);
    static bool GrantByAd(Stat t);
};

struct Perks {
    static std::string Name(Stat t, int at);
    static std::string What(Stat t, int at);
    static int Next(int level);  // the next level with a perk, 0 when both are reached
    static const char* EnglishName(Stat t, int at);
};

}  // namespace vantorel
