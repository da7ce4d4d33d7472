// The game's calendar and the daily city. A game day runs from 07:00 to 07:00 UTC; day 0 began on 1 October 2026.
#pragma once

#include <functional>
#include <string>

#include "Engine/DateTime.h"
#include "Runtime/City/CityDef.h"

namespace vantorel {

struct Daily {
    static constexpr const char* K_LAST = "vantorel.daily.last";
    static constexpr const char* K_STREAK = "vantorel.daily.streak";

    static DateTime Epoch();
    static std::function<DateTime()> Clock;  // where the time comes from, UTC
    static constexpr int SHIFT = 0;          // days that a developer moved the calendar on

    static DateTime Now() { return Clock() + TimeSpan::Days(SHIFT); }
    static int DayOf(DateTime utc);
    static int Today() { return DayOf(Now()); }
    static TimeSpan Left();  // until the next day
    static std::string LeftText();
    static int Number(int day) { return day + 1; }  // as players count

    // One city a day in each region, the same for everybody.
    static int Seed(int day, int region);
    static float Hour(int day, int region);
    static CityDef Def(int day, int region);
    // A daily city of another day can't be played again.
    static bool IsOver(const CityDef& city) { return city.day >= 0 && city.day != Today(); }

    static float Best(int region);                     // today's
    static bool Record(int region, int day, float m);  // true: a new best
    static void Forget(int region);
    static int Streak();  // days in a row with a daily run, up to today or yesterday
};

}  // namespace vantorel
