#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

const UDef& Army::Def(UType type) {
    // clang-format off
    static constexpr UDef TABLE[] = {
        //speed range      value  heal hitR by             metro bay   desert alps  lagoon neon   label
        {  19,  50,      90'000, 0.5f,  4, Travel::Road,  {1,    1,    1,    1,    1.2f, 1.4f}, L::N("Cruiser")},
        {8.5f,  82,   9'000'000, 1.5f,  4, Travel::Road,  {1.2f, 0.7f, 1.7f, 0.9f, 1,    0.7f}, L::N("Tank")},
        {  26, 100,  24'000'000, 2.5f,  6, Travel::Rotor, {1.3f, 0.9f, 0.4f, 1.4f, 1.1f, 1.3f}, L::N("Gunship")},
        { 118,   0,  65'000'000, 3.5f,  8, Travel::Wings, {0.5f, 1.5f, 0.7f, 0.8f, 0.6f, 1.3f}, L::N("Strike jet")},
        {  44, 110,  30'000'000, 2.5f,  6, Travel::Rotor, {0,    1.8f, 0,    0,    1.4f, 0.8f}, L::N("Attack chopper")},
        {  30,   0,  22'000'000, 2.5f,  7, Travel::Rotor, {0,    0,    0,    1.5f, 1.3f, 0},    L::N("Transport")},
        {   5,  58,   2'000'000, 0.3f,  3, Travel::Foot,  {0,    0,    0,    1,    1,    0},    L::N("Infantry")},
        { 125, 300,  70'000'000, 3.5f,  8, Travel::Wings, {0,    0,    1.4f, 1.2f, 0,    1.2f}, L::N("Interceptor")},
        {  55,   0, 160'000'000, 6,    11, Travel::Wings, {0,    0,    1,    0,    0,    0},    L::N("Bomber")},
    };
    // clang-format on
    static_assert(std::size(TABLE) == UNIT_TYPES, "a row for each UType");
    return TABLE[static_cast<int>(type)];
}

const std::array<AlertLevel, 6>& Army::LEVELS() {
    // clang-format off
    static constexpr std::array<AlertLevel, 6> TABLE = {{
        {},
        //                                threat | police tank heli attack transport | jets missiles bombers
        {L::N("Police response"),              0,   4,    0,   0,   0,     0,          0,   0,       0},
        {L::N("Armored division"),            22,   3,    3,   0,   0,     0,          0,   0,       0},
        {L::N("Air cavalry"),                 58,   2,    4,   2,   1,     1,          0,   0,       0},
        {L::N("Air strikes authorized"),     100,   2,    5,   3,   1,     1,         17,  24,       0},
        {L::N("Total war"),                  145,   2,    6,   5,   2,     1,         10,  16,      34},
    }};
    // clang-format on
    return TABLE;
}

bool Army::IsAir(UType type) { return IsRotor(type) || Def(type).by == Travel::Wings; }

bool Army::IsRotor(UType type) { return Def(type).by == Travel::Rotor; }

float Army::HitR(UType type) { return Def(type).hitR; }

const Color& Army::TracerCol() {
    static const Color color = Col::Hex("#ffe3a0");
    return color;
}

}  // namespace vantorel
