#include "Runtime/CityRender/TreeShapes.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "Runtime/App/M3.h"
#include "Runtime/App/Noise.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/Shapes.h"

namespace vantorel {
namespace {

constexpr Color WHITE{1, 1, 1, 1};
constexpr Color COCONUT{0.42f, 0.3f, 0.16f, 1};

Color Grey(float g) { return {g, g, g, 1}; }
Color Scaled(const Color& c, float k) { return {c.r * k, c.g * k, c.b * k, c.a * k}; }

Quat AboutY(float degrees) { return EulerDegrees(0, degrees, 0); }
Quat AboutZ(float degrees) { return EulerDegrees(0, 0, degrees); }

void Coconuts(Geo& g, int detail) {
    Geo nut = Shapes::Ico(0.27f, detail);
    for (float angle : {0.0f, 120.0f, 240.0f})
        g.Merge(nut, TRS(CityRender::PALM_TOP + AboutY(angle) * Vec3(0.28f, -0.35f, 0), Quat(1, 0, 0, 0)), COCONUT);
}

}  // namespace

void TreeShapes::Face(Geo& g, int a, int b, int c, const Vec3& want) {
    Vec3 n = glm::cross(g.pos[b] - g.pos[a], g.pos[c] - g.pos[a]);
    if (glm::dot(n, want) < 0) std::swap(b, c);
    g.idx.insert(g.idx.end(), {a, b, c});
}

// --- Trunks ---

Geo TreeShapes::Trunk(float rTop, float rBottom, float height, int sides) {
    float rRoot = rBottom + (rBottom - rTop) / height * ROOT;
    return Shapes::Cylinder(rTop, rRoot, height + ROOT, sides).Translate(0, (height - ROOT) / 2, 0);
}

Geo TreeShapes::PalmTrunk(int sides) {
    constexpr float height = CityRender::PALM_TOP.y, lean = CityRender::PALM_TOP.x, step = height / 5;
    Geo g;
    g.Merge(Shapes::Cylinder(0.29f, 0.31f, ROOT, sides), Shapes::TRS(0, -ROOT / 2, 0), WHITE);
    for (int i = 0; i < 5; i++) {
        float c = step * float(i), t0 = c / height, t1 = (c + step) / height;
        float x0 = lean * t0 * t0, x1 = lean * t1 * t1;
        Geo segment = Shapes::Cylinder(0.2f + 0.05f * (1 - t1), 0.23f + 0.06f * (1 - t0), 1.5f, sides);
        float tilt = std::atan2(x1 - x0, step);
        g.Merge(segment, Shapes::TRS((x0 + x1) / 2, c + step / 2, 0, 1, 1, 1, 0, 0, -tilt), WHITE);
    }
    return g;
}

// --- Crowns of the realistic look ---

Geo TreeShapes::Lobes(bool blossom, Seen seen) {
    struct Lobe {
        Vec3 centre;
        float r;
        int detail;
        float shade;
    };
    static constexpr Lobe farSet[] = {
        {{0, 3.7f, 0}, 1.85f, 0, 1}, {{0.95f, 3.4f, 0.4f}, 1.15f, 0, 0.95f}, {{-0.8f, 3.9f, -0.5f}, 1.1f, 0, 1.04f}};
    static constexpr Lobe tinySet[] = {{{0.05f, 3.65f, 0}, 2.1f, 0, 1}};
    static constexpr Lobe blossomSet[] = {{{0, 3.5f, 0}, 1.7f, 2, 1},
                                          {{1.05f, 3.9f, 0.4f}, 1.1f, 1, 0.97f},
                                          {{-0.8f, 4.1f, -0.7f}, 1.05f, 1, 0.94f},
                                          {{0.2f, 4.6f, 0.6f}, 0.9f, 1, 1.02f}};
    static constexpr Lobe roundSet[] = {{{0, 3.75f, 0}, 1.65f, 2, 1},
                                        {{0.95f, 3.35f, 0.35f}, 1.05f, 1, 0.95f},
                                        {{-0.85f, 3.45f, -0.55f}, 1.05f, 1, 1.03f},
                                        {{0.05f, 4.7f, -0.1f}, 1, 1, 1.06f},
                                        {{-0.35f, 3.2f, 0.95f}, 0.95f, 1, 0.92f}};
    std::span<const Lobe> set = roundSet;
    if (blossom) set = blossomSet;
    if (seen == Seen::Far) set = farSet;
    if (seen == Seen::Tiny) set = tinySet;

    Geo g;
    for (int i = 0; i < int(set.size()); i++) {
        const Lobe& lobe = set[i];
        Geo unit = Shapes::Ico(1, lobe.detail);
        int base = g.V();
        for (const Vec3& v : unit.pos) {
            Vec3 n = Normalized(v);
            float noise = Noise::Perlin(3.1f * float(i) + 2.3f * n.x + 5, 1.7f * float(i) + 1.7f * n.y + 2.3f * n.z);
            Vec3 p = lobe.centre + lobe.r * ((noise - 0.5f) * 0.28f + 1) * n;
            // Light from above reaches the outside of the crown, not its middle.
            float light = 0.45f * n.y + 0.55f + 0.1f * (p.y - 3.7f) + 0.06f * M3::Hypot(p.x, p.z);
            g.Add(p, n, {0, 0});
            g.col.push_back(Grey(lobe.shade * (0.54f * M3::Clamp(light, 0, 1) + 0.58f)));
        }
        for (int index : unit.idx) g.idx.push_back(index + base);
    }
    return g;
}

Geo TreeShapes::PalmFronds() {
    constexpr int stations = 12, vertices = (stations + 1) * 3;  // along a frond: left edge, rib, right edge
    Geo g;
    for (int f = 0; f < 11; f++) {
        Quat yaw = AboutY(32.727272f * float(f) + 7 * float(f % 3));
        float length = 0.7f * Noise::Perlin(1.37f * float(f), 0.5f) + 3.1f;
        float lift = 0.55f * Noise::Perlin(0.91f * float(f) + 3, 1.7f) + 0.25f;
        Vec3 side = yaw * Vec3(0, 0, 1);
        auto spine = [&](float u) {  // rises, then droops to 1.5 m below the top of the trunk
            float a = 2.2f * lift;
            return CityRender::PALM_TOP + yaw * Vec3(length * u, a * u - (a + 1.5f) * u * u, 0);
        };
        int front = g.V();
        for (int s = 0; s <= stations; s++) {
            float u = float(s) / stations;
            Vec3 p = spine(u);
            Vec3 along = Normalized(spine(std::min(u + 0.03f, 1.0f)) - spine(std::max(u - 0.03f, 0.0f)));
            Vec3 n = Normalized(glm::cross(along, side));
            if (n.y < 0) n = -n;
            float h = (0.55f * std::sin(M3::PI * std::pow(u, 0.75f)) + 0.1f) * (s % 2 == 1 ? 0.78f : 1);
            float fold = 0.22f * h;
            Color rib = Grey(0.78f + 0.3f * u), edge = Scaled(rib, 0.94f);
            // The foliage shader cuts leaflets where the first coordinate runs from 2 at the rib to 3 at the edge.
            g.Add(p - side * h - n * fold, Normalized(n - 0.3f * side), {3, s});
            g.Add(p + 0.015f * n, n, {2, s});
            g.Add(p + side * h - n * fold, Normalized(n + 0.3f * side), {3, s});
            g.col.insert(g.col.end(), {edge, rib, edge});
        }
        int back = g.V();
        for (int v = front; v < back; v++) {
            Vec3 p = g.pos[v], n = g.nrm[v];
            Vec2 t = g.uv[v];
            Color c = g.col[v];
            g.Add(p, -n, t);
            g.col.push_back(Scaled(c, 0.8f));
        }
        for (int first : {front, back}) {
            for (int v = first; v < first + vertices - 3; v += 3) {
                Face(g, v, v + 1, v + 4, g.nrm[v + 1]);
                Face(g, v, v + 4, v + 3, g.nrm[v + 1]);
                Face(g, v + 1, v + 2, v + 5, g.nrm[v + 2]);
                Face(g, v + 1, v + 5, v + 4, g.nrm[v + 2]);
            }
        }
    }
    Coconuts(g, 1);
    return g;
}

Geo TreeShapes::PineLobes(bool snow) {
    constexpr int SIDES = 18, FRINGE = 5;  // the lowest ring is the fringe; snow lies on the upper three
    constexpr Vec3 up{0, 1, 0};
    Geo g;
    auto out = [&](int v) { return Vec3(g.pos[v].x, 0.4f * M3::Hypot(g.pos[v].x, g.pos[v].z), g.pos[v].z); };
    for (int t = 0; t < 3; t++) {
        auto [r, h, y] = CityRender::PINE_TIER[t];
        float H = 1.05f * h, R = 1.08f * r, top = y + H / 2;
        int rings = snow ? 3 : FRINGE;
        int apex = g.V();
        g.Add({0, top + (snow ? 0.04f : 0), 0}, up, {0, 0});
        g.col.push_back(snow ? WHITE : Grey(1.06f));

        auto ring = [&](int j, int k) { return apex + 1 + (j - 1) * SIDES + k % SIDES; };
        for (int j = 1; j <= rings; j++) {
            float D = float(j) / FRINGE;
            for (int k = 0; k < SIDES; k++) {
                float angle = 0.37f * float(t) + ((j % 2 == 1 ? 0.5f : 0) + float(k)) * M3::TAU / SIDES;
                float cos = std::cos(angle), sin = std::sin(angle);
                float noise = Noise::Perlin(4.1f * float(t) + 1.9f * cos + 7.3f, 2.3f * float(t) + 1.9f * sin + 3.1f);
                float q = R * D * (1 + 0.24f * D * D * (noise - 0.45f)) * (snow ? 1.035f : 1);
                float height = top - H * D - 0.4f * D * D * D * (noise - 0.2f) + (snow ? 0.035f : 0);
                g.Add({cos * q, height, sin * q}, Normalized({H * cos, 0.9f * R, H * sin}), {0, 0});
                float light = M3::Clamp(0.95f - 0.55f * D + 0.3f * noise, 0, 1);
                g.col.push_back(snow ? WHITE : Grey(0.6f + 0.46f * light));
            }
        }
        for (int k = 0; k < SIDES; k++) Face(g, apex, ring(1, k), ring(1, k + 1), out(ring(1, k)) + 0.2f * up);
        for (int j = 1; j < rings; j++) {
            for (int k = 0; k < SIDES; k++) {
                Vec3 want = out(ring(j + 1, k));
                Face(g, ring(j, k), ring(j, k + 1), ring(j + 1, k + 1), want);
                Face(g, ring(j, k), ring(j + 1, k + 1), ring(j + 1, k), want);
            }
        }
        if (snow) continue;

        int rim = g.V(), centre = rim + SIDES;  // the dark underside
        for (int k = 0; k < SIDES; k++) {
            Vec3 p = g.pos[ring(FRINGE, k)];
            g.Add(p, -up, {0, 0});
            g.col.push_back(Grey(0.45f));
        }
        g.Add({0, top - 0.72f * H, 0}, -up, {0, 0});
        g.col.push_back(Grey(0.38f));
        for (int k = 0; k < SIDES; k++) Face(g, centre, rim + k, rim + (k + 1) % SIDES, -up);
    }
    return g;
}

// --- Crowns of the toy look ---

Geo TreeShapes::ToyCrown() { return Shapes::Ico(1.9f, 0).Translate(0, 3.6f, 0); }

Geo TreeShapes::BlossomCrown() {
    Geo ball = Shapes::Ico(1, 0), g;
    g.Merge(ball, TRS({0, 3.5f, 0}, Quat(1, 0, 0, 0), Vec3(1.75f)), WHITE);
    g.Merge(ball, TRS({1.05f, 3.9f, 0.4f}, EulerDegrees(20, 30, 0), Vec3(1.1f)), {1, 0.94f, 0.96f, 1});
    g.Merge(ball, TRS({-0.8f, 4.1f, -0.7f}, EulerDegrees(0, 70, 15), Vec3(1.05f)), {0.96f, 0.9f, 0.93f, 1});
    return g;
}

Geo TreeShapes::PalmCrown() {
    Geo box = Shapes::Box(1, 1, 1), g;
    for (int i = 0; i < 8; i++) {
        bool odd = i % 2 == 1;
        Quat yaw = AboutY(45 * float(i) + (odd ? 11 : 0));
        Quat lift = yaw * AboutZ(12 + 4 * float(i % 3)), droop = yaw * AboutZ(odd ? -44 : -34);
        Vec3 inner = CityRender::PALM_TOP + yaw * Vec3(0.9f, 0.2f, 0);
        Vec3 outer = inner + lift * Vec3(0.95f, 0, 0) + droop * Vec3(1, 0, 0);
        g.Merge(box, TRS(inner, lift, {1.9f, 0.08f, 0.85f}), WHITE);
        g.Merge(box, TRS(outer, droop, {2.1f, 0.07f, 0.6f}), {0.92f, 0.95f, 0.85f, 1});
    }
    Coconuts(g, 0);
    return g;
}

Geo TreeShapes::PineTiers(bool snow) {
    Geo g;
    for (auto [r, h, y] : CityRender::PINE_TIER) {
        if (snow)  // a cap on the upper half, slightly proud of it
            g.Merge(Shapes::Cone(r * 0.53f * 1.04f, 0.51f * h, 7), Shapes::TRS(0, y + h / 4 + 0.03f, 0), WHITE);
        else
            g.Merge(Shapes::Cone(r, h, 7), Shapes::TRS(0, y, 0), WHITE);
    }
    return g;
}

}  // namespace vantorel
