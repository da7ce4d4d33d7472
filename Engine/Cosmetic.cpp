#include "Engine/Cosmetic.h"

#include <cstdint>
#include <random>

namespace vantorel {

static uint64_t& State() {
    static uint64_t state = uint64_t{std::random_device()()} << 32 | std::random_device()();
    return state;
}

static uint64_t Next() {
    uint64_t z = State() += 0x9E3779B97F4A7C15;
    z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
    z = (z ^ z >> 27) * 0x94D049BB133111EB;
    return z ^ z >> 31;
}

void Cosmetic::Seed(int seed) { State() = static_cast<uint32_t>(seed); }
float Cosmetic::Value() { return static_cast<float>(Next() >> 40) * 0x1p-24f; }
float Cosmetic::Range(float a, float b) { return a + (b - a) * Value(); }

int Cosmetic::Int(int min, int max) {
    uint64_t count = static_cast<uint64_t>(int64_t{max} - min);
    return static_cast<int>(min + static_cast<int64_t>((Next() >> 32) * count >> 32));
}

Vec3 Cosmetic::InBall() {
    while (true) {
        float x = Range(-1, 1), y = Range(-1, 1), z = Range(-1, 1);
        if (x * x + y * y + z * z <= 1) return {x, y, z};
    }
}

}  // namespace vantorel
