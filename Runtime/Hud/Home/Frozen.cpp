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

TextureRef Hud::GrabGameFrame() {
    if (!sim.camera) return {};
    const TextureRef frame = Texture::Target("frozen frame", FrozenWidth(), FrozenHeight(), TextureFormat::Srgb8);
    Renderer::Render(*sim.camera, frame);
    return frame;
}

void Hud::ShowFrame(const TextureRef& frame) {
    if (!frozen->image) {
        Rect& r = Rect::Make("dissolve", *root);
        r.Stretch();
        frozen->image = &r.Show<RawGraphic>();
    }
    frozen->image->takesTaps = true;
    Rect& r = frozen->image->rect;
    frozen->image->texture = frame;
    frozen->image->color = White;
    r.scale = Vec2(1);
    r.SetLast();
    r.active = true;
    frozen->fades = 0.75f;
    dissolveA = 1;
    dissolveStage = 2;
}

// `hold`: until the next scene takes it over.
void Hud::ShowCarry(bool hold) {
    if (!Carry) return;
    ShowFrame(Carry);
    if (hold) dissolveStage = 3;
}

void FadeInto(Hud& hud, const TextureRef& before, const std::function<void()>& open, float seconds) {
    open();
    if (!before) return;
    hud.ShowFrame(before);
    hud.frozen->fades = seconds;
    hud.frozen->image->takesTaps = false;
}

void DropFrame(Hud& hud) {
    hud.dissolveStage = 0;
    hud.dissolveA = 0;
    hud.frozen->won = nullptr;
    RawGraphic* image = hud.frozen->image;
    if (!image) return;
    if (image->texture == Hud::Carry) Hud::ReleaseCarry();
    image->texture = nullptr;
    image->rect.active = false;
}

void Hud::BeginDissolve() {
    win.winCard->active = false;
    frozen->won = GrabGameFrame();
    frozen->wonAt = Clock::Frame;
    dissolveStage = 1;
    sim.sound.Sfx("whoosh", 0.3f);
}

// The city is put in order, and the map opens, below the first frame of the picture.
void Hud::UpdateDissolve() {
    if (dissolveStage == 1 && Clock::Frame > frozen->wonAt) {
        ShowFrame(std::exchange(frozen->won, nullptr));
        sim.QuitToTitle();
    } else if (dissolveStage == 2) {
        dissolveA = Ease::Toward(dissolveA, 0, showDt / frozen->fades);
        frozen->image->color.a = Ease::InOutS(dissolveA);
        frozen->image->rect.scale = Vec2(1 + 0.06f * Ease::OutQ(1 - dissolveA));
        if (dissolveA <= 0) DropFrame(*this);
    }
}

}  // namespace vantorel
