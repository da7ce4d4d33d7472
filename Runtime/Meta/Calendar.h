// The login calendar: one reward a game day, along seven steps that a missed day doesn't set back. And the city streak:
// prizes for the number of days with a daily-city run.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "Runtime/Meta/Chests.h"

namespace vantorel {

struct Calendar {
    static constexpr const char* K_STEP = "vantorel.cal.step";
    static constexpr const char* K_LAST = "vantorel.cal.last";

    struct Day {
        int coins = 0;
        int parts = 0;
        bool chest = false;
    };
    static constexpr ChestKind CHEST = ChestKind::Field;
    static const std::array<Day, 7> DAYS;

    static inline std::optional<ChestContents> LastChest;  // given by the last claim, for the screen that reveals it

    static int Step();  // 0 to 6
    static int Last();  // the game day of the last claim
    static bool CanClaim();
    static Day Today() { return DAYS[Step()]; }
    static std::string Words(const Day& day, int times);
    static int Claim(bool doubled);  // the coins paid; a crate is never doubled
};

struct CityStreak {
    static constexpr const char* K_DAYS = "vantorel.citystreak.days";
    static constexpr const char* K_LAST = "vantorel.citystreak.last";

    struct Prize {
        int day = 0;  // the new count
        int coins = 0;
        bool chest = false;
        ChestContents contents;
    };

    static int Days();
    static std::optional<Prize> Note();  // after each daily-city run
};

}  // namespace vantorel
