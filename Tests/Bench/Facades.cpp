// What the walls of a city cost when it is built.
#include <benchmark/benchmark.h>

#include "Runtime/App/R.h"
#include "Runtime/City/Families.h"
#include "Runtime/CityRender/FacadeAtlas.h"

using namespace vantorel;

static void Atlas(benchmark::State& state) {
    for (auto _ : state) {
        R::Seed(1);
        FacadeAtlas atlas(Families::Classic);
        benchmark::DoNotOptimize(atlas.Map);
    }
}
BENCHMARK(Atlas)->Unit(benchmark::kMillisecond);
