#include "Runtime/Render/Quality.h"

#include <algorithm>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"
#include "Engine/Store.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/BatchGroup.h"
#include "Runtime/Render/VantPostFeature.h"

namespace vantorel {

namespace {

constexpr const char* PREF = "vantorel.q";
constexpr int UP_WAIT = 20, UP_WAIT_MAX = 240;  // clean windows before a step up: 10 s to 2 min

// The half second that is being measured.
struct Window {
    float time = 0, gpu = 0, cpu = 0, frame = 0;
    int frames = 0, misses = 0;
};

struct Controller {
    Window window;
    int behind = 0, clean = 0;  // windows in a row
    int upWait = UP_WAIT;
    int settle = 0;     // windows that are not judged
    int sinceUp = 999;  // windows since the last step up
    bool started = false, title = false, map = false;
    float playShadowDist = 220;
} c;

void Apply(QTier tier) {
    const bool high = tier == QTier::High;
    Quality::Tier = tier;
    VantPostFeature::AO = high;
    VantPostFeature::AOSamples = 12;
    VantPostFeature::AOScale = 0.5f;
    BatchGroup::NoShadow = BatchGroup::Debris | BatchGroup::Puffs | (high ? 0 : BatchGroup::Decos | BatchGroup::Props);
    RenderSettings::samples = high ? 4 : 2;
    RenderSettings::shadowResolution = RenderSettings::ProcessorDraws() ? 1024 : 2048;
    RenderSettings::shadowCascades = high ? 2 : 1;
    c.playShadowDist = high ? 260 : 220;
    RenderSettings::shadowDistance = Quality::ShadowDist();
}

void SetScale(float scale) {
    Quality::Scale = RenderSettings::scale = M3::Clamp(scale, Quality::MinScale, Quality::MaxScale);
}

bool StepDown() {
    if (Quality::Tier == QTier::High)
        Apply(QTier::Low);
    else if (Quality::Scale > Quality::MinScale + 0.001f)
        SetScale(Quality::Scale - 0.05f);
    else
        return false;
    Quality::StepsDown++;
    return true;
}

bool StepUp() {
    if (Quality::Scale < Quality::MaxScale - 0.001f)
        SetScale(Quality::Scale + 0.03f);
    else if (Quality::Tier < Quality::Chosen)
        Apply(Quality::Chosen);
    else
        return false;
    Quality::StepsUp++;
    return true;
}

void Adapt(const Window& w) {
    if (c.settle > 0) {
        c.settle--;
        return;
    }
    c.sinceUp++;
    if (w.misses >= std::max(2.0f, 0.08f * w.frames) && Quality::WorkMs < 12) {
        c.clean = 0;
        if (++c.behind < 2) return;
        c.behind = 0;
        if (!StepDown()) return;
        if (c.sinceUp <= 10) c.upWait = std::min(c.upWait * 2, UP_WAIT_MAX);  // that step up was one too many
        c.settle = 2;
        c.sinceUp = 999;
        return;
    }
    c.behind = 0;
    c.clean = w.misses > 0 ? 0 : c.clean + 1;
    if (c.clean < c.upWait) return;
    c.clean = 0;
    if (Quality::Thermal > 1 || !StepUp()) return;
    c.settle = 2;
    c.sinceUp = 0;
}

}  // namespace

void Quality::Init() {
    if (c.started) {
        Reapply();
    } else {
        c.started = true;
        Set(Store::Int(PREF, 1) == 0 ? QTier::Low : QTier::High, false);
        if (RenderSettings::ProcessorDraws()) {  // quick at once, and finer where it can
            Apply(QTier::Low);
            SetScale(MinScale);
        }
    }
    c.window = {};
    c.settle = 4;
}

void Quality::Set(QTier tier, bool save) {
    Chosen = tier;
    if (save) Store::SetInt(PREF, static_cast<int>(tier));
    MaxScale = tier == QTier::High ? 1 : 0.75f;
    MinScale = RenderSettings::ProcessorDraws() ? 0.4f : 0.5f;
    Apply(tier);
    SetScale(MaxScale);
    c.behind = c.clean = 0;
    c.upWait = UP_WAIT;
    c.settle = 2;
    c.sinceUp = 999;
}

void Quality::Update(float dt) {
    const float target = App::TargetFrameRate > 0 ? App::TargetFrameRate : 60;
    Window& w = c.window;
    w.time += dt;
    w.gpu += Renderer::Last().gpuMs;
    w.cpu += App::WorkMs;
    w.frame += dt * 1000;
    w.frames++;
    w.misses += dt > 1.5f / target;
    if (w.time < 0.5f) return;

    GpuMs = w.gpu / w.frames;
    CpuMs = w.cpu / w.frames;
    FrameMs = w.frame / w.frames;
    if (Adaptive && !App::Development && Clock::Real() >= 6) Adapt(w);
    w = {};
}

void Quality::SetTitle(bool on) {
    if (c.title == on) return;
    c.title = on;
    RenderSettings::shadowDistance = ShadowDist();
}

void Quality::SetMap(bool on) {
    if (c.map == on) return;
    c.map = on;
    RenderSettings::shadowDistance = ShadowDist();
}

float Quality::ShadowDist() { return c.map ? 380 : c.title ? 430 : c.playShadowDist; }

void Quality::Reapply() {
    Apply(Tier);
    SetScale(Scale);
}

void Quality::Hold(QTier tier, float scale) {
    Adaptive = false;
    Apply(tier);
    MaxScale = scale;
    SetScale(scale);
}

void Quality::ResetStatics() {
    c.started = false;
    StepsDown = StepsUp = 0;
}

}  // namespace vantorel
