// The surroundings of a campaign city: the terrain rim with the far scenery folded in, and the military cordon.
#include <algorithm>
#include <cmath>
#include <optional>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Noise.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {
namespace {

float Smooth(float t) { return M3::SmoothStep(0, 1, t); }

struct Palette {
    const char* style;
    const char *grass, *grass2, *woods, *rock, *sand, *top;
};
const Palette PALETTES[] = {
    {"bay", "#a9a05c", "#c3b673", "#6d7a40", "#9a8a68", "#d8c89c", "#cfc084"},
    {"desert", "#d8bd87", "#e8d1a0", "#b9a86a", "#b08556", "#e3cda0", "#efdcb2"},
    {"alpine", "#e9eef3", "#f5f8fb", "#dfe6ea", "#8c96a3", "#d9dfe4", "#fbfdff"},
    {"neon", "#6f8f55", "#83a562", "#4f6f3c", "#5d6c45", "#c9c29a", "#8fae68"},
    {"lagoon", "#7f9a5a", "#91a96a", "#3f5f36", "#8a8466", "#cdbf96", "#9ab36e"},
    {"metro", "#6e9a4e", "#86ab5c", "#4a7038", "#8a8466", "#d6c79c", "#93b766"},
};

// The colours of the rim at a point of its surface.
class RimColours {
public:
    explicit RimColours(const City& city) : city(city) {
        std::string_view style = city.RimStyle();
        const Palette* palette = std::end(PALETTES) - 1;
        for (const Palette& candidate : PALETTES)
            if (style == candidate.style) palette = &candidate;
        grass = Col::Hex(palette->grass), grass2 = Col::Hex(palette->grass2), woods = Col::Hex(palette->woods);
        rock = Col::Hex(palette->rock), sand = Col::Hex(palette->sand), top = Col::Hex(palette->top);
        foot = Foot(Col::Hex(city.def.theme ? city.def.theme->land : CityRender::DefaultTheme().land));
    }

    Color At(float x, float z, float y, float slope) const {
        float n = Noise::Perlin(0.05f * x, 0.05f * z);
        if (y < 1.2f && W::GroundY(x, z) < 0) return sand;
        if (slope < 0.62f) return Col::Lerp(rock, grass, 0.25f + 0.4f * n);
        if (y > 8 && city.RimWoods(x, z)) return Col::Lerp(woods, grass, 0.35f * n);
        Color hill = Col::Lerp(Col::Lerp(grass, grass2, n), top, std::clamp((y - 45) / 40, 0.0f, 1.0f));
        return Col::Lerp(foot, hill, M3::SmoothStep(0, 14, y));
    }

private:
    // What the rim must be painted with to look like the open land at its foot, which has a surface of its own.
    Color Foot(Color land) const {
        const Look::Surface* flat = Look::SurfaceOf(Look::Variant("land"));
        const Look::Surface* rim = Look::SurfaceOf(Look::Variant("rim"));
        if (!Look::Realistic() || !flat || !rim) return land;
        auto patches = [](const Look::Surface& s) {
            return Vec3(1) + (Vec3(Vec4(s.patchA) + Vec4(s.patchB)) * 0.5f - Vec3(1)) * s.patchAmt;
        };
        Vec3 seen = glm::mix(flat->mean, Vec3(Vec4(land)), flat->tint) * patches(*flat) / patches(*rim);
        Vec3 paint = glm::max((seen - rim->mean * (1 - rim->tint)) / rim->tint, Vec3(0));
        return {paint.r, paint.g, paint.b};
    }

    const City& city;
    Color foot;
    Color grass, grass2, woods, rock, sand, top;
};

}  // namespace

float CityRender::BackdropH(const CityTheme& theme, float x, float z, Color& colour) {
    float a = Noise::Perlin(0.004f * x + 11.3f, 0.004f * z + 7.1f);
    float b = Noise::Perlin(0.011f * x + 3.7f, 0.011f * z + 19.2f);
    float c = Noise::Perlin(0.031f * x + 1.1f, 0.031f * z + 5.5f);
    float r = std::sqrt(x * x + z * z);
    if (theme.backdrop == Backdrop::Dunes) {
        float d = std::pow(0.5f + 0.5f * std::sin(0.006f * z + 0.018f * x + 6 * a), 2.2f);
        colour = Col::Lerp(Col::Hex("#d6ba84"), Col::Hex("#ecd6a4"), c);
        return (16 * a + 34 * b * d + 10) * Smooth((r - 430) / 210);
    }
    if (theme.backdrop == Backdrop::Mountains) {
        float ridge = 1 - std::abs(2 * b - 1), snowLine = 120 + 30 * c;
        float h = (22 * c + 190 * a * a + 70 + 80 * ridge * ridge) * Smooth((r - 470) / 250);
        if (h > snowLine)
            colour = Col::Hex("#f4f7fb");
        else if (h > snowLine - 25)
            colour = Col::Lerp(Col::Hex("#8c96a3"), Col::Hex("#e8eef4"), (h - snowLine + 25) / 25);
        else
            colour = Col::Hex(h > 40 ? "#7d8794" : "#465a45");
        return h;
    }
    colour = theme.key == "bay" ? Col::Lerp(Col::Hex("#8e9a55"), Col::Hex("#c2b070"), 0.2f * b + 0.8f * c)
                                : Col::Lerp(Col::Hex("#557a45"), Col::Hex("#6f8f55"), c);
    return Smooth((r - 450) / 230) * (70 * a + 18 + 26 * b);
}

namespace {

// The surface of the rim: a grid of heights, and two triangles for each of its cells that rises above the ground.
class RimSurface {
public:
    explicit RimSurface(const City& city)
        : city(city),
          lagoon(city.RimStyle() == "lagoon"),
          fine(lagoon ? 3 : 1),
          nx(130 * fine),
          nz(100 * fine),
          cell(14.0f / float(fine)),
          colours(city) {
        Raise();
        Cover();
    }

    Geo geo;

private:
    static constexpr float X0 = -910, Z0 = -910;

    struct Vertex {
        float height;  // of the surface
        float raised;  // what the rim adds to the ground
        bool fromFar = false;
        Color farColour;
    };
    struct Corner {
        Vec3 normal;
        Color colour;
    };

    int At(int column, int row) const { return column + row * (nx + 1); }

    void Raise() {
        grid.resize(size_t(nx + 1) * (nz + 1));
        const CityTheme* theme = city.def.theme.get();
        const bool hasBackdrop = theme && theme->backdrop != Backdrop::None;
        const float backdropLimit = lagoon ? -380 : 130;  // a lagoon keeps its low banks
        for (int i = 0; i <= nz; i++) {
            for (int j = 0; j <= nx; j++) {
                Vertex& vertex = grid[At(j, i)];
                float x = X0 + cell * float(j), z = Z0 + cell * float(i);
                float rim = city.RimY(x, z), ground = lagoon ? City::LAGOON_RIM_BASE : W::GroundY(x, z), far = 0;
                if (hasBackdrop && z < backdropLimit) {
                    // The far scenery runs out toward the sides of the world instead of breaking off.
                    float ends = Smooth((-X0 - std::abs(x)) / 400) * Smooth((backdropLimit - z) / 150);
                    far = CityRender::BackdropH(*theme, x, z, vertex.farColour) * ends;
                    vertex.fromFar = far > 0.01f && far > rim + ground + 0.5f;
                }
                vertex.raised = std::max(rim, far);
                vertex.height = far > 0 ? std::max(rim + ground, far) : rim + ground;
            }
        }
    }

    void Cover() {
        corners.resize(grid.size());
        auto step = [&](int from, int to) { return std::abs(grid[from].height - grid[to].height); };
        for (int i = 0; i < nz; i++) {
            for (int j = 0; j < nx; j++) {
                const int a = At(j, i), b = At(j + 1, i), c = At(j, i + 1), d = At(j + 1, i + 1);
                if (std::max({grid[a].raised, grid[b].raised, grid[c].raised, grid[d].raised}) < 0.3f) continue;
                // Cut along the smaller step, so that ridges and coasts run on instead of turning into teeth.
                if (step(a, d) < step(b, c)) {
                    Triangle(a, c, d);
                    Triangle(a, d, b);
                } else {
                    Triangle(a, c, b);
                    Triangle(b, c, d);
                }
            }
        }
    }

    void Triangle(int a, int b, int c) {
        const Corner flat = smooth ? Corner() : Flat(a, b, c);
        for (int k : {a, b, c}) {
            const Corner& look = smooth ? Rounded(k) : flat;
            geo.idx.push_back(geo.V());
            geo.Add(Position(k), look.normal, Vec2(0));
            geo.col.push_back(look.colour);
        }
    }

    Corner Flat(int a, int b, int c) const {
        Vec3 pa = Position(a), pb = Position(b), pc = Position(c), middle = (pa + pb + pc) / 3.0f;
        Vec3 face = Normalized(glm::cross(pb - pa, pc - pa));
        if (!grid[a].fromFar || !grid[b].fromFar || !grid[c].fromFar)
            return {face, colours.At(middle.x, middle.z, middle.y, face.y)};
        Vec4 far = Vec4(grid[a].farColour) + Vec4(grid[b].farColour) + Vec4(grid[c].farColour);
        return {face, Col::Mul(Color(far), 1 / 3.0f)};
    }

    // Up to six triangles share it.
    const Corner& Rounded(int k) {
        if (!corners[k]) {
            Vec3 p = Position(k), normal = Normal(k);
            corners[k] = {normal, grid[k].fromFar ? grid[k].farColour : colours.At(p.x, p.z, p.y, normal.y)};
        }
        return *corners[k];
    }

    Vec3 Position(int k) const {
        return {X0 + cell * float(k % (nx + 1)), grid[k].height - 0.3f, Z0 + cell * float(k / (nx + 1))};
    }

    Vec3 Normal(int k) const {
        const int j = k % (nx + 1), i = k / (nx + 1);
        auto height = [&](int column, int row) { return grid[At(column, row)].height; };
        float sx = height(std::max(j - 1, 0), i) - height(std::min(j + 1, nx), i);
        float sz = height(j, std::max(i - 1, 0)) - height(j, std::min(i + 1, nz));
        return glm::normalize(Vec3(sx / (2 * cell), 1, sz / (2 * cell)));
    }

    const City& city;
    const bool lagoon;
    const int fine;  // the flat islands of a lagoon need a finer mesh than hills, or their coasts look sawn
    const int nx, nz;
    const float cell;
    const bool smooth = Look::Realistic();
    const RimColours colours;
    std::vector<Vertex> grid;
    std::vector<std::optional<Corner>> corners;  // of the smooth look
};

}  // namespace

void CityRender::BuildRim() {
    const Geo geo = RimSurface(city).geo;
    if (geo.idx.empty()) return;
    MaterialRef material = Look::Ground("rim", 1, true, true);
    if (!material) material = Mats::Inst("backdrop", {.flat = true, .vertexColors = true, .twoSided = true});
    Land(geo, "rim", material, false);
}

// Concrete blocks, sandbags and tank traps in turn along the three land sides, trucks parked behind them.
void CityRender::BuildCordon() {
    std::vector<TurnedBox> concrete, bags, steel, olive, wheels;
    auto ground = [&](float x, float z) { return city.RimY(x, z) + W::GroundY(x, z); };
    auto run = [&](const Vec2& from, const Vec2& to) {
        Vec2 dir = glm::normalize(to - from);
        float length = glm::length(to - from);
        Quat look = LookRotation({dir.x, 0, dir.y}, {0, 1, 0});
        auto turned = [&](float x, float y, float z) { return look * M3::EulerYXZ(x, y, z); };
        int step = 0;
        for (float l = 0; l < length; l += 4.2f, step++) {
            float x = from.x + dir.x * l, z = from.y + dir.y * l;
            Vec3 p(x, ground(x, z), z);
            int place = step % 18;
            if (place <= 8) {
                float v = R::Value();
                concrete.push_back({p + Vec3(0, 0.7f, 0), turned(0, glm::radians(8 * v - 4), 0), {0.9f, 1.4f, 3.8f}});
            } else if (place <= 13) {
                float v = R::Value();
                bags.push_back({p + Vec3(0, 0.5f, 0), turned(0, glm::radians(12 * v - 6), 0), {1.3f, 1, 3.6f}});
            } else {
                Vec3 centre = p + Vec3(0, 1.1f, 0), beam(0.35f, 0.35f, 3);
                steel.push_back({centre, turned(M3::PI / 4, 0, 0), beam});
                steel.push_back({centre, turned(-M3::PI / 4, 0, 0), beam});
                steel.push_back({centre, turned(0, M3::PI / 2, M3::PI / 4), beam});
            }
            if (step % 17 == 8) {
                float qx = x + 6 * dir.y, qz = z - 6 * dir.x;
                Vec3 q(qx, ground(qx, qz), qz);
                bool ahead = R::Chance(0.5f);
                Quat heading = turned(0, ahead ? 0 : M3::PI, 0);
                Vec3 forward = heading * Vec3(0, 0, 1);
                olive.push_back({q + Vec3(0, 1.6f, 0) - forward * 0.9f, heading, {2.5f, 2.3f, 4.2f}});
                olive.push_back({q + Vec3(0, 1.2f, 0) + forward * 2.3f, heading, {2.5f, 1.6f, 1.6f}});
                for (float axle : {-2.2f, -1.1f, 2.2f})
                    wheels.push_back({q + Vec3(0, 0.35f, 0) + forward * axle, heading, {2.3f, 0.9f, 0.9f}});
            }
        }
    };
    float left = city.bx0 - 2.5f, right = city.bx1 + 2.5f, back = city.bz0 - 2.5f, front = 154;
    run({left, front}, {left, back});
    run({left, back}, {right, back});
    run({right, back}, {right, front});
    if (!concrete.empty()) RotBoxes("cordon", Col::Hex("#b9b6ae"), 0.9f, concrete);
    if (!bags.empty()) RotBoxes("sandbags", Col::Hex("#a8956a"), 1, bags);
    if (!steel.empty()) RotBoxes("traps", Col::Hex("#3b3d3f"), 0.6f, steel);
    if (!olive.empty()) RotBoxes("trucks", Col::Hex("#58603f"), 0.85f, olive);
    if (!wheels.empty()) RotBoxes("wheels", Col::Hex("#23241f"), 0.9f, wheels);
}

}  // namespace vantorel
