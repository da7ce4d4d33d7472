/*
 * Keeps the looks of five themed regions as tables of colours, weights and landmark keys, and
 * shifts a time of day toward a theme. Each region's table is built on the first call and shared
 * from then on, so a city that needs other landmarks takes a copy through With. Tint starts from
 * the plain time of day and passes single colours through Lean, which changes hue but holds the
 * brightness given by Lum. The theme's mix weights set how far each colour goes, while fogScale
 * and snow adjust the fog distances and the light from the ground.
 */
#include "Runtime/City/Themes.h"

#include <algorithm>

#include "Runtime/App/Col.h"
#include "Runtime/Render/Tod.h"

namespace vantorel {

// Changes a copy, since the original is shared by everyone who holds the region's theme. The copy
// keeps the key, so tests on the key still see the same region.
ThemeRef CityTheme::With(std::vector<std::string> keys) const {
    auto copy = std::make_shared<CityTheme>(*this);
    copy->landmarks = std::move(keys);
    return copy;
}

const ThemeRef& Themes::Desert() {
    // Built once, on the first call. Designated initialisers must follow the order in which
    // CityTheme declares its members, and a member left out keeps its default.
    static const ThemeRef theme = std::make_shared<CityTheme>(CityTheme{
        .key = "desert",
        .land = "#d9c08a",
        .asphalt = "#7c7568",
        .walk = "#e2d1aa",
        .park = "#a8b068",
        .plaza = "#ecdfbd",
        .lot = "#6d665a",
        .dash = "#f4ebd2",
        .quay = "#c9b27e",
        .roof = "#d9cba9",
        .concrete = "#d1bd95",
        .water = "#2f8a80",
        .haze = "#f2d4a2",
        .sky = "#8eb4d6",
        .waterMix = 0.65f,
        .hazeMix = 0.35f,
        .skyMix = 0.2f,
        .fogScale = 0.85f,
        .trees = TreeStyle::Palm,
        .crowns = {"#5f8f3a", "#6f9a3f", "#4f7f34", "#7aa048"},
        .trunk = "#8a6a45",
        .domes = true,
        .backdrop = Backdrop::Dunes,
        .landmarks = {"pyramids", "sphinx", "fortress", "bazaar"},
        .busPaint = {"#e9e2cf", "#d9a31c", "#2f6fa8"},
    });
    return theme;
}

// With a single roof tile, PickRoofTile has only that colour to give, whatever fallback its caller
// passes.
const ThemeRef& Themes::Alpine() {
    static const ThemeRef theme = std::make_shared<CityTheme>(CityTheme{
        .key = "alpine",
        .land = "#eef2f6",
        .asphalt = "#5a5f68",
        .walk = "#e1e7ec",
        .park = "#eaeff3",
        .plaza = "#cfd2d4",
        .lot = "#50555d",
        .dash = "#f7f6f1",
        .quay = "#9ca3aa",
        .roof = "#f3f6f9",
        .concrete = "#b9b3aa",
        .water = "#8fb4c6",
        .haze = "#dde7f2",
        .sky = "#9bbbe0",
        .waterMix = 0.7f,
        .hazeMix = 0.3f,
        .skyMix = 0.15f,
        .trees = TreeStyle::Pine,
        .crowns = {"#2f5a3a", "#355f3e", "#2a5235", "#3a6444"},
        .trunk = "#5a4230",
        .snow = true,
        .pitched = true,
        .chimneys = true,
        .roofTiles = {"#f4f7fa"},
        .backdrop = Backdrop::Mountains,
        .landmarks = {"castle", "townhall"},
        .busPaint = {"#c8452f", "#f2c230"},
    });
    return theme;
}

const ThemeRef& Themes::Neon() {
    static const ThemeRef theme = std::make_shared<CityTheme>(CityTheme{
        .key = "neon",
        .land = "#6d8452",
        .asphalt = "#3e434b",
        .walk = "#9d9fa3",
        .park = "#7f9c5a",
        .plaza = "#b9b5ad",
        .lot = "#383d45",
        .dash = "#e9e3d1",
        .quay = "#7c7a78",
        .roof = "#6c7076",
        .concrete = "#aaa49c",
        .water = "#1e4a63",
        .haze = "#b89ad2",
        .sky = "#4b3c80",
        .waterMix = 0.4f,
        .hazeMix = 0.28f,
        .skyMix = 0.22f,
        .trees = TreeStyle::Blossom,
        .crowns = {"#f5b7cf", "#f29bbb", "#f8cfe0", "#eea3c6", "#fbe0ea"},
        .trunk = "#5b3b33",
        .neon = true,
        .backdrop = Backdrop::Hills,
        .landmarks = {"tower", "footbridges"},
        .busPaint = {"#3f9a6a", "#2f7a9a", "#e9e2cf"},
    });
    return theme;
}

const ThemeRef& Themes::Lagoon() {
    static const ThemeRef theme = std::make_shared<CityTheme>(CityTheme{
        .key = "lagoon",
        .land = "#8e9c6a",
        .asphalt = "#6a6862",
        .walk = "#cdc4b2",
        .park = "#8aa35c",
        .plaza = "#a49e94",
        .lot = "#5a5750",
        .quay = "#bcae96",
        .roof = "#b8674b",
        .concrete = "#cbb9a0",
        .water = "#2c5a4e",
        .haze = "#f1e0c2",
        .sky = "#8db4d8",
        .waterMix = 0.72f,
        .hazeMix = 0.3f,
        .skyMix = 0.15f,
        .fogScale = 0.9f,
        .crowns = {"#4f7a3a", "#5d8741", "#46703a", "#6b8f48"},
        .trunk = "#6a5040",
        .chimneys = true,
        .canals = true,
        .hips = true,
        .roofTiles = {"#b5563d", "#c0673f", "#a94f38", "#c8744c", "#b86042"},
        .backdrop = Backdrop::Mountains,
        .landmarks = {"piazza", "columns", "grandbridge", "customs", "belltower"},
    });
    return theme;
}

const ThemeRef& Themes::Bay() {
    static const ThemeRef theme = std::make_shared<CityTheme>(CityTheme{
        .key = "bay",
        .land = "#a3a864",
        .asphalt = "#5a5f66",
        .walk = "#cfcac0",
        .park = "#86ad50",
        .plaza = "#ded7ca",
        .water = "#2d6f8f",
        .haze = "#e2e8ec",
        .waterMix = 0.35f,
        .hazeMix = 0.35f,
        .fogScale = 0.8f,
        .backdrop = Backdrop::Hills,
        .landmarks = {"bridge", "ship", "pyramidTower"},
        .busPaint = {"#b8352d", "#e9e2cf"},
    });
    return theme;
}

// The weights add up to 1, so a grey has its own value as its brightness.
float Themes::Lum(const Color& c) { return 0.2126f * c.r + 0.7152f * c.g + 0.0722f * c.b; }

// Scales the target to the brightness of c before mixing. For c at 0.3 and a target at 0.6 the
// scale is 0.5; both ends then have brightness 0.3, and so has any mix of them. The floor of
// 0.0001 avoids a division by zero for a black target.
Color Themes::Lean(const Color& c, const Color& toward, float k) {
    if (k <= 0) return c;
    float scale = Lum(c) / std::max(Lum(toward), 0.0001f);
    k = std::min(k, 1.0f);
    return {c.r + (toward.r * scale - c.r) * k, c.g + (toward.g * scale - c.g) * k, c.b + (toward.b * scale - c.b) * k,
            c.a};
}

const TodState& Themes::Tint(const TodState& n, const CityTheme* th) {
    if (!th) return n;
    static TodState tinted = Tod::Presets()[1].Clone();
    // Blending n with itself refills the shared state, so that whatever the steps below leave
    // alone comes from n and not from the previous call.
    TodState::Lerp(n, n, 0, tinted);
    if (!th->haze.empty()) {
        Color haze = Col::Hex(th->haze);
        float m = th->hazeMix;
        tinted.hor = Lean(n.hor, haze, m);
        tinted.fog = Lean(n.fog, haze, m);
        // The softer colours take only a part of the mix: at hazeMix 0.35 the ground leans by
        // 0.245, and hemiS and cloud by 0.175.
        tinted.ground = Lean(n.ground, haze, 0.7f * m);
        tinted.hemiS = Lean(n.hemiS, haze, 0.5f * m);
        tinted.cloud = Lean(n.cloud, haze, 0.5f * m);
    }
    if (!th->sky.empty()) tinted.top = Lean(n.top, Col::Hex(th->sky), th->skyMix);
    if (!th->water.empty()) tinted.deep = Lean(n.deep, Col::Hex(th->water), th->waterMix);
    tinted.near = n.near * th->fogScale;
    // The far distance follows fogScale only halfway: at 0.8 near shrinks to 0.8 of its value and
    // far to 0.9.
    tinted.far = n.far * ((th->fogScale - 1) * 0.5f + 1);
    if (th->snow) {  // white ground throws light back up
        auto whiter = [](float c) { return c + (1 - c) * 0.35f; };
        const Color& g = n.hemiG;
        // Lifts each channel 35 percent of the way to 1, so 0.4 becomes 0.61, before leaning the
        // result halfway toward a pale blue.
        tinted.hemiG = Lean({whiter(g.r), whiter(g.g), whiter(g.b), g.a}, Col::Hex("#dfe8f0"), 0.5f);
    }
    return tinted;
}

}  // namespace vantorel
