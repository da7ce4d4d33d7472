// The player's crates: four in the tray and one waiting, unlocked one after the other over hours, also while the game
// is closed. Crates from other rewards open at once.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "Engine/DateTime.h"
#include "Runtime/App/L.h"
#include "Runtime/Meta/Eco.h"

namespace vantorel {

// What a crate gave; kind −1: nothing was opened.
struct ChestContents {
    int kind = -1;
    int coins = 0;
    int parts = 0;
};

struct Chests {
    static inline int Changed = 0;

    static constexpr int SLOTS = 4;
    // By kind; English, translated where shown.
    static constexpr std::array NAMES = {L::N("Supply crate"), L::N("Field crate"), L::N("Titan crate")};
    static constexpr std::array SHORT = {L::N("Supply"), L::N("Field"), L::N("Titan")};
    static_assert(NAMES.size() == Eco::CHEST_KINDS && SHORT.size() == Eco::CHEST_KINDS);
    static std::string LowerName(int kind);  // "supply", as telemetry says it

    struct Slot {
        int kind = -1;   // −1: empty
        int league = 0;  // in which it was earned
        int seed = 0;    // its serial number, hashed
        int ads = 0;     // rewarded ads that shortened its unlocking
        bool unlocking = false;
        int64_t end = 0;  // when it is ready, in ticks of UTC

        bool Empty() const { return kind < 0; }
    };

    static Slot Get(int i);
    static Slot Waiting();
    static bool Empty(int i) { return Get(i).Empty(); }
    static int FreeSlot();  // −1: none
    static int Count();
    static bool Full() { return FreeSlot() < 0; }
    static bool CanTakeMore() { return !Full() || Waiting().Empty(); }

    static int Won();                                     // in duels, so far
    static ChestKind NextWin();                           // the crate of the next duel win
    static std::optional<ChestKind> FromWin(int league);  // none: there was no room for it
    static bool Put(ChestKind kind, int league, const std::string& source);
    static ChestContents Grant(ChestKind kind, int league, const std::string& source);  // opens at once
    static ChestContents Roll(ChestKind kind, int league);

    // Starts the next crate where the last one is ready. Called by everything that reads the time left; the store is
    // saved by whoever changes more than that.
    static void Tick();
    static double SecondsLeft(int i);
    static bool Ready(int i);
    static ChestContents Open(int i);

    static bool CanAdSkip(int i);
    static void AdSkip(int i);

    static std::string Contents(ChestKind kind, int league);
    static std::string LeftText(double seconds);
};

}  // namespace vantorel
