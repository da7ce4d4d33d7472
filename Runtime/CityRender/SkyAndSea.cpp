#include "Runtime/CityRender/SkyAndSea.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include <glm/gtc/packing.hpp>

#include "Engine/Clock.h"
#include "Engine/MeshRenderer.h"
#include "Engine/RenderSettings.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/Themes.h"
#include "Runtime/City/WaterMap.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Render/Tod.h"

namespace vantorel {
namespace {

constexpr float GRID_X = 7.5f,
                GRID_Z = 10;  // metres between the water's vertices; where the processor draws, twice that
constexpr float EDGE = 4000;  // how far its outermost ones stand off, so that no end is ever seen
constexpr float HULL_Z = 161.6f;
constexpr float SEA = 0.5f;
constexpr float SOFT = 12;  // metres by which the shader swells a cloud's lumps

// Direction, steepness, length.
constexpr std::array<Vec4, 4> WAVES = {
    {{1, 0.3f, 0.22f, 66}, {-0.4f, 1, 0.18f, 39}, {0.7f, -0.8f, 0.14f, 21}, {-0.9f, -0.2f, 0.1f, 12.6f}}};

Node& Show(const char* name, Node* parent, const MeshRef& mesh, const MaterialRef& material) {
    Node& node = Node::Make(name, parent);
    MeshRenderer& renderer = node.Add<MeshRenderer>(mesh, material);
    renderer.shadows = ShadowMode::Off;
    return node;
}

// A level grid with its columns and rows at the given places.
Geo Grid(const std::vector<float>& xs, const std::vector<float>& zs) {
    Geo grid;
    for (float z : zs)
        for (float x : xs) grid.pos.push_back({x, 0, z});
    const int columns = static_cast<int>(xs.size()), rows = static_cast<int>(zs.size());
    for (int j = 0; j + 1 < rows; j++)
        for (int k = 0; k + 1 < columns; k++) {
            const int a = j * columns + k, b = a + columns;
            grid.idx.insert(grid.idx.end(), {a, b, a + 1, a + 1, b, b + 1});
        }
    return grid;
}

std::vector<float> Lines(int count, float first, float step) {
    std::vector<float> at(count);
    for (int i = 0; i < count; i++) at[i] = first + step * static_cast<float>(i);
    return at;
}

int Coarseness() { return RenderSettings::ProcessorDraws() ? 2 : 1; }

// In front of a city on the open sea. Its rows crowd toward the shore, where they begin: no water shows through sunken
// ground.
Geo OpenSea() {
    const int coarse = Coarseness(), rows = 110 / coarse;
    std::vector<float> xs = Lines(240 / coarse + 1, -900, GRID_X * coarse), zs(rows + 1);
    for (int j = 0; j <= rows; j++) zs[j] = 157 + 803 * std::pow(static_cast<float>(j) / rows, 1.8f);
    xs.front() = -EDGE;
    xs.back() = zs.back() = EDGE;
    return Grid(xs, zs);
}

// Under a whole city with canals.
Geo WaterAllAround() {
    const int coarse = Coarseness();
    std::vector<float> xs = Lines(200 / coarse + 1, -750, GRID_X * coarse);
    std::vector<float> zs = Lines(186 / coarse + 1, -900, GRID_Z * coarse);
    xs.front() = zs.front() = -EDGE;
    xs.back() = zs.back() = EDGE;
    return Grid(xs, zs);
}

// The water map for the shader: metres from the shore.
TextureRef MaskTexture(const WaterMap& map) {
    std::vector<uint8_t> bytes(map.sdf.size() * 2);
    for (size_t i = 0; i < map.sdf.size(); i++) {
        uint16_t half = glm::packHalf1x16(map.sdf[i]);
        bytes[2 * i] = static_cast<uint8_t>(half);
        bytes[2 * i + 1] = static_cast<uint8_t>(half >> 8);
    }
    TextureRef mask =
        Texture::Make("waterMask", WaterMap::S, WaterMap::S, {.format = TextureFormat::R16F}, std::move(bytes));
    mask->wrap = TextureWrap::Clamp;
    return mask;
}

}  // namespace

SkyAndSea::SkyAndSea(const City& city, Node* parent) : city(city) {
    skyMat = Material::Make(Mats::Find("Vantorel/Sky"), "sky");
    sky = &Show("Sky", parent, Mats::Mesh("sky", [] { return Shapes::Sphere(1000, 32, 16); }), skyMat);
    MakeWater(parent);
    MakeClouds(parent);
}

void SkyAndSea::MakeWater(Node* parent) {
    const WaterMap* map = city.water.get();
    water = Material::Make(Mats::Find("Vantorel/Water"), "water");
    std::array<Vec4, 4> waves = WAVES;
    for (Vec4& wave : waves) {
        float length = M3::Hypot(wave.x, wave.y);
        wave.x /= length;
        wave.y /= length;
    }
    water->Set("_WWaves", waves);
    water->Set("_WSea", SEA);
    water->Set("_WShore", W::Beach ? W::WaterZ() : map && map->periodic ? W::SHORE : HULL_Z);
    water->Set("_WFoam", map ? 0.16f : 1.0f);
    water->Set("_WMode", !map ? 0.0f : map->periodic ? 2.0f : 1.0f);
    if (map && map->periodic) {
        water->Set("_WGrid", Vec4(map->pitch, map->offset, map->hw, 0));
    } else if (map) {
        constexpr float side = WaterMap::N * WaterMap::CELL;
        water->Set("_WMask", MaskTexture(*map));
        water->Set("_WMaskRect", Vec4(WaterMap::X0, WaterMap::Z0, 1 / side, 1 / side));
    }
    sea = &Node::Make("Water", parent);
    sea->SetLocalPosition({0, WaterMap::SURFACE, 0});
    constexpr float SQUARE = 300;
    for (const Geo& piece : (map ? WaterAllAround() : OpenSea()).Squares(SQUARE)) {
        MeshRef mesh = piece.ToMesh("water");
        mesh->RecalculateBounds();
        mesh->bounds.size.y = 8;  // for the waves
        Show("Piece", sea.Get(), mesh, water);
    }
}

void SkyAndSea::MakeClouds(Node* parent) {
    cloudMat = Material::Make(Mats::Find("Vantorel/Cloud"), "clouds");
    clouds = &Node::Make("Clouds", parent);
    const Geo ball = Shapes::Ico(1, 1);
    for (int cluster = 0; cluster < 18; cluster++) {
        Geo cloud;
        float cx = R::Range(-760, 760);
        float cz = R::Range(-820, 420);
        float cy = R::Range(170, 250);
        int n = 4 + static_cast<int>(R::Range(0, 5));
        float s = R::Range(16, 28);
        for (int j = 0; j < n; j++) {
            float size = s * R::Range(0.65f, 1.15f);
            float dx = R::Range(-5, 5);
            float dy = R::Range(-4, 7);
            float dz = R::Range(-0.4f * s, 0.4f * s);
            float rx = R::Range(0, 3);
            float ry = R::Range(0, 3);
            float lift = j > 0 && j < n - 1 ? 0.25f * s : 0;
            float along = static_cast<float>(j) - static_cast<float>(n) / 2;
            cloud.Merge(ball,
                        TRS({cx + 0.85f * s * along + dx, cy + dy + lift, cz + dz}, M3::EulerXYZ(rx, ry, 0),
                            {size, 0.72f * size, size}),
                        {1, 1, 1});
        }
        MeshRef mesh = cloud.ToMesh("cloud");
        mesh->RecalculateBounds();
        mesh->bounds.size += 2 * SOFT;
        Show("Cloud", clouds.Get(), mesh, cloudMat);
    }
}

void SkyAndSea::UpdateClouds(const Vec3& eye) {
    const TodState& look = Themes::Tint(Tod::Now(), city.def.theme.get());
    skyMat->Set("_Cloud", look.cloud);
    cloudMat->Set("_Color", look.cloud);
    if (sky) sky->SetPosition(eye);
    // They follow the camera a little slower than it moves, and drift.
    auto drift = static_cast<float>(60 * std::sin(Clock::GameTime / 90));
    if (clouds) clouds->SetPosition({0.9f * eye.x + drift, 0, 0.9f * eye.z});
}

void SkyAndSea::UpdateWater(const Vec3& eye, float dt) {
    // In whole steps: its vertices keep their places in the world, else the waves would swim.
    auto step = [](float x, float by) { return by * static_cast<float>(M3::RoundEven(x / by)); };
    const bool endless = city.water && city.water->periodic;
    if (sea) sea->SetPosition({step(eye.x, 2 * GRID_X), WaterMap::SURFACE, endless ? step(eye.z, 2 * GRID_Z) : 0});

    if (!city.water) {
        hullsT -= dt;
        if (hullsT <= 0) {
            hullsT = 1.5f;
            FindHulls(eye);
        }
    }
    bool near = waderSize > 0 && W::Shore(wader.x, wader.z) > -4;
    wade += ((near ? 1.0f : 0.0f) - wade) * M3::Damp(2, dt);
    water->Set("_WMon", Vec4(wader.x, waderSize, wader.z, 0));
    water->Set("_WWade", wade);

    const TodState& look = Themes::Tint(Tod::Now(), city.def.theme.get());
    const Color& deep = look.deep;
    float day = 1 - look.night;
    water->Set("_WDeep", Vec4(0.82f * deep.r, 0.82f * deep.g, 0.82f * deep.b, 1));
    water->Set("_WShallow",
               Vec4(std::min(1.0f, 1.6f * deep.r + 0.02f * day), std::min(1.0f, 2.2f * deep.g + 0.03f * day),
                    std::min(1.0f, 1.5f * deep.b + 0.02f * day), 1));
}

// The nearest buildings that stand in the open sea, for the waves to run out at.
void SkyAndSea::FindHulls(const Vec3& eye) {
    std::vector<std::pair<float, const Building*>> found;
    for (const Building* b : city.buildings) {
        if (b->leveled || b->z + b->d / 2 < HULL_Z) continue;
        float away = M3::Hypot(b->x - eye.x, b->z - eye.z);
        bool grounded = std::ranges::any_of(b->chunks, [](const Chunk* c) { return c->home.y - c->hy <= 2; });
        if (away < 700 && grounded) found.push_back({away, b});
    }
    std::ranges::stable_sort(found, {}, &std::pair<float, const Building*>::first);
    size_t count = std::min(found.size(), hulls.size());
    for (size_t i = 0; i < count; i++) {
        const Building& b = *found[i].second;
        hulls[i] = {b.x, b.z, b.w / 2, b.d / 2};
    }
    water->Set("_WObs", hulls);
    water->Set("_WObsN", static_cast<float>(count));
}

}  // namespace vantorel
