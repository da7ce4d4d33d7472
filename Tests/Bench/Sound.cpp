// What the mix costs with 30 sources sounding at once: the time for one second of sound.
#include <benchmark/benchmark.h>

#include <vector>

#include "Engine/Sound.h"

using namespace vantorel;

static void ThirtySources(benchmark::State& state) {
    auto clip = std::make_shared<SoundClip>();
    clip->rate = 24000;
    for (int i = 0; i < 48000; i++) clip->samples.push_back(static_cast<float>(i % 100) / 200);
    std::vector<SoundSource> sources(30);
    for (SoundSource& source : sources) {
        source.SetClip(clip);
        source.SetLoop(true);
        source.SetPitch(0.97f);
        source.Play();
    }
    std::vector<float> block(2 * 1024);
    for (auto _ : state) {
        for (int i = 0; i < 47; i++) Sound::Mix(block);
    }
}
BENCHMARK(ThirtySources)->Unit(benchmark::kMillisecond);
