#include <gtest/gtest.h>

#include "Engine/Store.h"
#include "Engine/Task.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/NextGoal.h"
#include "Runtime/Online/RunMeta.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

class Ladder : public test::Player {
protected:
    static constexpr double MILLION = 1'000'000;

    // A rival whom the player beats as likely as not.
    static DuelRec Even(double score = 100 * MILLION) {
        DuelRec run;
        run.score = static_cast<float>(score);
        run.seed = Duel::DistrictFor(2);
        return run;
    }
    static Duel::Outcome Settle(double mine, const DuelRec* rival, bool own = false) {
        return Duel::SettleRun(mine, rival, own, 0, Duel::NO_SEED, true, -1);
    }
    static void Strengthen(int level) {
        for (const char* stat : {"speed", "power", "size", "armor", "breath"})
            Store::SetInt(std::string("vantorel.up.") + stat, level);
    }
};

TEST_F(Ladder, ResultsMovePointsCoinsAndStreak) {
    struct Case {
        double mine;
        int rp, coins, streak, xp;
        bool won, draw;
    };
    DuelRec rival = Even();
    int underdog = Duel::Underdog(&rival);
    int points = 0;
    for (const Case& c :
         {Case{200 * MILLION, 30 + underdog, 150, 1, 30, true, false},  // the day's first win pays twice
          Case{100.9 * MILLION, 5, 30, 1, 20, false, true}, Case{50 * MILLION, 0, 15, 0, 15, false, false}}) {
        int before = Duel::RP();
        underdog = Duel::Underdog(&rival);
        Duel::Outcome out = Settle(c.mine, &rival);
        points = c.won || c.draw ? c.rp : std::max(-before, -20 + underdog);
        EXPECT_EQ(out.rp, points);
        EXPECT_EQ(out.coins, c.coins);
        EXPECT_EQ(out.streak, c.streak);
        EXPECT_EQ(out.xp, c.xp);
        EXPECT_EQ(out.won, c.won);
        EXPECT_EQ(out.draw, c.draw);
    }
    EXPECT_TRUE(Duel::LastOutcome.gift);  // after the third duel
    EXPECT_EQ(AddOns::Current().ToString(), "0:1,-1:0");
}

TEST_F(Ladder, TheThirdWinInARowPaysACrateAndStartsAnew) {
    DuelRec rival = Even();
    for (int streak : {1, 2, 3, 1}) {
        Duel::Outcome out = Settle(900 * MILLION, &rival);
        EXPECT_EQ(out.streak, streak);
        EXPECT_EQ(out.streakChest, streak == 3);
    }
    EXPECT_EQ(Duel::WinStreak(), 1);
}

TEST_F(Ladder, TheOwnRunIsNoRival) {
    Duel::SetRP(120);
    DuelRec own = Even();
    Duel::Outcome out = Settle(500 * MILLION, &own, true);
    EXPECT_TRUE(out.won && out.own);
    EXPECT_EQ(out.rp, 0);
    EXPECT_EQ(out.coins, 19);
    EXPECT_EQ(out.xp, 15);
    EXPECT_TRUE(Duel::Recent().empty());
    EXPECT_EQ(DuelMatch::Form().back().o, 'O');
    EXPECT_EQ(Settle(5 * MILLION, nullptr).coins, 19);
    EXPECT_EQ(DuelMatch::Form().back().o, 'S');
}

TEST_F(Ladder, ALeagueOnceReachedHoldsAndMatchPointsFallOn) {
    Duel::SetRP(105);
    DuelRec rival = Even(5e9);
    rival.seed = 357959;  // a hard city: whoever scores there is strong
    DuelMatch::Note(12, 'W');
    for (int i = 0; i < 5; i++) DuelMatch::Note(14, 'W');
    ASSERT_EQ(Duel::Underdog(&rival), 0);
    Duel::Outcome out = Settle(0, &rival);
    EXPECT_TRUE(out.held);
    EXPECT_EQ(out.rp, -5);
    EXPECT_EQ(Duel::RP(), 100);
    EXPECT_EQ(Duel::MatchPoints(), 85);
}

TEST_F(Ladder, PromotionNeedsPower) {
    Duel::SetRP(240);
    EXPECT_EQ(Duel::Gated(240, 280).rp, 249);
    EXPECT_EQ(Duel::Gated(240, 280).stopped, 2);
    EXPECT_EQ(Duel::Gated(90, 460).rp, 249);
    EXPECT_EQ(Duel::WinFromHere(30), 9);
    EXPECT_EQ(Duel::ShortFor(), 2);
    Strengthen(3);
    EXPECT_EQ(Duel::Gated(240, 280).rp, 280);
    EXPECT_EQ(Duel::ShortFor(), 0);
    EXPECT_EQ(Duel::MyPower(0), 10);  // only two levels count in the first league
    EXPECT_EQ(Duel::LossFromHere(-200), -140);
}

TEST_F(Ladder, APromotionPaysItsRewardsOnceAndNamesTheNewSlot) {
    DuelRec rival = Even();
    Duel::SetRP(90);
    Duel::Outcome out = Settle(900 * MILLION, &rival);
    EXPECT_TRUE(out.promoted);
    EXPECT_EQ(out.slotOpened, 1);
    EXPECT_EQ(out.first.gems, 10);
    EXPECT_EQ(out.first.crate.kind, 1);
    EXPECT_FALSE(Duel::GrantFirstReach(1).any);

    Duel::FirstReach reach = Duel::GrantFirstReach(3);
    EXPECT_EQ(reach.gems, 25);
    EXPECT_EQ(reach.crate.kind, 2);
    EXPECT_EQ(Duel::BestEver(), 3);
    EXPECT_EQ(Duel::FirstReachWords(4), "Titan crate, 2,000 coins, 25 gems");
}

TEST_F(Ladder, SkillFollowsTheLatestRuns) {
    struct Case {
        std::vector<float> form;
        float mu, sigma;
    };
    for (const Case& c : {Case{{}, 7.3f, 0.45f}, Case{{9}, 8.4486f, 0.4861f}, Case{{9.1f, 7, 9}, 8.7672f, 0.3491f},
                          Case{{8, 8.2f, 8.4f, 8.6f, 8.8f}, 8.4935f, 0.3450f},
                          Case{{1, 8, 8.2f, 8.4f, 8.6f, 8.8f}, 8.4935f, 0.3450f}}) {
        DuelMatch::History form;
        for (float m : c.form) form.push_back({m, 'W'});
        EXPECT_NEAR(DuelMatch::Skill(form).mu, c.mu, 1e-4f);
        EXPECT_NEAR(DuelMatch::Skill(form).sigma, c.sigma, 1e-4f);
    }
    EXPECT_NEAR(DuelMatch::WinChance(7.3f - 0.45f, 7.3f, 0.45f), 0.8413f, 1e-4f);
}

TEST_F(Ladder, RivalsAreEasyForNewcomersLosersAndThoseWhoReturn) {
    auto form = [](const char* results) {
        DuelMatch::History history;
        for (const char* o = results; *o; o++) history.push_back({8, *o});
        return history;
    };
    struct Case {
        int played;
        const char* form;
        int away, back;
        float target;
    };
    for (const Case& c : {Case{0, "", 0, 0, 0.9f}, Case{2, "", 0, 0, 0.8f}, Case{20, "WL", 0, 0, 0.7f},
                          Case{20, "LLLL", 0, 0, 0.85f}, Case{15, "WWOW", 0, 0, 0.55f}, Case{14, "WWW", 0, 0, 0.7f},
                          Case{50, "D", 10, 0, 0.8f}, Case{50, "D", 0, 1, 0.75f}, Case{50, "D", 0, 0, 0.6f}})
        EXPECT_EQ(DuelMatch::Target(c.played, form(c.form), c.away, c.back), c.target) << c.played << c.form;
    EXPECT_EQ(DuelMatch::Streak(form("WOWS"), 'W'), 2);
    EXPECT_EQ(DuelMatch::Streak(form("WL"), 'W'), 0);
}

TEST_F(Ladder, CandidatesOfFittingPowerAndFreshCitiesComeFirst) {
    struct Run {
        int power, seed;
        float key;
    };
    auto order = [](const std::vector<Run>& runs, const std::set<int>& recent) {
        std::string order;
        for (const auto& r : DuelMatch::Order(
                 runs, 20, [](const Run& r) { return r.power; }, [](const Run& r) { return r.seed; },
                 [](const Run& r) { return r.key; }, &recent))
            order += std::to_string(r.item.seed) + (r.lead ? "* " : " ");
        return order;
    };
    EXPECT_EQ(order({{40, 1, 0.05f}, {24, 2, 0.1f}, {21, 3, 0.3f}}, {}), "2* 3* 1 ");
    EXPECT_EQ(order({{20, 1, 0.2f}, {20, 2, 0.4f}}, {1}), "1* 2 ");
    EXPECT_EQ(order({{20, 1, 0.4f}, {20, 2, 0.6f}}, {1}), "2* 1 ");
}

TEST_F(Ladder, ARivalFitsLeagueAndRules) {
    auto run = [](double score, int version) {
        auto r = std::make_shared<DuelRec>(Even(score));
        r->version = version;
        r->when = static_cast<int64_t>(score);
        return r;
    };
    EXPECT_EQ(Duel::PickRival({}), nullptr);
    EXPECT_EQ(Duel::PickRival({run(1e8, 3)}), nullptr);
    std::vector<RunRef> pool = {run(1e9, 9), run(1e8, 3), run(5e9, 9), run(1e10, 9)};
    for (int i = 0; i < 20; i++) {
        RunRef rival = Duel::PickRival(pool);
        EXPECT_EQ(Duel::LeagueOfRun(rival.get()), 0);
        EXPECT_EQ(rival->version, 9);
    }
}

TEST_F(Ladder, DistrictsGoRoundTheRegions) {
    for (int k = -20; k < 40; k++) {
        int seed = Duel::DistrictFor(k);
        EXPECT_EQ(Duel::StyleOf(seed), (k % 6 + 6) % 6);
        EXPECT_EQ(Duel::Def(seed, true).region, Duel::StyleOf(seed));
        std::vector<Vec3> spots = Duel::SpotCandidates(seed, true);
        ASSERT_EQ(spots.size(), 21u);
        for (size_t i = 0; i < spots.size(); i++)
            for (size_t j = 0; j < i; j++) EXPECT_NE(spots[i], spots[j]);
    }
    EXPECT_NEAR(Duel::HeadingAt({-138, 0, 0}, true), 3.14159f, 1e-5f);
}

TEST_F(Ladder, ALeadNeedsAMargin) {
    DuelRec mine, rival;
    for (int t = 0; t <= 60; t++) {
        mine.keys.push_back({.gt = static_cast<float>(t), .damage = t < 30 ? 1e6f * t : 3e6f * t});
        rival.keys.push_back({.gt = static_cast<float>(t), .damage = 2e6f * t});
    }
    Duel::Race race = Duel::RaceStats(&mine, &rival);
    EXPECT_EQ(race.turns, 1);
    EXPECT_TRUE(race.ledLast10);
    EXPECT_EQ(Duel::RaceStats(&mine, nullptr).turns, 0);
}

TEST_F(Ladder, TheNextGoalIsTheMostUsefulOne) {
    EXPECT_EQ(NextGoal::AfterDuel(true).kind, AimKind::Gift);
    Store::SetInt("vantorel.duel.played", 2);
    EXPECT_EQ(NextGoal::AfterDuel(false).text, "Spine rockets: your next duel");
    AddOns::GiveFirst();
    Store::SetInt("vantorel.duel.streak", 2);
    EXPECT_EQ(NextGoal::AfterDuel(false).text, "1 more win in a row: a bonus Field crate");
    for (int i = 0; i < 5; i++) Chests::FromWin(0);
    EXPECT_EQ(NextGoal::AfterDuel(false).kind, AimKind::CratesFull);
    Duel::SetRP(240);
    EXPECT_EQ(NextGoal::AfterDuel(false).text, "City League needs Power 15: yours is 1. Upgrade on the Kaiju card");
    Parts::Add(100, "quest");
    Coins::Add(500, "level");
    EXPECT_EQ(NextGoal::AfterDuel(false).text, "Spine rockets level 2 is ready: level it on the Kaiju card");
}
