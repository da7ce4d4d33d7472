// The world map. Budgets: 20 ms for a town with its city, 80 ms for an isle with five new towns, 0.5 ms and no memory
// for a frame of the open map besides drawing, with smoke over all thirty towns.
#include <benchmark/benchmark.h>

#include "Engine/Clock.h"
#include "Engine/Scene.h"
#include "Runtime/City/City.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Meta/Progress.h"
#include "Tests/Support/CountingGl.h"

using namespace vantorel;

namespace {

void Town(benchmark::State& state) {
    const auto pick = static_cast<int>(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(MapWorld::BuildTown(pick, 3, 3));
    state.SetLabel(City::Cities()[pick].name);
}
BENCHMARK(Town)->DenseRange(0, 29)->Unit(benchmark::kMillisecond);

struct OpenMap {
    MapWorld map{&Node::Make("camera").Add<Camera>(), &Node::Make("sun").Add<Light>()};
    ~OpenMap() { Scene::Unload(); }
};

void NewIsle(benchmark::State& state) {
    OpenMap open;
    int stars = 0;
    for (auto _ : state) {
        state.PauseTiming();
        stars = stars == 7 ? 3 : 7;
        for (int pick = 20; pick < 25; pick++) {
            Progress::ResetPick(pick);
            Progress::Win(pick, stars);
        }
        state.ResumeTiming();
        open.map.Show(true, 4);
    }
}
BENCHMARK(NewIsle)->Unit(benchmark::kMillisecond);

void FrameAtRest(benchmark::State& state) {
    OpenMap open;
    for (int pick = 0; pick < 30; pick++) Progress::Win(pick, 7);
    open.map.Show(true, 2);
    Clock::SetReal(1);
    auto frame = [&] {
        Clock::Advance(1 / 60.0);
        open.map.Update(1 / 60.0f);
        open.map.ApplyLook();
    };
    for (int i = 0; i < 600; i++) frame();
    const int64_t before = test::CountingGl::Allocations;
    for (auto _ : state) frame();
    state.counters["allocations"] =
        static_cast<double>(test::CountingGl::Allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK(FrameAtRest)->Unit(benchmark::kMicrosecond);

}  // namespace
