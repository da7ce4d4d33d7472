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

TodState TodState::Make(std::string_view label, std::string_view top, std::string_view hor, std::string_view sunC,
                        const Vec3& sun, float sunI, std::string_view sunL, std::string_view hemiS,
                        std::string_view hemiG, float hemiI, std::string_view fog, float near, float far, float exp,
                        float win, float lamps, float bloom, std::string_view deep, std::string_view cloud,
                        std::string_view dust, std::string_view ground, float night) {
    TodState s;
    s.label = label;
    s.top = Col::Hex(top), s.hor = Col::Hex(hor), s.sunC = Col::Hex(sunC), s.sunL = Col::Hex(sunL);
    s.hemiS = Col::Hex(hemiS), s.hemiG = Col::Hex(hemiG), s.fog = Col::Hex(fog), s.deep = Col::Hex(deep);
    s.cloud = Col::Hex(cloud), s.dust = Col::Hex(dust), s.ground = Col::Hex(ground);
    s.sun = Normalized(sun);
    s.sunI = sunI, s.hemiI = hemiI, s.near = near, s.far = far, s.exp = exp;
    s.win = win, s.lamps = lamps, s.bloom = bloom, s.night = night;
    return s;
}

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
    static const std::array<TodState, 4> presets = {
        TodState::Make("Dawn", "#6d8fc4", "#ffc9a8", "#ffd6ad", {0.82f, 0.26f, -0.3f}, 2.4f, "#ffc99e", "#c8cbe8", "#8e8272", 1.4f,
                       "#f0cbb4", 320, 1050, 1, 0.55f, 0.55f, 0.35f, "#2c5a6a", "#ffe4d4", "#fff0e4", "#8a7a70", 0),
        TodState::Make("Day", "#3f86d8", "#c5e3f6", "#fff4dc", {-0.42f, 0.82f, 0.38f}, 3, "#fff1d8", "#c6ddf6", "#9c9474", 1.75f,
                       "#cfe4f3", 360, 1200, 1, 0.08f, 0, 0.16f, "#2c7593", "#ffffff", "#ffffff", "#8a8a7a", 0),
        TodState::Make("Dusk", "#56648c", "#f1ac86", "#ffd7a0", {-0.78f, 0.4f, 0.48f}, 2.7f, "#ffcf9c", "#c3cbe6", "#86664e", 1.5f,
                       "#e9a987", 300, 1000, 1, 1.25f, 1, 0.45f, "#1c4550", "#f7c9b0", "#ffe6d4", "#8a7262", 0),
        TodState::Make("Night", "#070b1c", "#263152", "#d4defc", {-0.35f, 0.62f, 0.45f}, 0.6f, "#9fb4ff", "#3c4a78", "#1c1b24", 0.65f,
                       "#1e2842", 260, 950, 1.12f, 1.9f, 1.4f, 0.85f, "#0b1a26", "#39436a", "#6a7494", "#2a2833", 1),
    };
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
