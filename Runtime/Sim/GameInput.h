// The player's input of a frame. The interface writes the touch fields and the drags, Sim::PollInput all else.
#pragma once

#include "Engine/Math.h"

namespace vantorel {

struct GameInput {
    float moveX = 0;      // right
    float moveY = 0;      // forward
    bool breath = false;  // held, by whatever control
    float touchX = 0;     // right
    float touchY = 0;     // down
    bool touchBreath = false;
    bool pushed = false;  // the stick or keys, in the last frame
    float orbitKey = 0;   // turns the camera: -1, 0 or 1
    float dragMoved = 0;  // length of the drag, in canvas units
};

}  // namespace vantorel
