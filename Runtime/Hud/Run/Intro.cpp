#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Render/Warmup.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

// Calm, then a swell, one spike, and it rings out.
std::vector<float> Quake() {
    constexpr int LAST = IntroView::TRACE_N - 1;
    constexpr float SPIKE = IntroView::SPIKE_X;
    std::vector<float> ys(IntroView::TRACE_N);
    for (int i = 0; i <= LAST; ++i) {
        const float b = static_cast<float>(i) / LAST;
        const float n = std::sin(12.9898f * static_cast<float>(i)) * 43758.547f, noise = n - std::floor(n);
        const float swing =
            b < SPIKE ? std::pow(M3::Clamp01((b - 0.28f) / 0.3f), 2.4f) * 0.32f : std::exp(-6.5f * (b - SPIKE)) * 0.9f;
        const float wave = 0.55f * std::sin(173 * b) + 0.3f * std::sin(397 * b + 1.3f) + 0.55f * (noise - 0.5f);
        ys[i] = std::clamp(wave * (swing + 0.035f), -1.0f, 1.0f);
    }
    const int spike = M3::RoundEven(SPIKE * LAST);
    ys[spike - 1] = 0.4f;
    ys[spike] = 1;
    ys[spike + 1] = -0.9f;
    ys[spike + 2] = 0.55f;
    return ys;
}

}  // namespace

void IntroView::Build() {
    if (Level::Reloading) return;
    Rect& all = Rect::Make("intro", *hud.root);
    all.Stretch();
    rect = &all;
    Rect& back = Rect::Make("bg", all);
    back.Stretch();
    Img(back, white, H("#070b12"), false, true);
    inner = &Rect::Make("inner", all);
    inner->Stretch();

    for (int i = -2; i <= 2; ++i) {
        Rect& rule = Rect::Make("rule", *inner);
        rule.anchorMin = {0, 0.5f};
        rule.anchorMax = {1, 0.5f};
        rule.size = {0, 1};
        rule.position = {0, 34 * static_cast<float>(i)};
        Img(rule, white, {0.93f, 0.96f, 0.97f, i == 0 ? 0.08f : 0.035f});
    }
    auto line = [&](const char* name, float thickness, float feather, const Color& c) {
        Rect& r = Rect::Make(name, *inner);
        r.anchorMin = {0, 0.5f};
        r.anchorMax = {1, 0.5f};
        r.size = {-48, 150};
        r.position = Vec2(0);
        TraceGraphic& made = r.Show<TraceGraphic>(c);
        made.thickness = thickness;
        made.feather = feather;
        made.ys = Quake();
        return &made;
    };
    traceGlow = line("glow", 3, 8, Fade(Breath, 0.18f));
    trace = line("trace", 1.8f, 0.75f, Breath);
    pen = &Rect::Make("pen", trace->rect).Place({0, 0.5f}, MID, {0, 0}, {9, 9});
    Img(*pen, circle, White);
    pen->active = false;

    word = &Rect::Make("word", *inner).Place(MID, MID, {0, 6}, {760, 80});
    tWord = &Txt(*word, hud.fBlack, 66, Ink, "Quillomar", Align::Center, 16, true);
    tWord->material = hud.matShadow;
    word->alpha = 0;
    Rect& presents = Rect::Make("presents", *inner).Place(MID, MID, {0, -44}, {400, 14});
    tPresents = &hud.Typed(presents, 10.5f, Kick, L::T("presents"), Align::Center, 30);
    presents.alpha = 0;
}

void IntroView::Update() {
    if (!rect || sim.warmFrames > 0) return;
    const double now = Clock::Real();
    if (start < 0) start = now;
    // A frame in which shaders are compiled counts little, so that nothing is missed.
    if (!Warmup::Ready && now > start) start += std::max(hud.uiDt - 0.15f, 0.0f);
    // Its last picture stays until there is something to see behind it; so does the one that was skipped.
    const double fadeAt = start + (skip >= 0 ? skip : FADE_AT);
    if (!Warmup::Ready) start += std::max(now - fadeAt, 0.0);
    const float c = ClockOverride >= 0 ? ClockOverride : static_cast<float>(now - start);
    if (skip < 0 && c > 0.25f && TouchView::AnyPress()) skip = c;

    // The pen.
    constexpr int LAST = TRACE_N - 1;
    const float p = M3::Clamp01((c - PEN_START) / PEN_DUR);
    const int at = M3::RoundEven(LAST * p), drawn = std::max(1, at + 1);
    if (drawn != trace->count)
        for (TraceGraphic* line : {trace, traceGlow}) {
            line->count = drawn;
            line->Rebuild();
        }
    const Vec2 size = trace->rect.Size();
    pen->active = p > 0 && p < 1;
    pen->position = {size.x * static_cast<float>(at) / LAST, size.y * trace->ys[at] / 2};

    // The spike, and what it shakes.
    const float f = c - PEN_START - SPIKE_X * PEN_DUR;
    if (f >= 0 && !hit && skip < 0) {
        hit = true;
        Haptics::Impact(0.8f);
        sim.sound.Sfx("bigboom", 0.55f);
    }
    word->scale = Vec2(1 + 0.55f * std::pow(1 - M3::Clamp01(f / 0.16f), 3.0f));
    word->alpha = M3::Clamp01(f / 0.07f);
    tPresents->rect.alpha = M3::Clamp01((f - 0.35f) / 0.3f);
    const float shake = f >= 0 ? 9 * std::exp(-7 * f) : 0, flash = f >= 0 ? std::exp(-9 * f) : 0;
    inner->position = {shake * std::sin(93 * c), 0.6f * shake * std::sin(71 * c + 1)};
    const float dim = 1 - 0.7f * M3::Clamp01(2 * (f - 0.3f));
    trace->color = Fade(Color(glm::mix(Vec4(Breath), Vec4(White), flash)), dim);
    traceGlow->color = Fade(Breath, (0.18f + 0.5f * flash) * dim);

    rect->alpha = 1 - (skip >= 0 ? M3::Clamp01((c - skip) / 0.25f) : M3::Clamp01((c - FADE_AT) / FADE));
    rect->takesTaps = rect->alpha > 0.5f;
    if (rect->alpha <= 0) rect->Destroy();
}

}  // namespace vantorel
