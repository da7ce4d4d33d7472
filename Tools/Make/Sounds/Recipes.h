// The sounds by name, a table for each kind. How one behaves among others stands in Runtime/Sim/Sound/Sound.cpp.
#pragma once

#include <span>

#include "Tools/Make/Sounds/Blocks.h"

namespace vantorel::foley {

struct Recipe {
    const char* name;
    int takes;
    Samples (*make)(Dice& dice);
    float moment = -1;  // when it strikes, for sounds that are played ahead of it; below 0: where it is loudest
};
std::span<const Recipe> Ruins();     // what breaks, falls and bursts
std::span<const Recipe> Beasts();    // throats, wings and blows
std::span<const Recipe> Machines();  // weapons, bosses, pods
std::span<const Recipe> Notes();     // what the game itself says

using Ears = std::array<Samples, 2>;
struct LoopRecipe {
    const char* name;
    float loudness;  // LUFS
    Ears (*make)(Dice& dice);
};
std::span<const LoopRecipe> Loops();

// Those who live in a region. Near ones are heard in one ear more than in the other, far ones (1) from all around.
struct CallRecipe {
    const char* name;
    int takes;
    float distance;
    Samples (*make)(Dice& dice);
};
std::span<const CallRecipe> Calls();
Ears Heard(const CallRecipe& call, Dice& dice);

}  // namespace vantorel::foley
