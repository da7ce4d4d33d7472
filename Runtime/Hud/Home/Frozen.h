// A frozen frame that covers everything while one scene follows another, and fades.
#pragma once

#include <cstdint>
#include <functional>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Texture.h"

namespace vantorel {

class Hud;

struct Dissolve {
    RawGraphic* image = nullptr;  // takes all taps while it shows
    TextureRef won;               // the end of a won run, until it is shown
    int64_t wonAt = 0;            // the frame in which it was grabbed
    float fades = 0.75f;          // seconds
};

// What it opens is seen through this frame, which fades and takes no taps.
void FadeInto(Hud& hud, const TextureRef& before, const std::function<void()>& open, float seconds = 0.75f);
// Uncovers the screen at once.
void DropFrame(Hud& hud);

// In pixels: as sharp as the game is drawn now.
int FrozenWidth();
int FrozenHeight();

}  // namespace vantorel
