// The kaiju's bodies: how long a change of skin takes, and what the model costs in every frame.
#include <benchmark/benchmark.h>

#include "Engine/Node.h"
#include "Engine/Scene.h"
#include "Engine/SkinnedRenderer.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/VantAssets.h"
#include "Runtime/Sim/Kaiju/BodyState.h"
#include "Runtime/Sim/Kaiju/KaijuModel.h"

using namespace vantorel;

static void Load() {
    if (Mats::Assets) return;
    auto assets = std::make_shared<VantAssets>();
    KaijuModel::AddTo(*assets);
    Mats::Assets = assets;
}

static void ChangeSkin(benchmark::State& state, const char* id) {
    Load();
    for (auto _ : state) {
        BodyState body;
        body.Build(*Skins::Find(id), nullptr);
        state.PauseTiming();
        Scene::Unload();
        state.ResumeTiming();
    }
}
BENCHMARK_CAPTURE(ChangeSkin, classic, "classic")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ChangeSkin, voltage, "voltage")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ChangeSkin, titan, "titan")->Unit(benchmark::kMillisecond);

static void PoseModel(benchmark::State& state) {
    Load();
    BodyState body;
    body.Build(Skins::Titan(), nullptr);
    float turn = 0;
    for (auto _ : state) {
        body.torso.Set(0.3f, turn += 0.01f, 0);
        benchmark::DoNotOptimize(body.rig.model->Pose());
    }
    body.monster->DestroyNow();
}
BENCHMARK(PoseModel)->Unit(benchmark::kMillisecond);
