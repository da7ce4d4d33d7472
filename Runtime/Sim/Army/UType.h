// The nine kinds of units that fight the monster. Recorded duels keep the numbers.
#pragma once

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

struct UDef {
    float speed;        // m/s
    float range;        // m; 0: it only drops things
    float value;        // dollars for its end
    float heal;         // health that the kaiju gets back for it
    const char* label;  // English; shown through L
};

}  // namespace vantorel
