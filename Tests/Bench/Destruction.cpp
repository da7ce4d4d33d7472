// What a rampage costs: two minutes through Glass Crown, from size I to VI. Milliseconds of processor time in a step.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <string>
#include <vector>

#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

// Milliseconds that this thread has worked: what else the machine does doesn't count.
static double Worked() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// Walks to the nearest building that stands, and strikes.
static void Fight(Sim& sim) {
    const Building* target = nullptr;
    float nearest = 1e9f;
    for (const Building* b : sim.city.buildings) {
        if (b->leveled || b->via || b->mound) continue;
        const float dx = std::max(0.0f, std::abs(b->x - sim.M.pos.x) - b->w / 2);
        const float dz = std::max(0.0f, std::abs(b->z - sim.M.pos.z) - b->d / 2);
        if (const float d = M3::Hypot(dx, dz); d < nearest) nearest = d, target = b;
    }
    const bool near = nearest < 12 * sim.M.S;
    const float way = target ? std::atan2(target->x - sim.M.pos.x, target->z - sim.M.pos.z) - sim.cam.yaw : 0;
    sim.input.moveX = std::sin(way) * (near ? 0.3f : 1);
    sim.input.moveY = std::cos(way) * (near ? 0.3f : 1);
    if (near && sim.M.act == Act::None) sim.kaiju.QueueAct(sim.M.leapCharge >= 1 ? Act::Leap : Act::Smash);
}

static void Rampage(benchmark::State& state) {
    constexpr int GLASS_CROWN = 4;
    constexpr float dt = 1 / 60.0f;
    enum { Hits, Physics, Reading, Fragments, All, Count };
    const std::string names[Count] = {"hits", "physics", "reading", "fragments", "all"};
    for (auto _ : state) {
        test::GameDriver game({.graphics = false});
        game.Frames(2);
        Level::LoadCity(GLASS_CROWN, false, true);
        game.Frames(2);
        Sim& sim = *Sim::I;
        sim.StartGame();
        std::vector<double> ms[Count];
        size_t bodies = 0;
        for (int i = 0; i < 60 * 120; i++) {
            sim.M.S = sim.M.St = Sim::SIZES_S[i / 1200];
            sim.G.t += dt;
            Fight(sim);
            double marks[Count] = {Worked()};
            sim.kaiju.UpdateMonster(dt);
            sim.kaiju.SyncMonster();
            marks[1] = Worked();
            sim.StepPhysics(dt, false);
            marks[2] = Worked();
            sim.wreck.UpdateDoom(dt);
            sim.wreck.AfterPhysics(dt);
            marks[3] = Worked();
            sim.wreck.UpdateFrags(dt);
            marks[4] = Worked();
            for (int k = 0; k < All; k++) ms[k].push_back(marks[k + 1] - marks[k]);
            ms[All].push_back(marks[4] - marks[0]);
            sim.wreck.UpdateRuins(dt);
            sim.props.UpdateProps(dt);
            sim.fx.UpdateBurns(dt);
            bodies = std::max(bodies, sim.wreck.dynList.size());
        }
        for (int k = 0; k < Count; k++) {
            std::sort(ms[k].begin(), ms[k].end());
            state.counters[names[k] + "_p99"] = ms[k][ms[k].size() * 99 / 100];
        }
        state.counters["median"] = ms[All][ms[All].size() / 2];
        state.counters["worst"] = ms[All].back();
        state.counters["bodies"] = static_cast<double>(bodies);
        state.counters["leveled"] = sim.G.leveled;
    }
    Store::Close();
}
BENCHMARK(Rampage)->Unit(benchmark::kSecond)->Iterations(1);
