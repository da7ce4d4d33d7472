// Points the way to the open portal.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class PortalView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildPortalHud();
    void UpdatePortalPointer();
    static std::string PortalShortLine(const Sim& sim, float m, float target);  // what a lost run lacked

    Rect *portalPtr = nullptr, *portalTri = nullptr;
    Label* tPortalPtr = nullptr;
};

}  // namespace vantorel
