// Asks for a review where one can be given: after a good moment, not before the player knows the game, and not often.
#pragma once

#include <functional>

namespace vantorel {

struct Review {
    static constexpr int MIN_WINS = 3, MAX_ASKS = 3;
    static constexpr double MIN_PLAYED = 480;   // seconds
    static constexpr double GAP = 7 * 86400.0;  // seconds from one question to the next

    static std::function<void()> Sheet;  // where the player writes it; there is none on a PC

    static void Played(double seconds);
    static double PlayedSeconds();
    static void Keep();  // stores what was counted
    static void Seen();  // the game was started

    // What makes a good moment, and what spoils it.
    static void Won(bool revived);
    static void Shared();
    static void Lost();

    // Whether one waits for the next quiet screen, which then asks, once. True: the player was asked.
    static bool Pending();
    static bool Ask();

    static void ResetStatics();  // as in a new process
};

}  // namespace vantorel
