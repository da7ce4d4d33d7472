// Records the rivals that ship with the game. On all cores bots of every skill fight duels in cities where there is
// much to break near the start; of what they play, as many runs are taken of each strength as its league needs. Whoever
// changes how cities are grown, what counts or how the military fights records them anew.
//
//     tool_rivals FOLDER 15     replaces what is in FOLDER ("Assets/Duels") by the best of 15 minutes
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <random>
#include <set>
#include <string>
#include <thread>

#include "Engine/App.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/City.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Online/RunCheck.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
namespace fs = std::filesystem;

namespace {

// What is wanted: by adjusted score how many rivals, the highest level of any stat and add-on of those who play there,
// and how hard the military hits, which a duel takes from its rival. In the first two leagues it is gentle, and duels
// stay on this computer: the exchange of runs takes only the strengths of the leagues (RunCheck::KnownHurt). From the
// third on it is the gentlest of those. Whoever has just risen is a match for none but the weakest of a league, so
// those are the most.
struct Range {
    float from, to;
    int rivals, levels;
    float hurt;
};
// clang-format off
constexpr std::array<Range, 17> RANGES = {{
    { 5.9f,  6.3f,  4,  0, 1.25f},
    { 6.3f,  6.8f,  4,  0, 1.25f},
    { 6.8f,  7.2f,  4,  0, 1.25f},
    { 7.2f,  7.6f,  4,  0, 1.25f},
    { 7.6f,  8.0f,  7,  2, 1.25f},
    { 8.0f,  8.4f, 12,  2, 1.25f},
    { 8.4f,  8.6f, 16,  4, 1.25f},
    { 8.6f,  8.8f, 10,  4, 1.25f},
    { 8.8f,  9.1f, 14,  4, 1.25f},
    { 9.1f,  9.2f, 34,  6,  1.8f},
    { 9.2f,  9.3f, 14,  6,  1.8f},
    { 9.3f,  9.4f, 26,  8,  1.8f},
    { 9.4f,  9.5f, 14,  8,  1.8f},
    { 9.5f,  9.6f, 15, 10,  1.8f},
    { 9.6f,  9.7f, 12, 10,  1.8f},
    { 9.7f, 9.85f, 15, 10,  2.0f},
    {9.85f, 10.1f, 12, 10,  2.0f},
}};
// clang-format on
// Twelve cities of each region, at all hours of the day, where more stands near the start than the city's offset
// supposes. In others all but the best players stay below the scores with which the third league begins.
// clang-format off
constexpr std::array<int, 72> CITIES = {
    218037247, 484498834, 1727752286, 1746902194, 1077714899, 2112615855, 1028341016, 1775179018, 2118271222,
    245311, 1125471307, 1120083628,
    1247449590, 795051313, 2107363912, 1048553721, 626647094, 44443066, 2070949223, 1810802385, 520451876, 585771766,
    1674414225, 591427134,
    626092429, 118036552, 725045831, 1249140754, 1890380917, 1472512207, 461788136, 278793, 240569477, 357959,
    1956061520, 286695,
    1503736955, 10689326, 1437427998, 2111044924, 773205670, 367636780, 106562877, 210512257, 1790872869, 422933680,
    131697829, 622426917,
    1217632828, 1074332553, 1657793319, 688840606, 549609253, 2001184202, 1248093472, 1700193063, 1880866084,
    1599653221, 530129668, 687984,
    696125129, 1105855980, 461175263, 872729227, 641456588, 619525509, 928953194, 1372317564, 1914274636, 600893,
    172258, 405473,
};
// clang-format on
constexpr float RACE = 50;   // seconds that a rival should live, or the end of the duel has no race
constexpr float YOUNG = 20;  // who dies before that is no rival but for beginners
constexpr float WEAKEST = 6.8f;

const Range* RangeOf(float score) {
    const auto range = std::ranges::find_if(RANGES, [&](const Range& r) { return score >= r.from && score < r.to; });
    return range == RANGES.end() ? nullptr : &*range;
}

// --- What a run looks like ------------------------------------------------------------------------------------------

// The longest time for which it did nothing, or walked and came nowhere.
float Idle(const DuelRec& run) {
    constexpr float NEAR = 3;  // metres
    float longest = 0;
    std::size_t act = 0;
    Vec3 at = run.keys[0].pos;
    float since = run.keys[0].tr;
    for (const DuelRec::Key& key : run.keys) {
        bool busy = key.breath || !key.alive || key.airY > 0;
        for (; act < run.acts.size() && run.acts[act].tr <= key.tr; act++) busy = true;
        if (busy || M3::GroundDistance(key.pos, at) > NEAR) {
            at = key.pos;
            since = key.tr;
        }
        longest = std::max(longest, key.tr - since);
    }
    return longest;
}

int HighestLevel(const DuelRec& run) {
    const Kit& kit = run.kit;
    return std::max({int{kit.speed}, int{kit.power}, int{kit.size}, int{kit.armor}, int{kit.breath}, int{run.addons.l0},
                     int{run.addons.l1}});
}

// Who gets further than he was meant to may have met a military that is too gentle for duels there to be shared.
bool Fits(const Range& range, const DuelRec& run) {
    const bool shared = RunCheck::KnownHurt(run.hurt) || !RunCheck::KnownHurt(range.hurt);
    return shared && run.hurt <= range.hurt && HighestLevel(run) <= range.levels;
}

// 0 is a rival like a player; from 1 on it is none.
float Fault(const DuelRec& run, float score) {
    if (run.keys.empty()) return 1;
    if (score < WEAKEST) return 0;
    if (Idle(run) >= 5 || (run.died && run.deathT < YOUNG)) return 1;
    return !run.died ? 0 : run.deathT < RACE ? 0.5f : 0.2f;
}

// --- Chance ---------------------------------------------------------------------------------------------------------

// Its own: a duel begins the game's anew.
struct Chance {
    std::mt19937 draws;

    int Int(int min, int max) { return std::uniform_int_distribution(min, max - 1)(draws); }
    float Range(float a, float b) { return std::uniform_real_distribution(a, b)(draws); }
};

// --- Fighting -------------------------------------------------------------------------------------------------------

struct Player {
    int seed;     // of the city
    int levels;   // the highest of its stats and add-ons
    float skill;  // of the bot
    float score;  // that it reached
    float fault = 0;
};

// Puts it into the store, with a skin by chance.
void Become(const Player& player, Chance& chance) {
    Store::DeleteAll();
    Store::SetInt("vantorel.duel.played", 50);
    Store::SetInt("vantorel.tip.ability", 1);  // what only the player needs to read isn't recorded
    Duel::SetRP(Duel::LeagueRP(Duel::LeagueOfVant(player.score)));
    Store::SetInt("vantorel.up.armor", player.levels);  // so that it lives
    for (const char* stat : {"speed", "power", "size", "breath"})
        Store::SetInt(std::string("vantorel.up.") + stat,
                      std::max(0, player.levels - chance.Int(0, player.levels / 3 + 2)));
    if (player.levels > 0) {
        const int first = chance.Int(0, 4), second = (first + chance.Int(1, 4)) % 4;
        for (int slot = 0; slot < Loadout::SLOTS; slot++) {
            const auto addOn = static_cast<AddOn>(slot == 0 ? first : second);
            Store::SetInt("vantorel.addon." + ToText(static_cast<int>(addOn)), player.levels);
            AddOns::Wear(slot, addOn);
        }
    }
    const auto& skins = Skins::All();
    Skins::ForceId = skins[chance.Int(0, static_cast<int>(skins.size()))].id;
}

RunRef Fight(const Player& player, float hurt, Chance& chance) {
    Autopilot::How = {.skill = player.skill,
                      .seekPortal = false,
                      .pilotOnly = true,
                      .defends = true,
                      .hunts = true,
                      .chance = chance.Int(0, 1 << 30)};
    Duel::LastRun = nullptr;
    const auto nobody = std::make_shared<DuelRec>();
    nobody->hurt = hurt;
    DuelLevel::LoadDuel(player.seed, nobody, nullptr, false);
    // Not by the driver, whose checks of every frame take a fifth of the time.
    for (float passed = 0; passed < 150 && !Duel::LastRun; passed += test::GameDriver::Step)
        App::Frame(test::GameDriver::Step);
    return Duel::LastRun;
}

// Runs lie in the folder of this recording as SCORE_NUMBER.replay; the workers know of each other by it.
std::vector<float> Scores(const fs::path& runs) {
    std::vector<float> scores;
    for (const auto& file : fs::directory_iterator(runs))
        scores.push_back(std::strtof(file.path().filename().c_str(), nullptr));
    return scores;
}

// What to try for next: mostly what there is least of. Twice as many as are wanted leave a choice.
const Range& Scarce(const fs::path& runs, Chance& chance) {
    std::array<int, RANGES.size()> missing;
    std::ranges::transform(RANGES, missing.begin(), [](const Range& range) { return 2 * range.rivals; });
    for (const float score : Scores(runs))
        if (const Range* range = RangeOf(score)) missing[static_cast<std::size_t>(range - RANGES.data())]--;
    for (int& count : missing) count = std::max(count, 1);
    return RANGES[std::discrete_distribution<std::size_t>(missing.begin(), missing.end())(chance.draws)];
}

// Who came nearest to a strength tries again, a little stronger or weaker, in a city where somebody got that far.
Player Next(const std::vector<Player>& known, const Range& range, Chance& chance) {
    const float wanted = (range.from + range.to) / 2;
    // Many miss the strength. With a lesser kit than allowed they still fit the league below.
    Player next{CITIES[static_cast<std::size_t>(chance.Int(0, CITIES.size()))],
                range.levels - chance.Int(0, range.levels / 2 + 1), std::clamp((wanted - 7.8f) / 1.3f, -2.0f, 1.0f),
                wanted};
    if (known.empty() || chance.Range(0, 1) < 0.2f) return next;
    std::vector<Player> best = known;
    const std::size_t some = std::min<std::size_t>(best.size(), 8);
    std::ranges::partial_sort(best, best.begin() + static_cast<std::ptrdiff_t>(some), {},
                              [&](const Player& player) { return std::abs(player.score - wanted) + player.fault; });
    const Player& model = best[static_cast<std::size_t>(chance.Int(0, static_cast<int>(some)))];
    next.skill = std::clamp(model.skill + 0.4f * (wanted - model.score) + chance.Range(-0.1f, 0.1f), -2.0f, 1.0f);
    std::set<int> cities;
    for (const Player& player : known)
        if (player.score >= wanted) cities.insert(player.seed);
    if (!cities.empty()) next.seed = *std::next(cities.begin(), chance.Int(0, static_cast<int>(cities.size())));
    return next;
}

void Work(const fs::path& runs, int worker, std::chrono::steady_clock::time_point end) {
    const test::TempFolder home;
    Files::UseHome(home.path);
    test::GameDriver game({.graphics = false, .bot = true});
    game.Frames(2);
    Chance chance{std::mt19937(static_cast<unsigned>(worker))};
    std::vector<Player> known;
    for (int i = 0; std::chrono::steady_clock::now() < end; i++) {
        const Range& wanted = Scarce(runs, chance);
        Player player = Next(known, wanted, chance);
        Become(player, chance);
        const RunRef run = Fight(player, wanted.hurt, chance);
        if (!run) continue;
        player.score = Duel::AdjVant(run.get());
        player.fault = Fault(*run, player.score);
        known.push_back(player);
        const Range* range = RangeOf(player.score);
        if (!range || !Fits(*range, *run) || player.fault >= 1) continue;
        DuelRec rival = *run;
        rival.synthetic = true;
        Files::Write(runs / Format("{0:F3}_{1}.replay", player.score, worker * 100000 + i), RunPack::Replay(rival));
    }
}

// --- Choosing -------------------------------------------------------------------------------------------------------

struct Candidate {
    fs::path file;
    int seed;
    std::string skin;
    float score, fault;
};

// The best of each range: those who live, and whose city, region and skin few others of their league have. False:
// there is no run at all, and the folder is as it was.
bool Choose(const fs::path& runs, const fs::path& folder) {
    std::vector<Candidate> all;
    for (const fs::path& file : Files::In(runs)) {
        const RunRead read = RunPack::ReadReplay(Files::Read(file).value_or(Bytes()));
        if (!read) continue;
        const float score = Duel::AdjVant(read.run.get());
        all.push_back({file, read.run->seed, read.run->skin, score, Fault(*read.run, score)});
    }
    if (all.empty()) return false;
    for (const fs::path& old : Files::In(folder))
        if (old.extension() == ".replay") fs::remove(old);

    const std::size_t count = all.size();
    std::uintmax_t bytes = 0;
    std::map<std::pair<int, int>, int> cities, regions;
    std::map<std::pair<int, std::string>, int> skins;
    const auto take = [&](int league, float from, float to) {
        const auto cost = [&](const Candidate& one) {
            if (one.score < from || one.score >= to) return 1e9f;
            return 4 * one.fault + static_cast<float>(cities[{league, one.seed}]) +
                   0.3f * static_cast<float>(skins[{league, one.skin}]) +
                   0.2f * static_cast<float>(regions[{league, Duel::StyleOf(one.seed)}]);
        };
        const auto best = std::ranges::min_element(all, {}, cost);
        if (best == all.end() || cost(*best) >= 1e9f) return false;
        const fs::path file =
            folder / Format("{0}-{1:00.000}-{2}-{3}.replay", league + 1, best->score, best->skin, best->seed);
        fs::copy_file(best->file, file, fs::copy_options::overwrite_existing);
        bytes += fs::file_size(file);
        cities[{league, best->seed}]++;
        regions[{league, Duel::StyleOf(best->seed)}]++;
        skins[{league, best->skin}]++;
        all.erase(best);
        return true;
    };
    std::array<int, Duel::LEAGUES.size()> missing{};
    for (const Range& range : RANGES) {
        const int league = Duel::LeagueOfVant(range.from);
        int taken = 0;
        while (taken < range.rivals && take(league, range.from, range.to)) taken++;
        missing[static_cast<std::size_t>(league)] += range.rivals - taken;
        std::printf("%5.2f to %5.2f: %2d of %d\n", range.from, range.to, taken, range.rivals);
    }
    for (const Range& range : RANGES) {  // others of the same league take the places that stayed empty
        const int league = Duel::LeagueOfVant(range.from);
        int& places = missing[static_cast<std::size_t>(league)];
        while (places > 0 && take(league, range.from, range.to)) places--;
    }
    std::printf("%zu rivals of %zu runs, %.1f MB\n", count - all.size(), count, static_cast<double>(bytes) / 1e6);
    return true;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) return std::fprintf(stderr, "usage: tool_rivals FOLDER MINUTES\n"), 2;
    fs::create_directories(arguments[1]);  // now, not after all that work
    const auto end = std::chrono::steady_clock::now() +
                     std::chrono::seconds(static_cast<int>(60 * std::strtof(arguments[2], nullptr)));
    const test::TempFolder runs;
    // Each worker is a process of its own, since a process has one game.
    const int workers = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
    for (int i = 0; i < workers; i++) {
        if (fork() != 0) continue;
        Work(runs.path, i, end);
        std::fflush(nullptr);
        _exit(0);
    }
    int broken = 0;
    for (int status = 0; wait(&status) > 0;) broken += status != 0;
    if (broken > 0) std::printf("%d of %d workers broke off: see what they said above\n", broken, workers);
    if (!Choose(runs.path, arguments[1])) return std::fprintf(stderr, "nobody finished a duel in that time\n"), 1;
    return 0;
}
