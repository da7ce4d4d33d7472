// The cities as toy towns. A town shows how far the player has wrecked it: a monster is imagined to have come out of
// the sea, and every star lets it walk farther along one and the same trail and strike wider.
#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Mesh.h"

namespace vantorel {

class City;
struct MapCoast;
struct MapSlot;

struct MapTownOut {
    static constexpr float TOP = 3;  // of a town that isn't built

    int stars = 0;
    MeshRef solid, flat, glow, scorch;  // the last two only where there is something to show
    std::vector<Vec4> plumes;           // of smoke: place and size
    float tallest = 0;                  // of the buildings around the middle
    std::array<int, 4> dmg{};           // ordinary buildings: standing, chipped, broken, levelled

    // Only of a town that is being torn down, from an older state to this one. Times are seconds of the replay.
    MeshRef wreck;                 // all that leaves, arrives or topples
    MeshRef scorchFrom;            // the older state's
    std::vector<Vec4> plumesFrom;  // likewise
    std::vector<float> plumeAt;    // when each of `plumes` rises
    std::vector<Vec4> bursts;      // of dust: map x, map z, size, time
    std::vector<Vec3> walk;        // the monster's way
    float walkSecs = 0;
    float endSecs = 0;  // nothing falls any more
};

struct MapTown {
    // By stars: the reach of the trail in metres, the share of the houses that it should hit, and its steps.
    static constexpr std::array<float, 4> RR = {0, 40, 52, 74};
    static constexpr std::array<float, 4> WANT = {0, 0.16f, 0.4f, 0.58f};
    static constexpr std::array<int, 4> STEPS = {0, 8, 12, 19};

    // `from` below `stars`: with everything that changes in between. Draws nothing from R.
    static std::shared_ptr<const MapTownOut> Build(const City& city, const MapSlot& slot, int from, int stars,
                                                   const MapCoast& coast);
    // The landmarks that stand in the sea: centre x, z and half sizes on the map.
    static std::vector<Vec4> Obstacles(const City& city, const MapSlot& slot);

    // Trails are metres of the city. One out of several that a city could have:
    using Path = std::vector<Vec2>;
    static Path Trail(std::string_view key, const Vec4& crop, int k);
    static Path Prefix(const Path& trail, int stars);  // the part that is walked
    static float DistTrail(const Path& trail, float x, float z);

    struct Beside {
        float at = 0;      // metres along the trail
        float off = 1e9f;  // metres from it
        Vec2 away{1, 0};
    };
    static Beside Along(const Path& trail, const std::vector<float>& lengths, float x, float z);
    static float Way(const Vec2& direction);  // as a share of a full turn, below 1
};

}  // namespace vantorel
