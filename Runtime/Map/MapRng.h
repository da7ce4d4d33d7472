// The map's own chance: what it builds comes out the same every time, and the game's sequence never notices.
#pragma once

#include <cmath>
#include <cstdint>
#include <string_view>

namespace vantorel {

struct MapRng {
    uint32_t s;

    explicit MapRng(uint32_t seed) : s(seed) {}

    // In [0, 1]. Two draws never stand in one expression.
    float Next() {
        s += 0x6D2B79F5u;
        uint32_t u = (s ^ (s >> 15)) * (s | 1);
        u ^= u + (u ^ (u >> 7)) * (u | 61);
        return static_cast<float>((u ^ (u >> 14)) / 4294967296.0);
    }

    // Of a city's key, which is plain ASCII.
    static uint32_t Hash(std::string_view key) {
        uint32_t h = 2166136261u;
        for (unsigned char unit : key) h = (h ^ unit) * 16777619u;
        return h;
    }
    // Scattered in [0, 1) by place, to a tenth, whatever else was drawn; every k is a channel of its own.
    static float H01(float x, float z, int k) {
        auto tenths = [](float v) { return static_cast<uint32_t>(static_cast<int>(std::floor(10.0 * v + 0.5))); };
        uint32_t h = tenths(x) * 73856093u ^ tenths(z) * 19349663u ^ static_cast<uint32_t>(k) * 83492791u;
        h ^= h >> 13;
        h *= 0x5BD1E995u;
        return static_cast<float>((h & 0xFFFFFF) ^ (h >> 15)) / 16777216.0f;
    }
};

}  // namespace vantorel
