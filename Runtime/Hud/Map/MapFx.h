// Short-lived pictures over the campaign map, and what it announces: a conquered region, a new skin.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

class Hud;
struct SkinDef;

struct MapFx {
    struct Fx {
        enum Kind { Ring, Piece } kind;
        RectRef node;
        float t0, dur;
        float grown = 1;  // a ring's scale at its end
        RectRef on;       // and what it stays around
        Vec2 v{0};        // a piece's speed, in units per second
        float w = 0;      // and its spin, in degrees
    };
    std::vector<Fx> fxs;

    // Both are made when they are first shown.
    Rect *banMap = nullptr, *banRule = nullptr;
    Label* tBanName = nullptr;
    float banAt = 0;

    Rect* toast = nullptr;
    Label* tToastName = nullptr;
    const SkinDef* toastSkin = nullptr;
    float toastAt = 0;
};

// A ring around something, in a layer that both lie in.
void Burst(Hud& hud, Rect& layer, Rect& on, float scale, const Color& c, float dur);
// The pieces of a padlock fly off and fall.
void Debris(Hud& hud, Rect& layer, const Rect& lock, float k);
void ClearFx(Hud& hud);

void RegionBanner(Hud& hud, int capital);
void SkinToast(Hud& hud, const SkinDef& skin);

}  // namespace vantorel
