// The world's constants (metres) and the ground and water under everything that is placed or falls.
// The city lies on x and z with y up; the water is toward +z.
#pragma once

#include <array>
#include <memory>

namespace vantorel {

// The water of a city that has canals or a lagoon.
struct WaterField {
    virtual ~WaterField() = default;
    virtual float Ground(float x, float z) const = 0;  // height of the ground
    virtual float Shore(float x, float z) const = 0;   // metres past the waterline, positive in water
};

struct W {
    static constexpr int NB = 6;  // blocks along each axis
    static constexpr float BLOCK = 34, STREET = 12, PITCH = 46;
    static constexpr float HALF = 138;      // half the grid
    static constexpr float SHORE = 160;     // waterline z without a beach
    static constexpr float CH = 6;          // one level of a building
    static constexpr float GRAV = -24;      // m/s^2
    static constexpr float BEACH_IN = 4;    // a beach begins this far inland of SHORE
    static constexpr float BEACH_WL = 11;   // and its waterline lies this far beyond
    static constexpr int MAX_BODIES = 240;  // chunks falling at once
    static constexpr std::array<float, 7> ROADS = {-138, -92, -46, 0, 46, 92, 138};  // centre lines, on x and on z

    inline static bool Beach = false;                     // the running city has one
    inline static std::shared_ptr<const WaterField> Wet;  // its water map, or none

    static float WaterZ() { return Beach ? SHORE + BEACH_WL : SHORE; }
    static float GroundY(float x, float z) { return Wet ? Wet->Ground(x, z) : GroundYFor(Beach, x, z); }
    static float GroundYFor(bool beach, float x, float z);  // the ground of a city without a water map
    static float Shore(float x, float z) { return Wet ? Wet->Shore(x, z) : z - WaterZ(); }
    static bool InWater(float x, float z) { return Shore(x, z) > 0; }
};

}  // namespace vantorel
