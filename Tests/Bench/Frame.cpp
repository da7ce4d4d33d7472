// A second of play, the whole frames: simulation, interface, drawing (no graphics card takes part) and sound. Nothing
// in it may allocate.
#include <benchmark/benchmark.h>

#include "Runtime/App/Level.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/CountingGl.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

static void SteadyPlay(benchmark::State& state) {
    test::CountingGl::Install();
    test::GameDriver game;
    game.Frames(3);
    Level::LoadCity(1, false, true);
    game.Frames(8);
    Sim::I->StartGame(false);
    game.Skip(12);
    game.Record();
    game.Seconds(3);
    const int64_t before = test::CountingGl::Allocations;
    for (auto _ : state) game.Frame();
    const int64_t taken = test::CountingGl::Allocations - before;
    state.counters["allocations"] = static_cast<double>(taken) / static_cast<double>(state.iterations());
    if (taken > 5) state.SkipWithError("a steady frame allocates");  // the benchmark itself takes a few
}
BENCHMARK(SteadyPlay)->Iterations(60)->Unit(benchmark::kMillisecond);
