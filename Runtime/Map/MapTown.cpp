/*
 * Lays out the trail that a monster takes through a town and measures points against it, while
 * TownBuild makes the town itself. Trail walks one candidate at full length, Prefix cuts it to the
 * steps that the stars allow, and DistTrail and Along go over its segments with OnSegment. No
 * state is kept between calls, and a trail's random numbers are seeded from key and k alone.
 */
#include "Runtime/Map/MapTown.h"

#include <cmath>

#include "Runtime/Map/TownBuild.h"

namespace vantorel {

std::shared_ptr<const MapTownOut> MapTown::Build(const City& city, const MapSlot& slot, int from, int stars,
                                                 const MapCoast& coast) {
    // A `from` above `stars` counts as `stars`, which leaves nothing to tear down. `stars` itself
    // must not be negative, or the clamp has no valid range.
    return TownBuild(city, slot, std::clamp(from, 0, stars), stars, coast).Run();
}

std::vector<Vec4> MapTown::Obstacles(const City& city, const MapSlot& slot) {
    std::vector<Vec4> found;
    for (const Building* b : city.buildings) {
        if (b->via || !b->landmark || b->fam == Fam::Hull || b->label == "Bay Bridge") continue;
        if (b->z - b->d / 2 < W::SHORE + 2) continue;
        found.emplace_back(slot.ToW(b->x, b->z), b->w / 2 * MapSlot::S + 0.15f, b->d / 2 * MapSlot::S + 0.15f);
    }
    return found;
}

// --- Trails ---------------------------------------------------------------------------------------------------------

// It leans toward the middle of the town, but wanders.
MapTown::Path MapTown::Trail(std::string_view key, const Vec4& crop, int k) {
    constexpr float STEP = 24, EDGE = 10, LAST_Z = 154;
    const float x0 = std::max(crop.x, -150.0f) + EDGE, x1 = std::min(crop.y, 150.0f) - EDGE;
    const float z0 = std::max(crop.z, -160.0f) + EDGE;
    MapRng rng(MapRng::Hash(key) + static_cast<uint32_t>(k) * 131 + 21);
    Vec2 p((rng.Next() - 0.5f) * 70, W::SHORE + 25);
    float heading = -M3::PI / 2;
    Path trail = {p};
    for (int i = 0; i < STEPS[3]; i++) {
        // The sine and cosine below bring this difference into half a turn either way, so that the
        // trail turns the short way round: 350 degrees become -10, of which 0.3 are taken.
        const float turn = std::atan2(-0.6f * p.y, -p.x) - heading;
        heading += 0.3f * std::atan2(std::sin(turn), std::cos(turn)) + (rng.Next() - 0.5f) * 1.3f;
        p.x = std::clamp(p.x + STEP * std::cos(heading), x0, x1);
        p.y = std::clamp(p.y + STEP * std::sin(heading), z0, LAST_Z);
        trail.push_back(p);
    }
    return trail;
}

MapTown::Path MapTown::Prefix(const Path& trail, int stars) {
    if (stars <= 0) return {};
    const size_t count = std::min(trail.size(), static_cast<size_t>(STEPS[stars] + 1));
    return {trail.begin(), trail.begin() + static_cast<std::ptrdiff_t>(count)};
}

// The point's place on a segment, from 0 to 1, and what leads from there to it.
static std::pair<float, Vec2> OnSegment(const Vec2& a, const Vec2& b, const Vec2& point) {
    const Vec2 e = b - a;
    const float square = glm::dot(e, e);
    // Clamping at the border can put two trail points on the same spot. Such a segment gives u = 0
    // instead of a division by zero.
    const float u = std::clamp(glm::dot(point - a, e) / (square == 0 ? 1 : square), 0.0f, 1.0f);
    return {u, point - (a + u * e)};
}

float MapTown::DistTrail(const Path& trail, float x, float z) {
    float nearest = 1e9f;
    for (size_t i = 1; i < trail.size(); i++)
        nearest = std::min(nearest, glm::length(OnSegment(trail[i - 1], trail[i], {x, z}).second));
    return nearest;
}

MapTown::Beside MapTown::Along(const Path& trail, const std::vector<float>& lengths, float x, float z) {
    Beside nearest;
    for (size_t i = 1; i < trail.size(); i++) {
        const auto [u, q] = OnSegment(trail[i - 1], trail[i], {x, z});
        const float off = glm::length(q);
        if (off >= nearest.off) continue;
        const Vec2 e = trail[i] - trail[i - 1];
        // `lengths` holds the metres walked up to each trail point. A point right on the trail has
        // no direction away from it, so the segment's normal stands in.
        nearest = {lengths[i - 1] + glm::length(e) * u, off, off > 0.01f ? q / off : glm::normalize(Vec2(-e.y, e.x))};
    }
    return nearest;
}

float MapTown::Way(const Vec2& direction) {
    // Negative angles wrap round: (0, -1) gives -0.25, then 0.75. The factor keeps the result
    // below 1 even where a tiny negative share is rounded up to 1.
    const float way = std::atan2(direction.y, direction.x) / M3::TAU;
    return (way - std::floor(way)) * 0.999f;
}

}  // namespace vantorel
