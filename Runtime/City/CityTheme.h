#pragma once

#include <memory>
#include <string>
#include <vector>

namespace vantorel {

enum class TreeStyle { Round = 0, Palm = 1, Pine = 2, Blossom = 3 };
enum class Backdrop { None = 0, Hills = 1, Dunes = 2, Mountains = 3 };

// The look of a region and the set pieces its cities build. Colours are hexadecimal texts; an empty one means
// that the theme has none. The default values are the look of a city without a theme.
struct CityTheme {
    std::string key;  // also the style of the terrain rim
    std::string land = "#86a85a";
    std::string asphalt = "#59606b";
    std::string walk = "#c3bfb6";
    std::string park = "#7fae4c";
    std::string plaza = "#ddd6c9";
    std::string lot = "#4d535c";
    std::string dash = "#ece6d6";
    std::string quay = "#8f877b";
    std::string roof = "#8e9296";
    std::string concrete = "#b8b1a6";
    std::string water;  // the time of day leans toward these three tints, as far as the three mixes say
    std::string haze;
    std::string sky;
    float waterMix = 0, hazeMix = 0, skyMix = 0;
    float fogScale = 1;
    TreeStyle trees = TreeStyle::Round;
    std::vector<std::string> crowns;
    std::string trunk = "#6e5240";
    bool snow = false;
    bool domes = false;
    bool pitched = false;
    bool chimneys = false;
    bool neon = false;
    bool canals = false;
    bool hips = false;
    std::vector<std::string> roofTiles;
    Backdrop backdrop = Backdrop::None;
    std::vector<std::string> landmarks;  // keys of the set pieces, in the order in which they are built
    std::vector<std::string> busPaint;

    // The same look with other set pieces.
    std::shared_ptr<const CityTheme> With(std::vector<std::string> keys) const;
};

using ThemeRef = std::shared_ptr<const CityTheme>;

}  // namespace vantorel
