// Where props stand along streets and lanes, in cities with water and without. Points and directions are x and z.
#pragma once

#include <algorithm>
#include <cmath>

#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"

namespace vantorel {

constexpr float PAVEMENT = 6.9f;  // metres from the middle of a street to its lamps

inline float Heading(const Vec2& dir) { return std::atan2(dir.x, dir.y); }
inline Vec2 RightOf(const Vec2& dir) { return {dir.y, -dir.x}; }

inline bool AtCrossing(float v, float within) {
    return std::ranges::any_of(W::ROADS, [&](float road) { return std::abs(v - road) < within; });
}

// Calls put(point, yaw) for the lamps on one side of the street on the road line x, then of the one on z; `beside` says
// how far from each they stand.
template <class Put>
void StreetLamps(float line, float side, const Vec2& beside, Put&& put) {
    for (float v = side < 0 ? -126.0f : -114.0f; v <= 132; v += 24) {
        if (AtCrossing(v, 10)) continue;
        put(Vec2(line + side * beside.x, v), -side * M3::PI / 2);
        put(Vec2(v, line + side * beside.y), side > 0 ? M3::PI : 0);
    }
}

// Calls step(point, direction, way so far) along a lane, from `s` on; it answers how far it is to the next point.
template <class Step>
void WalkLane(const City::Lane& lane, float s, Step&& step) {
    float covered = 0;
    for (std::size_t i = 1; i < lane.pts.size(); i++) {
        const Vec3 &a = lane.pts[i - 1], &b = lane.pts[i];
        const float length = glm::distance(a, b);
        if (length < 0.01f) continue;
        const Vec3 dir = (b - a) / length;
        while (s < covered + length) {
            const Vec3 p = a + (b - a) * M3::Clamp((s - covered) / length, 0, 1);
            s += step(Vec2(p.x, p.z), Vec2(dir.x, dir.z), s);
        }
        covered += length;
    }
}

}  // namespace vantorel
