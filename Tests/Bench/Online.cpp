// A run of a long, busy duel goes up to the backend and comes down again as somebody's rival. What counts is the
// longest that the client holds the frame loop; the rest is the network's and the workers'. Budget: 1 ms.

#include <benchmark/benchmark.h>

#include <ctime>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Engine/Store.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Tests/Support/Backend.h"

using namespace vantorel;

static RunRef BusyRun() {
    auto run = std::make_shared<DuelRec>();
    run->seed = Duel::DistrictFor(3);
    run->end = 60;
    run->score = 3e9f;
    for (int i = 0; i <= 1800; i++) {
        float t = static_cast<float>(i) / 30;
        DuelRec::Key key = {.tr = t, .dtr = 1.0f / 30, .dts = 1.0f / 30, .gt = t, .damage = run->score * t / 60};
        key.pos = {Cosmetic::Range(-200, 0), 0, Cosmetic::Range(-40, 40)};
        key.heading = Cosmetic::Range(-3, 3);
        key.moveY = Cosmetic::Range(0.2f, 1);
        key.hp = 100;
        key.alive = true;
        run->keys.push_back(key);
        if (i % 3 == 0)
            for (int unit = 0; unit < 25; unit++)
                run->unitKeys.push_back({t, unit, Cosmetic::InBall() * 200.0f, Cosmetic::Range(-3, 3), 0});
    }
    return run;
}

// Milliseconds of this thread alone, however busy the machine is.
static double Spent() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

static void UpAndDown(benchmark::State& state) {
    RunRef run = BusyRun();
    test::Backend backend(Clock::Utc);
    double longest = 0;
    auto timed = [&](auto work) {
        double from = Spent();
        work();
        longest = std::max(longest, Spent() - from);
    };
    auto settle = [&] {
        do {
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            timed(Tasks::Step);
        } while (backend.UnderWay() > 0 || Tasks::AtWork > 0);
    };
    auto become = [&] {
        OnlineDuels::Stop();
        Store::DeleteAll();
        OnlineDuels::Start(backend.Config());
        settle();
    };
    for (auto _ : state) {
        become();
        timed([&] { OnlineDuels::DuelEnded(run, nullptr, 0, false); });
        settle();
        become();
        timed([] { OnlineDuels::Prefetch(0, 0); });
        settle();
        RunRef full;
        if (OnlineDuels::Ready)
            timed([&] { OnlineDuels::WhenReplay(OnlineDuels::Ready->rec, [&](RunRef got) { full = got; }); });
        settle();
        if (!full) state.SkipWithError("the run didn't come back");
    }
    OnlineDuels::Stop();
    state.counters["longest_ms"] = longest;
    state.counters["replay_KB"] = static_cast<double>(RunPack::Replay(*run).size()) / 1024;
}
BENCHMARK(UpAndDown)->Unit(benchmark::kMillisecond)->Iterations(5);
