// The campaign as saved: which cities are open, won, with how many stars, and how well they were played.
// A pick is a city to play: 0 to 29 the campaign's, then one daily city for each region.
#pragma once

#include <string>

namespace vantorel {

struct Progress {
    static constexpr int ENDLESS = 9;  // the slot that a daily pick reports
    static constexpr int CAPITAL = 4;  // the slot of a region's capital
    static constexpr int LAYOUT = 5;   // how the values are stored today

    enum class Lock {
        Open = 0,
        Previous = 1,  // the capital of the region before isn't won
        Stars = 2,     // too few stars for the region
        City = 3       // the city before, or the one that opens the daily city, isn't won
    };

    static int Picks();
    static bool IsEndless(int pick);
    static int EndlessOf(int region);
    static int RegionOf(int pick);
    static int Slot(int pick);
    static std::string Key(int pick);
    static std::string Name(int pick);            // translated
    static int FromKey(const std::string& key);   // −1: none
    static int FromArg(const std::string& text);  // a number, brought into the range of picks, or a key; else −1

    static int Attempt(int pick, int day);  // counts a run start and gives the new count
    static int Tries(int pick);             // runs started so far
    static bool Record(int pick, float m);  // true: a new best
    static int Win(int pick, int stars);    // the pick that this win opened, or −1
    static void ResetPick(int pick);

    static bool Beaten(int pick);
    static float Best(int pick);
    static int StarMask(int pick);
    static int Count(int mask);
    static int Stars();
    static int RegionStars(int region);
    static int WonCount();
    static bool Entered(int region);

    static bool DailyOpen(int region);
    static int DailyOpensAfter(int region);
    static Lock RegionLock(int region);
    static Lock PickLock(int pick);
    static bool IsUnlocked(int pick) { return PickLock(pick) == Lock::Open; }
    static std::string LockText(int pick);
    static int Frontier();  // the last city that is open and not won, or −1

    static void Migrate();  // brings what older versions stored into today's layout
};

}  // namespace vantorel
