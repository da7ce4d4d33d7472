// Where everything lies on the world map. One unit is 12 m of a city. The isles are strung along u, which runs toward
// negative x; z runs from the hills behind the towns to the sea before them.
#pragma once

#include <array>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/Map/MapGeo.h"

namespace vantorel {

struct CityDef;

// The place of one town.
struct MapSlot {
    static constexpr float S = 1 / 12.0f;  // metres of a city to units of the map
    static constexpr float COAST_Z = 14;   // of the quay, from the slot's stagger
    static constexpr float TOWN = 150;     // metres from a city's middle to where its streets end

    int pick = 0;  // of the campaign
    int k = 0;     // place on the isle, 0 to 4
    const CityDef* def = nullptr;
    Vec4 crop{0};          // what the map shows of the city, metres: x from and to, z from and to
    float a = 0, b = 0;    // begin and end in u
    float dz = 0;          // each town lies farther out than the one before
    float ox = 0, oz = 0;  // where the city's origin lies
    Vec4 box{0};           // the town on the map: centre x, z and half sizes

    Vec2 ToW(float x, float z) const { return {x * S + ox, z * S + oz}; }
    float Quay() const { return dz + COAST_Z; }
    bool InCrop(float x, float z) const { return x >= crop.x && x <= crop.y && z >= crop.z && z <= crop.w; }
    // Where its streets begin and end in u; the crop may show more land.
    float StreetsA() const { return a + (crop.y - TOWN) * S; }
    float StreetsB() const { return b + (crop.x + TOWN) * S; }
};

// The coast of an isle as a distance, negative on land.
struct MapCoast {
    static constexpr float ROUND = 2.5f;  // corner radius of the land under a town

    std::vector<Vec4> land;  // a box for each town: centre x, z and half sizes
    std::vector<Vec4> obs;   // what stands in the sea before them; known once the towns are built

    float Land(float x, float z) const {
        float d = 1e9f;
        for (const Vec4& box : land) d = MapGeo::SMin(d, MapGeo::SdBox(x, z, box, ROUND), 4);
        return d;
    }
    float All(float x, float z) const {
        float d = Land(x, z);
        for (const Vec4& box : obs) d = std::min(d, MapGeo::SdBox(x, z, box, 0.2f));
        return d;
    }
};

// A region.
struct MapIsle {
    int r = 0;
    std::array<MapSlot, 5> slots;
    float u0 = 0, width = 0;
    float north = 0, south = 0;  // map z near its inland edge, and of its farthest quay
    MapCoast coast;

    static float X(float u) { return -u; }
    float MidU() const { return u0 + width / 2; }
    float MidX() const { return X(MidU()); }
    float MidZ() const { return (north + south) / 2; }
};

}  // namespace vantorel
