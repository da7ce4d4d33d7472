// How strong the player is, judged by the latest duels, how likely that beats a run, and which runs make good rivals.
// Scores are compared without their city's share: some cities make it easy.
#pragma once

#include <functional>
#include <set>
#include <vector>

namespace vantorel {

struct DuelRec;

struct DuelMatch {
    static constexpr float MU0 = 7.3f;  // what is expected of a new player, and how sure that is
    static constexpr float SIGMA0 = 0.45f;
    static constexpr float SIGMA_MIN = 0.25f;
    static constexpr float SIGMA_MAX = 0.7f;
    static constexpr float CLIP = 0.35f;  // one bad run counts as no worse than this below the median
    static constexpr float DECAY = 0.8f;  // weight of each run against the one after it
    static constexpr float PRIOR_W = 0.6f;
    static constexpr float PRIOR_SPREAD_W = 2;
    static constexpr int USE = 5;   // runs that count for the estimate
    static constexpr int FADE = 5;  // runs until the expectation counts no more
    static constexpr int KEEP = 8;
    static constexpr float MIN_CHANCE = 0.3f;
    static constexpr float GOOD_FIT = 0.25f;
    static constexpr float POWER_COST = 0.01f;
    static constexpr float WIN_BRAKE = 0.55f;
    static constexpr int ROLL = 3;         // wins in a row after which rivals get harder
    static constexpr int BRAKE_FROM = 16;  // the duel from which that holds
    static constexpr int REACH_LOSSES = 2;
    static constexpr int REACH_PROMOTED = 2;
    static constexpr int BACK_DAYS = 7;
    static constexpr int RECENT_DISTRICTS = 30;

    // --- Form ---------------------------------------------------------------------------------------------------

    struct Result {
        float m = 0;   // adjusted score
        char o = 'S';  // W won, L lost, D draw, O against the own run, S without a rival
    };
    using History = std::vector<Result>;  // oldest first

    static History Form();
    static void Note(float m, char o);
    static void NoteDay();  // without saving
    static void NotePromotion(int playedAfter);
    static int Streak(const History& form, char o);  // the latest results of one kind; O and S don't count
    static int DaysAway();

    // --- Skill and chance ---------------------------------------------------------------------------------------

    struct Estimate {
        float mu, sigma;
        bool Fair(float m) const { return WinChance(m, mu, sigma) >= MIN_CHANCE; }
    };
    static Estimate Skill(const History& form);
    static Estimate Skill() { return Skill(Form()); }
    static float Phi(float x);
    static float WinChance(float m, float mu, float sigma);
    static float ChanceAgainst(const DuelRec* run);

    // The chance that the next rival should leave the player.
    static float Target();
    static float Target(int played, const History& form, int daysAway, int backLeft);
    static bool ReachBelow();  // rivals may come from the league below

    static float Offset(int seed);  // what a city adds to a score

    // --- Candidates ---------------------------------------------------------------------------------------------

    // How far a run with an adjusted score is from the wanted chance; lower is better, and from 1 on it is unfair.
    static std::function<float(float m)> Ranker();

    template <class T>
    struct Ranked {
        T item;
        float cost = 0;     // lower is better
        bool lead = false;  // one of the first choice
    };
    // Those of fitting power first, and cities not raced lately before the others unless they fit much worse.
    template <class T, class Power, class Seed, class Key>
    static std::vector<Ranked<T>> Order(const std::vector<T>& items, int mine, Power power, Seed seed, Key key,
                                        const std::set<int>* recentDistricts) {
        std::vector<Candidate> candidates;
        for (const T& item : items)
            candidates.push_back({.key = key(item),
                                  .power = power(item),
                                  .stale = recentDistricts && recentDistricts->contains(seed(item))});
        std::vector<Ranked<T>> ranked;
        for (const Place& place : OrderCandidates(candidates, mine))
            ranked.push_back({items[place.index], place.cost, place.lead});
        return ranked;
    }

private:
    struct Candidate {
        float key;
        int power;
        bool stale;
    };
    struct Place {
        int index;
        float cost;
        bool lead;
    };
    static std::vector<Place> OrderCandidates(const std::vector<Candidate>& candidates, int mine);
};

}  // namespace vantorel
