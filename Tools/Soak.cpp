// A bot plays for hours, faster than anybody could, and without a picture.
//
//     tool_soak hours 4 1       four hours of campaign, daily cities and duels by chance 1, with a line for each run
//     tool_soak cities 5        each city of the campaign five times, with the upgrades that a player has by then, and
//                               a table of how it went; "5 29": only the last one
//     tool_soak duels 20 1000   a duel in each of the cities 1000 to 1019, each watched again; the file "duels.jsonl"
//                               here says how the two agree
//
// A step that isn't finite or a structure that isn't whole ends it; errors go to the standard error output.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "Engine/App.h"
#include "Engine/Cosmetic.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Node.h"
#include "Runtime/App/Level.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/DevTools/DeviceStats.h"
#include "Runtime/DevTools/DuelTest.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Upgrades.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

constexpr int ALL_STARS = 7;

struct Run {
    bool won = false, ended = false;
    float seconds = 0, portalAt = -1, score = 0;
    int tier = 0;
    std::string foe;  // the strongest that was near at the end
};

std::string Foe(const Sim& sim) {
    if (sim.bosses.BossFight()) return "boss";
    return "DEFCON " + ToText(6 - sim.G.level);
}

void Check(const Sim& sim) {
    const std::pair<const char*, float> values[] = {
        {"x", sim.M.pos.x},   {"z", sim.M.pos.z},      {"y", sim.M.y},       {"size", sim.M.S},
        {"health", sim.M.hp}, {"turn", sim.M.heading}, {"yaw", sim.cam.yaw}, {"damage", sim.G.damage}};
    for (const auto& [name, value] : values) {
        if (std::isfinite(value)) continue;
        std::fprintf(stderr, "%s isn't finite in %s after %.1f s\n", name, sim.city.def.key.c_str(), sim.G.t);
        std::abort();
    }
}

// Plays what is loaded next until it is won or lost, or that long.
Run Play(test::GameDriver& game, float most) {
    game.Frames(2);
    game.Until([] { return Sim::I && Sim::I->G.state == GS::Play; }, 20);
    Sim& sim = *Sim::I;
    Run run;
    // The level may change as soon as the run is over.
    const auto end = [&](bool won) {
        if (run.ended) return;
        run.ended = true;
        run.won = won;
        run.seconds = sim.G.t;
        run.score = Sim::VantOf(sim.G.damage);
        run.tier = sim.M.peak;
        run.foe = Foe(sim);
    };
    sim.OnVictory += [&] { end(true); };
    sim.OnGameOver += [&] { end(false); };
    for (float t = 0; !run.ended && t < most; t += test::GameDriver::Step) {
        if (run.portalAt < 0 && sim.portal.PortalOpen) run.portalAt = sim.G.t;
        Check(sim);
        game.Frame();
    }
    end(false);
    return run;
}

// A player who buys stats with the campaign's coins, the cheapest level first. Every city has paid for one win with two
// stars; what the tries bring in is taken away.
struct Buyer {
    int purse = 0;

    void Win(int pick) {
        Progress::Win(pick, ALL_STARS);  // opens the next one
        purse += 3 * Goals::COIN_LEVEL[Progress::Slot(pick)];
        Coins::Spend(Coins::Balance(), "test");
        Coins::Add(purse, "test");
        while (Upgrades::Buy(Cheapest())) {
        }
        purse = Coins::Balance();
    }

    static Stat Cheapest() {
        return std::min({Stat::Armor, Stat::Breath, Stat::Power, Stat::Speed, Stat::Size},
                        [](Stat a, Stat b) { return Upgrades::Level(a) < Upgrades::Level(b); });
    }
};

void Cities(test::GameDriver& game, int tries, int first) {
    Buyer player;
    for (int pick = 0; pick < first; pick++) player.Win(pick);
    std::printf("%-16s %6s %5s %8s %8s %6s %5s  %s\n", "city", "levels", "won", "portal", "end", "score", "size",
                "ended by");
    for (int pick = first; pick < 30; pick++) {
        int won = 0;
        float portal = 0, seconds = 0, score = 0, size = 0;
        int portals = 0;
        std::string foes;
        for (int i = 0; i < tries; i++) {
            Cosmetic::Seed(100 * pick + i);
            Autopilot::How.chance = 100 * pick + i;
            Level::LoadCity(pick, true, false);
            const Run run = Play(game, 600);
            won += run.won;
            if (run.portalAt >= 0) portal += run.portalAt, portals++;
            seconds += run.seconds / static_cast<float>(tries);
            score += run.score / static_cast<float>(tries);
            size += static_cast<float>(run.tier + 1) / static_cast<float>(tries);
            if (!run.won) foes += (foes.empty() ? "" : ", ") + run.foe;
        }
        std::printf("%-16s %6d %2d/%-2d %8s %6.0f s %6.2f %5.1f  %s\n", Progress::Name(pick).c_str(),
                    Upgrades::Current().Power(), won, tries,
                    portals > 0 ? Format("{0:0} s", portal / static_cast<float>(portals)).c_str() : "-", seconds, score,
                    size, foes.c_str());
        std::fflush(stdout);
        player.Win(pick);
    }
}

void Hours(test::GameDriver& game, float hours, int chance) {
    DevTools::OpenAll();
    double played = 0;
    for (int i = 0; played < hours * 3600; i++) {
        Cosmetic::Seed(1000 * chance + i);
        Autopilot::How.chance = 1000 * chance + i;
        const int kind = Cosmetic::Int(0, 10);
        std::string what;
        if (kind < 2) {
            const int seed = Duel::DistrictFor(Cosmetic::Int(0, 1000));
            what = "duel " + ToText(seed);
            DuelLevel::LoadDuel(seed, Duel::PickRival(Duel::Bundled()), nullptr, false);
        } else {
            const int pick = kind < 4 ? 30 + Cosmetic::Int(0, 6) : Cosmetic::Int(0, 30);
            what = Progress::Key(pick);
            Level::LoadCity(pick, true, false);
        }
        const Run run = Play(game, 900);
        played += run.seconds + 5;
        std::printf("%.2f h  %-16s %-5s after %3.0f s  M %5.2f  %lld MB\n", played / 3600, what.c_str(),
                    run.won ? "won" : "ended", run.seconds, run.score,
                    static_cast<long long>(DeviceStats::Footprint() >> 20));
        std::fflush(stdout);
    }
}

void Duels(test::GameDriver& game, const char* count, const char* city) {
    DevTools::OpenAll();
    Autopilot::Switches = {"-dueltest", count, "-duelseed", city};
    Autopilot::How.chance = std::atoi(city);
    const DuelTest& test = DevTools::Host().Add<DuelTest>(std::filesystem::current_path());
    while (!test.Finished()) game.Frame();
}

}  // namespace

int main(int count, char** arguments) {
    const std::string what = count > 2 ? arguments[1] : "";
    const test::TempFolder home;
    Files::UseHome(home.path);
    Autopilot::How = {.pilotOnly = true, .hunts = true};
    test::GameDriver game({.graphics = false, .bot = true});
    game.Frames(2);
    if (what == "cities") return Cities(game, std::atoi(arguments[2]), count > 3 ? std::atoi(arguments[3]) : 0), 0;
    if (what == "hours" && count > 3)
        return Hours(game, std::strtof(arguments[2], nullptr), std::atoi(arguments[3])), 0;
    if (what == "duels" && count > 3) return Duels(game, arguments[2], arguments[3]), 0;
    return std::fprintf(stderr, "usage: tool_soak hours HOURS CHANCE | cities TRIES [FIRST] | duels COUNT CITY\n"), 2;
}
