// The kinds of units that fight the monster, and what tells them apart. Recorded duels keep the numbers.
//
// A new kind needs a row in UnitTable.cpp, a model (Models.cpp), a way in (Spawning.cpp), something to shoot with
// (Shot.h; Units.cpp on the ground, Aircraft.cpp above it), and somebody who sends it (Director.cpp).
#pragma once

#include <array>

namespace vantorel {

enum class UType {
    Police = 0,
    Tank = 1,
    Heli = 2,
    Jet = 3,
    Attack = 4,
    Transport = 5,
    Troop = 6,
    Missile = 7,  // an aircraft: the interceptor
    Bomber = 8
};
inline constexpr int UNIT_TYPES = 9;

enum class Travel { Road, Foot, Rotor, Wings };

struct UDef {
    float speed;               // m/s
    float range;               // m; 0: it only drops things
    float value;               // dollars for its end
    float heal;                // health that the kaiju gets back for it
    float hitR;                // m; a hit this near counts
    Travel by;                 // decides where it comes from, how it moves, and what becomes of its wreck
    std::array<float, 6> mix;  // how many of them each region sends, as a factor; 0: none ever
    const char* label;         // English; shown through L
};

}  // namespace vantorel
