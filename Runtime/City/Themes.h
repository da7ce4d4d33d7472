#pragma once

#include "Engine/Math.h"
#include "Runtime/City/CityTheme.h"

namespace vantorel {

struct TodState;

// The five themed regions. The cities of the metro region have no theme.
struct Themes {
    static const ThemeRef& Desert();
    static const ThemeRef& Alpine();
    static const ThemeRef& Neon();
    static const ThemeRef& Lagoon();
    static const ThemeRef& Bay();

    // The time of day leaned toward the haze, sky and water of a theme; without a theme, n itself. The result is
    // one shared state that the next call overwrites.
    static const TodState& Tint(const TodState& n, const CityTheme* th);

    static float Lum(const Color& c);
    // c moved toward another hue by k, at its own brightness.
    static Color Lean(const Color& c, const Color& toward, float k);
};

}  // namespace vantorel
