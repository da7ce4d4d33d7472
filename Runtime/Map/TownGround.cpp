// The ground of a toy town: thin plates, a few hundredths of a unit apart, and on them what the monster left.
//
//     0.020 fields      0.060 streets    0.068 gouges                   0.076 craters
//     0.038 tracks      0.062 greens     0.070 canals, levelled lots    0.080 scorch
//     0.050 pavements   0.065 lanes      0.073 footprints
#include <algorithm>
#include <cmath>

#include "Runtime/City/CellPart.h"
#include "Runtime/Map/TownBuild.h"

namespace vantorel {

constexpr float THICK = 0.02f;

// Its middle lies in the crop; what reaches out of it is cut off.
void TownBuild::Plate(float x, float z, float w, float d, float y, MapColor color) {
    const float x0 = std::max(x - w / 2, slot.crop.x), x1 = std::min(x + w / 2, slot.crop.y);
    const float z0 = std::max(z - d / 2, slot.crop.z), z1 = std::min(z + d / 2, slot.crop.w);
    if (x0 >= x1 || z0 >= z1) return;
    const Vec2 at = slot.ToW((x0 + x1) / 2, (z0 + z1) / 2);
    flat.Add(MapShapes::Plate, {at.x, y, at.y}, {(x1 - x0) * MapSlot::S, THICK, (z1 - z0) * MapSlot::S}, color);
}

void TownBuild::Strip(const Vec3& a, const Vec3& b, float w, float y) {
    const Vec2 from = slot.ToW(a.x, a.z), to = slot.ToW(b.x, b.z), middle = (from + to) / 2.0f;
    const float length = glm::distance(from, to), width = w * MapSlot::S;
    if (length < 0.01f) return;
    flat.Add(MapShapes::Plate, {middle.x, y, middle.y}, {width, THICK, 0.9f * width + length}, MapGeo::S(theme.asphalt),
             std::atan2(to.x - from.x, to.y - from.y));
}

void TownBuild::Ground() {
    Fields();
    for (const Vec4& track : city.tracks)
        if (slot.InCrop(track.x, track.y)) Plate(track.x, track.y, track.z, track.w, 0.018f, MapGeo::S("#b39c78"));
    const MapColor walk = MapGeo::S(theme.walk), park = MapGeo::S(theme.park), plaza = MapGeo::S(theme.plaza),
                   lot = MapGeo::S(theme.lot);
    for (const Slab& slab : city.slabs)
        if (slot.InCrop(slab.cx, slab.cz))
            Plate(slab.cx, slab.cz, slab.w, slab.d, 0.03f,
                  slab.type == Slab::Park    ? park
                  : slab.type == Slab::Plaza ? plaza
                                             : walk);
    for (const Vec4& surface : city.lotSurfaces)
        if (slot.InCrop(surface.x, surface.y)) Plate(surface.x, surface.y, surface.z, surface.w, 0.035f, lot);
    for (const Vec3& green : city.greens) {
        const Vec2 at = slot.ToW(green.x, green.y);
        const float r = green.z * MapSlot::S;
        flat.Add(MapShapes::Cyl, {at.x, 0.042f, at.y}, {r, THICK, r}, park);
    }
    Water();
    Roads();
}

void TownBuild::Fields() {
    for (const City::Field& field : city.fields) {
        if (!slot.InCrop(field.cx, field.cz)) continue;
        Plate(field.cx, field.cz, field.w, field.d, 0, MapGeo::S(field.col));
        if (field.rows < 2) continue;
        const MapColor color = MapGeo::S(field.rowCol);
        const int count = std::min(field.rows, 14);
        const auto n = static_cast<float>(count);
        const float across = field.rowsAlongX ? field.d : field.w, thick = std::min(1.6f, 0.45f * across / n);
        for (int i = 0; i < count; i++) {
            const float off = ((static_cast<float>(i) + 0.5f) / n - 0.5f) * across;
            if (field.rowsAlongX)
                Plate(field.cx, field.cz + off, 0.96f * field.w, thick, 0.012f, color);
            else
                Plate(field.cx + off, field.cz, thick, 0.96f * field.d, 0.012f, color);
        }
    }
}

// Cells of 4 m: each run that is all water is one plate, and those at the shore are cut along it.
void TownBuild::Water() {
    if (!city.water) return;
    constexpr float CELL = 4, Y = 0.07f;
    const MapColor color = MapGeo::S("#3f8791");
    const Vec4& crop = slot.crop;
    const int across = static_cast<int>((crop.y - crop.x) / CELL), along = static_cast<int>((crop.w - crop.z) / CELL);
    std::vector<float> dry;  // at the corners: metres from the shore, negative in water
    for (int j = 0; j <= along; j++)
        for (int i = 0; i <= across; i++) {
            const float z = crop.z + CELL * static_cast<float>(j);
            const float shore = city.water->Shore(crop.x + CELL * static_cast<float>(i), z);
            dry.push_back(-(village ? shore : std::min(shore, z + City::ISLAND_HALF)));  // behind a city lies the isle
        }
    const auto at = [&](int i, int j) { return dry[i + (across + 1) * j]; };
    for (int j = 0; j < along; j++)
        for (int i = 0; i < across; i++) {
            const auto wet = [&](int cell) {
                return std::ranges::all_of(CellPart::AROUND,
                                           [&](const auto& o) { return at(cell + o[0], j + o[1]) < 0; });
            };
            int end = i;
            while (end < across && wet(end)) end++;
            if (end > i) {
                const float width = CELL * static_cast<float>(end - i);
                Plate(crop.x + CELL * static_cast<float>(i) + width / 2, crop.z + CELL * (static_cast<float>(j) + 0.5f),
                      width, CELL, Y - THICK, color);
                i = end - 1;
                continue;
            }
            CellPart({crop.x, crop.z}, CELL, i, j, at).Triangles([&](const Vec2& a, const Vec2& b, const Vec2& c) {
                for (const Vec2& p : {a, b, c}) {
                    const Vec2 place = slot.ToW(p.x, p.y);
                    flat.t.push_back(static_cast<uint32_t>(flat.v.size()));
                    flat.v.push_back({place.x, Y, place.y});
                    flat.c.push_back(color);
                }
            });
        }
}

void TownBuild::Roads() {
    auto inside = [&](const Vec3& p) { return slot.InCrop(p.x, p.z); };
    if (city.net && !city.Afloat())
        for (int a = 0; a < city.net->Count(); a++)
            for (int b : city.net->links[a]) {
                const Vec3 &from = city.net->nodes[a], &to = city.net->nodes[b];
                if (b > a && inside(from) && inside(to)) Strip(from, to, village ? 7 : 12, 0.04f);
            }
    for (const City::Lane& lane : city.lanes) {
        if (lane.canal) continue;
        for (size_t i = 1; i < lane.pts.size(); i++)
            if (inside(lane.pts[i - 1]) && inside(lane.pts[i])) Strip(lane.pts[i - 1], lane.pts[i], lane.w, 0.045f);
    }
    if (village)
        for (float x : {slot.crop.x, slot.crop.y}) JoinVillage({x, 0, 0});
}

// The isle's road ends at the village's edge, the lanes somewhere in the meadows.
void TownBuild::JoinVillage(const Vec3& road) {
    constexpr float REACH = 70;
    const Vec3* nearest = nullptr;
    for (const City::Lane& lane : city.lanes)
        for (const Vec3& p : lane.pts)
            if (!lane.canal && glm::distance(p, road) < (nearest ? glm::distance(*nearest, road) : REACH)) nearest = &p;
    if (nearest && !InWater((road.x + nearest->x) / 2, nearest->z / 2)) Strip(road, *nearest, 8, 0.045f);
}

// --- What the monster leaves ----------------------------------------------------------------------------------------

// A heel and three toes, pressed into meadow or asphalt.
void TownBuild::Footprints() {
    struct Pad {
        float ahead, aside, width, length;
    };
    constexpr std::array<Pad, 4> PADS = {
        Pad{-0.12f, 0, 0.6f, 0.66f}, {0.3f, -0.26f, 0.2f, 0.38f}, {0.42f, 0, 0.2f, 0.42f}, {0.3f, 0.26f, 0.2f, 0.38f}};
    const MapColor color = MapGeo::S(Col::Mul(Col::Hex(village ? theme.land : theme.asphalt), 0.55f));
    for (size_t i = 1; i < now.trail.size(); i++) {
        const Vec2 from = now.trail[i - 1], way = now.trail[i] - from;
        const float length = glm::length(way), heading = std::atan2(way.x, way.y);
        if (length <= 6) continue;
        const Vec2 ahead(std::sin(heading), std::cos(heading)), aside(ahead.y, -ahead.x);
        float side = -1;
        for (float t = 6; t < length; t += 11, side = -side) {
            const Vec2 p = from + way * (t / length) + aside * (4 * side), at = slot.ToW(p.x, p.y);
            if (p.y > 158 || coast.All(at.x, at.y) > -0.5f || InWater(p.x, p.y)) continue;
            const Sink sink = i < old.trail.size() ? still : Mark(When(p.x, p.y).t, at);
            for (const Pad& pad : PADS) {
                const Vec2 place = at + ahead * pad.ahead + aside * pad.aside;
                sink.Flat(MapShapes::Cyl6, {place.x, 0.067f, place.y}, {pad.width, 0.006f, pad.length}, color, heading);
            }
        }
    }
}

// Around the points of the trail: craters with three stars, from two on what claws have torn up. None reaches into the
// sea.
void TownBuild::Gouges() {
    const MapColor craterC = MapGeo::S("#6a625a"), gougeC = MapGeo::S("#4a433d");
    for (size_t i = 1; i < now.trail.size(); i++) {
        MapRng rng(kh ^ static_cast<uint32_t>(i) * 0x9E3779B1u ^ 0x5CA75CA7u);
        std::array<float, 9> r;
        for (float& draw : r) draw = rng.Next();
        const bool walked = i < old.trail.size();

        const Vec2 p = now.trail[i], at = slot.ToW(p.x, p.y);
        if (r[6] < 0.22f && now.stars >= 3 && at.y <= slot.Quay() - 1 && !InWater(p.x, p.y)) {
            const Sink sink = walked && old.stars >= 3 ? still : Mark(When(p.x, p.y).t, at);
            sink.Flat(MapShapes::Cyl, {at.x, 0.056f, at.y}, {r[7] * 0.4f + 0.6f, THICK, r[8] * 0.4f + 0.6f}, craterC);
        }

        const Vec2 q = p + Vec2(r[1] - 0.5f, r[2] - 0.5f) * 20.0f, beside = slot.ToW(q.x, q.y);
        if (r[0] < 0.5f && now.stars >= 2 && beside.y <= slot.Quay() - 0.6f && !InWater(q.x, q.y)) {
            const Sink sink = walked && old.stars >= 2 ? still : Mark(When(q.x, q.y).t, beside);
            const float width = r[5] * 0.3f + 0.45f, turn = r[3] * M3::TAU;
            const float length = std::min((r[4] * 26 + 18) * MapSlot::S, -2 * coast.All(beside.x, beside.y));
            for (int claw = -1; claw <= 1; claw++) {
                const Vec2 at =
                    beside + Vec2(std::cos(turn), -std::sin(turn)) * (0.36f * width * static_cast<float>(claw));
                sink.Flat(MapShapes::Cyl6, {at.x, 0.053f, at.y},
                          {0.3f * width, 0.015f, claw == 0 ? length : 0.8f * length}, gougeC, turn);
            }
        }
    }
}

void TownBuild::Scorch(MapBatch& into, const State& state) const {
    constexpr std::array<float, 4> WIDTH = {0, 0.55f, 0.6f, 0.7f}, STRENGTH = {0, 0.5f, 0.42f, 0.36f};
    const float width = (village ? 0.55f : 1) * WIDTH[state.stars] * state.reach, step = std::max(9.0f, 0.45f * width);
    const float strength = (village ? 0.7f : 1) * STRENGTH[state.stars];
    const Color black = Col::Hex("#3a2f28");
    MapRng rng(static_cast<uint32_t>(state.stars) + kh * 5);
    for (size_t i = 1; i < state.trail.size(); i++) {
        const Vec2 from = state.trail[i - 1], way = state.trail[i] - from;
        const float length = glm::length(way);
        for (float t = 0; t < length; t += step) {
            const float dx = rng.Next();
            const float dz = rng.Next();
            const float size = rng.Next();
            const Vec2 p = from + way * (t / length) + Vec2(dx - 0.5f, dz - 0.5f) * 12.0f, at = slot.ToW(p.x, p.y);
            const float r = std::min(width * MapSlot::S * (size * 0.5f + 0.75f), -0.25f - coast.All(at.x, at.y));
            if (r <= 0.5f) continue;
            const float turn = rng.Next();
            const float alpha = strength * (rng.Next() * 0.4f + 0.8f);
            if (!InWater(p.x, p.y))
                into.Decal({at.x, 0.08f, at.y}, r, turn * M3::TAU, MapGeo::L(black, MapGeo::B(alpha)));
        }
    }
}

}  // namespace vantorel
