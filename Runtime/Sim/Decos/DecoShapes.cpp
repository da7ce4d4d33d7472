#include "Runtime/Sim/Decos/DecoShapes.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string_view>
#include <unordered_map>

#include "Runtime/App/Col.h"
#include "Runtime/App/Noise.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Props/Font5.h"
#include "Runtime/Sim/Props/SignCanvas.h"

namespace vantorel {

namespace {

const Color WHITE = {1, 1, 1, 1};

void Tri(Geo& g, const Vec3& a, const Vec3& b, const Vec3& c, const Color& col) {
    const Vec3 normal = Normalized(glm::cross(b - a, c - a));
    for (const Vec3& p : {a, b, c}) {
        g.idx.push_back(g.V());
        g.Add(p, normal, {0, 0});
        g.col.push_back(col);
    }
}

void Quad(Geo& g, const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d, const Color& col) {
    Tri(g, a, b, c, col);
    Tri(g, a, c, d, col);
}

// Lays what covers roofs on all slopes: along the eaves, and up to the ridge.
void Cover(Geo& g) {
    for (int i = 0; i < g.V(); i++)
        g.uv[i] = {(std::abs(g.nrm[i].x) > std::abs(g.nrm[i].z) ? g.pos[i].z : g.pos[i].x) + 0.5f,
                   0.02f + 0.95f * g.pos[i].y};
}

// A panel that looks along z, toward `facing`; its picture reads right from there.
void Panel(Geo& g, float facing) {
    const int first = g.V();
    for (const Vec2& at : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        g.Add({(0.5f - at.x) * facing, at.y - 0.5f, 0.5f * facing}, {0, 0, facing}, at);
        g.col.push_back(WHITE);
    }
    for (int i : {0, 2, 1, 0, 3, 2}) g.idx.push_back(first + i);
}

// Seven rows of seven dots. The long vowel is a bar, since signs are written from top to bottom.
std::string_view Kana(char32_t c) {
    // clang-format off
    static const std::unordered_map<char32_t, std::string_view> GLYPHS = {
        {U'カ', "..1....1111111..1...1..1...1.1....1.1...1.1...11."},
        {U'ラ', ".11111........1111111......1.....1.....1...11...."},
        {U'オ', "....1..1111111....1.....11....1.1...1..1..1..11.."},
        {U'ケ', ".1......1111111....1......1.....1.....1....11...."},
        {U'ー', "...1......1......1......1......1......1......1..."},
        {U'メ', "......1.....1..1..1....11.....11....1..1..1......"},
        {U'ン', "1.......1....1.....1......1.....1....11...11....."},
        {U'ゲ', ".1..1.1.1111..1...1......1.....1.....1....11....."},
        {U'ム', "...1.....1......1.....1..1...1...1.1.....11111111"},
        {U'ホ', "...1...1111111...1....1.1.1.1..1..1...1.....11..."},
        {U'テ', ".11111........1111111...1......1.....1....11....."},
        {U'ル', ".1..1...1..1...1..1...1..1...1..1.11...11.1...1.."},
        {U'ス', "111111......1.....1.....1.....11....1..1..1....11"},
        {U'シ', "1.......11....1.....1.1....1.....1....11..111...."},
    };
    // clang-format on
    const auto glyph = GLYPHS.find(c);
    return glyph == GLYPHS.end() ? std::string_view() : glyph->second;
}

}  // namespace

Geo PitchGeo() {
    static const Color WOOD = Col::Hex("#6b4a32");
    const Vec3 a(-0.5f, 0, -0.5f), b(0.5f, 0, -0.5f), c(0.5f, 0, 0.5f), d(-0.5f, 0, 0.5f), left(-0.5f, 1, 0),
        right(0.5f, 1, 0);
    Geo g;
    Quad(g, a, left, right, b, WHITE);
    Quad(g, c, right, left, d, WHITE);
    Cover(g);
    Tri(g, d, left, a, WOOD);
    Tri(g, b, right, c, WOOD);
    Quad(g, a, b, c, d, WOOD);
    return g;
}

Geo HipGeo() {
    const Vec3 a(-0.5f, 0, -0.5f), b(0.5f, 0, -0.5f), c(0.5f, 0, 0.5f), d(-0.5f, 0, 0.5f), tip(0, 1, 0);
    Geo g;
    Tri(g, a, tip, b, WHITE);
    Tri(g, c, tip, d, WHITE);
    Tri(g, d, tip, a, WHITE);
    Tri(g, b, tip, c, WHITE);
    Cover(g);
    Quad(g, a, b, c, d, WHITE);
    return g;
}

Geo SignGeo() {
    Geo g;
    Panel(g, 1);
    Panel(g, -1);
    g.Merge(Shapes::Box(1, 1, 1), Shapes::TRS(0, 0, 0, 1.02f, 1.02f, 0.9f), {0.05f, 0.05f, 0.06f, 1});
    return g;
}

TextureRef NeonTex() {
    struct Sign {
        std::u32string_view text;
        std::string_view glyphs, frame;
        bool kana;
    };
    static constexpr Sign SIGNS[8] = {
        {U"カラオケ", "#ff5fb4", "#ff9fd2", true}, {U"ラーメン", "#ff5a3c", "#ffd24a", true},
        {U"ゲーム", "#4ff2ff", "#b8fbff", true},   {U"ホテル", "#b98bff", "#e2d0ff", true},
        {U"スシ", "#ffae3a", "#ffe3a6", true},     {U"TOYS", "#6dff8a", "#caffd6", false},
        {U"CAFE", "#7fd0ff", "#e0f4ff", false},    {U"24H", "#ffe24a", "#fff3b0", false},
    };
    SignCanvas canvas{512, 256};
    for (int i = 0; i < 8; i++) {
        const Sign& sign = SIGNS[i];
        const int x0 = 64 * i, n = static_cast<int>(sign.text.size());
        const SignCanvas::Pixel ink = SignCanvas::Hex(sign.glyphs), frame = SignCanvas::Hex(sign.frame);
        canvas.Rect(x0, 0, 64, 256, {18, 14, 24, 255});
        canvas.Rect(x0 + 2, 2, 60, 3, frame);
        canvas.Rect(x0 + 2, 251, 60, 3, frame);
        canvas.Rect(x0 + 2, 2, 3, 252, frame);
        canvas.Rect(x0 + 59, 2, 3, 252, frame);
        const int columns = sign.kana ? 7 : 5, high = sign.kana ? 49 : 42, gap = (240 - high * n) / (n + 1);
        for (int k = 0; k < n; k++) {
            const std::string_view dots = sign.kana ? Kana(sign.text[k]) : Font5(sign.text[k]);
            const int y0 = 8 + gap + k * (gap + high);
            for (int dot = 0; dot < static_cast<int>(dots.size()); dot++) {
                if (dots[dot] != '1') continue;
                const int c = dot % columns, r = dot / columns;
                if (sign.kana) {
                    canvas.Rect(x0 + 8 + 7 * c, y0 + 7 * r, 6, 6, ink);
                } else {
                    canvas.Rect(x0 + 12 + 8 * c, y0 + 6 * r, 7, 5, ink);
                }
            }
        }
    }
    TextureRef texture = canvas.ToTexture("neonsigns", true);
    texture->wrap = TextureWrap::Clamp;
    return texture;
}

TextureRef StripeTex() {
    SignCanvas canvas{64, 8};
    for (int x = 0; x < 64; x += 16) {
        canvas.Rect(x, 0, 8, 8, {255, 255, 255, 255});
        canvas.Rect(x + 8, 0, 8, 8, {217, 212, 204, 255});
    }
    TextureRef texture = canvas.ToTexture("stripes", false);
    texture->filter = TextureFilter::Point;
    return texture;
}

TextureRef TileTex() {
    constexpr int TILE = 8, COLUMNS = 32, COURSES = 16;
    SignCanvas canvas{TILE * COLUMNS, TILE * COURSES};
    const auto grey = [](float light) {
        const auto byte = static_cast<std::uint8_t>(light * 255);
        return SignCanvas::Pixel{byte, byte, byte, 255};
    };
    for (int course = 0; course < COURSES; course++)
        for (int column = 0; column < COLUMNS; column++) {
            const float own = 0.86f + 0.14f * M3::Hash01(static_cast<float>(37 * course + column));
            const int x = TILE * column, y = TILE * course;
            canvas.Rect(x, y, TILE, TILE, grey(own));
            canvas.Rect(x, y, 1, TILE, grey(0.8f * own));
            canvas.Rect(x, y + TILE - 2, TILE, 2, grey(0.62f * own));  // in the shadow of its lower edge
        }
    return canvas.ToTexture("tiles", true);
}

TextureRef SnowTex() {
    constexpr int WIDTH = 256, HEIGHT = 64;
    SignCanvas canvas{WIDTH, HEIGHT};
    // Meets itself at the ends, for each roof begins elsewhere in the picture.
    const auto round = [](float at, float y, float cells) {
        return M3::Lerp(Noise::Perlin(cells * at, y), Noise::Perlin(cells * (at - 1), y), M3::SmoothStep(0.75f, 1, at));
    };
    for (int x = 0; x < WIDTH; x++) {
        const float at = static_cast<float>(x) / WIDTH;
        // At the eaves it has slid off here and there, and bulges where it stopped.
        const int bare = static_cast<int>(70 * std::max(0.0f, round(at, 3.3f, 9) - 0.52f));
        for (int y = 0; y < HEIGHT - bare; y++) {
            const float up = static_cast<float>(HEIGHT - 1 - y) / HEIGHT;
            const float hollow = 0.65f * round(at, 2 * up, 7) + 0.35f * round(at, 20 + 5 * up, 22);
            const float light = 0.97f - 0.55f * std::max(0.0f, hollow - 0.4f) - 0.08f * up;
            const auto byte = [&](float share) {
                return static_cast<std::uint8_t>(255 * std::min(light * share, 1.0f));
            };
            canvas.Rect(x, y, 1, 1, {byte(0.96f), byte(0.985f), byte(1.03f), 255});
        }
        canvas.Rect(x, HEIGHT - bare - 2, 1, 2, {160, 176, 204, 255});
        canvas.Rect(x, HEIGHT - bare, 1, bare, {104, 84, 72, 255});
    }
    return canvas.ToTexture("roofsnow", true);
}

}  // namespace vantorel
