// Every number of the economy that more than one rule reads.
#pragma once

#include <array>
#include <string>

namespace vantorel {

enum class ChestKind { Supply = 0, Field = 1, Titan = 2, COUNT };

struct Eco {
    static constexpr float FIRST_CHEST_MINUTES = 5;
    static constexpr int AD_SKIPS = 3;  // rewarded ads that may shorten one crate's unlocking
    static constexpr int WIN_STREAK = 3;
    static constexpr ChestKind WIN_STREAK_CHEST = ChestKind::Field;

    static constexpr int PASS_TIERS = 30;
    static constexpr int PASS_XP = 1000;  // a tier
    static constexpr int PASS_GEMS = 500;
    static constexpr int XP_DUEL_WIN = 30;
    static constexpr int XP_DUEL_DRAW = 20;
    static constexpr int XP_DUEL_LOSS = 15;
    static constexpr int XP_DAILY = 50;
    static constexpr int XP_LEVEL_WIN = 40;
    static constexpr int XP_CALENDAR = 50;
    static constexpr int PAID_QUEST_XP = 2;  // factor on quest XP with the premium pass

    static constexpr int ARM_ROCKET_GEMS = 450;

    // Price of an add-on's next level, by its current one.
    static constexpr std::array<int, 10> ADDON_PARTS = {15, 20, 35, 55, 80, 200, 300, 450, 700, 1000};
    static constexpr std::array<int, 10> ADDON_COINS = {0, 500, 1000, 1500, 2500, 4000, 6000, 9000, 13000, 18000};

    // What opens a wear slot: a league, or this many campaign cities won.
    static constexpr std::array<int, 2> SLOT_LEAGUE = {1, 3};
    static constexpr std::array<int, 2> SLOT_LEVELS = {6, 15};

    // By crate kind; coins also by league.
    static constexpr int CHEST_KINDS = static_cast<int>(ChestKind::COUNT);
    static constexpr std::array CHEST_HOURS = {2.0f, 5.0f, 10.0f};
    static constexpr std::array CHEST_COINS = {
        std::array{60, 70, 80, 85, 95, 105},
        std::array{200, 230, 260, 290, 320, 350},
        std::array{500, 575, 650, 725, 800, 875},
    };
    static constexpr std::array CHEST_PARTS = {3, 10, 30};
    static constexpr std::array AD_SKIP_MINUTES = {60, 120, 150};
    static_assert(CHEST_HOURS.size() == CHEST_KINDS && CHEST_COINS.size() == CHEST_KINDS &&
                  CHEST_PARTS.size() == CHEST_KINDS && AD_SKIP_MINUTES.size() == CHEST_KINDS);

    // The crate of the n-th duel win, over and over.
    static constexpr std::array<ChestKind, 12> CYCLE = {
        ChestKind::Supply, ChestKind::Supply, ChestKind::Field, ChestKind::Supply, ChestKind::Supply, ChestKind::Field,
        ChestKind::Supply, ChestKind::Supply, ChestKind::Field, ChestKind::Supply, ChestKind::Supply, ChestKind::Titan};

    static constexpr std::array<float, 6> LEAGUE_FACTOR = {1.0f, 1.15f, 1.3f, 1.45f, 1.6f, 1.75f};

    static constexpr std::array<int, 3> COIN_PACK_GEMS = {100, 450, 1600};
    static constexpr std::array<int, 3> COIN_PACK_COINS = {2500, 12500, 50000};
    static constexpr std::array<int, 2> PART_PACK_GEMS = {120, 500};
    static constexpr std::array<int, 2> PART_PACK_PARTS = {30, 140};

    // A reward scaled by league, in whole tens.
    static int Coins(int coins, int league);

    static int AdSkipMinutes(int kind);
    static std::string AdSkipWords(int kind);
};

}  // namespace vantorel
