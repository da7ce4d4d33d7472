// The quiet line in hub, map and pause that says that progress or the last duel isn't being saved, and why.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class SaveNote : public HudPart {
public:
    using HudPart::HudPart;

    Rect& AddTo(Rect& screen, Vec2 anchor, Vec2 pos);  // a line of its own, which is seen while saving fails
    void Update();

private:
    std::vector<Label*> lines;
};

}  // namespace vantorel
