// How long a step of the falling city takes: 240 chunks of a tower block that come down together on the ground.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <vector>

#include "Engine/Physics.h"

using namespace vantorel;

// Milliseconds that this thread has worked: what else the machine does doesn't count.
static double Worked() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

static void FallingChunks(benchmark::State& state) {
    std::vector<double> steps;
    for (auto _ : state) {
        Physics physics;
        physics.AddGround({0, -5, 0}, {1800, 10, 1800}, {.friction = 0.95f, .bounce = 0.02f});
        for (int i = 0; i < state.range(0); i++) {
            RigidBody& body = physics.AddBody({.friction = 0.55f, .bounce = 0.02f});
            int x = i % 4, z = i / 4 % 4, y = i / 16;
            body.SetBox(Vec3(6) * Vec3(0.97f, 1, 0.97f));
            body.SetPose(Vec3(x, y + 2, z) * 6.0f, Quat(1, 0, 0, 0));
            body.SetMass(10);
            body.SetEnabled(true);
            body.SetSpin({0.3f * static_cast<float>(i % 7 - 3), 0, 0.3f * static_cast<float>(i % 5 - 2)});
            body.SetVelocity({0.4f * static_cast<float>(y), 0, 0});
        }
        for (int step = 0; step < 600; step++) {
            double start = Worked();
            physics.Step(1 / 60.0f);
            steps.push_back(Worked() - start);
        }
    }
    std::sort(steps.begin(), steps.end());
    state.counters["median_ms"] = steps[steps.size() / 2];
    state.counters["p99_ms"] = steps[steps.size() * 99 / 100];
    state.counters["worst_ms"] = steps.back();
}
BENCHMARK(FallingChunks)->Arg(240)->Arg(320)->Unit(benchmark::kMillisecond)->Iterations(5);
