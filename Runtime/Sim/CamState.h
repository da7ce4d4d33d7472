// The state of the camera that follows the kaiju.
#pragma once

#include <numbers>

#include "Engine/Math.h"

namespace vantorel {

struct CamState {
    float lift = 0;                         // extra elevation to see over buildings
    float cut = 0;                          // how far buildings before the kaiju have opened, 0 to 1
    float cutHeld = 0;                      // seconds for which they stay so
    float yaw = std::numbers::pi_v<float>;  // the heading along which it looks
    float pitch = 0.5f;
    float dist = 118;         // zoom in metres
    float lastDrag = -1e9f;   // real time of the player's last drag
    float t = 0;              // of the title's orbits
    Vec2 stage{0};            // the middle of what no card covers, from -1 to 1
    Vec3 target{0, 12, 190};  // looked at, smoothed
    Vec3 cur{0, 50, 330};     // the eye, smoothed and without shake
};

}  // namespace vantorel
