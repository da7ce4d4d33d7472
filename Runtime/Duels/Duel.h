// Duels against recorded rivals: the ladder of six leagues. Each topic has its own source file (Ladder.cpp, …).
#pragma once

#include <array>
#include <string>

#include "Runtime/Meta/Eco.h"

namespace vantorel {

struct Duel {
    // --- The ladder ---------------------------------------------------------------------------------------------
    // Rank points decide the league and never fall below its threshold. Match points follow the same results without
    // that floor: by their league rivals are chosen.

    struct LeagueDef {
        const char* name;      // English, translated where shown
        int rp;                // lowest rank points
        float m;               // lowest adjusted score of a run that counts as one of this league
        int cap;               // highest stat and add-on level that counts here
        int need;              // power without which nobody is promoted into it
        float hurt;            // damage to the kaiju where no rival's run sets it
        int pay;               // coins for a win
        int loss;              // rank points for a loss
        ChestKind firstChest;  // paid once, when the league is first reached
        int firstGems;
        int firstCoins;
    };
    static const std::array<LeagueDef, 6>& Leagues();
    static const LeagueDef& LeagueAt(int league);  // the nearest one where there is no such league

    static int RP();
    static void SetRP(int value);
    static int League();
    static int LeagueOfRP(int rp);
    static int LeagueRP(int league) { return LeagueAt(league).rp; }
    static int Floor() { return LeagueRP(League()); }
    static int MatchPoints();
    static void SetMatchPoints(int value);
    static int MatchLeague() { return LeagueOfRP(MatchPoints()); }
    static int LeagueOfVant(float m);
    static std::string LeagueName(int league);  // translated

    static int Cap(int league) { return LeagueAt(league).cap; }
    static int Need(int league) { return LeagueAt(league).need; }
    static float HurtFor(int league) { return LeagueAt(league).hurt; }
    static int Pay(int league) { return LeagueAt(league).pay; }
    static int LossRP(int league) { return LeagueAt(league).loss; }

    static constexpr int OPEN_AFTER = 0;  // the campaign city whose win opens duels
    static bool Open();
    static int Played();
    static float EarlyBite();  // damage factor of a player's first duels
    static int WinStreak();
    static bool FirstWinToday();  // today's bonus for the first win is still to be had
    static int BestEver();        // the highest league ever reached

    static void SeasonReset();  // halves what stands above the second league's threshold
};

}  // namespace vantorel
