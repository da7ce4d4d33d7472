#include "Runtime/Render/Tod.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/DateTime.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"

namespace vantorel {

namespace {

// One day, from 4.6 h to 4.6 h of the next.
constexpr float KEY_H[7] = {4.6f, 6.4f, 8.8f, 16.4f, 19.0f, 20.9f, 28.6f};
constexpr int KEY_P[7] = {3, 0, 1, 1, 2, 3, 3};
constexpr float NIGHT_RATE = 2;
constexpr float FADE = 2.2f;  // seconds
constexpr int DUSK = 2;

// A fade between two presets.
struct Fade {
    TodState from = Tod::Presets()[DUSK], to = from;
    float t = 1;
};
Fade& TheFade() {
    static Fade fade;
    return fade;
}

}  // namespace

void TodState::Lerp(const TodState& a, const TodState& b, float k, TodState& out) {
    for (Color TodState::*c :
         {&TodState::top, &TodState::hor, &TodState::sunC, &TodState::sunL, &TodState::hemiS, &TodState::hemiG,
          &TodState::fog, &TodState::deep, &TodState::cloud, &TodState::dust, &TodState::ground})
        out.*c = Col::Lerp(a.*c, b.*c, k);
    for (float TodState::*v : {&TodState::sunI, &TodState::hemiI, &TodState::near, &TodState::far, &TodState::exp,
                               &TodState::win, &TodState::lamps, &TodState::bloom, &TodState::night})
        out.*v = a.*v + (b.*v - a.*v) * k;
    out.sun = Normalized(a.sun + (b.sun - a.sun) * std::clamp(k, 0.0f, 1.0f));
}

const std::array<TodState, 4>& Tod::Presets() {
    // clang-format off
    static const std::array<TodState, 4> presets = {{
        {.label = "Dawn",
         .top = Col::Hex("#6d8fc4"), .hor = Col::Hex("#ffc9a8"),
         .sunC = Col::Hex("#ffd6ad"), .sunL = Col::Hex("#ffc99e"),
         .hemiS = Col::Hex("#c8cbe8"), .hemiG = Col::Hex("#8e8272"),
         .fog = Col::Hex("#f0cbb4"), .deep = Col::Hex("#2c5a6a"),
         .cloud = Col::Hex("#ffe4d4"), .dust = Col::Hex("#fff0e4"), .ground = Col::Hex("#8a7a70"),
         .sun = Normalized({0.82f, 0.26f, -0.3f}), .sunI = 2.4f, .hemiI = 1.4f,
         .near = 320, .far = 1050, .exp = 1,
         .win = 0.55f, .lamps = 0.55f, .bloom = 0.35f},
        {.label = "Day",
         .top = Col::Hex("#3f86d8"), .hor = Col::Hex("#c5e3f6"),
         .sunC = Col::Hex("#fff4dc"), .sunL = Col::Hex("#fff1d8"),
         .hemiS = Col::Hex("#c6ddf6"), .hemiG = Col::Hex("#9c9474"),
         .fog = Col::Hex("#cfe4f3"), .deep = Col::Hex("#2c7593"),
         .cloud = Col::Hex("#ffffff"), .dust = Col::Hex("#ffffff"), .ground = Col::Hex("#8a8a7a"),
         .sun = Normalized({-0.42f, 0.82f, 0.38f}), .sunI = 3, .hemiI = 1.75f,
         .near = 360, .far = 1200, .exp = 1,
         .win = 0.08f, .bloom = 0.16f},
        {.label = "Dusk",
         .top = Col::Hex("#56648c"), .hor = Col::Hex("#f1ac86"),
         .sunC = Col::Hex("#ffd7a0"), .sunL = Col::Hex("#ffcf9c"),
         .hemiS = Col::Hex("#c3cbe6"), .hemiG = Col::Hex("#86664e"),
         .fog = Col::Hex("#e9a987"), .deep = Col::Hex("#1c4550"),
         .cloud = Col::Hex("#f7c9b0"), .dust = Col::Hex("#ffe6d4"), .ground = Col::Hex("#8a7262"),
         .sun = Normalized({-0.78f, 0.4f, 0.48f}), .sunI = 2.7f, .hemiI = 1.5f,
         .near = 300, .far = 1000, .exp = 1,
         .win = 1.25f, .lamps = 1, .bloom = 0.45f},
        {.label = "Night",
         .top = Col::Hex("#070b1c"), .hor = Col::Hex("#263152"),
         .sunC = Col::Hex("#d4defc"), .sunL = Col::Hex("#9fb4ff"),
         .hemiS = Col::Hex("#3c4a78"), .hemiG = Col::Hex("#1c1b24"),
         .fog = Col::Hex("#1e2842"), .deep = Col::Hex("#0b1a26"),
         .cloud = Col::Hex("#39436a"), .dust = Col::Hex("#6a7494"), .ground = Col::Hex("#2a2833"),
         .sun = Normalized({-0.35f, 0.62f, 0.45f}), .sunI = 0.6f, .hemiI = 0.65f,
         .near = 260, .far = 950, .exp = 1.12f,
         .win = 1.9f, .lamps = 1.4f, .bloom = 0.85f, .night = 1},
    }};
    // clang-format on
    return presets;
}

TodState& Tod::Now() {
    static TodState now = Presets()[DUSK];
    return now;
}

void Tod::Begin(float hour) {
    if (Pinned >= 0) return Set(Pinned, true);
    Rate = 1.0f / 60;
    if (hour < 0) {  // one game day for each hour of the wall clock
        DateTime local = Clock::Local();
        hour = static_cast<float>(local.Minute() * 60 + local.Second()) / 3600 * 24;
        Rate = 24.0f / 3600;
    }
    Hour = hour;
    Running = true;
    TheFade().t = 1;
    Current = Eval(Hour, Now());
    Changed();
}

void Tod::Update(float dt, bool advance) {
    if (Running) {
        if (!advance) return;
        float h = Hour + Rate * dt * (IsNight(Hour) ? NIGHT_RATE : 1);
        Hour = std::clamp(h - std::floor(h / 24) * 24, 0.0f, 24.0f);
        if (int preset = Eval(Hour, Now()); preset != Current) {
            Current = preset;
            Changed();
        }
        return;
    }
    Fade& fade = TheFade();
    if (fade.t >= 1) return;
    fade.t = std::min(1.0f, fade.t + dt / FADE);
    TodState::Lerp(fade.from, fade.to, Ease::InOutS(fade.t), Now());
    if (fade.t >= 1) Changed();
}

void Tod::Set(int preset, bool instant) {
    Running = false;
    Current = preset;
    TheFade() = {Now(), Presets()[preset], instant ? 1.0f : 0.0f};
    if (!instant) return;
    Now() = Presets()[preset];
    Changed();
}

void Tod::Pin(int preset) {
    Pinned = preset;
    Set(preset, true);
}

int Tod::Eval(float hour, TodState& out) {
    float d = hour < KEY_H[0] ? hour + 24 : hour;
    for (int i = 0; i < 6; i++) {
        if (d > KEY_H[i + 1]) continue;
        float f = std::clamp((d - KEY_H[i]) / (KEY_H[i + 1] - KEY_H[i]), 0.0f, 1.0f);
        float g = Ease::InOutS(f);
        TodState::Lerp(Presets()[KEY_P[i]], Presets()[KEY_P[i + 1]], g, out);
        return g < 0.5f ? KEY_P[i] : KEY_P[i + 1];
    }
    out = Presets()[3];
    return 3;
}

void Tod::ResetStatics() {
    Now() = Presets()[DUSK];
    TheFade() = {};
    Current = 1;
    Hour = 12;
    Rate = 1.0f / 60;
    Running = false;
    Pinned = -1;
}

}  // namespace vantorel
