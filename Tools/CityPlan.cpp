// Draws cities from above, 2 pixels a metre, water up: what stands where, by family (hue) and height (shadow), with
// roads and their graph, lots, fields, trees, the terrain rim, the playable bounds and the outlines of landmarks.
//
//     tool_cityplan FOLDER [CITY...]      a city is its number or key, or "endless." and the key of a region
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>
#include <vector>

#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"

using namespace vantorel;

namespace {

Area Around(float cx, float cz, float w, float d) { return {cx - w / 2, cz - d / 2, cx + w / 2, cz + d / 2}; }

// A picture with a height for every pixel, from which the light is worked out at the end.
class Plan {
public:
    Plan(const City& city, const Area& view);

    template <class CityOrTile>
    void DrawGround(const CityOrTile& c);
    void DrawNetwork();
    template <class CityOrTile>
    void DrawBuilt(const CityOrTile& c);
    Image Finish();

private:
    static constexpr float SCALE = 2;

    const City& city;
    CityTheme theme;
    Area view;
    int width, depth;
    std::vector<Color> colors;
    std::vector<float> heights;
    std::vector<Area> outlines;  // of landmarks

    template <class Paint>
    void Visit(const Area& a, Paint paint) {
        int x0 = std::max(0, static_cast<int>((a.x0 - view.x0) * SCALE));
        int x1 = std::min(width, static_cast<int>((a.x1 - view.x0) * SCALE));
        int z0 = std::max(0, static_cast<int>((a.z0 - view.z0) * SCALE));
        int z1 = std::min(depth, static_cast<int>((a.z1 - view.z0) * SCALE));
        for (int z = z0; z < z1; z++)
            for (int x = x0; x < x1; x++)
                paint(x + z * width, view.x0 + (x + 0.5f) / SCALE, view.z0 + (z + 0.5f) / SCALE);
    }
    void Fill(const Area& a, const Color& color) {
        Visit(a, [&](int i, float, float) { colors[i] = color; });
    }
    void Raise(const Area& a, const Color& color, float height) {
        Visit(a, [&](int i, float, float) {
            if (heights[i] > height) return;
            colors[i] = color;
            heights[i] = height;
        });
    }
    void Line(const Vec3& a, const Vec3& b, float w, const Color& color) {
        Area box = {std::min(a.x, b.x) - w, std::min(a.z, b.z) - w, std::max(a.x, b.x) + w, std::max(a.z, b.z) + w};
        Visit(box, [&](int i, float x, float z) {
            if (WaterMap::SdSeg(x, z, {a.x, a.z}, {b.x, b.z}) <= w / 2) colors[i] = color;
        });
    }
    void Disc(float cx, float cz, float r, const Color& color) { Line({cx, 0, cz}, {cx, 0, cz}, 2 * r, color); }
    void Outline(const Area& a, const Color& color) {
        float w = 1.5f / SCALE;
        for (const Area& edge : {Area{a.x0, a.z0, a.x1, a.z0 + w}, Area{a.x0, a.z1 - w, a.x1, a.z1},
                                 Area{a.x0, a.z0, a.x0 + w, a.z1}, Area{a.x1 - w, a.z0, a.x1, a.z1}})
            Fill(edge, color);
    }
};

Plan::Plan(const City& city, const Area& view)
    : city(city),
      view(view),
      width(static_cast<int>((view.x1 - view.x0) * SCALE)),
      depth(static_cast<int>((view.z1 - view.z0) * SCALE)),
      colors(width * depth),
      heights(width * depth) {
    if (city.def.theme) theme = *city.def.theme;
    const Color land = Col::Hex(theme.land), sand = Col::Hex("#e3d3a4"), asphalt = Col::Hex(theme.asphalt);
    const Color water = Col::Hex(theme.water.empty() ? "#2d6f8f" : theme.water);
    bool paved = city.def.layout == Layout::Grid;
    Visit(view, [&](int i, float x, float z) {
        float shore = city.water ? city.water->Shore(x, z) : z - (city.def.beach ? W::SHORE + W::BEACH_WL : W::SHORE);
        float ground = city.water ? City::LAGOON_RIM_BASE : W::GroundYFor(city.def.beach, x, z);
        heights[i] = city.RimY(x, z);
        bool wet = shore > 0 && ground + heights[i] < WaterMap::SURFACE;
        bool beach = city.def.beach && z > W::SHORE - W::BEACH_IN;
        bool street = paved && (city.def.endless || (std::abs(x) < 144 && z > -144 && z < W::SHORE));
        colors[i] = wet      ? Col::Mul(water, 1 - 0.4f * std::min(1.0f, shore / 40))
                    : street ? asphalt
                    : beach  ? sand
                             : land;
    });
}

template <class CityOrTile>
void Plan::DrawGround(const CityOrTile& c) {
    const std::string* const slabColors[] = {&theme.walk, &theme.park, &theme.plaza};
    for (const Slab& s : c.slabs) Fill(Around(s.cx, s.cz, s.w, s.d), Col::Hex(*slabColors[s.type]));
    for (const Vec4& lot : c.lotSurfaces) Fill(Around(lot.x, lot.y, lot.z, lot.w), Col::Hex(theme.lot));
    for (const LotLine& line : c.lotLines) Fill(Around(line.x, line.z, 0.5f, line.d), Col::Hex(theme.dash));
    for (const City::ParkCar& car : c.parkCars) Fill(Around(car.x, car.z, 1.9f, 4.4f), Col::Hex("#d0453a"));
}

void Plan::DrawNetwork() {
    auto dry = [this](float x, float z) { return !city.water || !city.water->InWater(x, z); };
    for (const Vec4& track : city.tracks)
        if (dry(track.x, track.y)) Fill(Around(track.x, track.y, track.z, track.w), city.trackCol);
    for (const City::Field& f : city.fields) {
        Fill(Around(f.cx, f.cz, f.w, f.d), f.col);
        for (int row = 0; row < f.rows; row++) {
            float at = (row + 0.5f) / f.rows - 0.5f;
            Fill(f.rowsAlongX ? Around(f.cx, f.cz + at * f.d, f.w, f.rowW) : Around(f.cx + at * f.w, f.cz, f.rowW, f.d),
                 f.rowCol);
        }
    }
    for (const City::Lane& lane : city.lanes) {
        if (lane.canal || (city.def.canals && city.def.canals->avenue)) continue;
        for (size_t i = 1; i < lane.pts.size(); i++)
            if (dry(lane.pts[i].x, lane.pts[i].z)) Line(lane.pts[i - 1], lane.pts[i], lane.w, Col::Hex(theme.asphalt));
    }
    for (const Vec3& green : city.greens) Disc(green.x, green.y, 17, Col::Hex(theme.park));
    for (const Plaza& p : city.plazas) Disc(p.cx, p.cz, 4, Col::Hex("#ffffff"));
    if (!city.net) return;
    const Color way = Col::Hex("#ffffff"), gate = Col::Hex("#ff30c0");
    for (int i = 0; i < city.net->Count(); i++) {
        const Vec3& node = (*city.net)[i];
        for (int other : city.net->links[i]) Line(node, (*city.net)[other], 0.8f, way);
        if (city.net->rim[i]) Disc(node.x, node.z, 2.5f, gate);
    }
}

template <class CityOrTile>
void Plan::DrawBuilt(const CityOrTile& c) {
    const Color crown = Col::Hex(theme.crowns.empty() ? "#4f8a3a" : theme.crowns[0]);
    for (const Tree& t : c.trees) Raise(Around(t.x, t.z, 3 * t.s, 3 * t.s), crown, t.y + 6 * t.s);
    std::vector<const Chunk*> chunks(c.chunks.begin(), c.chunks.end());
    std::ranges::stable_sort(chunks, {}, [](const Chunk* k) { return k->home.y + k->hy; });
    for (const Chunk* k : chunks) {
        float hue = 0.618f * static_cast<float>(k->Fam());
        Color color = k->tinted ? k->tint : Col::FromHSL(hue, 0.55f, 0.4f);
        Area a = Around(k->home.x, k->home.z, 2 * k->hx, 2 * k->hz);
        Raise(a, Col::Mul(color, 0.6f), k->home.y + k->hy);
        Raise({a.x0 + 0.5f, a.z0 + 0.5f, a.x1 - 0.5f, a.z1 - 0.5f}, color, k->home.y + k->hy);
    }
    for (const Building* b : c.landmarks) outlines.push_back(Around(b->x, b->z, b->w, b->d));
}

// The sun stands low in the upper left.
Image Plan::Finish() {
    Image image(width, depth);
    for (int z = 0; z < depth; z++) {
        for (int x = 0; x < width; x++) {
            float h = heights[x + z * width], light = 1;
            for (int step = 1; step < 160 && x - step >= 0 && z + step < depth; step++) {
                if (heights[x - step + (z + step) * width] <= h + step * 0.9f / SCALE + 0.2f) continue;
                light = 0.45f;
                break;
            }
            if (x > 0 && z + 1 < depth)
                light *= std::clamp(1 + 0.25f * (h - heights[x - 1 + (z + 1) * width]), 0.75f, 1.25f);
            colors[x + z * width] = Col::Mul(colors[x + z * width], light);
        }
    }
    for (const Area& a : outlines) Outline(a, Col::Hex("#ff2020"));
    Outline({city.bx0, city.bz0, city.bx1, city.bz1}, Col::Hex("#ffe040"));
    auto byte = [](float v) { return static_cast<uint8_t>(std::clamp(EncodeSrgb(v), 0.0f, 1.0f) * 255 + 0.5f); };
    for (int z = 0; z < depth; z++) {
        for (int x = 0; x < width; x++) {
            const Color& c = colors[x + z * width];
            image.Set(x, z, {byte(c.r), byte(c.g), byte(c.b), 255});
        }
    }
    return image;
}

Image DrawCity(const CityDef& def) {
    City city(def);
    R::Seed(def.seed);
    city.Generate();
    Area view = {city.bx0 - 60, city.bz0 - 60, city.bx1 + 60, city.bz1 + 20};
    for (const Building* b : city.landmarks) view.z1 = std::max(view.z1, b->z + b->d / 2 + 10);
    if (def.endless) {
        for (int tz = -1; tz <= 0; tz++)
            for (int tx = -1; tx <= 1; tx++) city.AddTile(city.MakeTile(tx, tz));
        view = {-1.5f * City::TILE, -1.5f * City::TILE, 1.5f * City::TILE, 200};
    }
    Plan plan(city, view);
    plan.DrawGround(city);
    for (const auto& tile : city.tiles) plan.DrawGround(*tile);
    plan.DrawNetwork();
    plan.DrawBuilt(city);
    for (const auto& tile : city.tiles) plan.DrawBuilt(*tile);
    return plan.Finish();
}

std::optional<CityDef> Find(const std::string& name) {
    for (int region = 0; region < std::ssize(City::Regions()); region++)
        if (name == "endless." + City::Regions()[region].key) return City::Endless(7, region);
    for (int i = 0; i < std::ssize(City::Cities()); i++)
        if (name == std::to_string(i) || name == City::Cities()[i].key) return City::Cities()[i];
    return std::nullopt;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2 || *argv[1] == '-') {
        std::fprintf(stderr, "usage: tool_cityplan FOLDER [CITY...]\n");
        return 2;
    }
    std::vector<std::string> names(argv + 2, argv + argc);
    if (names.empty())
        for (const CityDef& def : City::Cities()) names.push_back(def.key);
    for (const std::string& name : names) {
        std::optional<CityDef> def = Find(name);
        if (!def) {
            std::fprintf(stderr, "no such city: %s\n", name.c_str());
            return 1;
        }
        std::filesystem::path file = std::filesystem::path(argv[1]) / (def->key + ".png");
        if (!Files::Write(file, DrawCity(*def).Png())) return 1;
        std::printf("%s\n", file.c_str());
    }
}
