// The land around a city and between the lanes of a village: fields, farms, orchards, woods and so on, one plot
// a cell, from a table per region. Everything here draws from R; the order of the draws is the countryside.
#include <algorithm>
#include <cmath>
#include <string_view>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"

namespace vantorel {
namespace {

struct RuralStyle {
    Fam house, barn;
    bool pitched;
};

RuralStyle StyleOf(std::string_view region) {
    if (region == "desert") return {Fam::Adobe, Fam::Adobe, false};
    if (region == "alpine") return {Fam::Chalet, Fam::Chalet, true};
    if (region == "bay") return {Fam::Painted, Fam::Painted, true};
    if (region == "lagoon") return {Fam::Isle, Fam::Palazzo, false};
    return {Fam::Res, Fam::Brick, true};
}

// A colour of the land, never quite the same twice.
Color PlotColor(const char* hex) {
    float a = R::Value();
    float b = R::Value();
    return Col::OffsetHSL(Col::Hex(hex), 0, 0.08f * a - 0.04f, 0.06f * b - 0.03f);
}

class PlotBuilder {
public:
    PlotBuilder(City& city, std::string_view region, const Area& r)
        : city(city),
          region(region),
          alpine(region == "alpine"),
          desert(region == "desert"),
          style(StyleOf(region)),
          x0(r.x0),
          z0(r.z0),
          x1(r.x1),
          z1(r.z1),
          inner{x0 + 1, z0 + 1, x1 - 1, z1 - 1} {}

    void Build(City::Plot plot);

private:
    City& city;
    std::string_view region;
    bool alpine, desert;
    RuralStyle style;
    float x0, z0, x1, z1;
    Area inner;

    static constexpr int AUTO_ROWS = -1;  // one row every 2.6 m
    void AddField(const Area& r, const Color& col, const Color& rowCol, float rowW, int rows);
    void AddBuilding(const Area& r, int levels, Fam fam, bool pitched);
    void ScatterTrees(int count, float margin, float size, float spread);

    void Field();
    void Farm();
    void Orchard();
    void Grove();
    void Irrigated();
    void Vineyard();
    void Pasture();
    void Paddy();
    void Suburb();
    void Greenhouse();
    void Meadow();
};

void PlotBuilder::Build(City::Plot plot) {
    switch (plot) {
        case City::Plot::Empty:
            break;
        case City::Plot::Field:
            Field();
            break;
        case City::Plot::Farm:
            Farm();
            break;
        case City::Plot::Orchard:
            Orchard();
            break;
        case City::Plot::Grove:
            Grove();
            break;
        case City::Plot::Irrigated:
            Irrigated();
            break;
        case City::Plot::Vineyard:
            Vineyard();
            break;
        case City::Plot::Pasture:
            Pasture();
            break;
        case City::Plot::Forest:
            ScatterTrees(34, 2, 0.9f, 0.55f);
            break;
        case City::Plot::Paddy:
            Paddy();
            break;
        case City::Plot::Suburb:
            Suburb();
            break;
        case City::Plot::Greenhouse:
            Greenhouse();
            break;
        case City::Plot::Meadow:
            Meadow();
            break;
    }
}

void PlotBuilder::AddField(const Area& r, const Color& col, const Color& rowCol, float rowW, int rows) {
    float w = r.x1 - r.x0, d = r.z1 - r.z0;
    bool alongX = R::Chance(0.5f);
    if (rows == AUTO_ROWS) rows = static_cast<int>(std::floor((alongX ? d : w) / 2.6f));
    city.fields.push_back({(r.x0 + r.x1) / 2, (r.z0 + r.z1) / 2, w, d, col, rowCol, rows, alongX, rowW});
}

void PlotBuilder::AddBuilding(const Area& r, int levels, Fam fam, bool pitched) {
    Building* b = city.MakePlain(r.x0, r.z0, r.x1, r.z1, levels, fam);
    b->rural = true;
    b->pitched = pitched;
}

void PlotBuilder::ScatterTrees(int count, float margin, float size, float spread) {
    for (int i = 0; i < count; i++) {
        float x = R::Range(x0 + margin, x1 - margin);
        float z = R::Range(z0 + margin, z1 - margin);
        float s = size + spread * R::Value();
        city.AddTree(x, z, s);
    }
}

void PlotBuilder::Field() {
    Color col = PlotColor(alpine ? R::Pick({"#b9c7b3", "#c4cdb9", "#aebca8"})
                                 : R::Pick({"#b9a94f", "#8fae4f", "#c4b56a", "#7f9f45"}));
    AddField(inner, col, Col::Mul(col, 0.82f), 0.9f, AUTO_ROWS);
}

// The yard with house, silo and barn lies along the low-z edge, the field behind it.
void PlotBuilder::Farm() {
    bool flip = R::Chance(0.5f);
    int levels = R::Int(2) + 1;
    float x = flip ? x1 - 12 : x0 + 1;
    AddBuilding({x, z0 + 2, x + 11, z0 + 10}, levels, style.house, style.pitched);
    if (region != "desert" && region != "lagoon" && R::Chance(0.7f)) {
        x = flip ? x1 - 7 : x0 + 2;
        AddBuilding({x, z0 + 13, x + 5, z0 + 18}, 3, Fam::Civil, false);
    }
    x = flip ? x0 + 1 : x1 - 15;
    AddBuilding({x, z0 + 2, x + 14, z0 + 13}, 2, style.barn, style.pitched);
    Color col = PlotColor(alpine ? "#b4c2ad" : desert ? "#8fae4f" : "#b9a94f");
    Color rowCol = PlotColor(alpine ? "#dde4df" : "#7f9f45");
    AddField({x0 + 1, z0 + 21, x1 - 1, z1 - 1}, col, rowCol, 0.9f, AUTO_ROWS);
    float s = R::Value();
    city.AddTree(flip ? x1 - 2 : x0 + 2, z0 + 13, 0.8f + 0.25f * s);
}

void PlotBuilder::Orchard() {
    Color col = PlotColor("#8fb05a");
    Color rowCol = PlotColor("#86a856");
    AddField(inner, col, rowCol, 0.4f, 0);
    for (float x = x0 + 4; x < x1 - 2; x += 6.5f) {
        for (float z = z0 + 4; z < z1 - 2; z += 6.5f) {
            float a = R::Value();
            float b = R::Value();
            float c = R::Value();
            city.AddTree(x + a - 0.5f, z + b - 0.5f, 0.6f + 0.18f * c);
        }
    }
}

void PlotBuilder::Grove() {
    Color col = PlotColor("#a7a45a");
    Color rowCol = PlotColor("#9a9a52");
    AddField(inner, col, rowCol, 0.4f, 0);
    ScatterTrees(14, 3, 0.8f, 0.35f);
}

void PlotBuilder::Irrigated() {
    bool ditchLow = R::Chance(0.5f);
    Color col = PlotColor("#7fa34a");
    Color rowCol = PlotColor("#5f8a3a");
    AddField({x0 + (ditchLow ? 4 : 1), z0 + 1, x1 - (ditchLow ? 1 : 4), z1 - 1}, col, rowCol, 1.1f, AUTO_ROWS);
    City::Field ditch;
    ditch.cx = ditchLow ? x0 + 2 : x1 - 2;
    ditch.cz = (z0 + z1) / 2;
    ditch.w = 2;
    ditch.d = z1 - z0 - 2;
    ditch.col = Col::Hex("#3f8f9a");
    ditch.flooded = true;
    city.fields.push_back(ditch);
}

void PlotBuilder::Vineyard() {
    Color col = PlotColor("#9a8a5a");
    Color rowCol = PlotColor("#4f6f35");
    AddField(inner, col, rowCol, 1.3f, AUTO_ROWS);
}

void PlotBuilder::Pasture() {
    Color col = PlotColor(alpine ? "#a9bb9f" : "#8fb46a");
    Color rowCol = PlotColor(alpine ? "#dfe6e2" : "#86aa60");
    AddField(inner, col, rowCol, 0.6f, 4);
    ScatterTrees(3, 3, 0.8f, 0.3f);
}

void PlotBuilder::Paddy() {
    float hw = (x1 - x0 - 3) / 2, hd = (z1 - z0 - 3) / 2;
    for (int ix = 0; ix < 2; ix++) {
        for (int iz = 0; iz < 2; iz++) {
            Color col = PlotColor("#7fae9a");
            Color rowCol = PlotColor("#9cc27a");
            bool alongX = R::Chance(0.5f);
            city.fields.push_back({x0 + 1 + hw / 2 + (hw + 1) * ix, z0 + 1 + hd / 2 + (hd + 1) * iz, hw, hd, col,
                                   rowCol, 5, alongX, 0.6f, true});
        }
    }
}

void PlotBuilder::Suburb() {
    Color lawn = PlotColor("#86a85a");
    Color rowCol = PlotColor("#7ea052");
    AddField(inner, lawn, rowCol, 0.3f, 0);
    for (int ix = 0; ix < 2; ix++) {
        for (int iz = 0; iz < 2; iz++) {
            if (R::Chance(0.15f)) continue;
            int levels = R::Int(2) + 1;
            Fam fam = R::Chance(0.3f) ? Fam::Neon : Fam::Res;
            float x = x0 + 3 + ix * (x1 - x0) / 2, z = z0 + 3 + iz * (z1 - z0) / 2;
            AddBuilding({x, z, x + 9, z + 8}, levels, fam, false);
            float s = R::Value();
            city.AddTree(x + 11, z + 3, 0.6f + 0.2f * s);
        }
    }
}

void PlotBuilder::Greenhouse() {
    for (float z = z0 + 2; z + 6 < z1; z += 9) AddBuilding({x0 + 2, z, x1 - 2, z + 6}, 1, Fam::Curtain, false);
}

void PlotBuilder::Meadow() {
    Color col = PlotColor(alpine   ? R::Pick({"#dfe6e9", "#d5dde0"})
                          : desert ? R::Pick({"#c9b47a", "#bfae70"})
                                   : R::Pick({"#8fb46a", "#86ac5f", "#9aba70"}));
    AddField(inner, col, Col::Lin(1, 1, 1), 0, 0);
    if (R::Chance(0.5f)) ScatterTrees(1, 4, 0.8f, 0.4f);
}

bool Overlaps(const Area& r, float x0, float z0, float x1, float z1) {
    return r.x0 < x1 && r.x1 > x0 && r.z0 < z1 && r.z1 > z0;
}

// One cell of the land around a grid city: the block cell (i, j) of the street grid carried on outward.
void FillCell(City& city, std::string_view region, int i, int j) {
    Area r = {W::ROADS[0] + 6 + W::PITCH * i, W::ROADS[0] + 6 + W::PITCH * j, 0, 0};
    r.x1 = r.x0 + W::BLOCK;
    r.z1 = r.z0 + W::BLOCK;
    if (i == -1) r.x1 = std::min(r.x1, -154.0f);
    if (i == W::NB) r.x0 = std::max(r.x0, 154.0f);
    if (j == -1) r.z1 = std::min(r.z1, -154.0f);
    if (r.x1 - r.x0 < 12 || r.z1 - r.z0 < 12) return;

    if (city.water && (city.water->island || city.water->InWater((r.x0 + r.x1) / 2, (r.z0 + r.z1) / 2))) {
        if (R::Chance(0.4f)) return;
        r.x0 += 1 + 5 * R::Value();
        r.z0 += 1 + 5 * R::Value();
        r.x1 -= 1 + 5 * R::Value();
        r.z1 -= 1 + 5 * R::Value();
    }
    for (const Building* b : city.landmarks)
        if (Overlaps(r, b->x - b->w / 2 - 8, b->z - b->d / 2 - 8, b->x + b->w / 2 + 8, b->z + b->d / 2 + 8)) return;

    using Plot = City::Plot;
    bool edge = city.def.farmland == Farmland::Edge;
    bool underVia = !city.viaSpans.empty() && r.z0 < -161 && r.z1 > -187;
    bool keepLow = underVia || City::NearSearchlight(r, 10);
    float u = R::Value();
    Plot plot = edge ? City::PickEdge(region, u) : City::PickPlot(region, u);
    bool big = plot == Plot::Farm || plot == Plot::Suburb || plot == Plot::Greenhouse;
    bool wooded = plot == Plot::Orchard || plot == Plot::Grove || plot == Plot::Forest;
    bool narrow = r.x1 - r.x0 < 30 || r.z1 - r.z0 < 30;
    if ((big && narrow) || ((big || wooded) && keepLow))
        plot = edge ? Plot::Meadow : region == "neon" ? Plot::Paddy : region == "alpine" ? Plot::Pasture : Plot::Field;
    city.MakePlot(plot, region, r);
}

}  // namespace

City::Plot City::PickPlot(std::string_view region, float u) {
    if (region == "desert")
        return u < 0.35f ? Plot::Grove : u < 0.65f ? Plot::Irrigated : u < 0.85f ? Plot::Farm : Plot::Empty;
    if (region == "alpine")
        return u < 0.3f ? Plot::Pasture : u < 0.55f ? Plot::Farm : u < 0.85f ? Plot::Forest : Plot::Empty;
    if (region == "bay")
        return u < 0.4f    ? Plot::Vineyard
               : u < 0.6f  ? Plot::Farm
               : u < 0.75f ? Plot::Field
               : u < 0.85f ? Plot::Orchard
                           : Plot::Empty;
    if (region == "neon")
        return u < 0.35f ? Plot::Paddy : u < 0.7f ? Plot::Suburb : u < 0.85f ? Plot::Greenhouse : Plot::Empty;
    if (region == "lagoon")
        return u < 0.3f    ? Plot::Field
               : u < 0.48f ? Plot::Vineyard
               : u < 0.66f ? Plot::Farm
               : u < 0.78f ? Plot::Orchard
                           : Plot::Empty;
    return u < 0.4f ? Plot::Field : u < 0.65f ? Plot::Farm : u < 0.8f ? Plot::Orchard : Plot::Empty;
}

City::Plot City::PickEdge(std::string_view region, float u) {
    if (region == "desert") return u < 0.45f ? Plot::Grove : u < 0.6f ? Plot::Meadow : Plot::Empty;
    const Plot open = u < 0.75f ? Plot::Meadow : Plot::Empty;
    if (region == "alpine") return u < 0.5f ? Plot::Forest : open;
    if (region == "neon") return u < 0.35f ? Plot::Forest : u < 0.55f ? Plot::Grove : open;
    return u < 0.3f ? Plot::Forest : u < 0.5f ? Plot::Orchard : open;
}

void City::MakePlot(Plot plot, std::string_view region, const Area& r) { PlotBuilder(*this, region, r).Build(plot); }

void City::GenerateCountryside() {
    std::string_view region = RegionKey();
    trackCol = Col::Hex(region == "desert"   ? "#c9ab72"
                        : region == "alpine" ? "#d9dde2"
                        : region == "neon"   ? "#8f8a6e"
                                             : "#a88d62");
    for (float road : W::ROADS) tracks.push_back({road, -192, 4.5f, 76});
    for (float side : {-1.0f, 1.0f}) {
        for (float road : W::ROADS) tracks.push_back({192 * side, road, 76, 4.5f});
        tracks.push_back({184 * side, -46, 4.5f, 368});
    }
    tracks.push_back({0, -184, 460, 4.5f});

    for (int i = -RING; i < W::NB + RING; i++) {
        for (int j = -RING; j < W::NB; j++) {
            if (i >= 0 && i < W::NB && j >= 0) continue;
            FillCell(*this, region, i, j);
        }
    }
    bx0 = std::min(bx0, -236.0f);
    bx1 = std::max(bx1, 236.0f);
    bz0 = std::min(bz0, -236.0f);
}

}  // namespace vantorel
