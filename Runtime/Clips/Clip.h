// Records the best moment of a run. Nothing is recorded yet.
#pragma once

#include "Engine/Component.h"

namespace vantorel {

struct Clip {
    static void Prewarm(Behaviour&) {}  // once, on the title screen
    static void Tick(Behaviour&) {}     // every frame after drawing
};

}  // namespace vantorel
