// What a frame of the interface costs the processor: a full screen that stands still, and one on which twenty texts
// change. No graphics card takes part.
#include "Engine/Canvas/Canvas.h"

#include <benchmark/benchmark.h>

#include <string>
#include <vector>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Label.h"
#include "Engine/Canvas/Pointer.h"
#include "Engine/Renderer.h"
#include "Runtime/App/InterfaceFonts.h"
#include "Tests/Support/CountingGl.h"
#include "Tests/Support/SampleScreen.h"

using namespace vantorel;

namespace {

// Sixty buttons with a label each, and three hundred other nodes.
struct FullScreen {
    Canvas canvas{"bench"};
    std::vector<Label*> labels;

    FullScreen() {
        const std::vector<FontRef>& fonts = InterfaceFonts::All();
        SpriteRef plate = test::RoundedSprite(64, 14, 400, 20), disc = test::RoundedSprite(64, 32, 100, 0);
        for (int i = 0; i < 60; ++i) {
            Rect& button = Rect::Make("button", canvas.Root());
            button.Place({0, 1}, {0, 1}, {10 + 80 * (i % 10), -10 - 60 * (i / 10)}, {76, 54});
            button.Show<ImageGraphic>(plate, Color(0.1f, 0.2f, 0.3f, 0.8f), true).takesTaps = true;
            button.MakeButton();
            Rect& icon = Rect::Make("ic", button).Place({0, 0.5f}, {0.5f, 0.5f}, {14, 0}, {20, 20});
            Rect::Make("halo", icon).Show<ImageGraphic>(disc, Color(0, 0, 0, 0.5f)).rect.Stretch();
            Rect::Make("i", icon).Show<ImageGraphic>(disc).rect.Stretch();
            Rect::Make("bar", button).Place({0.5f, 0}, {0.5f, 0}, {0, 4}, {60, 3}).Show<ImageGraphic>(plate);
            Label& label = Rect::Make("t", button).Show<Label>(fonts.empty() ? nullptr : fonts[i % fonts.size()], 9.0f);
            label.rect.Stretch({26, 0, 0, 0});
            label.text = "Upgrade " + std::to_string(i);
            label.align = Align::Center;
            labels.push_back(&label);
        }
    }
};

void Frames(benchmark::State& state, int changing) {
    test::CountingGl::Install();
    if (!Renderer::Start()) return state.SkipWithError("the renderer doesn't start");
    {
        FullScreen screen;
        int frame = 0;
        auto step = [&] {
            ++frame;
            for (int i = 0; i < changing; ++i)
                screen.labels[static_cast<size_t>(3 * i)]->text = std::to_string(1000 + frame % 7000) + " coins";
            Pointers::Step();
            benchmark::DoNotOptimize(Pointers::Over({1200, 700}));  // as the game asks every frame
            Renderer::Frame(1920, 1080);
        };
        for (int i = 0; i < 20; ++i) step();
        int64_t before = test::CountingGl::Allocations;
        for (auto _ : state) step();
        state.counters["allocations"] =
            static_cast<double>(test::CountingGl::Allocations - before) / static_cast<double>(state.iterations());
        state.counters["draws"] = Renderer::Last().draws;
    }
    Renderer::Stop();
}
void StaticScreen(benchmark::State& state) { Frames(state, 0); }
void TwentyTextsChange(benchmark::State& state) { Frames(state, 20); }
BENCHMARK(StaticScreen)->Unit(benchmark::kMillisecond);
BENCHMARK(TwentyTextsChange)->Unit(benchmark::kMillisecond);

}  // namespace
