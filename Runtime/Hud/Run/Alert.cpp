#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void AlertView::Build() {
    rect = &Rect::Make("alert", *hud.runRoot).Place(TR, TR, {-54, -8}, {WIDTH, 50});
    hud.Shade(*rect);
    Rect& name = Rect::Make("lab", *rect).Place(TL, TL, {0, -12}, {54, 12});
    Ground(Fit(hud.Typed(name, 9.5f, Kick, L::T("Defcon")), 0.6f));
    for (int i = 0; i < 5; ++i) {
        Rect& digit = Rect::Make("dc" + std::to_string(i), *rect);
        digit.Place(TL, MID, {X0 + STEP * static_cast<float>(i), -17}, {24, 18});
        defconT[i] = &hud.Typed(digit, 14.5f, Kick, std::to_string(5 - i), Align::Center);
    }
    Inked<Ruler>(*rect, "rule", {X0, 17}, {105, 6}, Fade(Ink, 0.8f), [](Ruler& r) {
        r.minorH = 2.5f;
        r.majorH = 5.5f;
    });
    pointer = &Rect::Make("pointer", *rect).Place(TL, MID, {X0, -4}, {8, 10});
    pointer->degrees = -90;
    Rect::Make("shadow", *pointer).Place(MID, MID, {-0.6f, 0}, {11, 14}).Show<TriGraphic>(Color(0, 0, 0, 0.5f));
    Rect& tri = Rect::Make("tri", *pointer);
    tri.Stretch();
    tri.Show<TriGraphic>(Red);
    Rect& force = Rect::Make("force", *rect).Place(TR, TR, {0, -36}, {212, 14});
    tForce = &Fit(hud.Typed(force, 10.5f, Ink, L::T("Police response"), Align::TopRight), 0.6f);
}

void AlertView::Update(float udt) {
    const int level = std::clamp(sim.G.level, 1, 5), number = 6 - level;
    if (number != defcon) {
        if (defcon >= 0) jolt = 1;
        defcon = number;
        tForce->text = L::T(Army::LEVELS()[level].name);
    }
    jolt = std::max(0.0f, jolt - 2.2f * udt);

    const float goal = X0 + STEP * static_cast<float>(5 - number);
    if (pointerX < 0) {
        pointerX = goal;
        pointerV = 0;
    } else {
        const float h = std::min(udt, 1 / 30.0f);
        pointerV += h * (260 * (goal - pointerX) - 19 * pointerV);
        pointerX += h * pointerV;
    }
    pointer->position.x = pointerX;

    for (int i = 0; i < 5; ++i) {
        const int shown = 5 - i;
        const bool now = shown == number;
        defconT[i]->color = now ? Red : shown > number ? Color(1, 0.62f, 0.55f, 0.75f) : Kick;
        defconT[i]->rect.scale = Vec2(now ? 1.22f + 0.25f * jolt : 1);
    }
    tForce->rect.position.x = 2.5f * jolt * std::sin(90 * static_cast<float>(std::fmod(Clock::Real(), 1000)));
    tForce->color = Color(glm::mix(Vec4(Ink), Vec4(Red), jolt));
}

void AlertView::BuildPauseButton() {
    pauseBtn = &Rect::Make("pause", *hud.runRoot).Place(TR, TR, {-8, -8}, {38, 38});
    pauseDisc = &Img(*pauseBtn, circle, Fade(GlassC, DarkA(0.34f)), false, true);
    pauseBtn->MakeButton([this] { sim.SetPaused(true); });
    Rect& edge = Rect::Make("edge", *pauseBtn);
    edge.Stretch();
    Img(edge, ring, Fade(Ink, LightA(0.6f)));
    Icon(*pauseBtn, Ic::Pause, 19, Ink, MID, {0, 0}, false);
}

}  // namespace vantorel
