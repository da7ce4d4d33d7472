// The frame around the launcher's show on the kaiju's back: bars, a title that slams in, and a line on what it does.
#pragma once

#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Sim/Gear/Gear.h"

namespace vantorel {

class GearShow : public HudPart {
public:
    using HudPart::HudPart;

    void Hurry();
    void Update();

    bool on = false;

private:
    struct Ring {
        ImageGraphic* image = nullptr;
        float age = -1;  // seconds
    };

    void Lay();
    void Build();
    void Release();
    void Begin(Gear::GearShowKind kind);
    void End();
    void Spread(Ring& ring, bool begun, float to, float lasts) const;
    void ShowTitle(float seen);

    Rect *root = nullptr, *barTop = nullptr, *barBottom = nullptr, *stamp = nullptr;
    Label *kicker = nullptr, *title = nullptr, *stampText = nullptr, *line = nullptr;
    Ring landRing, roarRing;

    Gear::GearShowKind kind = Gear::GearShowKind::None;
    float t = 0;         // of the show; stands still when that is over
    float leaving = -1;  // seconds since then
    float land = 0, loaded = 0, roar = 0, salvo = 0;
    float cardFade = 0;
    RectRef card;  // that lies below and has to go
};

}  // namespace vantorel
