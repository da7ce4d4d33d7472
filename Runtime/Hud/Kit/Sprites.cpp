// The pictures that are painted at the start: glass, discs, rings, stars and veils.
#include <algorithm>
#include <cmath>

#include "Engine/Texture.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

namespace {

float Smooth(float u) { return u * u * (3 - 2 * u); }

// `at` gets the middle of each pixel. Mipmaps keep small discs round.
template <class At>
TextureRef Paint(const char* name, int width, int height, At at, bool mipmaps = true) {
    std::vector<uint8_t> pixels;
    pixels.reserve(static_cast<size_t>(width) * height * 4);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Color c = at(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            for (float channel : {c.r, c.g, c.b, c.a})
                pixels.push_back(static_cast<uint8_t>(M3::Clamp01(channel) * 255 + 0.5f));
        }
    TextureRef texture = Texture::Make(name, width, height, {.mipmaps = mipmaps}, std::move(pixels));
    texture->wrap = TextureWrap::Clamp;
    return texture;
}

// White, with the alpha that `at` answers.
template <class At>
TextureRef Stencil(const char* name, int width, int height, At at, bool mipmaps = true) {
    return Paint(
        name, width, height, [&](float x, float y) { return Color(1, 1, 1, at(x, y)); }, mipmaps);
}

// How far a point lies inside a square with round corners.
float InRounded(float x, float y, float side, float radius) {
    float dx = std::max({radius - x, x - (side - radius), 0.0f}),
          dy = std::max({radius - y, y - (side - radius), 0.0f});
    return dx > 0 && dy > 0 ? radius - std::hypot(dx, dy) : std::min({x, side - x, y, side - y});
}

}  // namespace

SpriteRef HudWidgets::Disc(int n, const std::function<float(float, float)>& alpha) {
    const float half = static_cast<float>(n) / 2;
    return Sprite::Make(
        Stencil("disc", n, n, [&](float x, float y) { return alpha(std::hypot(x - half, y - half), half); }));
}

SpriteRef HudWidgets::Star(int n, bool outline) {
    const float side = static_cast<float>(n);
    std::array<Vec2, 10> corners;
    for (int i = 0; i < 10; ++i) {
        float angle = static_cast<float>(i) * M3::PI / 5 + M3::PI / 2, r = (i % 2 == 0 ? 0.47f : 0.19f) * side;
        corners[i] = Vec2(0.5f, 0.48f) * side + Vec2(std::cos(angle), std::sin(angle)) * r;
    }
    return Sprite::Make(Stencil(outline ? "star outline" : "star", n, n, [&](float x, float y) {
        const Vec2 p(x, y);
        bool inside = false;
        float d = side;
        for (int i = 0, j = 9; i < 10; j = i++) {
            const Vec2 a = corners[i], b = corners[j], edge = b - a;
            float t = M3::Clamp01(glm::dot(p - a, edge) / glm::dot(edge, edge));
            d = std::min(d, glm::length(p - a - edge * t));
            if ((a.y > y) != (b.y > y) && x < edge.x * (y - a.y) / edge.y + a.x) inside = !inside;
        }
        if (outline) return M3::Clamp01(0.055f * side + 0.5f - d);
        return M3::Clamp01(0.5f + (inside ? d : -d));
    }));
}

SpriteRef HudWidgets::Rounded(int n, float radius, float pixelsPerUnit, float border) {
    TextureRef texture = Stencil("rounded", n, n, [&](float x, float y) {
        return M3::Clamp01(InRounded(x, y, static_cast<float>(n), radius) + 0.5f);
    });
    return Sprite::Make(texture, pixelsPerUnit, border);
}

SpriteRef HudWidgets::Veil(const Color& c, bool vertical, std::span<const Stop> stops) {
    constexpr int N = 128;
    auto alpha = [&](float p) {
        for (size_t k = 1; k < stops.size(); ++k) {
            auto [from, a] = stops[k - 1];
            auto [to, b] = stops[k];
            if (p <= to) return a + (b - a) * (to > from ? M3::Clamp01((p - from) / (to - from)) : 0);
        }
        return stops.empty() ? 0 : stops.back().second;
    };
    auto at = [&](float x, float y) { return Fade(c, DarkA(alpha(((vertical ? y : x) - 0.5f) / (N - 1)))); };
    return Sprite::Make(Paint("veil", vertical ? 1 : N, vertical ? N : 1, at, false));
}

SpriteRef HudWidgets::Grad(const Color& a, const Color& b) {
    auto at = [&](float x, float) { return Color(glm::mix(Vec4(a), Vec4(b), (x - 0.5f) / 63)); };
    return Sprite::Make(Paint("gradient", 64, 1, at, false));
}

const SpriteRef& HudWidgets::EdgeSprite() {
    auto rim = [](float x, float y) {
        float u = x / 32 - 1, v = y / 32 - 1, s = std::sqrt(std::sqrt(u * u * u * u + v * v * v * v));
        return Smooth(M3::Clamp01((s - 0.64f) / 0.41f));
    };
    static const SpriteRef sprite = Sprite::Make(Stencil("edge", 64, 64, rim), 17, 31);  // as wide on all sides
    return sprite;
}

void HudKit::MakeSprites() {
    if (plate) return;
    plate = Sprite::Make(Paint("plate", 64, 64,
                               [](float x, float y) {
                                   float in = InRounded(x, y, 64, 14), rim = 1 - M3::Clamp01(in - 3.5f);
                                   float glass = DarkA(0.42f + 0.2f * (y - 0.5f) / 63);
                                   Vec4 body(Rgb(12, 20, 33, glass)), edge(Rgb(175, 222, 255, 0.1f));
                                   Color c(glm::mix(body, edge, rim));
                                   return Fade(c, c.a * M3::Clamp01(in + 0.5f));
                               }),
                         400, 20);
    white = Sprite::Make(Texture::White());
    circle = Disc(256, [](float r, float R) { return M3::Clamp01(R - r); });
    ring = Disc(256, [](float r, float R) { return M3::Clamp01(2.8f - std::abs(r - (R - 3))); });
    ringMed = Disc(64, [](float r, float R) { return M3::Clamp01(2.2f - std::abs(r - (R - 3))); });
    ringThick = Disc(64, [](float r, float R) { return M3::Clamp01(5.5f - std::abs(r - (R - 7))); });
    starOn = Star(64, false);
    starOff = Star(64, true);
}

void HudKit::MakeGlassSprites() {
    if (ringFat) return;
    ringFat = Disc(256, [](float r, float R) { return M3::Clamp01(std::min(r - (R - 15.5f), R - 2 - r) + 0.5f); });
    tickRing = Sprite::Make(Stencil("ticks", 256, 256, [](float x, float y) {
        float u = x - 128, v = y - 128, r = std::hypot(u, v), step = M3::TAU / 30;
        float turn = std::atan2(v, u), off = std::abs(turn - step * std::nearbyint(turn / step));
        return M3::Clamp01(1.9f - r * off) * M3::Clamp01(std::min(r - 106.24f, 123.52f - r) + 0.5f);
    }));
    softDisc = Disc(64, [](float r, float R) { return std::pow(M3::Clamp01(1 - r / R), 1.6f); });
    TextureRef soft = Stencil("soft rect", 64, 64, [](float x, float y) {
        return Smooth(M3::Clamp01(std::min(x, 64 - x) / 26)) * Smooth(M3::Clamp01(std::min(y, 64 - y) / 26));
    });
    softRect = Sprite::Make(soft, 100, 26);
    solid = Rounded(64, 14, 400, 20);
    pill = Rounded(64, 31.5f, 400, 32);
}

// Five rows of icons from the top, and below them their halos in the same order.
void HudKit::LoadIcons() const {
    static TextureRef cutFrom;
    TextureRef sheet = assets ? assets->Extra<Texture>("hud-icons") : nullptr;
    if (sheet == cutFrom && icons[0]) return;
    cutFrom = sheet;
    icons = {};
    iconHalos = {};
    if (!sheet) return;
    constexpr auto SIDE = static_cast<float>(IC_CELL);
    for (int i = 0; i < IC_COUNT; ++i) {
        PixelRect cell = {SIDE * static_cast<float>(i % IC_COLS),
                          static_cast<float>(sheet->height) - SIDE * static_cast<float>(i / IC_COLS + 1), SIDE, SIDE};
        icons[i] = Sprite::Make(sheet, cell);
        cell.y -= SIDE * IC_ROWS;
        iconHalos[i] = Sprite::Make(sheet, cell);
    }
}

}  // namespace vantorel
