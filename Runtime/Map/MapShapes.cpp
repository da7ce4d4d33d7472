#include "Runtime/Map/MapShapes.h"

#include <cmath>
#include <utility>

#include "Runtime/App/M3.h"

namespace vantorel {

namespace {

using Points = std::vector<Vec3>;
using Triangles = std::vector<uint32_t>;

void Add(Triangles& t, std::initializer_list<uint32_t> corners) { t.insert(t.end(), corners); }
void Quad(Triangles& t, uint32_t a, uint32_t b, uint32_t c, uint32_t d) { Add(t, {a, b, c, a, c, d}); }

Vec3 Ring(int k, int n, float r, float y, float turn = 0) {
    const float angle = M3::TAU * static_cast<float>(k) / static_cast<float>(n) + turn;
    return {r * std::sin(angle), y, r * std::cos(angle)};
}

MapShape MakeBox(float y0) {
    Points v;
    for (int i = 0; i < 8; i++) v.push_back({i & 1 ? 0.5f : -0.5f, y0 + (i & 2 ? 0.5f : -0.5f), i < 4 ? -0.5f : 0.5f});
    Triangles t;
    Quad(t, 0, 1, 3, 2);
    Quad(t, 4, 5, 7, 6);
    Quad(t, 0, 2, 6, 4);
    Quad(t, 1, 3, 7, 5);
    Quad(t, 0, 1, 5, 4);
    Quad(t, 2, 3, 7, 6);
    return MapShapes::Orient(v, t, {0, y0, 0});
}

MapShape MakePlate() {
    return MapShapes::Orient({{-0.5f, 1, -0.5f}, {0.5f, 1, -0.5f}, {0.5f, 1, 0.5f}, {-0.5f, 1, 0.5f}},
                             {0, 1, 2, 0, 2, 3}, Vec3(0));
}

MapShape MakeCyl(int n, float r) {
    Points v;
    for (int i = 0; i < n; i++) {
        v.push_back(Ring(i, n, r, 0));
        v.push_back(Ring(i, n, r, 1));
    }
    const auto bottom = static_cast<uint32_t>(v.size()), top = bottom + 1;
    v.insert(v.end(), {{0, 0, 0}, {0, 1, 0}});
    Triangles t;
    for (uint32_t i = 0; i < bottom; i += 2) {
        const uint32_t next = (i + 2) % bottom;
        Quad(t, i, next, next + 1, i + 1);
        Add(t, {bottom, i, next, top, i + 1, next + 1});
    }
    return MapShapes::Orient(v, t, {0, 0.5f, 0});
}

MapShape MakeCone(int n, float r, float turn) {
    Points v;
    for (int i = 0; i < n; i++) v.push_back(Ring(i, n, r, 0, turn));
    const auto apex = static_cast<uint32_t>(n), base = apex + 1;
    v.insert(v.end(), {{0, 1, 0}, {0, 0, 0}});
    Triangles t;
    for (uint32_t i = 0; i < apex; i++) {
        const uint32_t next = (i + 1) % apex;
        Add(t, {apex, i, next, base, i, next});
    }
    return MapShapes::Orient(v, t, {0, 0.3f, 0});
}

MapShape MakeIco(float r, float y0) {
    constexpr float GOLDEN = 1.618034f, EDGE = 2;
    Points v = {{-1, GOLDEN, 0}, {1, GOLDEN, 0}, {-1, -GOLDEN, 0}, {1, -GOLDEN, 0},
                {0, -1, GOLDEN}, {0, 1, GOLDEN}, {0, -1, -GOLDEN}, {0, 1, -GOLDEN},
                {GOLDEN, 0, -1}, {GOLDEN, 0, 1}, {-GOLDEN, 0, -1}, {-GOLDEN, 0, 1}};
    auto next = [&](uint32_t a, uint32_t b) { return glm::distance(v[a], v[b]) < EDGE + 0.1f; };
    Triangles t;
    for (uint32_t a = 0; a < 12; a++)
        for (uint32_t b = a + 1; b < 12; b++)
            for (uint32_t c = b + 1; c < 12; c++)
                if (next(a, b) && next(b, c) && next(a, c)) Add(t, {a, b, c});
    for (Vec3& p : v) p = Normalized(p) * r + Vec3(0, y0, 0);
    return MapShapes::Orient(v, t, {0, y0, 0});
}

MapShape MakeDome(int segments, int rings) {
    Points v = {{0, 1, 0}};
    for (int i = 1; i <= rings; i++) {
        const float down = static_cast<float>(i) * (M3::PI / 2) / static_cast<float>(rings);
        for (int j = 0; j < segments; j++) v.push_back(Ring(j, segments, std::sin(down), std::cos(down)));
    }
    const auto n = static_cast<uint32_t>(segments);
    Triangles t;
    for (uint32_t j = 0; j < n; j++) Add(t, {0, 1 + j, 1 + (j + 1) % n});
    for (uint32_t first = 1; first + n < v.size(); first += n)
        for (uint32_t j = 0; j < n; j++) {
            const uint32_t next = (j + 1) % n;
            Quad(t, first + j, first + next, first + n + next, first + n + j);
        }
    return MapShapes::Orient(v, t, {0, 0.001f, 0});
}

MapShape MakePrism() {
    Triangles t;
    Quad(t, 0, 1, 5, 4);
    Quad(t, 3, 2, 5, 4);
    Add(t, {0, 3, 4, 1, 2, 5});
    return MapShapes::Orient(
        {{-0.5f, 0, -0.5f}, {0.5f, 0, -0.5f}, {0.5f, 0, 0.5f}, {-0.5f, 0, 0.5f}, {-0.5f, 1, 0}, {0.5f, 1, 0}}, t,
        {0, 0.3f, 0});
}

}  // namespace

MapShape MapShapes::Orient(Points v, Triangles t, const Vec3& inside) {
    for (size_t i = 0; i < t.size(); i += 3) {
        const Vec3 &a = v[t[i]], &b = v[t[i + 1]], &c = v[t[i + 2]];
        if (glm::dot(glm::cross(b - a, c - a), (a + b + c) / 3.0f - inside) < 0) std::swap(t[i + 1], t[i + 2]);
    }
    return {std::move(v), std::move(t)};
}

const MapShape MapShapes::Box = MakeBox(0.5f);
const MapShape MapShapes::CBox = MakeBox(0);
const MapShape MapShapes::Plate = MakePlate();
const MapShape MapShapes::Cyl = MakeCyl(12, 1);
const MapShape MapShapes::Cone = MakeCone(12, 1, 0);
const MapShape MapShapes::Cyl6 = MakeCyl(6, 0.5f);
const MapShape MapShapes::Cone6 = MakeCone(6, 0.5f, 0);
const MapShape MapShapes::Cone4 = MakeCone(4, 0.70710677f, M3::PI / 4);
const MapShape MapShapes::Ico = MakeIco(0.5f, 0.5f);
const MapShape MapShapes::Puff = MakeIco(1, 0);
const MapShape MapShapes::Dome = MakeDome(12, 5);
const MapShape MapShapes::Prism = MakePrism();

}  // namespace vantorel
