// The six leagues as one strip, filled as far as the player has come.
#pragma once

#include <array>
#include <optional>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct LeagueStrip {
    static constexpr int LEAGUES = 6;
    struct Strip {
        Rect* root = nullptr;
        std::array<Rect*, LEAGUES> fill{};
        std::array<ImageGraphic*, LEAGUES> seg{};
        float sw = 0, h = 0;  // of a segment
    };
    // With a crown beside it, or else above its end.
    static Strip Build(Rect& parent, Vec2 pos, float w, float h, bool crownRight);
    // `here` colours the league's own segment.
    static void Set(const Strip& s, int league, float frac, std::optional<Color> here = {});
    static float Fraction(int rp, int league);  // how much of that league is done
};

}  // namespace vantorel
