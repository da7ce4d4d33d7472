// How scores, money and times read, wherever they are shown.
#pragma once

#include <string>

namespace vantorel {

struct Score {
    // The score of a sum of dollars: 0 up to a million, then 2 for every tenfold.
    static double VantorelOf(double dollars);
    static float VantOf(double dollars) { return static_cast<float>(VantorelOf(dollars)); }

    static std::string Money(double dollars);  // "$1.5M"

    static int Hundredths(float score);              // as shown: cut off, not rounded
    static std::string VantText(float score);        // "4.20"
    static std::string TargetText(float target);     // "4.0", "4.25"
    static bool Reached(float score, float target);  // as both are shown

    static std::string Clock(float seconds);  // "2:05"
};

}  // namespace vantorel
