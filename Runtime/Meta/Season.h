// The monthly season, which pays for the highest league reached, and the season pass with its two tracks of 30 tiers.
// A season's id is year * 12 + month - 1.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "Engine/DateTime.h"
#include "Runtime/Meta/Chests.h"

namespace vantorel {

struct Season {
    static inline int Changed = 0;

    // What one tier pays on one track.
    struct Reward {
        int coins = 0;  // before the league's factor
        int parts = 0;
        int gems = 0;
        int chest = -1;      // a ChestKind, −1: none
        int colourway = -1;  // of the season's skins, −1: none
    };

    // How a finished season was settled.
    struct Settled {
        int season = 0;
        int peak = -1;  // −1: no duel was played
        int coins = 0;
        int gems = 0;
        int rpBefore = 0;
        int rpAfter = 0;
        bool chest = false;
        ChestContents contents;
    };
    static inline std::optional<Settled> Last;  // of this process; cleared by the screen that has shown it

    // What a season's end pays, by the highest league reached.
    static constexpr std::array<ChestKind, 6> REWARD_CHEST = {ChestKind::Field, ChestKind::Field, ChestKind::Titan,
                                                              ChestKind::Titan, ChestKind::Titan, ChestKind::Titan};
    static constexpr std::array<int, 6> REWARD_COINS = {0, 0, 0, 0, 2000, 4000};
    static constexpr std::array<int, 6> REWARD_GEMS = {0, 20, 30, 50, 75, 100};

    static int IdOf(DateTime utc) { return utc.Year() * 12 + utc.Month() - 1; }
    static int Id();
    static DateTime Ends();
    static TimeSpan Left();
    static std::string LeftText() { return TextOf(Left()); }
    static std::string Name(int id);
    static std::string TextOf(TimeSpan left);

    static int Peak();
    static void NoteLeague(int league);
    static bool Check();  // settles a finished season and renews the pass; true where a season was settled

    // The pass. A new player's first one runs for about a month from the first day, every other to the month's end.
    static int PassId();
    static DateTime PassEnds();
    static bool PassFirst();
    static TimeSpan PassLeft();
    static std::string PassLeftText() { return TextOf(PassLeft()); }

    static int XP();
    static int Tier();
    static float TierProgress();
    static bool Premium();
    static void AddXP(int n, const std::string& source);
    static bool Buy();

    static Reward Free(int tier);
    static Reward Paid(int tier);
    static int CoinsOf(const Reward& reward);
    static bool Claimed(int tier, bool paid);
    static bool CanClaim(int tier, bool paid);
    static int ToClaim();
    // The crate's contents where the reward was one (kind −1: none); nothing where the tier can't be claimed.
    static std::optional<ChestContents> Claim(int tier, bool paid);

    static std::string Words(const Reward& reward);
    static std::string WordsEn(const Reward& reward);  // as telemetry says it
};

}  // namespace vantorel
