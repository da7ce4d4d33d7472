// Points the way to the open portal.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class PortalView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Update();
    static std::string ShortLine(const Sim& sim, float m, float target);  // what a lost run lacked

    Rect *rect = nullptr, *tri = nullptr;
    Label* tName = nullptr;
    bool inView = false;  // the portal: it stands there, not at the rim
    Vec2 place{0};        // its own, from the lower left of the safe area
};

}  // namespace vantorel
