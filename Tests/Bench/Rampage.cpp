// What a step costs where it costs most, played by a bot that can't die: by section, the median, the 99th percentile
// and the worst. Budgets at the 99th percentile: 4 ms for all, 8 ms in the densest arenas.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <functional>
#include <string>
#include <vector>

#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/Prof.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

static std::string Spread(std::vector<float>& ms) {
    std::sort(ms.begin(), ms.end());
    return Format("{0:F2}/{1:F1}/{2:F1}", ms[ms.size() / 2], ms[ms.size() * 99 / 100], ms.back());
}

static void Measure(benchmark::State& state, const std::function<void()>& load, float seconds,
                    const std::function<void(Sim&, float t)>& help = {}) {
    for (auto _ : state) {
        Autopilot::How = {.seekPortal = false, .pilotOnly = true};
        test::GameDriver game({.graphics = false, .bot = true});
        game.Frames(2);
        DevTools::OpenAll();
        load();
        game.Frames(2);
        game.Until([] { return Sim::I && Sim::I->G.state == GS::Play; });
        Sim& sim = *Sim::I;
        std::array<std::vector<float>, Prof::Names.size() + 1> ms;
        for (float t = 0; t < seconds && sim.G.state == GS::Play; t += test::GameDriver::Step) {
            sim.M.hp = 100;
            if (help) help(sim, t);
            Prof::ResetPeaks();
            game.Frame();
            float all = 0;
            for (size_t i = 0; i < Prof::Names.size(); i++) {
                ms[i].push_back(Prof::Peak[i]);
                all += Prof::Peak[i];
            }
            ms.back().push_back(all);
        }
        std::string line = "step " + Spread(ms.back());
        for (size_t i = 0; i < Prof::Names.size(); i++) line += Format(", {0} {1}", Prof::Names[i], Spread(ms[i]));
        state.SetLabel(line);
    }
}

static void GlassCrown(benchmark::State& state) {
    Measure(
        state, [] { Level::LoadCity(4, true, false); }, 120,
        [](Sim& sim, float t) { sim.M.S = sim.M.St = Sim::SIZES_S[static_cast<int>(t / 20)]; });
}
static void BossFight(benchmark::State& state) {
    Measure(
        state, [] { Level::LoadCity(4, true, false); }, 60,
        [](Sim& sim, float t) {
            if (t == 0) sim.bosses.SpawnBoss(sim.city.def.boss);
        });
}
static void Daily(benchmark::State& state) {
    Measure(
        state, [] { Level::LoadCity(30, true, false); }, 120);
}
static void Duels(benchmark::State& state) {
    Measure(
        state,
        [&] {
            for (const char* stat : {"speed", "power", "size", "armor", "breath"})
                Store::SetInt(std::string("vantorel.up.") + stat, 10);
            Duel::SetRP(Duel::LeagueRP(5));
            DuelLevel::LoadDuel(static_cast<int>(state.range(0)), nullptr, nullptr, false);
        },
        59);
}
BENCHMARK(GlassCrown)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(BossFight)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(Daily)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(Duels)->Arg(77230)->Arg(510202)->Iterations(1)->Unit(benchmark::kSecond);
