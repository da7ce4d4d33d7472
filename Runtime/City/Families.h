#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "Runtime/City/Fam.h"

namespace vantorel {

struct FamDef {
    std::string_view name;
    float rate = 0;       // dollars per cubic metre of chunk
    bool glassy = false;  // hits throw sparks, as on `steel`
    float slab = 0;       // floor and wall thickness of the pieces a chunk breaks into, in metres
    float wall = 0;
    float blocks = 0;  // chance to break into solid blocks instead of floors and walls
    bool glass = false;
    bool steel = false;
    bool rebar = false;
    std::vector<std::string_view> pal;  // body colours, as hexadecimal texts
};

struct Families {
    static const std::array<Fam, 30> All;
    static const std::array<FamDef, 30>& Def();
    static const FamDef& Of(Fam fam) { return Def()[static_cast<int>(fam)]; }

    // The rows of the facade atlas of a city without a theme.
    static constexpr std::array Classic = {Fam::Office, Fam::Curtain, Fam::Metal, Fam::Deco, Fam::Brutal,
                                           Fam::Res,    Fam::Brick,   Fam::Shop,  Fam::Civil};

    // Whether a hit throws glass shards. Not the same as FamDef::glassy, which neon blocks have too.
    static constexpr bool Glassy(Fam fam) { return fam < Fam::Deco; }
};

}  // namespace vantorel
