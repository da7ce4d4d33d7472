// Records the rivals that ship with the game. On all cores bots of every skill fight duels in all known cities; of what
// they play, the runs are taken that spread evenly over each league. Whoever changes how cities are grown, what counts
// or how the military fights records them anew.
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
#include <string>
#include <thread>

#include "Engine/App.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/City.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
namespace fs = std::filesystem;

namespace {

// The leagues by adjusted score, the highest level of any stat and add-on of those who play there, and how hard the
// military hits, which a duel takes from its rival: as hard as the kits of a league bear, so that most live to the end.
// Whoever has just risen is a match for none but the weakest of a league, so those are the most.
struct Range {
    float from, to;
    int rivals, levels;
    float hurt;
};
constexpr std::array<Range, 10> RANGES = {{
    {5.9f, 6.8f, 10, 0, 1.5f},
    {6.8f, 7.6f, 10, 0, 1.5f},
    {7.6f, 8.4f, 12, 2, 1.5f},
    {8.4f, 9.1f, 30, 4, 1.5f},
    {9.1f, 9.15f, 24, 6, 1.5f},
    {9.15f, 9.3f, 14, 6, 1.5f},
    {9.3f, 9.35f, 20, 8, 1.5f},
    {9.35f, 9.5f, 12, 8, 1.5f},
    {9.5f, 9.7f, 26, 10, 1.8f},
    {9.7f, 10.1f, 26, 10, 2.3f},
}};
// Twelve cities of each region whose houses within 140 m of the start are worth more than the city's offset supposes.
// In others all but the best players stay below the scores with which the third league begins.
// clang-format off
constexpr std::array<int, 72> CITIES = {
    342121, 245311, 107505430, 229409983, 154633479, 226268114, 21418189, 235693723, 66661117, 18904698, 123843153,
    202389902,
    115779022, 123947884, 269068, 181758301, 182386664, 188096, 248994310, 172961054, 34090398, 591174, 128974874,
    217575607,
    357959, 278793, 44877487, 286695, 234646449, 165525294, 119654001, 107086529, 71897574, 207626360, 15343917,
    70640837,
    97765634, 664227, 116616850, 4137907, 241663277, 695903, 300744, 50009208, 132663, 4766284, 38070107, 112846612,
    687984, 480310, 92843368, 798850, 149397029, 192754838, 105410852, 20580358, 170133374, 151282169, 228572159,
    29377607,
    405473, 261149, 157042245, 84779236, 192859572, 147616635, 108657446, 600893, 454769, 183433962, 180292082,
    172258,
};
// clang-format on
constexpr float RACE = 50;   // seconds that a rival should live, or the end of the duel has no race
constexpr float YOUNG = 20;  // who dies before that is no rival but for beginners
constexpr float WEAKEST = 6.8f;

// One rival is wanted for each: a part of a range.
struct Slot {
    float from, to;
    int levels;
    float hurt;
};
std::vector<Slot> Slots() {
    std::vector<Slot> slots;
    for (const Range& range : RANGES) {
        const float step = (range.to - range.from) / static_cast<float>(range.rivals);
        for (int i = 0; i < range.rivals; i++) {
            const float from = range.from + step * static_cast<float>(i);
            slots.push_back({from, from + step, range.levels, range.hurt});
        }
    }
    return slots;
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

// 0 is a rival like a player; from 1 on it is none.
float Fault(const DuelRec& run, float score) {
    if (run.keys.empty()) return 1;
    if (score < WEAKEST) return 0;
    if (Idle(run) >= 5 || (run.died && run.deathT < YOUNG)) return 1;
    return run.died && run.deathT < RACE ? 0.5f : 0;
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
    int levels;   // around which its stats and add-ons lie
    float skill;  // of the bot
    float score;  // that it reached
};

// Puts it into the store, with a skin by chance.
void Become(const Player& player, int most, Chance& chance) {
    Store::DeleteAll();
    Store::SetInt("vantorel.duel.played", 50);
    Store::SetInt("vantorel.tip.ability", 1);  // what only the player needs to read isn't recorded
    Duel::SetRP(Duel::LeagueRP(Duel::LeagueOfVant(player.score)));
    for (const char* stat : {"speed", "power", "size", "armor", "breath"})
        Store::SetInt(std::string("vantorel.up.") + stat,
                      std::clamp(player.levels - chance.Int(-1, player.levels / 3 + 1), 0, most));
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

RunRef Fight(test::GameDriver& game, const Player& player, float hurt, Chance& chance) {
    Autopilot::How = {.skill = player.skill,
                      .seekPortal = false,
                      .pilotOnly = true,
                      .defends = chance.Range(0, 1) < 0.5f,
                      .chance = chance.Int(0, 1 << 30)};
    Duel::LastRun = nullptr;
    const auto nobody = std::make_shared<DuelRec>();
    nobody->hurt = hurt;
    DuelLevel::LoadDuel(player.seed, nobody, nullptr, false);
    game.Until([] { return Duel::LastRun != nullptr; }, 150);
    return Duel::LastRun;
}

// Runs lie in the folder of this recording as SCORE_NUMBER.replay; the workers know of each other by it.
std::vector<float> Scores(const fs::path& runs) {
    std::vector<float> scores;
    for (const auto& file : fs::directory_iterator(runs))
        scores.push_back(std::strtof(file.path().filename().c_str(), nullptr));
    return scores;
}

// Who came nearest to a strength tries again, a little stronger or weaker.
Player Next(const std::vector<Player>& known, const Slot& slot, Chance& chance) {
    const float wanted = (slot.from + slot.to) / 2;
    Player next{CITIES[static_cast<std::size_t>(chance.Int(0, CITIES.size()))], slot.levels,
                std::clamp((wanted - 7) / 2, -1.0f, 1.0f), wanted};
    if (known.empty() || chance.Range(0, 1) < 0.3f) return next;
    auto miss = [&](const Player& player) {
        return std::abs(player.score - wanted) + (player.levels > slot.levels ? 9.0f : 0);
    };
    std::vector<Player> best = known;
    const std::size_t some = std::min<std::size_t>(best.size(), 6);
    std::ranges::partial_sort(best, best.begin() + static_cast<std::ptrdiff_t>(some), {}, miss);
    const Player& model = best[chance.Int(0, static_cast<int>(some))];
    next.seed = model.seed;
    next.skill = std::clamp(model.skill + 0.4f * (wanted - model.score) + chance.Range(-0.1f, 0.1f), -2.0f, 1.0f);
    next.levels = std::clamp(model.levels + (wanted > model.score ? 1 : -1) * chance.Int(0, 2), 0, slot.levels);
    return next;
}

void Work(const fs::path& runs, int worker, std::chrono::steady_clock::time_point end) {
    const test::TempFolder home;
    Files::UseHome(home.path);
    test::GameDriver game({.graphics = false, .bot = true});
    game.Frames(2);
    Chance chance{std::mt19937(static_cast<unsigned>(worker))};
    const std::vector<Slot> slots = Slots();
    std::vector<Player> known;
    for (int i = 0; std::chrono::steady_clock::now() < end; i++) {
        const std::vector<float> scores = Scores(runs);
        std::vector<Slot> wanted;
        for (std::size_t enough = 0; wanted.empty(); enough++)  // first those that nobody has, then a choice for all
            for (const Slot& slot : slots) {
                const auto there =
                    std::ranges::count_if(scores, [&](float score) { return score >= slot.from && score < slot.to; });
                if (static_cast<std::size_t>(there) <= enough) wanted.push_back(slot);
            }
        const Slot& slot = wanted[chance.Int(0, static_cast<int>(wanted.size()))];
        Player player = Next(known, slot, chance);
        Become(player, slot.levels, chance);
        const RunRef run = Fight(game, player, slot.hurt, chance);
        if (!run) continue;
        player.score = Duel::AdjVant(run.get());
        known.push_back(player);
        const auto place = std::ranges::find_if(
            slots, [&](const Slot& one) { return player.score >= one.from && player.score < one.to; });
        if (place == slots.end() || HighestLevel(*run) > place->levels || run->hurt != place->hurt ||
            Fault(*run, player.score) >= 1)
            continue;
        DuelRec rival = *run;
        rival.synthetic = true;
        Files::Write(runs / Format("{0:F3}_{1}.replay", player.score, worker * 100000 + i), RunPack::Replay(rival));
    }
}

// --- Choosing -------------------------------------------------------------------------------------------------------

// The best for each strength: one that lives, and whose city and skin few others have. False: there is no run at all,
// and the folder is as it was.
bool Choose(const fs::path& runs, const fs::path& folder) {
    std::map<fs::path, RunRef> all;
    for (const auto& file : fs::directory_iterator(runs))
        if (const RunRead read = RunPack::ReadReplay(Files::Read(file.path()).value_or(Bytes())))
            all[file.path()] = read.run;
    if (all.empty()) return false;
    for (const auto& old : fs::directory_iterator(folder))
        if (old.path().extension() == ".replay") fs::remove(old.path());
    std::map<int, int> cities;
    std::map<std::string, int> skins;
    std::uintmax_t bytes = 0;
    int taken = 0;
    const auto pick = [&](float from, float to) {
        const std::pair<const fs::path, RunRef>* best = nullptr;
        float least = 1e9f;
        for (const auto& entry : all) {
            const DuelRec& run = *entry.second;
            const float score = Duel::AdjVant(&run);
            if (score < from || score >= to) continue;
            const float cost = 4 * Fault(run, score) + static_cast<float>(cities[run.seed]) +
                               0.3f * static_cast<float>(skins[run.skin]);
            if (cost < least) least = cost, best = &entry;
        }
        if (!best) return false;
        const DuelRec& run = *best->second;
        const float score = Duel::AdjVant(&run);
        const std::string name =
            Format("{0}-{1:00.000}-{2}-{3}.replay", Duel::LeagueOfVant(score) + 1, score, run.skin, run.seed);
        fs::copy_file(best->first, folder / name, fs::copy_options::overwrite_existing);
        bytes += fs::file_size(folder / name);
        cities[run.seed]++;
        skins[run.skin]++;
        taken++;
        all.erase(best->first);
        return true;
    };
    std::vector<Slot> missing;
    for (const Slot& slot : Slots())
        if (!pick(slot.from, slot.to)) missing.push_back(slot);
    for (const Slot& slot : missing) {  // a neighbour takes the place, if there is another one in that league
        const auto range = std::ranges::find_if(
            RANGES, [&](const Range& one) { return slot.from >= one.from - 0.001f && slot.from < one.to - 0.001f; });
        const float width = slot.to - slot.from;
        bool found = false;
        for (float reach = width; !found && reach < range->to - range->from; reach += width)
            found = pick(std::max(range->from, slot.from - reach), std::min(range->to, slot.to + reach));
        std::printf("nobody reached %.2f to %.2f%s\n", slot.from, slot.to, found ? ", so a neighbour did" : "");
    }
    std::printf("%d rivals of %zu runs, %.1f MB\n", taken, taken + all.size(), static_cast<double>(bytes) / 1e6);
    return true;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) return std::fprintf(stderr, "usage: tool_rivals FOLDER MINUTES\n"), 2;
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
    while (wait(nullptr) > 0) {
    }
    if (!Choose(runs.path, arguments[1])) return std::fprintf(stderr, "nobody finished a duel in that time\n"), 1;
    return 0;
}
