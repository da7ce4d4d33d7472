#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/City/CanalPlan.h"
#include "Runtime/City/CityTheme.h"
#include "Runtime/City/Fam.h"
#include "Runtime/City/Goal.h"

namespace vantorel {

enum class Layout { Grid = 0, Village = 1 };
enum class Farmland { Full = 0, Edge = 1 };
enum class BossKind { None = 0, Mech = 1, Battleship = 2, Colossus = 3, Train = 4, Rival = 5, Lion = 6 };

// Of the families of one height band the first wins whose threshold lies above a value in [0, 1).
struct FamShare {
    Fam fam = Fam::Office;
    float below = 1;
};
// For buildings of 8 levels and more, of 5 to 7, of 3 or 4, of 1 or 2.
using Styles = std::array<std::vector<FamShare>, 4>;

// The recipe of a city.
struct CityDef {
    std::string key;
    std::string name;  // English, translated where it is shown; so is the blurb
    std::string blurb;
    int seed = 0;

    // Skyline: density (in levels) = bse0 + peak * exp(-(distance to dt / spread)²).
    Vec2 dt = Vec2(-10, -30);
    float bse0 = 1.4f;
    float peak = 10.2f;
    float spread = 105;
    int maxLv = 11;

    // Chances of a block to be a park or a plaza, and of a lot to be for parking.
    float park = 0.14f;
    float plaza = 0.14f;
    float parking = 0.14f;
    int plazaMax = 2;
    std::optional<Styles> styles;

    float target = 9;  // score at which the portal opens
    float heat = 1;    // military pressure
    float hurt = 1;    // damage taken
    bool endless = false;
    int day = -1;  // of a daily city
    bool duel = false;
    int arena = 0;  // width of a duel arena in tiles; 0: none

    bool via = true;  // the elevated road
    bool shapes = true;
    bool countryside = true;
    bool loose = false;  // blocks of loose lots with gaps
    BossKind boss = BossKind::None;
    Layout layout = Layout::Grid;
    bool industrial = false;
    Farmland farmland = Farmland::Full;
    float grow = 1;   // growth experience
    int maxSize = 5;  // top size tier
    bool tutorial = false;
    float hour = 12;  // at the start of a run
    bool avenue = false;
    int region = 0;
    int slot = 0;  // within the region; 4 is its capital
    bool beach = false;
    ThemeRef theme;  // none in the metro region
    Goal challenge;
    Goal bar;
    std::optional<CanalPlan> canals;
};

struct RegionDef {
    std::string key;
    std::string name;
    std::string blurb;
    int first = 0;  // of its five cities in City::Cities
    int stars = 0;  // that open it
    bool free = false;

    int Capital() const { return first + 4; }
};

}  // namespace vantorel
