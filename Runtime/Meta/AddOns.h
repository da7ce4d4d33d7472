// Which add-ons the player owns, at which levels, and which two are worn.
#pragma once

#include <array>
#include <string>

#include "Runtime/Meta/Loadout.h"

namespace vantorel {

struct AddOns {
    static inline int Changed = 0;

    static constexpr int KINDS = 5;
    static constexpr int MAX = 10;
    // English, translated where shown.
    static const std::array<const char*, KINDS> NAMES;
    static const std::array<const char*, KINDS> SHORT;
    static const std::array<const char*, KINDS> WHAT;
    static std::string LowerName(AddOn a);  // "rockets", as telemetry says it

    struct Cost {
        int parts, coins;
    };

    // The arm rocket is sold for gems, never unlocked with parts; once owned it levels like the others.
    static bool Premium(AddOn a) { return a == AddOn::ArmRocket; }

    static int Level(AddOn a);
    static bool Unlocked(AddOn a) { return Level(a) > 0; }
    static bool AnyUnlocked();
    static bool AnyEarned();  // the arm rocket doesn't count

    static Cost NextCost(AddOn a);  // no parts: there is no next level to buy
    static bool CanLevel(AddOn a);
    static bool LevelUp(AddOn a);

    static int PriceGems(AddOn a);
    static bool BuyWithGems(AddOn a);
    static bool GiveFirst();  // the gift after early duels: the spine rockets, worn at once

    // Wear slots. One that was open once stays open, whatever happens to the league.
    static bool SlotOpen(int slot);
    static bool SlotOpenAt(int slot, int league);  // the same at another league, storing nothing
    static std::string SlotLock(int slot);
    static int Worn(int slot);  // −1: closed or empty
    static void Wear(int slot, AddOn a);
    static void TakeOff(int slot);
    static Loadout Current();
};

}  // namespace vantorel
