#include "Runtime/Hud/Home/Frozen.h"

#include <algorithm>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Renderer.h"
#include "Engine/Screen.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

static int Scaled(int pixels) {
    return std::max(64, M3::RoundEven(M3::Clamp(Quality::Scale, 0.4f, 1) * static_cast<float>(pixels)));
}

int FrozenWidth() { return Scaled(Screen::Width); }
int FrozenHeight() { return Scaled(Screen::Height); }

TextureRef Frozen::Grab() {
    if (!sim.camera) return {};
    const TextureRef frame = Texture::Target("frozen frame", FrozenWidth(), FrozenHeight(), TextureFormat::Srgb8);
    Renderer::Render(*sim.camera, frame);
    return frame;
}

void Frozen::Show(const TextureRef& frame) {
    if (!image) {
        Rect& r = Rect::Make("dissolve", *hud.root);
        r.Stretch();
        image = &r.Show<RawGraphic>();
    }
    image->takesTaps = true;
    Rect& r = image->rect;
    image->texture = frame;
    image->color = White;
    r.scale = Vec2(1);
    r.SetLast();
    r.active = true;
    fades = 0.75f;
    alpha = 1;
    stage = 2;
}

// `hold`: until the next scene takes it over.
void Frozen::ShowCarry(bool hold) {
    if (!Hud::Carry) return;
    Show(Hud::Carry);
    if (hold) stage = 3;
}

void Frozen::FadeInto(const TextureRef& before, const std::function<void()>& open, float seconds) {
    open();
    if (!before) return;
    Show(before);
    fades = seconds;
    image->takesTaps = false;
}

void Frozen::Drop() {
    stage = 0;
    alpha = 0;
    won = nullptr;
    if (!image) return;
    if (image->texture == Hud::Carry) Hud::ReleaseCarry();
    image->texture = nullptr;
    image->rect.active = false;
}

void Frozen::BeginDissolve() {
    hud.win.card->active = false;
    won = Grab();
    wonAt = Clock::Frame;
    stage = 1;
    sim.sound.Sfx("whoosh", 0.3f);
}

// The city is put in order, and the map opens, below the first frame of the picture.
void Frozen::Update() {
    if (stage == 1 && Clock::Frame > wonAt) {
        Show(std::exchange(won, nullptr));
        sim.QuitToTitle();
    } else if (stage == 2) {
        alpha = Ease::Toward(alpha, 0, hud.showDt / fades);
        image->color.a = Ease::InOutS(alpha);
        image->rect.scale = Vec2(1 + 0.06f * Ease::OutQ(1 - alpha));
        if (alpha <= 0) Drop();
    }
}

}  // namespace vantorel
