// The pins over the towns of the region which the campaign map shows, with their numbers, stars and padlocks.
#pragma once

#include <array>
#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

// Times are on the interface's clock.
struct MapPin {
    static constexpr float LONG_AGO = -9;
    int pick;
    bool cap;  // its region's capital
    float d;   // the badge's diameter
    float popT = LONG_AGO, shakeT = LONG_AGO;
    std::array<float, 3> starPopT{LONG_AGO, LONG_AGO, LONG_AGO};
    float under = 0;  // how far it has grown below the mouse, up to 1

    Rect *rect = nullptr, *badge = nullptr, *starsRect = nullptr, *nameRect = nullptr, *lockIcon = nullptr;
    ImageGraphic *ring = nullptr, *halo = nullptr, *pulse = nullptr, *stem = nullptr;
    Graphic* mark = nullptr;  // its number, or a capital's star
    std::array<ImageGraphic*, 3> stars{};
};

class MapPins : public HudPart {
public:
    using HudPart::HudPart;

    void Build(Rect& touch);  // a drag or the wheel may begin on one
    void Refresh();
    void Update();
    MapPin* Of(int pick) { return pick >= 0 && pick < static_cast<int>(all.size()) ? &all[pick] : nullptr; }

    Rect* layer = nullptr;    // they fade as one
    std::vector<MapPin> all;  // by campaign city

private:
    void BuildBadge(MapPin& pin);
    void BuildPin(int pick);
    void Refresh(MapPin& pin, bool next) const;
    void Place(MapPin& pin) const;
};

// Of two pieces, "shackle" and "body".
void Padlock(Rect& parent, Vec2 at, float k, const Color& c);

}  // namespace vantorel
