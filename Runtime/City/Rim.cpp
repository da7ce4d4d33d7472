// The terrain that rises around a campaign city on three sides. It is one function of the position, so generation,
// the drawn mesh and the simulation see the same hills.
#include <algorithm>
#include <cmath>
#include <string_view>

#include "Runtime/App/M3.h"
#include "Runtime/App/Noise.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"

namespace vantorel {

float City::Beyond(float x, float z, bool wobble) const {
    float b = std::max(bx0 - x, std::max(x - bx1, bz0 - z));
    if (wobble) b += (Noise::Perlin(0.007f * x + 3.1f, 0.007f * z + 8.4f) - 0.5f) * 16;
    return b;
}

Vec3 City::OutwardAt(float x, float z) const {
    float left = bx0 - x, right = x - bx1, back = bz0 - z;
    if (left >= right && left >= back) return {-1, 0, 0};
    if (right >= back) return {1, 0, 0};
    return {0, 0, -1};
}

float City::RimY(float x, float z) const {
    if (!HasRim()) return 0;
    float u = Beyond(x, z, true) + 10;  // metres into the rim
    if (u <= 0) return 0;
    float coarse = Noise::Perlin(0.009f * x + 11.3f, 0.009f * z + 7.1f);
    float fine = Noise::Perlin(0.027f * x + 3.7f, 0.027f * z + 19.2f);
    auto rise = [u](float from, float over) { return M3::SmoothStep(0, 1, (u - from) / over); };
    float base = 8 * rise(0, 28);
    float h;
    std::string_view style = RimStyle();
    if (style == "bay") {
        h = (0.7f + 0.6f * coarse) * (base + 36 * rise(18, 64) + 48 * rise(85, 170)) + (fine - 0.5f) * 8 * rise(20, 40);
    } else if (style == "desert") {
        float crest = std::pow(0.5f + 0.5f * std::sin(0.009f * z + 0.021f * x + 6 * coarse), 2.2f);
        h = 0.8f * base + (0.45f + 0.8f * crest) * 26 * rise(12, 50) + (0.8f + 0.4f * fine) * 58 * rise(150, 30);
    } else if (style == "alpine") {
        float ridge = 1 - std::abs(2 * fine - 1);
        h = (0.75f + 0.5f * coarse) * (base + 48 * rise(14, 55) + 80 * rise(70, 150)) + ridge * 14 * rise(30, 50);
    } else if (style == "lagoon") {  // low banks of mud
        float bank = 30 * std::max(0.0f, coarse - 0.56f) + 14 * std::max(0.0f, fine - 0.68f);
        return std::max(std::min(bank, 3.4f) * rise(30, 40), 0.0f);
    } else if (style == "neon") {
        h = (0.75f + 0.5f * coarse) * (base + 30 * rise(18, 60) + 36 * rise(85, 170));
    } else {
        h = (0.7f + 0.6f * coarse) * (base + 34 * rise(18, 70) + 38 * rise(90, 180)) + (fine - 0.5f) * 7 * rise(20, 40);
    }
    if (!viaSpans.empty()) h *= 0.08f + 0.92f * M3::SmoothStep(0, 1, (std::abs(z - VIA_Z) - 14) / 95);  // its cutting
    return std::max(h, 0.0f);
}

bool City::RimWoods(float x, float z) const {
    float n = Noise::Perlin(0.013f * x + 41.1f, 0.013f * z + 2.6f);
    std::string_view style = RimStyle();
    if (style == "alpine") return n > 0.4f;
    if (style == "desert") return n > 0.72f && Beyond(x, z, true) < 30;
    if (style == "bay") return n > 0.62f;
    if (style == "neon") return n > 0.68f;
    if (style == "lagoon") return n > 0.8f;
    return n > 0.52f;
}

// Woods, and outside of them a lone tree here and there, but none in the desert and the Alps.
void City::GenerateRim() {
    if (!HasRim()) return;
    bool loneTrees = RimStyle() != "desert" && RimStyle() != "alpine";
    for (int i = 0; i < 5200; i++) {
        float x = -640 + 1280 * R::Value();
        float z = -640 + 920 * R::Value();
        float into = Beyond(x, z, true) + 10;
        if (into < 18 || into > 330) continue;
        if (!RimWoods(x, z) && (!loneTrees || R::Chance(0.93f))) continue;
        float y = RimY(x, z) + (water ? LAGOON_RIM_BASE : W::GroundYFor(def.beach, x, z));
        if (y < 0.5f) continue;  // on the beach or in the water
        float s = R::Range(1.1f, 1.9f);
        float rot = R::Range(0, 6.28f);
        trees.push_back({x, z, s, rot, y});
    }
}

}  // namespace vantorel
