// The ground of a lagoon town: the shore of its water map turned into paving, lawns and quay walls.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "Runtime/App/Col.h"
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

    bool Town(float x, float z) const {
        for (const City::Field& field : city.fields)  // has an islet of its own
            if (std::abs(x - field.cx) < field.w / 2 + 4 && std::abs(z - field.cz) < field.d / 2 + 4) return false;
        if (city.isle.z > 0) return std::hypot(x - city.isle.x, z - city.isle.y) < city.isle.z + 6;
        return std::abs(x) < City::IslandHalf + 1 && z > -1 - City::IslandHalf;
    }
    float Height(float x, float z) const { return afloat && Town(x, z) ? CityRender::PAVE_Y : 0.02f; }
    Color Colour() const { return afloat ? pave : asphalt; }
};

// Stone and lawn are two surfaces.
struct LagoonMesh {
    Geo stone, lawn;
};

// The land cells as few rectangles; town and open land never share one.
void AddLand(LagoonMesh& mesh, const WaterMap& water, const Surface& surface) {
    std::vector<char> full(N * N), town(N * N), used(N * N);
    auto land = [&](int i, int j) { return water.sdf[i + WaterMap::S * j] < 0; };
    for (int j = 0; j < N; j++) {
        for (int i = 0; i < N; i++) {
            full[i + N * j] = land(i, j) && land(i + 1, j) && land(i + 1, j + 1) && land(i, j + 1);
            town[i + N * j] = surface.Town(CornerX(i) + 1, CornerZ(j) + 1);
        }
    }
    for (int j = 0; j < N; j++) {
        for (int i = 0; i < N; i++) {
            char key = town[i + N * j];
            auto open = [&](int column, int row) {
                int k = column + N * row;
                return full[k] && !used[k] && town[k] == key;
            };
            if (!open(i, j)) continue;
            int i2 = i, j2 = j;
            while (i2 + 1 < N && open(i2 + 1, j)) i2++;
            auto rowOpen = [&](int row) {
                for (int column = i; column <= i2; column++)
                    if (!open(column, row)) return false;
                return true;
            };
            while (j2 + 1 < N && rowOpen(j2 + 1)) j2++;
            for (int row = j; row <= j2; row++) std::fill_n(used.begin() + i + N * row, i2 - i + 1, 1);
            float x0 = CornerX(i), x1 = CornerX(i2 + 1), z0 = CornerZ(j), z1 = CornerZ(j2 + 1);
            float xm = (x0 + x1) / 2, zm = (z0 + z1) / 2, y = surface.Height(xm, zm);
            AddFace(key ? mesh.stone : mesh.lawn, {{x0, y, z0}, {x0, y, z1}, {x1, y, z1}, {x1, y, z0}}, {0, 1, 0},
                    surface.Colour());
        }
    }
}

// The cells that the shore runs through, cut along it. Returns the shore, a segment or two a cell.
std::vector<CityRender::Segment> AddShore(LagoonMesh& mesh, const WaterMap& water, const Surface& surface) {
    std::vector<CityRender::Segment> shore;
    const int around[4][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    for (int j = 0; j < N; j++) {
        for (int i = 0; i < N; i++) {
            Vec2 corner[4];
            float depth[4];
            int dry = 0;
            for (int k = 0; k < 4; k++) {
                int ci = i + around[k][0], cj = j + around[k][1];
                corner[k] = {CornerX(ci), CornerZ(cj)};
                depth[k] = water.sdf[ci + WaterMap::S * cj];
                dry += depth[k] < 0;
            }
            if (dry == 0 || dry == 4) continue;

            Vec2 points[8];
            bool atShore[8];
            int n = 0;
            for (int k = 0; k < 4; k++) {
                int next = (k + 1) % 4;
                if (depth[k] < 0) {
                    points[n] = corner[k];
                    atShore[n++] = false;
                }
                if ((depth[k] < 0) != (depth[next] < 0)) {
                    float t = std::clamp(depth[k] / (depth[k] - depth[next]), 0.0f, 1.0f);
                    points[n] = corner[k] + (corner[next] - corner[k]) * t;
                    atShore[n++] = true;
                }
            }
            Vec2 middle(0);
            for (int k = 0; k < n; k++) middle += points[k] / float(n);
            float y = surface.Height(middle.x, middle.y);
            Geo& geo = surface.Town(middle.x, middle.y) ? mesh.stone : mesh.lawn;
            auto at = [&](int k) { return Vec3(points[k].x, y, points[k].y); };
            // The points run counter-clockwise seen from above, so the fan turns back to face up.
            for (int k = 2; k < n; k++) AddFace(geo, {at(0), at(k), at(k - 1)}, {0, 1, 0}, surface.Colour());
            for (int k = 0; k < n; k++)
                if (atShore[k] && atShore[(k + 1) % n]) shore.push_back({points[k], points[(k + 1) % n]});
        }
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
    float top = surface.Height(inland.x, inland.y) + CityRender::KERB;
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
    if (!material) material = Mats::Inst("lagoonGround", 0.92f, 0, true, true, 0, 0, true, nullptr);
    Single(mesh.stone.ToMesh("lagoonGround"), material, true);
    if (!mesh.lawn.idx.empty()) {
        mesh.lawn.col.clear();
        Single(mesh.lawn.ToMesh("lagoonLawn"), GroundMaterial("land", 1), true, surface.grass);
    }

    if (water.island) return;
    GroundBox west{{-619, -0.03f, (160 - City::IslandHalf) / 2}, {762, 0.1f, City::IslandHalf + 160}};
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
