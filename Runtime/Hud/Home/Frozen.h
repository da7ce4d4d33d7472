// A frozen frame that covers everything while one scene follows another, and fades.
#pragma once

#include <cstdint>
#include <functional>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Texture.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class Frozen : public HudPart {
public:
    using HudPart::HudPart;

    TextureRef Grab();  // the city, without the interface
    void Show(const TextureRef& frame);
    void ShowCarry(bool hold);
    // What it opens is seen through this frame, which fades and takes no taps.
    void FadeInto(const TextureRef& before, const std::function<void()>& open, float seconds = 0.75f);
    // Uncovers the screen at once.
    void Drop();
    void BeginDissolve();  // from a won run to the map
    void Update();

    int stage = 0;                // 0 none, 1 grabbed, 2 fading, 3 held
    float alpha = 0;              // 1 while it covers everything
    RawGraphic* image = nullptr;  // takes all taps while it shows

private:
    TextureRef won;       // the end of a won run, until it is shown
    int64_t wonAt = 0;    // the frame in which it was grabbed
    float fades = 0.75f;  // seconds
};

// In pixels: as sharp as the game is drawn now.
int FrozenWidth();
int FrozenHeight();

}  // namespace vantorel
