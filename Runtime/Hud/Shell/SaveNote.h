// The quiet line that says that progress or the last duel isn't being saved, and why: in hub, map and pause, and on the
// cards on which runs and duels end.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class SaveNote : public HudPart {
public:
    using HudPart::HudPart;

    Rect& AddTo(Rect& screen, Vec2 anchor, Vec2 pos);  // a line of its own, which is seen while saving fails
    void AddBelow(Rect& column);                       // the same, in the margin below a card's buttons
    void Update();

private:
    std::vector<Label*> lines;
};

}  // namespace vantorel
