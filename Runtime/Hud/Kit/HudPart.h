// A widget or card of the interface: an object of its own, which Hud owns.
#pragma once

#include "Runtime/Hud/Kit/HudWidgets.h"

namespace vantorel {

class Hud;
class Sim;

class HudPart : public HudWidgets {
public:
    explicit HudPart(Hud& hud);

protected:
    Hud& hud;
    Sim& sim;
};

}  // namespace vantorel
