// Points the way to the open portal.
#pragma once

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct PortalView {
    Rect *portalPtr = nullptr, *portalTri = nullptr;
    Label* tPortalPtr = nullptr;
};

}  // namespace vantorel
