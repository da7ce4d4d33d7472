// Players of every strength fight their way through the leagues against the runs that ship with the game.

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "Engine/Cosmetic.h"
#include "Engine/Store.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

class Matchmaking : public test::Player {
protected:
    struct Career {
        float earlyWins = 0;  // of the first ten
        float matchLeague = 0;
    };

    void BecomeStrong() {
        Store::DeleteAll();
        GoTo(DayStart(10));  // the whole career within one season
        for (const char* stat : {"speed", "power", "size", "armor", "breath"})
            Store::SetInt(std::string("vantorel.up.") + stat, 10);
        for (int slot : {0, 1}) {
            std::string number = std::to_string(slot);
            Store::SetInt("vantorel.addon." + number, 10);
            Store::SetInt("vantorel.addon.slot" + number, 1);
            Store::SetInt("vantorel.addon.wear" + number, slot);
        }
    }

    Career Play(float mean, int duels, std::mt19937& chance) {
        BecomeStrong();
        std::normal_distribution<float> form(mean, 0.3f);
        std::vector<RunRef> rivals = Duel::Bundled();
        Career career;
        for (int i = 0; i < duels; i++) {
            RunRef rival = Duel::PickRival(rivals);
            double score = std::pow(10, (form(chance) + DuelMatch::Offset(rival->seed) + 12) / 2);
            int before = Duel::League();
            bool won = Duel::SettleRun(score, rival.get(), false, 70, rival->seed, true, -1).won;
            EXPECT_GE(Duel::League(), before);
            career.earlyWins += won && i < 10;
            if (i % 10 == 9) Pass(TimeSpan::Hours(4));
        }
        career.matchLeague = static_cast<float>(Duel::MatchLeague());
        return career;
    }
};

TEST_F(Matchmaking, EveryPlayerMeetsTheirEqualsAndBeginsWithWins) {
    constexpr int PLAYERS = 20, DUELS = 300;
    std::mt19937 chance(5);
    Cosmetic::Seed(5);
    for (float mean : {6.5f, 7.0f, 8.0f, 8.6f, 9.2f, 9.6f, 10.0f}) {
        Career sum;
        for (int player = 0; player < PLAYERS; player++) {
            Career career = Play(mean, DUELS, chance);
            sum.earlyWins += career.earlyWins / PLAYERS;
            sum.matchLeague += career.matchLeague / PLAYERS;
        }
        EXPECT_LE(std::abs(sum.matchLeague - static_cast<float>(Duel::LeagueOfVant(mean))), 2) << mean;
        if (mean >= 7) EXPECT_GT(sum.earlyWins, 5) << mean;
    }
}
