// Paints the interface's icons, white on clear, and the window's own icon: make_icons FOLDER writes both. Each icon
// is a function: the distance of a point from its outline, in pixels of its cell, negative inside. Its halo follows
// from the same distance and lies five rows further down. The window shows the kaiju's head on a plate.
//
// Shapes are solid, strokes at least 10 pixels wide, and 14 pixels stay free on all sides: icons are shown as small as
// 22 pixels.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <vector>

#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Engine/Math.h"
#include "Runtime/App/M3.h"

using namespace vantorel;

namespace {

constexpr int CELL = 128, COLUMNS = 8, ROWS = 5;
constexpr float HALO = 11;  // pixels

// Shapes --------------------------------------------------------------------------------------------------------------

using P = Vec2;  // from the cell's middle, y up

float Join(std::initializer_list<float> all) { return std::min(all); }
float Cut(float from, float what) { return std::max(from, -what); }

P Turned(P p, float degrees) {
    float a = glm::radians(degrees), c = std::cos(a), s = std::sin(a);
    return {c * p.x - s * p.y, s * p.x + c * p.y};
}

// The same shape in another place and size.
template <class Shape>
float Put(P p, P at, float scale, Shape shape) {
    return shape((p - at) / scale) * scale;
}

float Disc(P p, P middle, float r) { return glm::length(p - middle) - r; }

float Box(P p, P middle, P half, float round = 3) {
    P q = glm::abs(p - middle) - half + round;
    return glm::length(glm::max(q, P(0))) + std::min(std::max(q.x, q.y), 0.0f) - round;
}

// From a to b, as wide as two radii say.
float Bar(P p, P a, P b, float ra, float rb = -1) {
    P way = b - a;
    float t = M3::Clamp01(glm::dot(p - a, way) / glm::dot(way, way));
    return glm::length(p - a - way * t) - (rb < 0 ? ra : ra + (rb - ra) * t);
}

float Curve(P p, const std::vector<P>& points, float from, float to) {
    float d = 1e9f, n = static_cast<float>(points.size() - 1);
    for (size_t i = 1; i < points.size(); i++) {
        auto width = [&](size_t at) { return from + (to - from) * static_cast<float>(at) / n; };
        d = std::min(d, Bar(p, points[i - 1], points[i], width(i - 1), width(i)));
    }
    return d;
}

float Poly(P p, const std::vector<P>& points, float round = 3) {
    float d = 1e9f;
    bool inside = false;
    for (size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
        P a = points[i], b = points[j], edge = b - a;
        d = std::min(d, Bar(p, a, b, 0));
        if ((a.y > p.y) != (b.y > p.y) && p.x < edge.x * (p.y - a.y) / edge.y + a.x) inside = !inside;
    }
    return (inside ? -d : d) - round;
}

// Counter-clockwise, in degrees from the right.
float Arc(P p, P middle, float r, float width, float from, float to) {
    p -= middle;
    float half = glm::radians((to - from) / 2), bisector = glm::radians((from + to) / 2);
    float off = std::remainder(std::atan2(p.y, p.x) - bisector, 2 * glm::pi<float>());
    if (std::abs(off) <= half) return std::abs(glm::length(p) - r) - width;
    auto end = [&](float a) { return glm::length(p - P(std::cos(a), std::sin(a)) * r); };
    return std::min(end(bisector - half), end(bisector + half)) - width;
}

// Things that several icons show --------------------------------------------------------------------------------------

float RocketShape(P p) {
    float body = Poly(p, {{-11, -26}, {-11, 14}, {-7, 30}, {0, 42}, {7, 30}, {11, 14}, {11, -26}}, 3);
    float fins = Poly({std::abs(p.x), p.y}, {{12, -6}, {26, -24}, {26, -36}, {12, -26}}, 2);
    float flame = Poly(p, {{-7, -33}, {0, -48}, {7, -33}}, 2);
    return std::min(Cut(std::min(body, fins), Disc(p, {0, 14}, 6.5f)), flame);
}

// A horned reptile that looks to the right, its mouth open.
float HeadShape(P p) {
    float skull = Poly(p,
                       {{-40, -34},
                        {-38, 2},
                        {-24, 22},
                        {2, 28},
                        {20, 20},
                        {42, 12},
                        {45, 2},
                        {20, -4},
                        {2, -8},
                        {20, -20},
                        {37, -21},
                        {34, -32},
                        {4, -40},
                        {-12, -42}},
                       3);
    float horns = Join({Poly(p, {{-40, 0}, {-54, 14}, {-34, 14}}, 1), Poly(p, {{-34, 12}, {-46, 34}, {-18, 24}}, 1),
                        Poly(p, {{-18, 22}, {-20, 46}, {2, 28}}, 1)});
    return Cut(std::min(skull, horns), Disc(p, {4, 13}, 5.5f));
}

float HeartShape(P p) {
    p.x = std::abs(p.x);
    return Join({Disc(p, {21, 14}, 24), Poly(p, {{0, 12}, {0, -42}, {38, -2}, {20, 12}}), Box(p, {8, 4}, {14, 14}, 2)});
}

float ScreenShape(P p) { return Cut(Box(p, {0, 0}, {48, 34}, 10), Box(p, {0, 0}, {38, 24}, 4)); }
float PlayShape(P p) { return Poly(p, {{-9, 14}, {14, 0}, {-9, -14}}); }
float SpeakerShape(P p) { return Poly(p, {{-46, 13}, {-30, 13}, {-9, 33}, {-9, -33}, {-30, -13}, {-46, -13}}); }

// The icons -----------------------------------------------------------------------------------------------------------

float Smash(P p) {  // three claw marks
    float d = 1e9f;
    for (int i = -1; i <= 1; i++) {
        P q = p - P(static_cast<float>(i) * 25, static_cast<float>(i) * -5);
        d = std::min(d, Curve(q, {{20, 38}, {9, 20}, {0, 0}, {-6, -20}, {-8, -42}}, 9, 1.5f));
    }
    return d;
}

float Stomp(P p) {  // a heavy foot, and the ground that bursts under it
    P q(std::abs(p.x), p.y);
    float leg = Poly(p, {{-15, 46}, {15, 46}, {21, 6}, {-21, 6}}, 4);
    float foot = Join({leg, Box(p, {0, 0}, {35, 13}, 9), Disc(q, {26, -8}, 11), Disc(p, {0, -9}, 12)});
    foot = Cut(foot, Bar(q, {13.5f, -4}, {15, -22}, 2.5f));
    float burst = Join(
        {Bar(p, {0, -35}, {0, -45}, 6, 4), Bar(q, {23, -31}, {31, -41}, 6, 4), Bar(q, {42, -17}, {46, -20}, 6, 4)});
    return std::min(foot, burst);
}

float Super(P p) {  // leaves the ground twice over
    p.x = std::abs(p.x);
    float first = Poly(p, {{-1, 47}, {-1, 29}, {20, 10}, {32, 18}}, 2);
    float second = Poly(p, {{-1, 16}, {-1, -2}, {16, -17}, {27, -9}}, 2);
    return Join({first, second, Bar(p, {0, -41}, {38, -41}, 6.5f), Bar(p, {46, -22}, {44, -29}, 5)});
}

float Breath(P p) {  // jaws that spit a beam
    float head = Put(p, {-12, 12}, 0.66f, HeadShape);
    float beam =
        Join({Bar(p, {-4, 6}, {44, 2}, 2, 7), Bar(p, {-4, 6}, {40, -18}, 2, 7), Bar(p, {-4, 6}, {27, -36}, 2, 7)});
    return std::min(head, Cut(beam, head - 6));
}

float Pause(P p) { return Box({std::abs(p.x), p.y}, {17, 0}, {10, 36}, 4); }

float Shop(P p) {
    float bag = std::min(Poly(p, {{-34, 14}, {34, 14}, {40, -42}, {-40, -42}}, 4), Arc(p, {0, 18}, 20, 5, 0, 180));
    return Cut(bag, Disc({std::abs(p.x), p.y}, {20, 3}, 5));
}

float Gear(P p) {
    float d = Disc(p, {0, 0}, 34);
    for (int i = 0; i < 8; i++)
        d = std::min(d, Box(Turned(p, static_cast<float>(i) * 45 + 22.5f), {0, 38}, {9.5f, 11}, 3));
    return Cut(d, Disc(p, {0, 0}, 16));
}

float Play(P p) { return Poly(p, {{-26, 40}, {40, 0}, {-26, -40}}, 5); }

float Podium(P p) {
    return Join({Box(p, {-32, -20}, {14, 24}), Box(p, {0, -3}, {14, 41}), Box(p, {32, -26}, {14, 18})});
}

float Ad(P p) { return std::min(ScreenShape(p), PlayShape(p)); }
float Back(P p) { return std::min(Poly(p, {{-44, 0}, {-10, 34}, {-10, -34}}, 4), Box(p, {14, 0}, {32, 11}, 4)); }
float Close(P p) { return Bar(glm::abs(p), {0, 0}, {33, 33}, 9); }

float Again(P p) { return std::min(Arc(p, {0, -4}, 34, 8, 62, 350), Poly(p, {{6, 16}, {42, 22}, {18, 46}})); }

float Pin(P p) {
    return Cut(std::min(Disc(p, {0, 15}, 32), Poly(p, {{-26, -2}, {26, -2}, {0, -46}})), Disc(p, {0, 15}, 13));
}

float Sound(P p) {
    return Join({SpeakerShape(p), Arc(p, {-8, 0}, 24, 5.5f, -45, 45), Arc(p, {-8, 0}, 45, 5.5f, -45, 45)});
}
float Mute(P p) { return std::min(SpeakerShape(p), Put(p, {29, 0}, 0.52f, Close)); }

float Portal(P p) {  // a vortex
    float d = Disc(p, {0, 0}, 9);
    for (int arm = 0; arm < 3; arm++) {
        std::vector<P> points;
        for (int i = 0; i <= 14; i++) {
            float t = static_cast<float>(i) / 14;
            points.push_back(Turned({6 + 39 * t, 0}, 230 * t + static_cast<float>(arm) * 120));
        }
        d = std::min(d, Curve(p, points, 7.5f, 4.5f));
    }
    return d;
}

float Lock(P p) {
    P q(std::abs(p.x), p.y);
    float body = Join({Box(p, {0, -16}, {34, 28}, 6), Arc(p, {0, 16}, 21, 7, 0, 180), Bar(q, {21, 16}, {21, 4}, 7)});
    return Cut(body, std::min(Disc(p, {0, -10}, 8), Bar(p, {0, -10}, {0, -26}, 4.5f)));
}

float Check(P p) { return std::min(Bar(p, {-38, -2}, {-12, -27}, 9.5f), Bar(p, {-12, -27}, {38, 29}, 9.5f)); }

float NoAds(P p) { return std::min(Cut(Ad(p), Bar(p, {-40, 40}, {40, -40}, 14)), Bar(p, {-40, 40}, {40, -40}, 6.5f)); }

float Skull(P p) {
    P q(std::abs(p.x), p.y);
    float head = std::min(Disc(p, {0, 9}, 39), Box(p, {0, -28}, {23, 19}, 6));
    return Cut(head, Join({Disc(q, {16, 4}, 11.5f), Poly(p, {{0, -9}, {-6, -20}, {6, -20}}, 1.5f),
                           Bar(q, {8, -35}, {8, -50}, 3)}));
}

float Bolt(P p) { return Poly(p, {{12, 46}, {-30, -6}, {-5, -6}, {-11, -46}, {30, 8}, {5, 8}}); }

float Chest(P p) {
    float box = std::min(Poly(p, {{-42, 5}, {-42, 20}, {-30, 33}, {30, 33}, {42, 20}, {42, 5}}, 4),
                         Box(p, {0, -20}, {46, 19}, 4));
    return Cut(box, Cut(std::min(Box(p, {0, -1}, {50, 3}, 0), Box(p, {0, -4}, {15, 14})), Box(p, {0, -4}, {8, 7})));
}

float Gem(P p) {
    P q(std::abs(p.x), p.y);
    float facets = Join({Bar(p, {-46, 9}, {46, 9}, 3), Bar(q, {15, 9}, {1, -38}, 3), Bar(q, {15, 9}, {1, 34}, 3)});
    return Cut(Poly(p, {{-25, 34}, {25, 34}, {45, 9}, {0, -42}, {-45, 9}}), facets);
}

float Quest(P p) {
    float board = std::min(Box(p, {0, -5}, {35, 43}, 6), Box(p, {0, 39}, {15, 8}, 4));
    return Cut(board, Join({Put(p, {-12, 14}, 0.34f, Check), Bar(p, {10, 14}, {21, 14}, 4.5f),
                            Bar(p, {-20, -10}, {21, -10}, 4.5f), Bar(p, {-20, -30}, {21, -30}, 4.5f)}));
}

float Pass(P p) {  // a ticket with a star
    p = Turned(p, 20);
    std::vector<P> star;
    for (int i = 0; i < 10; i++)
        star.push_back(P(-14, 0) + Turned({0, i % 2 == 0 ? 17.0f : 7.5f}, static_cast<float>(i) * 36));
    return Cut(Box(p, {0, 0}, {46, 28}, 5), Join({Disc({p.x, std::abs(p.y)}, {20, 30}, 9), Poly(p, star, 1),
                                                  Bar(p, {20, 11}, {20, 8}, 3), Bar(p, {20, -8}, {20, -11}, 3)}));
}

float Rocket(P p) { return RocketShape(Turned(p, 40)); }

float Roar(P p) {
    return Join({Put(p, {-11, 0}, 0.68f, HeadShape), Arc(p, {4, -5}, 25, 5, -40, 40), Arc(p, {4, -5}, 41, 5, -40, 40)});
}

float Quake(P p) {  // a split street and leaning houses
    float houses =
        std::min(Poly(p, {{-40, 0}, {-44, 34}, {-18, 38}, {-12, 0}}), Poly(p, {{12, 0}, {20, 42}, {44, 36}, {38, 0}}));
    float windows = std::min(Bar(p, {-32, 20}, {-31, 14}, 4.5f), Bar(p, {31, 22}, {30, 16}, 4.5f));
    float crack = Poly(p, {{-9, 8}, {-15, -14}, {0, -20}, {-7, -50}, {7, -50}, {14, -14}, {0, -8}, {9, 8}}, 1.5f);
    return Cut(std::min(Cut(houses, windows), Box(p, {0, -23}, {48, 21}, 4)), crack);
}

float Regrow(P p) { return Cut(HeartShape(p), std::min(Box(p, {0, 3}, {19, 6.5f}, 2), Box(p, {0, 3}, {6.5f, 19}, 2))); }

float ArmRocket(P p) {  // on a forearm that ends in a fist
    float arm = std::min(Poly(p, {{-44, -16}, {22, -18}, {22, -38}, {-44, -44}}, 3), Box(p, {34, -28}, {13, 15}, 6));
    float mount = std::min(Box(p, {-16, -10}, {5, 8}, 1), Box(p, {12, -10}, {5, 8}, 1));
    return Join({Put(p, {0, 16}, 0.92f, [](P q) { return RocketShape(Turned(q, 90)); }), arm, mount});
}

float Coin(P p) {
    return std::min(Cut(Disc(p, {0, 0}, 46), Disc(p, {0, 0}, 36)), Poly(p, {{0, 22}, {-20, 0}, {0, -22}, {20, 0}}, 4));
}

float Parts(P p) {  // a nut and a bolt
    float nut = Cut(Poly(p, {{-12, 46}, {-40, 30}, {-40, 2}, {-12, -14}, {16, 2}, {16, 30}}), Disc(p, {-12, 16}, 14));
    return Join({nut, Bar(p, {12, -30}, {39, -3}, 8.5f), Disc(p, {9, -33}, 14)});
}

float Crown(P p) {
    return std::min(Poly(p, {{-43, 28}, {-33, -18}, {33, -18}, {43, 28}, {20, 6}, {0, 38}, {-20, 6}}),
                    Box(p, {0, -34}, {36, 8}));
}

float Flame(P p) {
    float outer = Poly(p,
                       {{-2, 44},
                        {-8, 22},
                        {-27, 4},
                        {-32, -18},
                        {-20, -36},
                        {0, -42},
                        {20, -36},
                        {32, -18},
                        {27, 8},
                        {17, 20},
                        {14, 4},
                        {7, 26}},
                       5);
    return Cut(outer, Poly(p, {{1, -6}, {-11, -22}, {-6, -34}, {6, -34}, {11, -22}}, 4));
}

float Skyline(P p) {
    float houses = Join({Box(p, {-36, -16}, {11, 28}, 2), Box(p, {-8, 1}, {13, 45}, 2), Box(p, {20, -8}, {11, 36}, 2),
                         Box(p, {41, -22}, {6, 22}, 2)});
    float windows = 1e9f;
    for (P at : {P(-8, 28), P(-8, 8), P(19, 10), P(-35, -4)}) windows = std::min(windows, Box(p, at, {5, 5}, 0));
    return Cut(houses, windows);
}

// In the order of the sheet.
constexpr float (*ICONS[])(P) = {
    Smash,     Stomp, Super,  Breath, Pause,  HeartShape, Shop,  HeadShape,  //
    Gear,      Play,  Podium, Ad,     Back,   Close,      Again, Pin,        //
    Sound,     Mute,  Portal, Lock,   Check,  NoAds,      Skull, Bolt,       //
    Chest,     Gem,   Quest,  Pass,   Rocket, Roar,       Quake, Regrow,     //
    ArmRocket, Coin,  Parts,  Crown,  Flame,  Skyline,
};

Image WindowIcon() {
    constexpr Vec3 PLATE(10, 17, 28), HEAD(125, 240, 255);
    Image icon(CELL, CELL);
    for (int y = 0; y < CELL; y++)
        for (int x = 0; x < CELL; x++) {
            const P p = P(static_cast<float>(x), static_cast<float>(y)) - (CELL - 1) / 2.0f;
            const Vec3 c = glm::mix(PLATE, HEAD, M3::Clamp01(0.5f - HeadShape(p)));
            auto byte = [](float v) { return static_cast<uint8_t>(v + 0.5f); };
            icon.Set(x, y,
                     {byte(c.x), byte(c.y), byte(c.z), byte(255 * M3::Clamp01(0.5f - Box(p, {0, 0}, P(62), 24)))});
        }
    return icon;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) return std::fprintf(stderr, "usage: make_icons FOLDER\n"), 2;
    Image sheet(COLUMNS * CELL, 2 * ROWS * CELL, {255, 255, 255, 0});
    for (int i = 0; i < static_cast<int>(std::size(ICONS)); i++) {
        const int left = i % COLUMNS * CELL, bottom = sheet.height - (i / COLUMNS + 1) * CELL;
        for (int y = 0; y < CELL; y++)
            for (int x = 0; x < CELL; x++) {
                const P p = P(static_cast<float>(x), static_cast<float>(y)) - (CELL - 1) / 2.0f;
                const float d = ICONS[i](p), near = 1 - M3::Clamp01(d / HALO);
                auto paint = [&](int row, float alpha) {
                    sheet.Set(left + x, row + y, {255, 255, 255, static_cast<uint8_t>(alpha * 255 + 0.5f)});
                };
                paint(bottom, M3::Clamp01(0.5f - d));
                paint(bottom - ROWS * CELL, near * near * (3 - 2 * near));
            }
    }
    const std::filesystem::path folder = arguments[1];
    const bool written = Files::Write(folder / "hud-icons.png", sheet.Png()) &&
                         Files::Write(folder / "window-icon.png", WindowIcon().Png());
    return written ? 0 : 1;
}
