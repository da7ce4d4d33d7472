// A frozen frame that covers everything while one scene follows another, and fades.
#pragma once

#include <cstdint>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Texture.h"

namespace vantorel {

class Hud;

struct Dissolve {
    RawGraphic* image = nullptr;  // takes all taps while it shows
    TextureRef won;               // the end of a won run, until it is shown
    int64_t wonAt = 0;            // the frame in which it was grabbed
    float speed = 1;              // whoever hurries what lies beneath hurries the fade, too
};

// Uncovers the screen at once.
void DropFrame(Hud& hud);

// In pixels: as sharp as the game is drawn now.
int FrozenWidth();
int FrozenHeight();

}  // namespace vantorel
