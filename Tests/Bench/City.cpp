// How long a city takes to make, and its split into columns. Each must stay below 20 ms.
#include <benchmark/benchmark.h>

#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"

using namespace vantorel;

namespace {

void Generate(benchmark::State& state) {
    const CityDef& def = City::Cities()[state.range(0)];
    for (auto _ : state) {
        R::Seed(def.seed);
        City city(def);
        city.Generate();
        benchmark::DoNotOptimize(city.chunks.data());
    }
    state.SetLabel(def.name);
}
BENCHMARK(Generate)->DenseRange(0, 29)->Unit(benchmark::kMillisecond);

void Split(benchmark::State& state) {
    const CityDef& def = City::Cities()[state.range(0)];
    for (auto _ : state) {
        state.PauseTiming();
        R::Seed(def.seed);
        auto city = std::make_unique<City>(def);
        city->Generate();
        state.ResumeTiming();
        benchmark::DoNotOptimize(city->SplitChunks(City::SPLIT_DEFAULT));
        state.PauseTiming();
        city.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(Split)->Arg(1)->Arg(4)->Unit(benchmark::kMillisecond);

void Tile(benchmark::State& state) {
    City city(City::Endless(7, static_cast<int>(state.range(0))));
    city.Generate();
    for (auto _ : state) benchmark::DoNotOptimize(city.MakeTile(0, 0));
}
BENCHMARK(Tile)->DenseRange(0, 5)->Unit(benchmark::kMillisecond);

void Shore(benchmark::State& state) {
    const CityDef& def = City::Cities()[24];
    R::Seed(def.seed);
    City city(def);
    city.Generate();
    float x = 0;
    for (auto _ : state) {
        x = x > 200 ? -200 : x + 1.7f;
        benchmark::DoNotOptimize(city.water->Shore(x, -x));
    }
}
BENCHMARK(Shore);

}  // namespace
