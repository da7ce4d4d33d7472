// A star and what has to be done for it; and what several screens call places.
#pragma once

#include <array>
#include <string>

#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Label.h"

namespace vantorel {

class HudKit;

struct GoalLine {
    ImageGraphic* star;
    Label* text;

    static GoalLine Row(const HudKit& kit, Rect& parent, int i, float w, float size);
    static void ShowStars(const std::array<ImageGraphic*, 3>& stars, int mask);  // -1 hides them
};

std::string OpenedText(int pick);
std::string SlotName(int slot);

}  // namespace vantorel
