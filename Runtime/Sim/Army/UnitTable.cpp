#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

const UDef& Army::Def(UType type) {
    // clang-format off
    static constexpr std::array<UDef, 9> TABLE = {{
        // speed range      value  heal  label
        {  19,    50,      90'000, 0.5f, L::N("Cruiser")},
        { 8.5f,   82,   9'000'000, 1.5f, L::N("Tank")},
        {  26,   100,  24'000'000, 2.5f, L::N("Gunship")},
        { 118,     0,  65'000'000, 3.5f, L::N("Strike jet")},
        {  44,   110,  30'000'000, 2.5f, L::N("Attack chopper")},
        {  30,     0,  22'000'000, 2.5f, L::N("Transport")},
        {   5,    58,   2'000'000, 0.3f, L::N("Infantry")},
        { 125,   300,  70'000'000, 3.5f, L::N("Interceptor")},
        {  55,     0, 160'000'000, 6,    L::N("Bomber")},
    }};
    // clang-format on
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

bool Army::IsAir(UType type) { return type != UType::Police && type != UType::Tank && type != UType::Troop; }

bool Army::IsRotor(UType type) { return type == UType::Heli || type == UType::Attack || type == UType::Transport; }

float Army::HitR(UType type) {
    static constexpr std::array<float, 9> TABLE = {4, 4, 6, 8, 6, 7, 3, 8, 11};
    return TABLE[static_cast<int>(type)];
}

const Color& Army::TracerCol() {
    static const Color color = Col::Hex("#ffe3a0");
    return color;
}

}  // namespace vantorel
