// Paints the ground textures: make_ground FOLDER writes grass, dirt, soil, asphalt, walk, plaza, sand, snow and rock.
// Every one tiles, has no feature large enough to be recognised when it comes again, and has exactly the mean linear
// colour that Look names, since the ground's shader divides by it.
#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <thread>
#include <tuple>
#include <vector>

#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Render/Look.h"

using namespace vantorel;

namespace {

// Width and height of each texture in pixels. Sizes given in pixels, such as blade lengths and
// blur radii, do not scale with it.
constexpr int N = 1024;

// Random numbers of one texture.
struct Dice {
    uint64_t z;
    // The shift leaves the top 24 bits, as many as a float holds exactly, so the result runs from
    // 0 up to but not including 1.
    float Value() { return static_cast<float>(R::SplitMix(z) >> 40) * 0x1p-24f; }
    float Range(float a, float b) { return a + (b - a) * Value(); }
};

// Random number of a grid place, the same for the same three arguments. It keeps no state, so
// neighbouring pixels agree on their shared cell corners and threads can call it freely. It does
// not wrap: callers that need tiling wrap x and y first.
float Hash(int x, int y, int salt) {
    uint64_t z = static_cast<uint64_t>(x) * 0x9E3779B1u + static_cast<uint64_t>(y) * 0x85EBCA77u +
                 static_cast<uint64_t>(salt) * 0xC2B2AE3Du;
    return static_cast<float>(R::SplitMix(z) >> 40) * 0x1p-24f;
}

// The remainder in C++ keeps the sign of i, hence the second step: -1 with n = 1024 gives -1, then
// 1023, then 1023.
int Wrap(int i, int n) { return (i % n + n) % n; }

// A field of values over the texture; it wraps at the edges.
class Field {
public:
    explicit Field(float value = 0) : values_(N * N, value) {}
    // Samples f at the pixel centres, so the first column asks for u = 0.5 / 1024 and the last
    // stays just under 1.
    explicit Field(const std::function<float(float, float)>& f) : values_(N * N) {
        for (int y = 0; y < N; y++)
            for (int x = 0; x < N; x++) values_[y * N + x] = f((x + 0.5f) / N, (y + 0.5f) / N);
    }
    // Both coordinates wrap, so blurs and slopes at one edge read pixels from the opposite one.
    // Without this a seam would show where copies meet.
    float& operator()(int x, int y) { return values_[Wrap(y, N) * N + Wrap(x, N)]; }
    float operator()(int x, int y) const { return values_[Wrap(y, N) * N + Wrap(x, N)]; }

    // Three box blurs are as good as a bell.
    Field Blurred(int radius) const {
        Field a = *this, b;
        for (int pass = 0; pass < 3; pass++) {
            // Each pass goes along x into b and back along y into a, so the result ends in a. Two
            // fields are needed because BoxInto must not write where it reads.
            a.BoxInto(b, radius, true);
            b.BoxInto(a, radius, false);
        }
        return a;
    }

private:
    // Averages 2 * radius + 1 neighbours with a running sum, so the cost hardly depends on the
    // radius. `out` must be another field: values left behind are read again when they are
    // subtracted from the sum.
    void BoxInto(Field& out, int radius, bool alongX) const {
        for (int line = 0; line < N; line++) {
            auto at = [&](int i) { return alongX ? (*this)(i, line) : (*this)(line, i); };
            float sum = 0;
            for (int i = -radius; i <= radius; i++) sum += at(i);
            for (int i = 0; i < N; i++) {
                (alongX ? out(i, line) : out(line, i)) = sum / (2 * radius + 1);
                // Moves the window one pixel on: with radius 6 and i = 0 it covered -6 to 6, so 7
                // comes in and -6 drops out.
                sum += at(i + radius + 1) - at(i - radius);
            }
        }
    }
    std::vector<float> values_;
};

// Value noise with `n` cells a side, 0 to 1.
float Cells(float u, float v, int n, int salt) {
    float x = u * n, y = v * n;
    // Floor rather than a plain cast, since warped callers can pass a u slightly below 0: with n =
    // 16, u = -0.01 gives x = -0.16, cell -1 and a fraction of 0.84.
    int i = static_cast<int>(std::floor(x)), j = static_cast<int>(std::floor(y));
    // This curve has no slope at 0 and 1, so the cells join without visible creases.
    auto fade = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    float fx = fade(x - i), fy = fade(y - j);
    // Wrapping the corners makes the noise tile: with n = 16 the right side of cell 15 uses corner
    // 16, which is corner 0. Adding n to the salt keeps grids of different sizes unrelated.
    auto corner = [&](int a, int b) { return Hash(Wrap(i + a, n), Wrap(j + b, n), salt + n * 131); };
    return std::lerp(std::lerp(corner(0, 0), corner(1, 0), fx), std::lerp(corner(0, 1), corner(1, 1), fx), fy);
}

// Several sizes of it, each twice as fine and `gain` as strong as the last; around 0, within -1 and 1.
float Fractal(float u, float v, int n, int octaves, int salt, float gain = 0.5f) {
    float sum = 0, weight = 1, all = 0;
    // The cell count doubles and so stays whole, which tiling needs. Three octaves from 16 use 16,
    // 32 and 64 cells.
    for (int o = 0; o < octaves; o++, n *= 2, weight *= gain) {
        sum += (Cells(u, v, n, salt + o) * 2 - 1) * weight;
        all += weight;
    }
    // Dividing by the sum of weights keeps the range whatever the gain: 1 + 0.5 + 0.25 = 1.75 for
    // three octaves at 0.5. At least one octave is needed, or this is 0 / 0.
    return sum / all;
}

// Stones: `n` a side, each somewhere in its cell.
struct Stone {
    float edge;  // how far inside, in cells
    float id;    // 0 to 1, one for each stone
    Vec2 to;     // from its middle, in cells
};
// Splits the plane into cells around scattered points and describes the one that (u, v) falls in.
// The first search finds the nearest point, the second the distance to the border with its
// neighbours. The same n, salt and jitter give the same stones, which is how the painters make
// colour follow relief.
Stone Stones(float u, float v, int n, int salt, float jitter = 0.8f) {
    float x = u * n, y = v * n;
    int i = static_cast<int>(std::floor(x)), j = static_cast<int>(std::floor(y));
    Stone stone{};
    // Larger than any squared distance the nine cells can give: with jitter up to 1 a point is at
    // most 2 away on each axis, so 8.
    float first = 9;
    Vec2 nearest;
    auto point = [&](int a, int b) {
        // Only the random numbers use wrapped cells; the position below keeps the unwrapped one.
        // So cell -1 lies left of cell 0 but looks like cell n - 1.
        float px = Hash(Wrap(a, n), Wrap(b, n), salt), py = Hash(Wrap(a, n), Wrap(b, n), salt + 7);
        // A jitter of 1 lets the point fall anywhere in its cell, 0.42 keeps it between 0.29 and
        // 0.71. The result is measured from the place being asked about.
        return Vec2(a + 0.5f + (px - 0.5f) * jitter, b + 0.5f + (py - 0.5f) * jitter) - Vec2(x, y);
    };
    int ni = 0, nj = 0;
    for (int b = j - 1; b <= j + 1; b++)
        for (int a = i - 1; a <= i + 1; a++) {
            Vec2 d = point(a, b);
            if (float distance = glm::dot(d, d); distance < first) first = distance, nearest = d, ni = a, nj = b;
        }
    stone.edge = 9;
    // This search is centred on the winning stone's cell, not on the cell of the place, because
    // the neighbours that bound the stone lie around it.
    for (int b = nj - 2; b <= nj + 2; b++)
        for (int a = ni - 2; a <= ni + 2; a++) {
            Vec2 d = point(a, b), between = d - nearest;
            // Skips the stone itself, whose difference is zero and cannot be normalized.
            if (glm::dot(between, between) < 1e-6f) continue;
            // The border is the line halfway between two points, and this is the distance to it.
            // With nearest at (-0.2, 0) and another at (0.8, 0) the midpoint is 0.3 away along x,
            // so edge is at most 0.3.
            stone.edge = std::min(stone.edge, glm::dot((nearest + d) * 0.5f, glm::normalize(between)));
        }
    stone.id = Hash(Wrap(ni, n), Wrap(nj, n), salt + 13);
    stone.to = -nearest;
    return stone;
}

// 0 at a, 1 at b, whichever is larger.
float Step(float a, float b, float x) { return M3::SmoothStep(a, b, x); }

using Picture = std::vector<Vec3>;  // linear colours

// Rows follow one another as in Field, but a Picture has no wrapping access; whoever indexes it
// outside 0 to N - 1 must call Wrap.
Picture Painted(const std::function<Vec3(int, int, float, float)>& f) {
    Picture p(N * N);
    for (int y = 0; y < N; y++)
        for (int x = 0; x < N; x++) p[y * N + x] = f(x, y, (x + 0.5f) / N, (y + 0.5f) / N);
    return p;
}

// Light on a height field: hollows are dark, and a soft light falls in from one side.
Field Relief(const Field& height, float cavity, float slope, int radius) {
    // The radius sets what counts as a hollow: only height that differs from its blurred
    // surroundings changes the brightness.
    Field around = height.Blurred(radius), lit;
    for (int y = 0; y < N; y++)
        for (int x = 0; x < N; x++) {
            // Height that rises towards larger x and y makes this positive and darkens the pixel,
            // so the light comes from that side.
            float side = height(x + 1, y) - height(x - 1, y) + height(x, y + 1) - height(x, y - 1);
            // Level ground gives 1, which leaves a colour unchanged. A pixel 0.2 above its
            // surroundings with cavity 0.9 gets 1.18 before the slope counts. The clamp keeps deep
            // cracks from going black or negative.
            lit(x, y) = std::clamp(1 + (height(x, y) - around(x, y)) * cavity - side * slope, 0.15f, 2.2f);
        }
    return lit;
}

Picture Grass() {
    // A fixed seed gives the same lawn on each run. All blades draw from this one sequence, so an
    // added or removed draw changes every blade after it.
    Dice dice{11};
    Field depth(-1);
    Picture p = Painted([&](int, int, float u, float v) {
        return Vec3(0.035f, 0.038f, 0.013f) * (1 + 0.5f * Fractal(u, v, 64, 3, 1));
    });
    // Blade over blade; the later ones lie higher and catch more light.
    constexpr int BLADES = 120000;
    for (int i = 0; i < BLADES; i++) {
        float layer = static_cast<float>(i) / BLADES;
        float x = dice.Value() * N, y = dice.Value() * N, u = x / N, v = y / N;
        // One slow noise drives direction, length and dryness together, so nearby blades form
        // tufts. It is taken from wrapped noise, so tufts continue across the edges.
        float clump = Fractal(u, v, 16, 3, 2);
        float angle = dice.Value() * M3::TAU * 0.7f + clump * 3;
        float length = dice.Range(8, 19) * (1 + 0.25f * clump), bend = dice.Range(-0.09f, 0.09f);
        // With clump at 0 only draws above 0.82 begin to turn to straw, a little under a fifth of
        // the blades.
        float dry = Step(0.82f, 1, dice.Value() + 0.12f * clump);
        Vec3 green(dice.Range(0.075f, 0.14f), dice.Range(0.13f, 0.21f), dice.Range(0.016f, 0.04f));
        Vec3 straw(0.33f, 0.27f, 0.10f);
        Vec3 color = glm::mix(green, straw, dry * 0.8f) * (0.45f + 0.75f * layer) * dice.Range(0.8f, 1.25f);
        // Steps of 0.6 pixels leave no gaps along the blade; one of length 12 takes 20 of them.
        for (float s = 0; s < length; s += 0.6f) {
            float t = s / length;
            int px = static_cast<int>(std::floor(x)), py = static_cast<int>(std::floor(y));
            // A blade that runs over an edge goes on at the opposite one.
            Vec3& pixel = p[Wrap(py, N) * N + Wrap(px, N)];
            // From root to tip the brightness grows from 0.55 towards 1.3 while the cover falls
            // from 0.85 towards 0.425, so tips shine and thin out.
            pixel = glm::mix(pixel, color * (0.55f + 0.75f * t), 0.85f * (1 - 0.5f * t * t));
            x += std::cos(angle) * 0.6f, y += std::sin(angle) * 0.6f;
            angle += bend * 0.6f;
        }
    }
    return p;
}

// How much of a pebble lies at a place: round, each of its own size, never over the edge of its cell.
float Pebble(const Stone& s, float share, float u, float v) {
    // Only stones with a high id become pebbles: a share of 0.2 keeps those from 0.8 up, about a
    // fifth.
    if (s.id < 1 - share) return 0;
    // The id of a pebble is already confined to the top of the range, so its later digits serve as
    // a fresh number: 0.9 * 57.3 = 51.57 leaves 0.57 and a size of about 0.31 cells. The turn is
    // in radians.
    float size = 0.16f + 0.26f * std::fmod(s.id * 57.3f, 1.0f), turn = s.id * 90;
    Vec2 d(s.to.x * std::cos(turn) + s.to.y * std::sin(turn), s.to.y * std::cos(turn) - s.to.x * std::sin(turn));
    // The factor 2.1 squeezes the circle to an oval about 1.45 times as long as wide, and the
    // noise makes its outline uneven.
    float away = std::sqrt(d.x * d.x + d.y * d.y * 2.1f) * (1 + 0.25f * Fractal(u, v, 128, 2, 26));
    // The first step falls from the rim inwards to full height at 0.55 of the size; the second
    // brings it to 0 at the cell border, where an oval would otherwise be cut off sharply.
    return Step(size, size * 0.55f, away) * Step(0, 0.05f, s.edge);
}

Picture Dirt() {
    Field height([](float u, float v) {
        float h = 0.6f * Fractal(u, v, 16, 7, 20, 0.66f);
        h += 0.8f * Pebble(Stones(u, v, 46, 21, 1), 0.2f, u, v);
        return h + 0.4f * Pebble(Stones(u, v, 130, 25, 1), 0.45f, u, v);
    });
    Field light = Relief(height, 0.9f, 0.4f, 6);
    return Painted([&](int x, int y, float u, float v) {
        Vec3 earth = glm::mix(Vec3(0.17f, 0.115f, 0.065f), Vec3(0.25f, 0.185f, 0.115f),
                              0.5f + 0.9f * Fractal(u, v, 20, 6, 22, 0.72f));
        // Grid, salt, jitter and share must match those in the height above, or the stone colour
        // slips off its bump. The coarse stones come last and so cover the fine ones.
        for (auto [n, salt, share] : {std::tuple(130, 25, 0.45f), {46, 21, 0.2f}}) {
            Stone s = Stones(u, v, n, salt, 1);
            Vec3 stone = Vec3(0.25f, 0.21f, 0.165f) * (0.75f + 0.7f * std::fmod(s.id * 31.7f, 1.0f));
            earth = glm::mix(earth, stone, 0.7f * Pebble(s, share, u, v));
        }
        return earth * light(x, y);
    });
}

Picture Soil() {
    Field height([](float u, float v) {
        // Moves the place by up to about 12 pixels before the stones are looked up, which makes
        // the straight cell borders wander. The noise tiles, so the warped stones do too.
        float wu = u + 0.012f * Fractal(u, v, 16, 3, 30), wv = v + 0.012f * Fractal(u, v, 16, 3, 31);
        float clods = 0;
        for (auto [n, w] : {std::pair(34, 0.55f), {68, 0.4f}, {150, 0.26f}}) {
            // The grid size is part of the salt, so the three sizes of clods do not line up.
            Stone s = Stones(wu, wv, n, 32 + n, 1);
            clods += w * Step(0, 0.42f, s.edge) * (0.35f + 0.9f * s.id);
        }
        return clods + 0.35f * Fractal(u, v, 60, 5, 33, 0.7f);
    });
    Field light = Relief(height, 1.15f, 0.45f, 9);
    return Painted([&](int x, int y, float u, float v) {
        Vec3 c = glm::mix(Vec3(0.18f, 0.080f, 0.030f), Vec3(0.27f, 0.145f, 0.066f),
                          std::clamp(0.5f + 0.8f * Fractal(u, v, 24, 5, 34, 0.7f), 0.0f, 1.0f));
        float straw = Step(0.80f, 0.86f, Cells(u + 0.02f * Fractal(u, v, 30, 2, 35), v, 200, 36));
        // Straw is mixed in after the light is applied, so it lies on top, unshaded by the clods.
        return glm::mix(c * light(x, y), Vec3(0.42f, 0.31f, 0.16f), straw * 0.25f);
    });
}

Picture Asphalt() {
    Field height([](float u, float v) {
        // The colour below looks up these same two grids. About four in ten of the coarse stones
        // stand out of the surface, and only those with an id above 0.9 are also pale.
        Stone s = Stones(u, v, 300, 40, 1), t = Stones(u, v, 150, 41, 1);
        return 0.7f * Step(0, 0.3f, s.edge) * (0.4f + s.id) + (t.id > 0.6f ? 0.5f * Step(0.05f, 0.3f, t.edge) : 0);
    });
    Field light = Relief(height, 0.55f, 0.1f, 4);
    return Painted([&](int x, int y, float u, float v) {
        Stone s = Stones(u, v, 300, 40, 1), t = Stones(u, v, 150, 41, 1);
        Vec3 tar(0.042f, 0.0415f, 0.039f);
        Vec3 c = tar * (1 + 0.30f * Fractal(u, v, 24, 4, 42, 0.75f));
        // Squaring the id favours the dark end: a stone at 0.5 gets only a quarter of the pale
        // colour.
        c = glm::mix(c, glm::mix(Vec3(0.05f, 0.05f, 0.052f), Vec3(0.13f, 0.127f, 0.115f), s.id * s.id),
                     0.75f * Step(0.02f, 0.2f, s.edge));
        if (t.id > 0.9f)
            c = glm::mix(c, Vec3(0.17f, 0.165f, 0.15f) * (0.6f + 4 * (t.id - 0.9f)), 0.6f * Step(0.1f, 0.25f, t.edge));
        // Hairlines where the surface begins to give way.
        float wu = u + 0.02f * Fractal(u, v, 12, 5, 43, 0.65f), wv = v + 0.02f * Fractal(u, v, 12, 5, 44, 0.65f);
        // Cracks follow the borders of a warped grid of 7 cells, each about 146 pixels wide, so
        // they fade out between roughly 0.6 and 2.3 pixels from the border.
        float crack = 1 - Step(0.004f, 0.016f, Stones(wu, wv, 7, 45, 1).edge);
        // A second noise lets the cracks show only in patches; otherwise they would close into a
        // full net.
        crack *= Step(0.48f, 0.68f, Cells(u, v, 9, 46));
        return c * light(x, y) * (1 - 0.55f * crack);
    });
}

Picture Walk() {
    // Slabs in a running bond: 15 rows of 10.
    constexpr int ROWS = 15, COLUMNS = 10;
    // Finds the slab at a place, for both height and colour, so that joints and tones agree.
    auto slab = [](float u, float v) {
        float y = v * ROWS;
        int row = static_cast<int>(y);
        // Rows shift by 0, 1/3 and 2/3 of a slab in turn. ROWS must stay a multiple of 3 for the
        // pattern to go on from the last row to the first.
        float x = u * COLUMNS + (row % 3) / 3.0f;
        // A shifted row reaches past the last column: x = 10.4 is column 10, which wraps to 0, so
        // a slab cut by the edge has one number on both sides.
        int column = Wrap(static_cast<int>(std::floor(x)), COLUMNS);
        // Slabs are not square, so both distances are brought to texture units before they are
        // compared. At x = 3.25 and y = 2.5 they become 25.6 and 34.1 pixels, and the side joint
        // is the nearer.
        float dx = std::min(x - std::floor(x), 1 - x + std::floor(x)) / COLUMNS;
        float dy = std::min(y - row, 1 - y + row) / ROWS;
        return std::pair(std::min(dx, dy) * N, Hash(column, row, 50));  // pixels to the joint, the slab's number
    };
    Field height([&](float u, float v) {
        auto [edge, id] = slab(u, v);
        return 1.0f * Step(0.6f, 3.6f, edge + 0.7f * Fractal(u, v, 90, 2, 51)) + 0.22f * Fractal(u, v, 90, 4, 52, 0.8f);
    });
    Field light = Relief(height, 0.5f, 0.05f, 5);
    return Painted([&](int x, int y, float u, float v) {
        auto [edge, id] = slab(u, v);
        Vec3 c = glm::mix(Vec3(0.118f, 0.112f, 0.102f), Vec3(0.145f, 0.135f, 0.119f), id);
        c *= 1 + 0.16f * Fractal(u, v, 30, 5, 53, 0.7f);
        // Dark bands divide squares into fields that one sees from above.
        if (v * ROWS < 1 || u * COLUMNS < 0.7f) c *= 0.5f;
        Stone grain = Stones(u, v, 260, 54, 1);
        c *= 0.93f + 0.16f * grain.id;
        float joint = 1 - Step(0.5f, 2.4f, edge);
        // Wear reaches from the joint up to 16 pixels into the slab, with noise to break it up.
        float worn = (1 - Step(2, 16, edge)) * (0.5f + 0.5f * Fractal(u, v, 40, 3, 55));
        return glm::mix(c * (1 - 0.16f * worn), Vec3(0.045f, 0.043f, 0.036f), joint * 0.85f) * light(x, y);
    });
}

Picture Plaza() {
    // Small cut stones, laid by hand.
    auto bend = [](float u, float v) {
        return Vec2(u + 0.006f * Fractal(u, v, 8, 2, 60), v + 0.006f * Fractal(u, v, 8, 2, 61));
    };
    constexpr int STONES = 28;
    Field height([&](float u, float v) {
        Vec2 w = bend(u, v);
        // The small jitter keeps the points near their cell centres, so the stones come out nearly
        // square.
        Stone s = Stones(w.x, w.y, STONES, 62, 0.42f);
        // The squared distance from the middle lowers the rim and gives each stone a domed top.
        return 1.1f * Step(0.015f, 0.17f, s.edge + 0.02f * Fractal(u, v, 80, 2, 63)) - 0.25f * glm::dot(s.to, s.to) +
               0.12f * Fractal(u, v, 100, 3, 64, 0.8f);
    });
    Field light = Relief(height, 0.55f, 0.12f, 7);
    return Painted([&](int x, int y, float u, float v) {
        Vec2 w = bend(u, v);
        Stone s = Stones(w.x, w.y, STONES, 62, 0.42f);
        // Two numbers from one id: tone sets the lightness, and hue turns about a fifth of the
        // stones half way to a redder colour.
        float tone = s.id, hue = std::fmod(s.id * 7.31f, 1.0f);
        Vec3 c = glm::mix(Vec3(0.33f, 0.275f, 0.145f), Vec3(0.45f, 0.395f, 0.225f), tone);
        c = glm::mix(c, Vec3(0.40f, 0.30f, 0.19f), hue > 0.8f ? 0.5f : 0.0f);
        c *= 1 + 0.15f * Fractal(u, v, 70, 4, 65, 0.75f);
        // Uses the same noise as the height, so the joint's colour follows its ragged edge. It
        // ends at 0.085 while the height climbs until 0.17, so the shoulders of a stone keep the
        // stone's colour.
        float joint = 1 - Step(0.02f, 0.085f, s.edge + 0.02f * Fractal(u, v, 80, 2, 63));
        return glm::mix(c, Vec3(0.15f, 0.125f, 0.075f), joint * 0.85f) * light(x, y);
    });
}

Picture Sand() {
    Field height([](float u, float v) {
        float warp = 0.55f * Fractal(u, v, 7, 3, 70, 0.5f);
        // The factors 17 and 5 must be whole: crossing the texture then adds full turns and the
        // ripples meet at the edges. They lie about 58 pixels apart, and the warp bends them by up
        // to 0.77 of a turn.
        float along = M3::TAU * (17 * v + 5 * u + 1.4f * warp);
        // The shifted second wave makes the ripples lopsided, one flank steeper than the other.
        float ripple = std::sin(along) + 0.28f * std::sin(2 * along + 0.9f);
        float where = 0.35f + 0.65f * Step(0.3f, 0.7f, Cells(u, v, 9, 71));
        return 0.42f * ripple * where + 0.10f * Fractal(u, v, 24, 4, 73);
    });
    // Slope counts far more than hollows here, so the ripples show by their lit and shaded flanks.
    Field light = Relief(height, 0.16f, 0.55f, 14);
    return Painted([&](int x, int y, float u, float v) {
        // One random number for each pixel, and a softer noise with cells of two pixels. Pixel
        // numbers stay within the texture, so the hash needs no wrapping.
        float grain = Hash(x, y, 74), coarse = Cells(u, v, 512, 75);
        Vec3 c = Vec3(0.60f, 0.48f, 0.293f) * (0.86f + 0.16f * grain + 0.12f * coarse);
        if (grain > 0.985f) c *= 0.62f;  // a dark grain here and there
        c *= glm::mix(Vec3(1), Vec3(1.03f, 0.99f, 0.92f), 0.5f + Fractal(u, v, 30, 3, 76));
        return c * light(x, y);
    });
}

Picture Snow() {
    Field height([](float u, float v) {
        float wu = u + 0.03f * Fractal(u, v, 8, 3, 80), wv = v + 0.02f * Fractal(u, v, 8, 3, 81);
        return 1.5f * Fractal(wu, wv, 12, 5, 82, 0.5f) + 0.10f * Fractal(u, v, 120, 3, 83, 0.8f);
    });
    Field light = Relief(height, 0.14f, 0.55f, 16);
    return Painted([&](int x, int y, float, float) {
        // The light is not multiplied in as elsewhere but chooses between blue shade and white.
        // Level snow, at 1, gets 0.85 of the white; the limit of 1.2 lets lit slopes go a little
        // beyond it.
        float l = light(x, y);
        Vec3 c =
            glm::mix(Vec3(0.60f, 0.68f, 0.83f), Vec3(0.80f, 0.815f, 0.85f), std::clamp(l * 1.2f - 0.35f, 0.0f, 1.2f));
        c *= 0.97f + 0.05f * Hash(x, y, 84);
        if (Hash(x, y, 85) > 0.9975f) c *= 1.25f;  // a crystal that faces us
        return c;
    });
}

Picture Rock() {
    Field height([](float u, float v) {
        float wu = u + 0.05f * Fractal(u, v, 6, 5, 90, 0.55f), wv = v + 0.05f * Fractal(u, v, 6, 5, 91, 0.55f);
        float h = 0;
        for (auto [n, w] : {std::pair(11, 0.9f), {23, 0.5f}, {47, 0.3f}}) {
            Stone s = Stones(wu, wv, n, 92 + n, 1);
            // Each block is a plane that leans its own way.
            Vec2 lean(s.id - 0.5f, std::fmod(s.id * 13.7f, 1.0f) - 0.5f);
            // Each block has its own base height, a tilt across its face and a drop at its border.
            // Coarser blocks weigh more, so the fine ones only break up their faces.
            h += w * (0.8f * s.id + 1.5f * glm::dot(s.to, lean) + 0.30f * Step(0, 0.1f, s.edge));
        }
        return h + 0.55f * Fractal(u, v, 24, 6, 93, 0.62f);
    });
    Field light = Relief(height, 0.75f, 0.5f, 10);
    return Painted([&](int x, int y, float u, float v) {
        Vec3 c = glm::mix(Vec3(0.070f, 0.067f, 0.054f), Vec3(0.108f, 0.099f, 0.070f),
                          std::clamp(0.5f + Fractal(u, v, 18, 5, 94, 0.65f), 0.0f, 1.0f));
        // The weights add up to 1, so the sum stays within 0 to 1 and the thresholds pick out only
        // its higher places.
        float moss = Step(0.56f, 0.78f, Cells(u, v, 26, 95) * 0.6f + Cells(u, v, 90, 96) * 0.4f);
        c = glm::mix(c, Vec3(0.070f, 0.080f, 0.026f), moss * 0.4f);
        return c * light(x, y);
    });
}

// Takes away what is larger than a few stones: seen from afar it would repeat.
void Level(Picture& p) {
    Field light, around;
    for (int i = 0; i < N * N; i++) light(i % N, i / N) = p[i].r + p[i].g + p[i].b;
    // Three blurs of radius 73 leave only broad patches of light and dark.
    around = light.Blurred(N / 14);
    double mean = 0;
    for (int i = 0; i < N * N; i++) mean += light(i % N, i / N);
    mean /= N * N;
    // All three channels get the same factor, so hues stay. Where the surroundings are 0.5 and the
    // mean is 0.4 it is 0.82, most of the way to 0.8. The surroundings must be above 0. This
    // shifts the mean, so it has to come before Finished.
    for (int i = 0; i < N * N; i++) p[i] *= std::lerp(1.0f, static_cast<float>(mean) / around(i % N, i / N), 0.9f);
}

// To bytes, with exactly this mean: rounding and what is too bright are made up for by the rest.
Image Finished(const Picture& p, const Vec3& mean) {
    Image image(N, N);
    std::vector<float> decoded(256);
    // The mean is taken over the decoded bytes, as a reader of the image would see them, and the
    // table saves decoding every pixel anew each round.
    for (int i = 0; i < 256; i++) decoded[i] = DecodeSrgb(i / 255.0f);
    for (int c = 0; c < 3; c++) {
        double gain = 1;
        // Each round writes the whole channel with the current gain, measures it and corrects. If
        // the target is 0.2 and the bytes give 0.16, the gain grows by 1.25; pixels that clip at 1
        // leave a shortfall, which the next round spreads over the others. The bytes of the last
        // round stay.
        for (int round = 0; round < 12; round++) {
            double sum = 0;
            for (int i = 0; i < N * N; i++) {
                float linear = std::clamp(static_cast<float>(p[i][c] * gain), 0.0f, 1.0f);
                auto byte = static_cast<uint8_t>(EncodeSrgb(linear) * 255 + 0.5f);
                image.pixels[i * 4 + c] = byte;
                sum += decoded[byte];
            }
            // The channel must not come out entirely black, or this divides by zero.
            gain *= mean[c] / (sum / (N * N));
        }
    }
    return image;
}

struct Job {
    const char* name;
    // Painters take no arguments and share no changing state, so they can run side by side.
    Picture (*paint)();
    Vec3 mean;
};

}  // namespace

int main(int count, char** arguments) {
    // Prints the usage and returns 2, apart from the 1 for a texture that could not be written.
    if (count < 2) return std::fprintf(stderr, "usage: make_ground FOLDER [NAME...]\n"), 2;
    const std::filesystem::path folder = arguments[1];
    const std::vector<std::string> wanted(arguments + 2, arguments + count);
    const Job jobs[] = {
        {"grass", Grass, Look::GRASS}, {"dirt", Dirt, Look::DIRT},    {"soil", Soil, Look::SOIL},
        {"walk", Walk, Look::WALK},    {"plaza", Plaza, Look::PLAZA}, {"asphalt", Asphalt, Look::ASPHALT},
        {"sand", Sand, Look::SAND},    {"snow", Snow, Look::SNOW},    {"rock", Rock, Look::ROCK},
    };
    std::vector<std::thread> painters;
    std::atomic<bool> written = true;
    for (const Job& job : jobs) {
        // Without names every texture is painted, otherwise only those listed.
        if (!wanted.empty() && std::find(wanted.begin(), wanted.end(), job.name) == wanted.end()) continue;
        // The job is copied into the thread; folder and the flag are shared by reference and
        // outlive it because of the joins below.
        painters.emplace_back([&, job] {
            Picture picture = job.paint();
            Level(picture);
            Bytes png = Finished(picture, job.mean).Png();
            if (!Files::Write(folder / (std::string(job.name) + ".png"), png)) written = false;
        });
    }
    // Must come before the return: the flag is final only when all have finished, and destroying a
    // thread that was not joined ends the program.
    for (std::thread& painter : painters) painter.join();
    return written ? 0 : 1;
}
