// What drawing a whole city costs the processor, without a graphics card: building its data, recording a frame, and
// looking at the skyline again after a collapse.
#include <benchmark/benchmark.h>

#include "Engine/Draw.h"
#include "Engine/Renderer.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"

namespace vantorel {
namespace {

constexpr int GLASS_CROWN = 4;

struct Town {
    Town() {
        R::Seed(city.def.seed);
        city.Generate();
    }
    City city{City::Cities()[GLASS_CROWN]};
};

void BuildCity(benchmark::State& state) {
    Town town;
    for (auto _ : state) {
        CityRender render(town.city);
        render.Build();
    }
}
BENCHMARK(BuildCity)->Unit(benchmark::kMillisecond);

void RecordFrame(benchmark::State& state) {
    Town town;
    CityRender render(town.city);
    render.Build();
    town.city.SplitChunks(City::SplitCap);
    render.BuildChunks();
    for (auto _ : state) {
        render.Draw();
        Renderer::Frame(0, 0);  // ends the list of draws
    }
    state.counters["chunks"] = static_cast<double>(town.city.chunks.size());
}
BENCHMARK(RecordFrame)->Unit(benchmark::kMicrosecond);

void LookAtSkyline(benchmark::State& state) {
    Town town;
    town.city.SplitChunks(City::SplitCap);
    Skyline skyline;
    for (auto _ : state) skyline.Build(town.city, Vec3(0));
}
BENCHMARK(LookAtSkyline)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace vantorel
