// Short lines below the race that say what the rival is doing.
#pragma once

#include <string>

#include "Engine/Math.h"

namespace vantorel {

class Hud;
struct DuelRec;

struct DuelNews {
    // `rival` is the run that is told, or none; the sums are dollars.
    static void Tell(Hud& hud, const DuelRec* rival, double you, double theirs);
    // Dropped while a more important line shows. `sfx` may be none.
    static void Say(Hud& hud, const std::string& text, const Color& c, float seconds, int priority,
                    const char* sfx = nullptr);
    // A replay that shows how somebody won slows down for their best seconds.
    static void BestMomentPace(Hud& hud);
};

}  // namespace vantorel
