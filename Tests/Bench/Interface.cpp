// What the interface costs the processor in a busy run: its own update, and with it the drawing, on which no graphics
// card takes part. Budget: 0.3 ms together, without allocating.
#include <benchmark/benchmark.h>

#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Renderer.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/CountingGl.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

// A rival's run of a minute: a score that rises.
static RunRef Rival(int seed) {
    auto run = std::make_shared<DuelRec>();
    run->seed = seed;
    for (int i = 0; i < 1800; ++i) {
        DuelRec::Key key;
        key.tr = key.gt = static_cast<float>(i) / 30;
        key.damage = 1e6f * static_cast<float>(i);
        run->keys.push_back(key);
    }
    return run;
}

static void BusyRun(benchmark::State& state) {
    test::CountingGl::Install();
    test::GameDriver game;
    game.Frames(3);
    if (state.range(1)) DuelLevel::LoadDuel(Duel::DistrictFor(0), Rival(Duel::DistrictFor(0)), nullptr, false);
    game.Frames(3);
    game.Until([] { return Sim::I && Sim::I->warmFrames <= 0; });
    Sim& sim = *Sim::I;
    Hud& hud = *Hud::live;
    if (hud.intro.rect) hud.intro.rect->Destroy();
    sim.camera->SetEnabled(false);  // only the interface is drawn
    sim.G.state = GS::Play;
    sim.powers.powerT[1] = sim.powers.powerT[4] = 20;
    int frame = 0;
    auto step = [&] {
        ++frame;
        const float wave = 0.5f + 0.5f * std::sin(static_cast<float>(frame) / 20);
        sim.G.damage += 3e4f;
        sim.G.t = static_cast<float>(frame % 3000) / 60;
        sim.G.combo = static_cast<float>(6 + frame / 10 % 200);
        sim.G.trauma = wave;
        sim.M.hp = 40 + 60 * wave;
        sim.M.energy = 100 * wave;
        if (frame % 30 == 0) hud.stamps.Show("Office tower <em>+$42M</em>", sim.cam.target, "big");
        hud.Update(1 / 60.0f);
        if (state.range(0)) Renderer::Frame(1280, 720);
    };
    for (int i = 0; i < 200; ++i) step();
    const int64_t before = test::CountingGl::Allocations;
    for (auto _ : state) step();
    state.counters["allocations"] =
        static_cast<double>(test::CountingGl::Allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK(BusyRun)->ArgNames({"drawn", "duel"})->ArgsProduct({{0, 1}, {0, 1}})->Unit(benchmark::kMillisecond);
