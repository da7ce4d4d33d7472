// A shell, rocket, missile or bomb on its way.
#pragma once

#include <string>

#include "Engine/Math.h"
#include "Engine/Ref.h"

namespace vantorel {

class Node;

struct Shot {
    std::string kind;  // "shell", "rocket", "missile" or "bomb": look, trail and effect
    Ref<Node> mesh;
    Vec3 pos{0}, vel{0};
    float life = 0;    // seconds left
    float dmg = 0;     // to the kaiju
    float R = 0;       // metres
    float F = 0;       // force on what it hits
    float homing = 0;  // how fast it turns after the kaiju
    bool grav = false;
};

}  // namespace vantorel
