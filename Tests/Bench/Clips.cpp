// What a clip costs: of the game's time a thirtieth of a second at most 1 ms, of another core 12 ms to film and 6 to
// play.
#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Film.h"
#include "Runtime/Clips/ClipEncoder.h"
#include "Runtime/Clips/ClipFile.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

namespace {

constexpr int W = 720, H = 1280;
constexpr int64_t FRAME = 33333;

// A picture full of edges that moves on with each frame.
std::vector<uint8_t> Picture(int frame) {
    std::vector<uint8_t> yuv(W * H * 3 / 2, 128);
    for (int y = 280; y < 1000; ++y)
        for (int x = 0; x < W; ++x) yuv[y * W + x] = static_cast<uint8_t>(((x + 3 * frame) / 9 ^ y / 7) * 37);
    return yuv;
}

struct Studio {
    std::vector<std::vector<uint8_t>> pictures;
    ClipEncoder encoder;
    int64_t now = 0;

    Studio() {
        for (int i = 0; i < 16; ++i) pictures.push_back(Picture(i));
        encoder.Start(W, H, 30, 5000000, 14);
    }
    void Push() { encoder.Push(pictures[now / FRAME % 16], now), now += FRAME; }
};

}  // namespace

static void FilmOnTheMainThread(benchmark::State& state) {
    Studio studio;
    for (auto _ : state) {
        studio.Push();
        state.PauseTiming();
        studio.encoder.CatchUp();
        state.ResumeTiming();
    }
}
BENCHMARK(FilmOnTheMainThread)->Iterations(300)->Unit(benchmark::kMillisecond);

static void Encode(benchmark::State& state) {
    Studio studio;
    for (auto _ : state) {
        studio.Push();
        studio.encoder.CatchUp();
    }
}
BENCHMARK(Encode)->Unit(benchmark::kMillisecond)->UseRealTime();

static void KeepTheBest(benchmark::State& state) {
    Studio studio;
    for (int i = 0; i < 330; ++i) studio.Push(), studio.encoder.CatchUp();
    for (auto _ : state) studio.encoder.KeepBest(0, 10'000'000);
}
BENCHMARK(KeepTheBest)->Unit(benchmark::kMillisecond);

// The whole process counts here: the film's own thread and the main one.
static void Play(benchmark::State& state) {
    test::TempFolder folder;
    Studio studio;
    for (int i = 0; i < 90; ++i) studio.Push(), studio.encoder.CatchUp();
    WriteClip(folder.path / "a.mp4", studio.encoder.Last(3), {});
    Clock::SetReal(0);
    Film film;
    film.Play(folder.path / "a.mp4");
    for (auto _ : state) {
        Clock::Advance(1 / 30.0);
        while (!film.Update()) std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    Clock::Release();
}
BENCHMARK(Play)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
