// The whole interface. Until it stands: the left mouse button turns the view, Escape pauses, Page Up and Page Down show
// the next city.
#pragma once

#include <memory>

#include "Engine/Texture.h"
#include "Runtime/Render/VantAssets.h"

namespace vantorel {

class Sim;

class Hud {
public:
    Hud(Sim& sim, std::shared_ptr<const VantAssets>) : sim_(sim) {}

    // A frame of the last scene that still covers the screen, or none.
    inline static TextureRef Carry;

    bool pointerInput = true;
    void Update(float dt);
    void LateCard() {}  // draws a share card that was asked for

private:
    Sim& sim_;
};

}  // namespace vantorel
