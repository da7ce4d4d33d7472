// How the kaiju comes into a city and out of it again: the dive, the fall into a duel, the portal, the escape.
#pragma once

#include <functional>
#include <memory>

#include "Engine/Math.h"

namespace vantorel {

struct PortalWork;
struct SkinDef;

struct PortalState {
    // --- The dive into the city, in real seconds
    static constexpr float ARRIVE = 2.7f;       // until the camera follows as always
    static constexpr float ARRIVE_ROAR = 1.9f;  // the kaiju roars
    static constexpr float ARRIVE_WADE = 2.3f;  // until here it walks by itself
    // How far above a city the map's dive ends, in units of the map: told by the map.
    inline static std::function<float(int pick, float aspect)> DiveDistance;
    float arriveT = -1;               // -1 none
    Vec3 arriveCam{0}, arriveTgt{0};  // where the camera comes from, and what it looked at
    bool arriveRoar = false;          // still due

    // --- The fall into a duel, in real seconds
    static constexpr float DROP_OUT = 0.22f;  // out of the vortex
    static constexpr float DROP_LAND = 1;
    static constexpr float DROP_SHUT = 0.6f;        // how long the portal takes to close
    static constexpr float DROP_SPIN = 10.053096f;  // turned in the fall
    float dropT = -1;                               // -1 none
    float dropHeading = 0;
    Vec3 dropAt{0};

    // --- The portal
    static constexpr float VORTEX_H = 112;
    static constexpr float PORTAL_MIN = 70;  // least distance to the kaiju
    bool PortalOpen = false;
    Vec3 PortalPos{0};
    float PortalR = 0;        // of the pool
    float portalT = 0;        // since it opened
    float portalOpenAmt = 0;  // of the vortex, 0 to 1
    float portalHeat = 0;     // threat that the open portal adds

    // --- The escape, in simulated seconds
    static constexpr float ESC_LIFT0 = 0.8f;  // the lift begins
    static constexpr float ESC_LIFT = 2.8f;   // how long it takes
    static constexpr float ESC_SWALLOW = 3.3f;
    static constexpr float ESC_GONE = 4.15f;
    static constexpr float ESC_END = 5.4f;
    float escapeT = 0;
    bool kaijuGone = false;  // swallowed
    float WonT = 0;          // since the victory
    // The last victory.
    int VictoryStars = 0, VictoryPrevStars = 0;  // masks, with this win and before it
    int VictoryOpened = -1;                      // the city that it opened
    bool VictoryBest = false;
    const SkinDef* VictorySkin = nullptr;  // that it unlocked

    std::shared_ptr<PortalWork> work;  // what is seen of it
};

}  // namespace vantorel
