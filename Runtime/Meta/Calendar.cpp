/*
 * Hands out a round of seven daily gifts, and prizes for the days that CityStreak counts. Both
 * keep a count and the last day in Store and compare that day with Daily::Today. They save before
 * they give, so a break in between can lose a prize but not pay it twice.
 */
#include "Runtime/Meta/Calendar.h"

#include <algorithm>
#include <limits>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

// Lower than today's number, so a player with nothing stored can claim.
static constexpr int NEVER = std::numeric_limits<int>::min();

constexpr std::array<Calendar::Day, 7> Calendar::DAYS = {
    {{.coins = 150}, {.coins = 200}, {.parts = 10}, {.coins = 300}, {.coins = 400}, {.parts = 15}, {.chest = true}}};

int Calendar::Step() { return std::clamp(Store::Int(K_STEP), 0, 6); }
int Calendar::Last() {
    int day = Store::Int(K_LAST, NEVER);
    return day <= Daily::Today() ? day : NEVER;  // a later one was stored by a clock that ran ahead
}
bool Calendar::CanClaim() { return Last() < Daily::Today(); }

std::string Calendar::Words(const Day& day, int times) {
    std::string words;
    auto add = [&](const std::string& part) { words += (words.empty() ? "" : " + ") + part; };
    if (day.coins > 0) add(L::F("{0:N0} coins", times * day.coins));
    if (day.parts > 0) add(L::F("{0} parts", times * day.parts));
    if (day.chest) add(L::T(Chests::NAMES[static_cast<int>(CHEST)]));
    return words;
}

// Returns the coins alone: 0 means a refused claim, but also a day that gives parts or the chest.
int Calendar::Claim(bool doubled) {
    LastChest.reset();
    if (!CanClaim()) return 0;
    int step = Step();
    const Day& day = DAYS[step];
    // The seventh day is step 6, and (6 + 1) % 7 = 0 starts the round again.
    Store::SetInt(K_STEP, (step + 1) % 7);
    Store::SetInt(K_LAST, Daily::Today());
    Store::Save();

    // Doubling covers coins and parts; the chest stays single.
    int coins = day.coins * (doubled ? 2 : 1), parts = day.parts * (doubled ? 2 : 1);
    Coins::Add(coins, "calendar");
    Parts::Add(parts, "calendar");
    if (day.chest) LastChest = Chests::Grant(CHEST, Duel::League(), "calendar");
    Season::AddXP(Eco::XP_CALENDAR, "calendar");
    Telemetry::Event("calendar_claim",
                     {{"day", step + 1}, {"coins", coins}, {"parts", parts}, {"doubled", doubled ? 1 : 0}});
    return coins;
}

int CityStreak::Days() { return std::max(0, Store::Int(K_DAYS)); }

std::optional<CityStreak::Prize> CityStreak::Note() {
    int today = Daily::Today();
    // A day counts once; further calls on it change nothing.
    if (Store::Int(K_LAST, NEVER) == today) return std::nullopt;
    Prize prize = {.day = Days() + 1};
    Store::SetInt(K_DAYS, prize.day);
    Store::SetInt(K_LAST, today);
    Store::Save();

    if (prize.day == 3) {
        prize.coins = 500;
        Coins::Add(prize.coins, "city_streak");
    } else if (prize.day > 0 && prize.day % 7 == 0) {
        // Days 7, 14, 21 and so on; only day 14 gives the Titan chest.
        prize.chest = true;
        ChestKind kind = prize.day == 14 ? ChestKind::Titan : ChestKind::Field;
        prize.contents = Chests::Grant(kind, Duel::League(), "city_streak");
    } else {
        return std::nullopt;
    }
    Telemetry::Event("city_streak", {{"day", prize.day}});
    return prize;
}

}  // namespace vantorel
