#include "Runtime/App/Noise.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <utility>

#include "Runtime/App/R.h"

namespace vantorel {

static std::array<uint8_t, 256> Permutation() {
    std::array<uint8_t, 256> p;
    for (int i = 0; i < 256; i++) p[i] = static_cast<uint8_t>(i);
    uint64_t z = 0;
    for (int i = 255; i > 0; i--) std::swap(p[i], p[R::SplitMix(z) % (i + 1)]);
    return p;
}

// The corner's gradient times the way from the corner to the point.
static float Corner(int i, int j, float dx, float dy) {
    static const std::array<uint8_t, 256> p = Permutation();
    constexpr float D = 0.70710678f;
    static constexpr float gradients[8][2] = {{1, 0}, {D, D}, {0, 1}, {-D, D}, {-1, 0}, {-D, -D}, {0, -1}, {D, -D}};
    const float* g = gradients[p[(p[i & 255] + j) & 255] & 7];
    return g[0] * dx + g[1] * dy;
}

static float Fade(float t) { return t * t * t * (t * (t * 6 - 15) + 10); }

float Noise::Perlin(float x, float y) {
    float fx = std::floor(x), fy = std::floor(y);
    int i = static_cast<int>(fx), j = static_cast<int>(fy);
    float dx = x - fx, dy = y - fy;
    float u = Fade(dx), v = Fade(dy);
    float a = Corner(i, j, dx, dy), b = Corner(i + 1, j, dx - 1, dy);
    float c = Corner(i, j + 1, dx, dy - 1), d = Corner(i + 1, j + 1, dx - 1, dy - 1);
    float bottom = a + (b - a) * u, top = c + (d - c) * u;
    return 0.5f + 0.7f * (bottom + (top - bottom) * v);
}

}  // namespace vantorel
