// Lanes and greens, the village's quay, farm ground and the beach.
#include <algorithm>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Noise.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/WaterMap.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {

namespace {

// The part of a convex outline (x, z) within a rectangle.
std::vector<Vec2> Clipped(std::vector<Vec2> outline, const Vec2& min, const Vec2& max) {
    for (int side = 0; side < 4; side++) {
        int axis = side / 2;
        float sign = side % 2 ? -1.0f : 1.0f, limit = side % 2 ? -max[axis] : min[axis];
        std::vector<Vec2> kept;
        for (size_t k = 0; k < outline.size(); k++) {
            const Vec2 &a = outline[k], &b = outline[(k + 1) % outline.size()];
            float da = sign * a[axis] - limit, db = sign * b[axis] - limit;
            if (da >= 0) kept.push_back(a);
            if ((da >= 0) != (db >= 0)) kept.push_back(a + (b - a) * (da / (da - db)));
        }
        outline = std::move(kept);
    }
    return outline;
}

// One cut across a lane, from left to right: its foot, its edges, its other foot.
struct LaneCut {
    Vec3 at[4];
    bool joined;  // to the one before
};

// A lane is one smooth band with rounded ends, whose edges slope down into the ground.
class LaneBand {
public:
    LaneBand(const City& city, const City::Lane& lane, float top, float foot)
        : city(city), lane(lane), top(top), foot(foot) {
        const std::vector<Vec3>& pts = lane.pts;
        const int last = int(pts.size()) - 1;
        if (last < 1) return;
        if (!lane.loop) AddEnd(pts[0], Direction(0), -1);
        for (int i = 0; i <= last; i++) {
            int before = i > 0 ? i - 1 : lane.loop ? last - 1 : 0, after = i < last ? i : lane.loop ? 0 : last - 1;
            Vec3 a = Direction(before), b = Direction(after), ahead = Normalized(a + b);
            // Wider in a bend, so that both straights keep their width.
            float wider = 1 / std::max(glm::dot(ahead, a), 0.7f);
            bool joined = i > 0 ? Dry((pts[i - 1] + pts[i]) * 0.5f) : !cuts.empty();
            AddCut(pts[i], ahead, 0, wider, joined);
        }
        if (!lane.loop) AddEnd(pts[last], Direction(last - 1), 1);
    }

    std::vector<LaneCut> cuts;

private:
    static constexpr float SHOULDER = 0.45f;

    Vec3 Direction(int i) const {
        Vec3 d = lane.pts[i + 1] - lane.pts[i];
        return Normalized(Vec3(d.x, 0, d.z));
    }
    bool Dry(const Vec3& p) const {
        return city.water ? city.water->Shore(p.x, p.z) <= -1 : p.z < W::SHORE - W::BEACH_IN;
    }
    // `turn`: -1 to 1, along the half circle of an end.
    void AddCut(const Vec3& p, const Vec3& ahead, float turn, float wider, bool joined) {
        Vec3 right(ahead.z, 0, -ahead.x);
        float s = std::sin(turn * M3::PI / 2), c = std::cos(turn * M3::PI / 2);
        auto at = [&](float side, float out, float y) {
            return p + ahead * (out * s) + right * (side * out * c * wider) + Vec3(0, y, 0);
        };
        float half = lane.w / 2;
        cuts.push_back(
            {{at(-1, half + SHOULDER, foot), at(-1, half, top), at(1, half, top), at(1, half + SHOULDER, foot)},
             joined});
    }
    void AddEnd(const Vec3& p, const Vec3& ahead, float sign) {
        if (!Dry(p + ahead * (sign * (lane.w / 2 + 1)))) return;
        constexpr int STEPS = 6;
        for (int i = 0; i < STEPS; i++)
            AddCut(p, ahead, sign > 0 ? float(i + 1) / STEPS : float(i) / STEPS - 1, 1, sign > 0 || i > 0);
    }

    const City& city;
    const City::Lane& lane;
    float top, foot;
};

// Adds what a rectangle has of dry land, up to the quays' copings.
void AddDry(Geo& geo, const WaterMap& water, const GroundBox& box) {
    const float QUAY = 0.45f, y = box.centre.y + box.size.y / 2;
    const Vec2 centre(box.centre.x, box.centre.z), half(box.size.x / 2, box.size.z / 2);
    const Vec2 min = centre - half, max = centre + half;
    for (float z = min.y; z < max.y; z += WaterMap::CELL) {
        for (float x = min.x; x < max.x; x += WaterMap::CELL) {
            float x1 = std::min(x + WaterMap::CELL, max.x), z1 = std::min(z + WaterMap::CELL, max.y);
            const Vec2 corners[] = {{x, z}, {x, z1}, {x1, z1}, {x1, z}};
            int first = geo.V();
            for (int k = 0; k < 4; k++) {
                const Vec2 &a = corners[k], &b = corners[(k + 1) % 4];
                float wetA = water.Shore(a.x, a.y) + QUAY, wetB = water.Shore(b.x, b.y) + QUAY;
                if (wetA <= 0) geo.Add({a.x, y, a.y}, {0, 1, 0}, Vec2(0));
                if ((wetA <= 0) == (wetB <= 0)) continue;
                Vec2 shore = a + (b - a) * (wetA / (wetA - wetB));
                geo.Add({shore.x, y, shore.y}, {0, 1, 0}, Vec2(0));
            }
            for (int k = first + 2; k < geo.V(); k++) geo.idx.insert(geo.idx.end(), {first, k - 1, k});
        }
    }
}

// Lays a piece of a lane over a slab, with ramps up its kerbs.
void CrossSlab(Geo& geo, const std::vector<Vec2>& outline, const Slab& slab, float street, float over) {
    constexpr float RAMP = 1.2f;
    const Vec2 centre(slab.cx, slab.cz), half(slab.w / 2, slab.d / 2), min = centre - half, max = centre + half;
    Vec2 low = outline[0], high = low;
    for (const Vec2& p : outline) low = glm::min(low, p), high = glm::max(high, p);
    if (low.x > max.x + RAMP || high.x < min.x - RAMP || low.y > max.y + RAMP || high.y < min.y - RAMP) return;

    auto lay = [&](const Vec2& from, const Vec2& to) {
        std::vector<Vec2> part = Clipped(outline, from, to);
        int first = geo.V();
        for (const Vec2& p : part) {
            Vec2 beside = glm::max(glm::max(min - p, p - max), Vec2(0));
            float away = std::min(std::max(beside.x, beside.y) / RAMP, 1.0f);
            geo.Add({p.x, std::lerp(over, street + 0.01f, away), p.y}, {0, 1, 0}, Vec2(0));
        }
        for (int k = 2; k < int(part.size()); k++) geo.idx.insert(geo.idx.end(), {first, first + k - 1, first + k});
    };
    lay(min, max);
    lay({min.x - RAMP, min.y}, {min.x, max.y});
    lay({max.x, min.y}, {max.x + RAMP, max.y});
    lay({min.x, min.y - RAMP}, {max.x, min.y});
    lay({min.x, max.y}, {max.x, max.y + RAMP});
}

// A low bank of earth around water.
void AddBank(std::vector<ColouredBox>& boxes, const ColouredBox& water, const Color& earth) {
    constexpr float WIDTH = 0.6f, HEIGHT = 0.18f;
    const Vec3 &at = water.centre, &size = water.size;
    for (const float side : {-0.5f, 0.5f}) {
        boxes.push_back({{at.x + side * size.x, 0.07f, at.z}, {WIDTH, HEIGHT, size.z + WIDTH}, earth});
        boxes.push_back({{at.x, 0.07f, at.z + side * size.z}, {size.x - WIDTH, HEIGHT, WIDTH}, earth});
    }
}

// Beside a lane the ground is worn; uv: metres to where that ends.
void AddVerge(Geo& geo, const LaneCut& behind, const LaneCut& ahead, bool left) {
    constexpr float WIDTH = 2.4f;
    const int first = geo.V(), foot = left ? 0 : 3, edge = left ? 1 : 2;
    for (const LaneCut* cut : {&behind, &ahead}) {
        const Vec3 out = Normalized(cut->at[foot] - cut->at[edge]);
        for (float away : {WIDTH, 0.0f}) {
            const Vec3 p = cut->at[foot] + away * Vec3(out.x, 0, out.z);
            geo.Add({p.x, 0.02f, p.z}, {0, 1, 0}, {WIDTH - away, 0});
        }
    }
    const int l = left ? 0 : 1, r = 1 - l;
    geo.idx.insert(geo.idx.end(), {first + l, first + 2 + l, first + 2 + r, first + l, first + 2 + r, first + r});
}

void AddQuad(Geo& geo, const Vec3& behindLeft, const Vec3& aheadLeft, const Vec3& aheadRight, const Vec3& behindRight) {
    int first = geo.V();
    for (const Vec3& p : {behindLeft, aheadLeft, aheadRight, behindRight}) geo.Add(p, {0, 1, 0}, Vec2(0));
    geo.idx.insert(geo.idx.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

}  // namespace

void CityRender::LaneGround(const CityTheme& theme, float y, bool strips) {
    // In a dry grid city a lane runs at street level and, where it crosses a slab, on top of it.
    const bool overSlabs = !city.water && y > 0;
    const float top = overSlabs || y == 0 ? 0.1f : y + 0.07f;  // above the rows of the fields
    Geo bands, verges;
    for (const City::Lane& lane : city.lanes) {
        if (!strips || lane.canal) continue;
        LaneBand band(city, lane, top, city.water ? 0.2f : 0);
        for (size_t i = 1; i < band.cuts.size(); i++) {
            const LaneCut &behind = band.cuts[i - 1], &ahead = band.cuts[i];
            if (!ahead.joined) continue;
            for (int k = 0; k < 3; k++) AddQuad(bands, behind.at[k], ahead.at[k], ahead.at[k + 1], behind.at[k + 1]);
            if (y == 0)
                for (bool left : {true, false}) AddVerge(verges, behind, ahead, left);
            if (!overSlabs) continue;

            std::vector<Vec2> outline;
            for (const Vec3& p : {behind.at[1], ahead.at[1], ahead.at[2], behind.at[2]}) outline.push_back({p.x, p.z});
            for (const Slab& slab : city.slabs) CrossSlab(bands, outline, slab, top, y + 0.05f);
        }
    }
    if (!bands.idx.empty()) {
        const char* key = city.water ? "calle" : "lane";
        Color colour =
            city.water ? Col::Lerp(Col::Hex(theme.walk), Col::Hex("#8a8276"), 0.4f) : Col::Hex(theme.asphalt);
        MaterialRef material = GroundMaterial(key, 0.95f);
        Land(bands, "lanes", material, true, colour);
    }
    if (MaterialRef worn = verges.idx.empty() ? nullptr : Look::Ground("verge", 1)) {
        worn->Set("_Band", 1.0f);
        Land(verges, "verges", worn, true,
             theme.snow ? Col::Hex("#aaa59f") : Col::Lerp(Col::Hex(theme.land), Col::Hex("#8a6d48"), 0.7f));
    }
    if (city.water && city.def.layout == Layout::Village) return;
    std::vector<GroundBox> greens, kerbs;
    for (const Vec3& green : city.greens) {
        greens.push_back({{green.x, y / 2 + 0.06f, green.y}, {2 * green.z, y + 0.1f, 2 * green.z}});
        kerbs.push_back({{green.x, y / 2 + 0.04f, green.y}, {2 * green.z + 2, y + 0.08f, 2 * green.z + 2}});
    }
    if (overSlabs && !kerbs.empty()) Discs("slab0", Col::Hex(theme.walk), 0.95f, kerbs);
    if (!greens.empty()) Discs("green", Col::Hex(theme.park), 1, greens);
}

void CityRender::VillageGround(const CityTheme& theme) {
    if (!city.def.beach) Quay(theme, 0, 1800, statics);
    LaneGround(theme, 0, true);
}

void CityRender::FarmGround() {
    std::vector<GroundBox> boxes;
    if (city.def.layout == Layout::Village) {
        for (const Vec4& lot : city.lotSurfaces) boxes.push_back({{lot.x, 0.22f, lot.y}, {lot.z, 0.46f, lot.w}});
        if (!boxes.empty()) Boxes("lot", Col::Hex(Theme().lot), 0.95f, boxes);
        boxes.clear();
    }
    for (const Vec4& track : city.tracks)
        if (!city.water || !city.water->InWater(track.x, track.y))
            boxes.push_back({{track.x, 0.012f, track.y}, {track.z, 0.06f, track.w}});
    if (!boxes.empty()) Boxes("track", city.trackCol, 1, boxes);

    std::vector<ColouredBox> fields, flooded, banks, rows;
    const Color around = Col::Hex(Theme().land);
    const Color earth = Col::Lerp(around, Col::Hex("#8a6d48"), 0.7f);
    for (City::Field field : city.fields) {
        if (Theme().snow) {  // stubble looks out of the snow
            field.col = Col::Lerp(field.col, around, 0.7f);
            field.rowCol = Col::Lerp(field.rowCol, field.col, 0.6f);
        }
        size_t firstRow = rows.size();
        ColouredBox ground{{field.cx, 0.02f, field.cz}, {field.w, 0.06f, field.d}, field.col};
        for (int i = 0; i < field.rows; i++) {
            float t = (float(i) + 0.5f) / float(field.rows) - 0.5f;
            if (field.rowsAlongX)
                rows.push_back(
                    {{field.cx, 0.06f, field.cz + field.d * t}, {field.w - 1, 0.04f, field.rowW}, field.rowCol});
            else
                rows.push_back(
                    {{field.cx + field.w * t, 0.06f, field.cz}, {field.rowW, 0.04f, field.d - 1}, field.rowCol});
        }
        const Vec2 min(field.cx - field.w / 2, field.cz - field.d / 2), max = min + Vec2(field.w, field.d);
        if (!city.water || !city.water->Near(min.x, min.y, max.x, max.y, 0.5f)) {
            if (field.flooded) {
                ground.colour = Col::Mul(field.col, 0.35f);  // the sky in it does the rest
                AddBank(banks, ground, earth);
            }
            (field.flooded ? flooded : fields).push_back(ground);
            continue;
        }
        // A canal cuts it.
        Geo land, crops;
        AddDry(land, *city.water, {ground.centre, ground.size});
        for (size_t i = firstRow; i < rows.size(); i++) AddDry(crops, *city.water, {rows[i].centre, rows[i].size});
        rows.resize(firstRow);
        if (!land.idx.empty()) Land(land, "field", GroundMaterial("field", 1), true, field.col);
        if (!crops.idx.empty()) Land(crops, "croprow", GroundMaterial("croprow", 1), true, field.rowCol);
    }
    if (!fields.empty()) ColBoxes("field", 1, fields);
    if (!flooded.empty()) ColBoxes("flooded", 0.08f, flooded)->material->Set("_Env", 1.0f);
    if (!banks.empty()) ColBoxes("bank", 1, banks);
    if (!rows.empty()) ColBoxes("croprow", 1, rows);
}

void CityRender::BuildBeach() {
    std::string_view style = city.RimStyle();
    Color dry = Col::Hex(style == "bay"      ? "#d8c89c"
                         : style == "desert" ? "#e6d2a4"
                         : style == "alpine" ? "#cfd2d0"
                         : style == "neon"   ? "#d6caa2"
                                             : "#dccb9f");
    Color wet = Col::Lerp(dry, Col::Hex("#7d7362"), 0.5f);

    // Rows along the shore, from a wavy edge in the grass down into the water.
    constexpr int COLUMNS = 240, ROWS = 11;
    const float rowAt[ROWS + 1] = {0, -4, -2, 0.5f, 3, 5.5f, 8, 10, 11.5f, 13, 16, 21};
    auto point = [&](int i, int j) {
        float x = 7.5f * float(i) - 900;
        float off = j > 0 ? rowAt[j] : -5.5f - 2.5f * Noise::Perlin(0.021f * x + 4.7f, 1.3f);
        float z = W::SHORE + off;
        return Vec3(x, W::GroundYFor(true, x, z) + 0.012f, z);
    };
    Geo geo;
    auto add = [&](const Vec3& corner) {
        auto height = [&](float z) { return W::GroundYFor(true, corner.x, z); };
        Vec3 normal = Normalized(Vec3(0, 2, height(corner.z - 1) - height(corner.z + 1)));
        geo.idx.push_back(geo.V());
        geo.Add(corner, normal, Vec2(0));
        geo.col.push_back(Col::Lerp(dry, wet, M3::SmoothStep(0, 7, corner.z - 164)));
    };
    auto triangle = [&](const Vec3& a, const Vec3& b, const Vec3& c) { add(a), add(b), add(c); };
    for (int j = 1; j <= ROWS; j++) {
        for (int i = 0; i < COLUMNS; i++) {
            triangle(point(i, j - 1), point(i, j), point(i + 1, j - 1));
            triangle(point(i + 1, j - 1), point(i, j), point(i + 1, j));
        }
    }
    MaterialRef material = Look::Ground("beach", 1, true, true);
    if (!material) material = Mats::Inst("beach", {.flat = true, .vertexColors = true, .twoSided = true});
    Land(geo, "beach", material, true);
}

}  // namespace vantorel
