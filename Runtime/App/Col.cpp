#include "Runtime/App/Col.h"

#include <algorithm>
#include <cassert>
#include <charconv>
#include <cmath>
#include <cstdint>

namespace vantorel {

Color Col::Hex(std::string_view hex) {
    if (hex.starts_with('#')) hex.remove_prefix(1);
    uint32_t n = 0;
    [[maybe_unused]] auto [end, error] = std::from_chars(hex.data(), hex.data() + hex.size(), n, 16);
    assert(error == std::errc() && end == hex.data() + hex.size());
    auto channel = [n](int shift) { return DecodeSrgb(static_cast<float>((n >> shift) & 255) / 255); };
    return {channel(16), channel(8), channel(0), 1};
}

Col::HSL Col::ToHSL(const Color& c) {
    float max = std::max({c.r, c.g, c.b}), min = std::min({c.r, c.g, c.b});
    float l = (max + min) / 2;
    if (max == min) return {0, 0, l};
    float d = max - min;
    float s = l <= 0.5f ? d / (max + min) : d / (2 - max - min);
    float h = max == c.r   ? (c.g - c.b) / d + (c.g < c.b ? 6 : 0)
              : max == c.g ? (c.b - c.r) / d + 2
                           : (c.r - c.g) / d + 4;
    return {h / 6, s, l};
}

Color Col::FromHSL(float h, float s, float l) {
    h = std::fmod(std::fmod(h, 1.0f) + 1, 1.0f);
    s = std::clamp(s, 0.0f, 1.0f);
    l = std::clamp(l, 0.0f, 1.0f);
    if (s == 0) return {l, l, l, 1};
    float q = l <= 0.5f ? l * (1 + s) : l + s - l * s;
    float p = 2 * l - q;
    return {Hue2Rgb(p, q, h + 0.33333334f), Hue2Rgb(p, q, h), Hue2Rgb(p, q, h - 0.33333334f), 1};
}

float Col::Hue2Rgb(float p, float q, float t) {
    if (t < 0) t += 1;
    if (t > 1) t -= 1;
    if (t < 0.16666667f) return p + (q - p) * 6 * t;
    if (t < 0.5f) return q;
    if (t < 0.6666667f) return p + (q - p) * 6 * (0.6666667f - t);
    return p;
}

}  // namespace vantorel
