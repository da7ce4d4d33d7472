// Records the rivals that ship with the game: a bot fights a duel in each city whose share of the score is known, again
// and again, until it is as strong as that city's rival shall be. Whoever changes how cities are grown, what counts or
// how the military fights records them anew; it takes an hour or two of one core, and parts can run side by side.
//
//     tool_rivals FOLDER        all that aren't there yet, as packed replays into FOLDER ("Assets/Duels")
//     tool_rivals FOLDER 0 4    the first of four parts
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "Engine/App.h"
#include "Engine/Cosmetic.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

// How many rivals of each strength: the narrow leagues get more than an even share, else few duels there would bring
// the same ones back.
struct Strength {
    float from, to;  // adjusted score
    int rivals;
    int levels;  // highest of any stat and add-on
    float skill;
};
constexpr std::array<Strength, 8> STRENGTHS = {{
    {9.7f, 10.4f, 5, 10, 1.0f},
    {9.5f, 9.7f, 6, 10, 1.0f},
    {9.3f, 9.5f, 7, 8, 1.0f},
    {9.1f, 9.3f, 8, 6, 0.9f},
    {8.4f, 9.1f, 12, 4, 0.8f},
    {7.6f, 8.4f, 12, 2, 0.4f},
    {6.8f, 7.6f, 14, 0, 0.0f},
    {5.9f, 6.8f, 14, 0, -0.6f},
}};
// Only some cities let a bot score that high: these, the best first.
constexpr std::array<int, 26> STRONG = {405473, 286695, 357959, 342121, 188096, 480310, 77230,  69311,  166122,
                                        397554, 172258, 454769, 383500, 261149, 308663, 365878, 446850, 300744,
                                        237392, 292825, 132663, 381716, 350040, 269068, 526040, 276987};
constexpr int TRIES = 60;
constexpr float RACE = 50;  // seconds that a rival should live, or the end of the duel has no race

// The cities from the strongest rival's to the weakest's. Neighbours among the known ones are alike, so the rest is
// taken in leaps: each strength sees all regions.
std::vector<int> Order() {
    const std::vector<int>& known = DuelMatch::KnownDistricts();
    std::vector<int> order(STRONG.begin(), STRONG.end());
    for (size_t i = 0; i < known.size(); i++) {
        const int seed = known[i * 29 % known.size()];
        if (std::ranges::find(STRONG, seed) == STRONG.end()) order.push_back(seed);
    }
    return order;
}

const Strength& StrengthOf(size_t place) {
    for (const Strength& strength : STRENGTHS) {
        if (place < static_cast<size_t>(strength.rivals)) return strength;
        place -= strength.rivals;
    }
    return STRENGTHS.back();
}

// A player of that league, with stats and add-ons around `levels`.
void BecomePlayer(size_t place, const Strength& strength, int levels) {
    Store::DeleteAll();
    Store::SetInt("vantorel.duel.played", 50);
    Store::SetInt("vantorel.tip.ability", 1);  // what only the player needs to read isn't recorded
    Duel::SetRP(Duel::LeagueRP(Duel::LeagueOfVant((strength.from + strength.to) / 2)));
    for (const char* stat : {"speed", "power", "size", "armor", "breath"})
        Store::SetInt(std::string("vantorel.up.") + stat,
                      std::clamp(levels - Cosmetic::Int(0, levels / 3 + 1), 0, strength.levels));
    if (levels > 0) {
        for (int slot = 0; slot < Loadout::SLOTS; slot++) {
            const auto addOn = static_cast<AddOn>((place + 2 * slot) % 4);
            Store::SetInt("vantorel.addon." + ToText(static_cast<int>(addOn)), levels);
            AddOns::Wear(slot, addOn);
        }
    }
    const auto& skins = Skins::All();
    Skins::ForceId = skins[place * 5 % skins.size()].id;
}

RunRef Fight(test::GameDriver& game, int seed, int attempt, float skill) {
    Autopilot::How = {.skill = skill, .seekPortal = false, .pilotOnly = true, .defends = attempt % 2 == 1};
    Duel::LastRun = nullptr;
    DuelLevel::LoadDuel(seed, nullptr, nullptr, false);
    game.Frames(2);
    game.Until([] { return Sim::I && Sim::I->duel.duelRec; });
    Cosmetic::Seed(seed + attempt);  // another fight each time
    game.Until([] { return Duel::LastRun != nullptr; }, 150);
    return Duel::LastRun;
}

// Skill and levels follow the last score. A run that ends early is taken only when there is no better one, and the one
// that comes nearest when none fits.
RunRef Rival(test::GameDriver& game, int seed, size_t place, int& tries) {
    const Strength& strength = StrengthOf(place);
    float skill = strength.skill;
    int levels = strength.levels;
    RunRef early, near;
    float miss = 9;
    for (tries = 1; tries <= TRIES; tries++) {
        Cosmetic::Seed(seed * 31 + tries);
        BecomePlayer(place, strength, levels);
        const RunRef run = Fight(game, seed, tries, skill);
        if (!run) continue;
        const float score = Duel::AdjVant(run.get());
        const bool fits = score >= strength.from && score < strength.to;
        if (fits && (!run->died || run->deathT >= RACE)) return run;
        if (fits && !early) early = run;
        if (early && tries >= TRIES / 2) return early;
        if (const float by = std::max(strength.from - score, score - strength.to); by < miss) near = run, miss = by;
        const float middle = (strength.from + strength.to) / 2, step = std::clamp(middle - score, -1.0f, 1.0f) * 0.3f;
        if (step > 0 && skill >= 1) levels = std::min(levels + 1, strength.levels);
        if (step < 0 && levels > strength.levels / 2) levels--;
        skill = std::clamp(skill + step, -2.0f, 1.0f);
    }
    return early ? early : near;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2 && count != 4) return std::fprintf(stderr, "usage: tool_rivals FOLDER [PART PARTS]\n"), 2;
    const size_t part = count > 2 ? std::atoi(arguments[2]) : 0, parts = count > 2 ? std::atoi(arguments[3]) : 1;
    const test::TempFolder home;
    Files::UseHome(home.path);
    test::GameDriver game({.graphics = false, .bot = true});
    game.Frames(2);
    const std::vector<int> cities = Order();
    for (size_t place = part; place < cities.size(); place += parts) {
        const int seed = cities[place];
        const std::filesystem::path file = std::filesystem::path(arguments[1]) / (ToText(seed) + ".replay");
        if (std::filesystem::exists(file)) continue;
        int tries = 0;
        const RunRef run = Rival(game, seed, place, tries);
        if (!run) return std::fprintf(stderr, "%d: no duel ended\n", seed), 1;
        DuelRec rival = *run;
        rival.synthetic = true;
        const Bytes packed = RunPack::Replay(rival);
        Files::Write(file, packed);
        std::printf("%d region %d: %.2f with %d levels as %s, %s, %zu KB, %d tries\n", seed, Duel::StyleOf(seed),
                    Duel::AdjVant(run.get()), run->Power(), run->skin.c_str(),
                    run->died ? Format("falls after {0:0} s", run->deathT).c_str() : "lives", packed.size() / 1024,
                    tries);
        std::fflush(stdout);
    }
    return 0;
}
