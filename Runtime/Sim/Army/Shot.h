// A shell, rocket, missile or bomb on its way.
#pragma once

#include <string_view>

#include "Engine/Math.h"
#include "Engine/Ref.h"

namespace vantorel {

class Node;

// What somebody fires. `speed` is 0 where the shooter gives each shot a velocity of its own.
struct ShotDef {
    std::string_view kind;  // "shell", "rocket", "missile" or "bomb": look, trail and effect
    float speed;
    float dmg;     // to the kaiju
    float R;       // metres
    float F;       // force on what it hits
    float life;    // seconds left
    float homing;  // how fast it turns after the kaiju

    static const ShotDef TANK, TROOP, GUNSHIP, ATTACK, INTERCEPTOR, JET, BOMBER;  // units
    static const ShotDef MECH, TRAIN, MORTAR, SHIP, BOULDER;                      // bosses
};

// clang-format off
//                                            kind     speed  dmg   R      F  life  homing
inline constexpr ShotDef ShotDef::TANK        {"shell",   130, 2.3f, 3,     7, 2.5f, 0};
inline constexpr ShotDef ShotDef::TROOP       {"rocket",   55, 1.1f, 2.8f,  6, 4,    0.8f};
inline constexpr ShotDef ShotDef::GUNSHIP     {"rocket",   72, 1.6f, 3.5f,  8, 4,    1.3f};
inline constexpr ShotDef ShotDef::ATTACK      {"rocket",   80, 1.6f, 3.5f,  8, 4,    1.2f};
inline constexpr ShotDef ShotDef::INTERCEPTOR {"missile",  95, 2.4f, 4,    10, 6,    1.8f};
inline constexpr ShotDef ShotDef::JET         {"bomb",      0, 4.2f, 7.5f, 14, 8,    0};
inline constexpr ShotDef ShotDef::BOMBER      {"bomb",      0, 3,    8,    14, 8,    0};
inline constexpr ShotDef ShotDef::MECH        {"missile",  70, 1.4f, 3.5f,  8, 5,    1.5f};
inline constexpr ShotDef ShotDef::TRAIN       {"shell",   130, 2,    3,     7, 2.5f, 0};
inline constexpr ShotDef ShotDef::MORTAR      {"bomb",      0, 10,   7,    14, 8,    0};
inline constexpr ShotDef ShotDef::SHIP        {"missile",   0, 2,    4,    10, 7,    1.1f};
inline constexpr ShotDef ShotDef::BOULDER     {"bomb",      0, 12,   7,    16, 6,    0};
// clang-format on

struct Shot : ShotDef {
    Ref<Node> mesh;
    Vec3 pos, vel;
    bool grav;
};

}  // namespace vantorel
