// A star and what has to be done for it.
#pragma once

#include "Engine/Canvas/Label.h"

namespace vantorel {

struct GoalLine {
    ImageGraphic* star;
    Label* text;
};

}  // namespace vantorel
