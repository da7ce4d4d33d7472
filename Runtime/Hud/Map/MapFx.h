// Short-lived pictures over the campaign map, and what it announces: a conquered region, a new skin.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

struct SkinDef;

class MapFx : public HudPart {
public:
    using HudPart::HudPart;

    struct Fx {
        enum Kind { Ring, Piece } kind;
        RectRef node;
        float t0, dur;
        float grown = 1;  // a ring's scale at its end
        RectRef on;       // and what it stays around
        Vec2 v{0};        // a piece's speed, in units per second
        float w = 0;      // and its spin, in degrees
    };

    // A ring around something, in a layer that both lie in.
    void Burst(Rect& layer, Rect& on, float scale, const Color& c, float dur);
    // The pieces of a padlock fly off and fall.
    void Debris(Rect& layer, const Rect& lock, float k);
    void Clear();
    void RegionBanner(int capital);
    void SkinToast(const SkinDef& skin);
    void Update();

    std::vector<Fx> all;

    // Each is made when it is first shown.
    Rect *banner = nullptr, *bannerRule = nullptr;  // a region is conquered
    Rect* toast = nullptr;                          // about a new skin

private:
    void BuildBanner();
    void AnimateBanner(float now);
    void WearSkin();
    void BuildToast();
    void PlaceToast() const;

    Label* tBanName = nullptr;
    float banAt = 0;

    Label* tToastName = nullptr;
    const SkinDef* toastSkin = nullptr;
    float toastAt = 0;
};

}  // namespace vantorel
