// The ground of a lagoon town: the shore of its water map turned into paving, lawns and quay walls.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/City/CellPart.h"
#include "Runtime/City/City.h"
#include "Runtime/City/WaterMap.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {
namespace {

constexpr int N = WaterMap::N;

float CornerX(int i) { return float(WaterMap::X0 + WaterMap::CELL * i); }
float CornerZ(int j) { return float(WaterMap::Z0 + WaterMap::CELL * j); }

// Appends a triangle or quad that is given in order around its front.
void AddFace(Geo& geo, std::initializer_list<Vec3> corners, const Vec3& normal, Color colour) {
    int first = geo.V();
    for (const Vec3& corner : corners) {
        geo.Add(corner, normal, Vec2(0));
        geo.col.push_back(colour);
    }
    for (int k = 2; k < int(corners.size()); k++) geo.idx.insert(geo.idx.end(), {first, first + k - 1, first + k});
}

// The surface of the town and of the land around it.
struct Surface {
    const City& city;
    bool afloat;
    Color pave, asphalt, grass;

    // Metres outside of the town.
    float Beyond(float x, float z) const {
        float out = city.isle.z > 0 ? M3::Hypot(x - city.isle.x, z - city.isle.y) - city.isle.z - 6
                                    : std::max(std::abs(x) - City::ISLAND_HALF - 1, -1 - City::ISLAND_HALF - z);
        for (const City::Field& field : city.fields)  // has an islet of its own
            out = std::max(
                out, std::min(field.w / 2 + 4 - std::abs(x - field.cx), field.d / 2 + 4 - std::abs(z - field.cz)));
        return out;
    }
    bool Town(float x, float z) const { return Beyond(x, z) < 0; }
    float Height(bool town) const { return afloat && town ? CityRender::PAVE_Y : 0.02f; }
    Color Colour() const { return afloat ? pave : asphalt; }
};

// Stone and lawn are two surfaces.
struct LagoonMesh {
    Geo stone, lawn;

    Geo& Of(bool town) { return town ? stone : lawn; }
};

template <class Value>
CellPart Part(int i, int j, const Value& value) {
    return {{WaterMap::X0, WaterMap::Z0}, WaterMap::CELL, i, j, value};
}

void Fill(Geo& geo, const CellPart& part, float y, Color colour) {
    part.Triangles([&](const Vec2& a, const Vec2& b, const Vec2& c) {
        AddFace(geo, {{a.x, y, a.y}, {b.x, y, b.y}, {c.x, y, c.y}}, {0, 1, 0}, colour);
    });
}

// A cell that the town's border runs through: lawn, paving and the step between them. `beyond(i, j)` are metres outside
// of the town, at the corners.
template <class Beyond>
void AddBorder(LagoonMesh& mesh, const Surface& surface, int i, int j, const Beyond& beyond) {
    const float foot = surface.Height(false), top = surface.Height(true);
    const CellPart town = Part(i, j, beyond), open = Part(i, j, [&](int ci, int cj) { return -beyond(ci, cj); });
    Fill(mesh.stone, town, top, surface.Colour());
    Fill(mesh.lawn, open, foot, surface.Colour());
    if (top > foot)
        town.Edges([&](const Vec2& p, const Vec2& q) {
            const Vec3 out = Normalized({q.y - p.y, 0, p.x - q.x});
            AddFace(mesh.stone, {{p.x, top, p.y}, {q.x, top, q.y}, {q.x, foot, q.y}, {p.x, foot, p.y}}, out,
                    surface.Colour());
        });
}

// The land cells as few rectangles; town and open land never share one.
void AddLand(LagoonMesh& mesh, const WaterMap& water, const Surface& surface) {
    constexpr int S = WaterMap::S;
    std::vector<float> outside(S * S);
    for (int k = 0; k < S * S; k++) outside[k] = surface.Beyond(CornerX(k % S), CornerZ(k / S));
    const auto beyond = [&](int i, int j) { return outside[i + S * j]; };

    enum : char { Lawn, Town, Done };  // or wet
    std::vector<char> cells(N * N, Done);
    for (int j = 0; j < N; j++)
        for (int i = 0; i < N; i++) {
            int dry = 0, town = 0;
            for (const auto& [ci, cj] : CellPart::AROUND) {
                dry += water.sdf[i + ci + S * (j + cj)] < 0;
                town += beyond(i + ci, j + cj) < 0;
            }
            if (dry < 4) continue;
            if (town % 4 != 0)
                AddBorder(mesh, surface, i, j, beyond);
            else
                cells[i + N * j] = town ? Town : Lawn;
        }
    for (int j = 0; j < N; j++)
        for (int i = 0; i < N; i++) {
            const char kind = cells[i + N * j];
            if (kind == Done) continue;
            int i2 = i + 1, j2 = j + 1;
            while (i2 < N && cells[i2 + N * j] == kind) i2++;
            auto rowOpen = [&](int row) {
                return std::all_of(&cells[i + N * row], &cells[i2 - 1 + N * row] + 1,
                                   [&](char c) { return c == kind; });
            };
            while (j2 < N && rowOpen(j2)) j2++;
            for (int row = j; row < j2; row++) std::fill_n(cells.begin() + i + N * row, i2 - i, Done);
            float x0 = CornerX(i), x1 = CornerX(i2), z0 = CornerZ(j), z1 = CornerZ(j2),
                  y = surface.Height(kind == Town);
            AddFace(mesh.Of(kind == Town), {{x0, y, z0}, {x0, y, z1}, {x1, y, z1}, {x1, y, z0}}, {0, 1, 0},
                    surface.Colour());
        }
}

// The cells that the shore runs through, cut along it. Returns the shore, a segment or two a cell.
std::vector<CityRender::Segment> AddShore(LagoonMesh& mesh, const WaterMap& water, const Surface& surface) {
    std::vector<CityRender::Segment> shore;
    for (int j = 0; j < N; j++)
        for (int i = 0; i < N; i++) {
            const CellPart land = Part(i, j, [&](int ci, int cj) { return water.sdf[ci + WaterMap::S * cj]; });
            if (!land.Cut()) continue;
            const Vec2 middle = land.Middle();
            const bool town = surface.Town(middle.x, middle.y);
            Fill(mesh.Of(town), land, surface.Height(town), surface.Colour());
            land.Edges([&](const Vec2& p, const Vec2& q) { shore.push_back({p, q}); });
        }
    return shore;
}

// A quay along a straight run of the shore: stone, weed and foot under a light coping.
void AddQuay(Geo& geo, const WaterMap& water, const Surface& surface, const CityRender::Segment& run) {
    Vec2 p = run.a, q = run.b, along = q - p;
    if (glm::dot(along, along) < 1e-4f) return;
    Vec2 n = glm::normalize(Vec2(along.y, -along.x)), middle = (p + q) * 0.5f;
    if (glm::dot(n, water.Grad(middle.x, middle.y)) < 0) {
        std::swap(p, q);
        n = -n;
    }
    // Now n points to the water, and p lies to the right of q for who looks at the wall from there.
    Vec2 inland = middle - n * 1.5f;
    float top = surface.Height(surface.Town(inland.x, inland.y)) + CityRender::KERB;
    auto at = [](const Vec2& point, float y) { return Vec3(point.x, y, point.y); };
    auto band = [&](float upper, float lower, const char* colour) {
        AddFace(geo, {at(p, upper), at(q, upper), at(q, lower), at(p, lower)}, at(n, 0), Col::Hex(colour));
    };
    band(top, -0.25f, "#b9ab94");
    band(-0.25f, -1, "#56643f");
    band(-1, CityRender::WALL_FOOT, "#3c3a33");
    Vec2 back = n * 0.45f;
    AddFace(geo, {at(p, top), at(p - back, top), at(q - back, top), at(q, top)}, {0, 1, 0}, Col::Hex("#efe9dc"));
}

}  // namespace

void CityRender::LagoonGround(const CityTheme& theme) {
    const WaterMap& water = *city.water;
    Surface surface{city, city.Afloat(), Col::Lerp(Col::Hex(theme.walk), Col::Hex("#8a8276"), 0.25f),
                    Col::Hex(theme.asphalt), Col::Hex(theme.land)};
    LagoonMesh mesh;
    AddLand(mesh, water, surface);
    for (const Segment& run : MergeRuns(AddShore(mesh, water, surface))) AddQuay(mesh.stone, water, surface, run);

    MaterialRef material = Look::Ground("lagoon", 0.92f, true, false);
    if (!material)
        material = Mats::Inst("lagoonGround", {.rough = 0.92f, .flat = true, .vertexColors = true, .twoSided = true});
    Land(mesh.stone, "lagoonGround", material, true);
    if (!mesh.lawn.idx.empty()) {
        mesh.lawn.col.clear();
        Land(mesh.lawn, "lagoonLawn", GroundMaterial("land", 1), true, surface.grass);
    }

    if (water.island) return;
    GroundBox west{{-619, -0.03f, (160 - City::ISLAND_HALF) / 2}, {762, 0.1f, City::ISLAND_HALF + 160}};
    Boxes("land", surface.grass, 1, {&west, 1});
}

std::vector<CityRender::Segment> CityRender::MergeRuns(std::span<const Segment> segments) {
    // Points that round to the same 1/64 m are one point.
    auto key = [](const Vec2& point) {
        auto x = int32_t(std::nearbyint(64 * point.x)), z = int32_t(std::nearbyint(64 * point.y));
        return (int64_t(x) << 32) | uint32_t(z);
    };
    std::unordered_map<int64_t, std::vector<int>> startingAt;
    for (int i = 0; i < int(segments.size()); i++) startingAt[key(segments[i].a)].push_back(i);
    std::vector<char> hasPredecessor(segments.size()), done(segments.size());
    for (const Segment& segment : segments)
        if (auto found = startingAt.find(key(segment.b)); found != startingAt.end())
            for (int next : found->second) hasPredecessor[next] = true;

    std::vector<Segment> runs;
    auto direction = [](const Segment& segment) {
        Vec2 along = segment.b - segment.a;
        float length = glm::length(along);
        return length > 1e-5f ? along / length : Vec2(0);
    };
    auto walk = [&](int current) {
        Segment run = segments[current];
        Vec2 heading = direction(run);
        done[current] = true;
        for (;;) {
            auto found = startingAt.find(key(segments[current].b));
            if (found == startingAt.end()) break;
            auto next = std::find_if(found->second.begin(), found->second.end(), [&](int i) { return !done[i]; });
            if (next == found->second.end()) break;
            const Segment& segment = segments[*next];
            Vec2 turned = direction(segment);
            if (glm::dot(turned, heading) < 0.9998f) {
                runs.push_back(run);
                run.a = segment.a;
                heading = turned;
            }
            run.b = segment.b;
            current = *next;
            done[current] = true;
        }
        runs.push_back(run);
    };
    for (int i = 0; i < int(segments.size()); i++)
        if (!done[i] && !hasPredecessor[i]) walk(i);
    for (int i = 0; i < int(segments.size()); i++)
        if (!done[i]) walk(i);  // closed shores
    return runs;
}

}  // namespace vantorel
