// The ground of a city: land, streets, slabs, lots, squares and painted markings.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/WaterMap.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"

namespace vantorel {
namespace {

// The painted dashes of one grid: along each road line, but not within a crossing.
std::vector<GroundBox> Dashes(const Vec3& origin, int roads, int first, int last) {
    std::vector<GroundBox> dashes;
    for (int i = 0; i < roads; i++) {
        for (int z = first; z <= last; z += 8) {
            bool crossing = std::any_of(std::begin(W::ROADS), std::end(W::ROADS),
                                        [&](float road) { return std::abs(float(z) - road) < 7; });
            if (crossing) continue;
            dashes.push_back({{origin.x + W::ROADS[i], 0.03f, origin.z + float(z)}, {0.45f, 0.02f, 3.2f}});
            dashes.push_back({{origin.x + float(z), 0.03f, origin.z + W::ROADS[i]}, {3.2f, 0.02f, 0.45f}});
        }
    }
    return dashes;
}

// A fixed pseudo-random number in 0..1 of a point: where the manholes lie.
float Scatter(float x, float z) {
    float v = std::sin(x * 12.9898f + z * 78.233f) * 43758.547f;
    return v - std::floor(v);
}

}  // namespace

void CityRender::BuildGround() {
    const CityTheme& theme = Theme();
    const CityDef& def = city.def;
    if (def.endless) {
        if (!city.water) {
            GroundBox land{{0, -0.6f, -5920}, {24000, 0.1f, 12160}};
            Boxes("land", Col::Hex(theme.land), 1, {&land, 1});
        }
        return;
    }
    if (city.water) {
        LagoonGround(theme);
        SlabsAndLots(theme, city.slabs, city.lotSurfaces, city.lotLines, statics);
        SquareLines();
        bool strips = !(def.canals && def.canals->avenue);
        if (!city.lanes.empty()) LaneGround(theme, PAVE_Y + KERB, strips);
        FarmGround();
        return;
    }

    float shore = def.beach ? W::SHORE - W::BEACH_IN : W::SHORE;
    GroundBox land{{0, -0.07f, (shore - 900) / 2}, {1800, 0.1f, shore + 900}};
    Boxes("land", Col::Hex(theme.land), 1, {&land, 1});
    if (def.beach) BuildBeach();
    if (def.layout == Layout::Village) {
        VillageGround(theme);
    } else {
        GroundBox asphalt{{0, -0.045f, 6}, {296, 0.09f, 308}};
        Boxes("asphalt", Col::Hex(theme.asphalt), 0.95f, {&asphalt, 1});
        if (!def.beach) Quay(theme, 0, 1800, statics);
        RoadPaint(theme, Vec3(0), 7, statics);
        SlabsAndLots(theme, city.slabs, city.lotSurfaces, city.lotLines, statics);
        if (!city.lanes.empty()) LaneGround(theme, PAVE_Y + KERB, true);
    }
    FarmGround();
}

// The quay face along the waterline.
void CityRender::Quay(const CityTheme& theme, float x, float width, BatchList& target) {
    GroundBox quay{{x, -2.2f, 160.8f}, {width, 5, 1.6f}};
    Boxes("quay", Col::Hex(theme.quay), 0.9f, {&quay, 1}, false, &target);
}

void CityRender::RoadPaint(const CityTheme& theme, const Vec3& origin, int roads, BatchList& target) {
    if (Look::Realistic()) {
        Markings(origin, roads, &target);
        return;
    }
    // A tile's seventh road line is the next tile's first, and its dashes stay within the tile.
    int reach = roads == 7 ? 148 : 136;
    Boxes("dash", Col::Hex(theme.dash), 0.8f, Dashes(origin, roads, -reach, reach), false, &target);
}

void CityRender::SlabsAndLots(const CityTheme& theme, std::span<const Slab> slabs, std::span<const Vec4> lots,
                              std::span<const LotLine> lines, BatchList& target) {
    const struct {
        const char* key;
        const std::string& colour;
        float rough;
    } kinds[] = {{"slab0", theme.walk, 0.95f}, {"slab1", theme.park, 1}, {"slab2", theme.plaza, 0.9f}};
    std::vector<GroundBox> boxes;
    for (int type = 0; type < 3; type++) {
        boxes.clear();
        for (const Slab& slab : slabs)
            if (slab.type == type) boxes.push_back({{slab.cx, 0.2f, slab.cz}, {slab.w, 0.4f, slab.d}});
        if (boxes.empty()) continue;
        Boxes(kinds[type].key, Col::Hex(kinds[type].colour), kinds[type].rough, boxes, false, &target);
    }
    if (lots.empty()) return;
    boxes.clear();
    for (const Vec4& lot : lots) boxes.push_back({{lot.x, 0.22f, lot.y}, {lot.z, 0.46f, lot.w}});
    Boxes("lot", Col::Hex(theme.lot), 0.95f, boxes, false, &target);
    boxes.clear();
    for (const LotLine& line : lines) boxes.push_back({{line.x, 0.46f, line.z}, {line.w, 0.02f, line.d}});
    Boxes("lotline", Col::Hex("#e9e5dc"), 0.8f, boxes, false, &target);
}

void CityRender::SquareLines() {
    std::vector<GroundBox> lines;
    for (const Vec4& square : city.squares) {
        float x0 = square.x, z0 = square.y, x1 = square.z, z1 = square.w;
        float xm = (x0 + x1) / 2, zm = (z0 + z1) / 2, w = x1 - x0, d = z1 - z0;
        for (float x = x0 + 11.5f; x < x1 - 2; x += 11.5f) lines.push_back({{x, 0.41f, zm}, {0.45f, 0.02f, d}});
        for (float z = z0 + 11.5f; z < z1 - 2; z += 11.5f) lines.push_back({{xm, 0.41f, z}, {w, 0.02f, 0.45f}});
        lines.push_back({{xm, 0.41f, z0 + 1}, {w, 0.02f, 1.2f}});
        lines.push_back({{xm, 0.41f, z1 - 1}, {w, 0.02f, 1.2f}});
        lines.push_back({{x0 + 1, 0.41f, zm}, {1.2f, 0.02f, d}});
        lines.push_back({{x1 - 1, 0.41f, zm}, {1.2f, 0.02f, d}});
    }
    if (!lines.empty()) Boxes("squareLines", Col::Hex("#e9e4d8"), 0.85f, lines);
}

void CityRender::Markings(const Vec3& o, int roads, BatchList* target) {
    std::vector<GroundBox> yellow, white, manholes;
    // A line beside the axis of a road, from b0 to b1 along it.
    auto line = [&](std::vector<GroundBox>& list, bool alongX, float axis, float off, float b0, float b1, float width) {
        float along = (b0 + b1) / 2, across = axis + off;
        if (alongX)
            list.push_back({{o.x + along, 0.03f, o.z + across}, {b1 - b0, 0.02f, width}});
        else
            list.push_back({{o.x + across, 0.03f, o.z + along}, {width, 0.02f, b1 - b0}});
    };
    for (int r = 0; r < roads; r++) {
        float d = W::ROADS[r];
        for (int i = 1; i < 7; i++) {
            float e = W::ROADS[i - 1], f = W::ROADS[i];
            for (int j = 0; j < 2; j++) {
                bool alongX = j == 1;
                line(yellow, alongX, d, -0.16f, e + 10.8f, f - 10.8f, 0.12f);
                line(yellow, alongX, d, 0.16f, e + 10.8f, f - 10.8f, 0.12f);
                for (float s : {1.0f, -1.0f}) {
                    float c = s > 0 ? e : f;
                    float zebra0 = c + 6.6f * s, zebra1 = c + 9.6f * s, stop0 = c + 10.4f * s, stop1 = c + 10.85f * s;
                    for (int bar = -5; bar <= 5; bar++)
                        line(white, alongX, d, float(bar), std::min(zebra0, zebra1), std::max(zebra0, zebra1), 0.5f);
                    line(white, alongX, d, -3 * s, std::min(stop0, stop1), std::max(stop0, stop1), 5.4f);
                }
                for (int w = 0; w < 2; w++) {
                    float where = Scatter(float(w) * 7.1f + d + o.x, float(j) * 3.3f + e + o.z);
                    float share = std::clamp((float(w) + 0.25f + 0.5f * where) * 0.5f, 0.0f, 1.0f);
                    float p = e + 14 + (f - e - 28) * share;
                    float side = Scatter(e + o.z + float(w), d + o.x + float(j)) < 0.5f ? -3.0f : 3.0f;
                    Vec3 at = alongX ? Vec3(o.x + p, 0.02f, o.z + d + side) : Vec3(o.x + d + side, 0.02f, o.z + p);
                    manholes.push_back({at, {0.9f, 0.03f, 0.9f}});
                }
            }
        }
    }
    MeshRef square = Mats::Mesh("boxtop", [] { return TopOf(Shapes::Box(1, 1, 1, 1, 1, 1)); });
    MeshRef disc =
        Mats::Mesh("disctop", [] { return TopOf(Shapes::Cylinder(0.5f, 0.5f, 1, 12, 1, false, 0, M3::TAU)); });
    Flat(square, "paint-yellow", Col::Hex("#e0b13c"), 0.7f, 0, yellow, target);
    Flat(square, "paint-white", Col::Hex("#ebe8e0"), 0.7f, 0, white, target);
    Flat(disc, "manhole", Col::Hex("#3b3e44"), 0.5f, 0.6f, manholes, target);
}

}  // namespace vantorel
