#include "Runtime/Map/MapLook.h"

#include <array>
#include <cmath>
#include <initializer_list>

#include "Runtime/Map/MapBatch.h"
#include "Runtime/Map/MapRng.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {

namespace {

// --- The black of scorch marks --------------------------------------------------------------------------------------

constexpr int SIDE = 128;
constexpr float MIDDLE = SIDE / 2;

struct ScorchPainter {
    std::vector<float> alpha = std::vector<float>(SIDE * SIDE);
    MapRng rng{77};

    // `cover` says how much a place gets, by its distance from the middle.
    template <class Cover>
    void Spot(const Vec2& middle, Cover&& cover) {
        for (int y = 0; y < SIDE; y++)
            for (int x = 0; x < SIDE; x++) {
                float& a = alpha[static_cast<size_t>(y * SIDE + x)];
                const float more =
                    cover(M3::Hypot(static_cast<float>(x) + 0.5f - middle.x, static_cast<float>(y) + 0.5f - middle.y));
                a = (1 - more) * a + more;
            }
    }

    void Blob() {
        const float x = MIDDLE + 40 * (rng.Next() - 0.5f);
        const float y = MIDDLE + 40 * (rng.Next() - 0.5f);
        const float r = 16 + 26 * rng.Next();
        Spot({x, y}, [r](float away) {
            const float f = away / r;
            return f >= 1 ? 0 : f < 0.6f ? 0.4f - 0.22f * (f / 0.6f) : 0.18f * (1 - (f - 0.6f) / 0.4f);
        });
    }

    void Speck() {
        const float angle = M3::TAU * rng.Next();
        const float away = 44 * std::pow(rng.Next(), 0.7f);
        const float r = 1.2f + 3.2f * rng.Next();
        const float opaque = (1 - away / 48) / 2;
        Spot({MIDDLE + std::cos(angle) * away, MIDDLE + std::sin(angle) * away},
             [=](float d) { return opaque * std::clamp(r - d + 0.5f, 0.0f, 1.0f); });
    }
};

TextureRef ScorchTex() {
    ScorchPainter painter;
    for (int i = 0; i < 16; i++) painter.Blob();
    for (int i = 0; i < 90; i++) painter.Speck();
    std::vector<uint8_t> pixels;
    for (float a : painter.alpha) pixels.insert(pixels.end(), {255, 255, 255, MapGeo::B(a)});
    TextureRef texture = Texture::Make("map scorch", SIDE, SIDE, {TextureFormat::Rgba8, true}, std::move(pixels));
    texture->wrap = TextureWrap::Clamp;
    return texture;
}

// --- Materials ------------------------------------------------------------------------------------------------------

MaterialRef Make(const char* shader, const char* name, std::initializer_list<const char*> keywords = {}) {
    MaterialRef material = Material::Make(Mats::Find(shader), name);
    for (const char* keyword : keywords) material->Keyword(keyword);
    return material;
}

MapLook::Materials MakeAll() {
    MapLook::Materials m;
    m.solid = Make("Vantorel/MapLit", "map solid");
    m.terrain = Make("Vantorel/MapLit", "map terrain", {"_SMOOTH"});
    m.wreck = Make("Vantorel/MapLit", "map wreck", {"_WRECK"});
    m.wreck->Set("_WreckT", -100);

    m.smoke = Make("Vantorel/MapLit", "map smoke", {"_SMOOTH", "_SOFT"});
    m.smoke->queue = 3000;
    m.smoke->Set("_Emis", Col::V4(Col::Hex("#4f4b46"), 1));
    m.smoke->Set("_Alpha", 0.55f);
    m.smoke->Set("_Src", 5);
    m.smoke->Set("_Dst", 10);
    m.smoke->Set("_ZWrite", 0.0f);
    m.dust = std::make_shared<Material>(*m.smoke);
    m.dust->name = "map dust";
    m.dust->queue = 3001;
    m.dust->Set("_Emis", Col::V4(Col::Hex("#2e2a25"), 1));
    m.dust->Set("_Alpha", 0.62f);
    m.dust->Set("_Before", 2);

    m.glow = Make("Vantorel/Unlit", "map glow", {"_VCOLOR", "_FOG"});
    m.glow->queue = 2000;
    m.glow->Set("_Src", 1);
    m.glow->Set("_Dst", 0.0f);
    m.glow->Set("_ZWrite", 1);
    m.glow->Set("_Cull", 2);
    m.scorch = Make("Vantorel/Unlit", "map scorch", {"_VCOLOR", "_TEX", "_FOG"});
    m.scorch->queue = 2500;
    m.scorch->Set("_MainTex", ScorchTex());
    m.lane = Make("Vantorel/Unlit", "map sea route", {"_VCOLOR", "_FOG"});
    m.lane->queue = 2600;

    m.sea = Make("Vantorel/MapSea", "map sea");
    for (const MaterialRef& noisy : {m.smoke, m.dust, m.sea}) noisy->Set("_VantNoise", Look::Noise());
    return m;
}

}  // namespace

const MapLook::Materials& MapLook::Mat() {
    static const Materials all = MakeAll();
    return all;
}

const TodState& MapLook::Day() {
    static const TodState day{.label = "Map",
                              .top = Col::Hex("#8fb6cc"),
                              .hor = Col::Hex("#dbe8ea"),
                              .sunC = Col::Hex("#fff2dc"),
                              .sunL = Col::Hex("#fff2dc"),
                              .hemiS = Col::Hex("#eaf3ff"),
                              .hemiG = Col::Hex("#5e6650"),
                              .fog = Col::Hex("#cfe0e6"),
                              .deep = Col::Hex("#1f5f74"),
                              .cloud = Col::Hex("#ffffff"),
                              .dust = Col::Hex("#ffffff"),
                              .ground = Col::Hex("#8a8a7a"),
                              .sun = Normalized({0.389f, 0.834f, 0.389f}),
                              .sunI = 2.4f,
                              .hemiI = 1.05f,
                              .near = 260,
                              .far = 700,
                              .exp = 1};
    return day;
}

// --- The sea --------------------------------------------------------------------------------------------------------

const MeshRef& MapLook::SeaMesh() {
    static const MeshRef mesh = [] {
        const MapIsle &first = MapWorld::Isles().front(), &last = MapWorld::Isles().back();
        constexpr float Y = -0.8f;
        const float x0 = MapIsle::X(last.u0 + last.width) - 800, x1 = MapIsle::X(first.u0) + 800;
        MeshRef sea = Mesh::Make("map sea");
        sea->SetPositions(std::array<Vec3, 4>{Vec3(x0, Y, -486), {x1, Y, -486}, {x1, Y, 464}, {x0, Y, 464}});
        sea->SetIndices(std::array<uint32_t, 6>{0, 2, 1, 0, 3, 2});
        sea->RecalculateBounds();
        return sea;
    }();
    return mesh;
}

const MeshRef& MapLook::LaneMesh() {
    static const MeshRef mesh = [] {
        MapBatch batch;
        const std::vector<MapIsle>& isles = MapWorld::Isles();
        for (size_t i = 1; i < isles.size(); i++) {
            const MapIsle &a = isles[i - 1], &b = isles[i];
            const Vec2 from(MapIsle::X(a.u0 + a.width + 10), a.south + 4);
            const Vec2 to(MapIsle::X(b.u0 - 10), b.slots[0].Quay() + 2);
            const Vec2 bend = (from + to) / 2.0f + Vec2(0, 22);
            auto along = [&](float t) { return from * ((1 - t) * (1 - t)) + bend * (2 * t * (1 - t)) + to * (t * t); };
            for (int dash = 0; dash < 16; dash++) {
                const auto j = static_cast<float>(dash);
                const Vec2 p = along((j + 0.25f) / 16), q = along((j + 0.6f) / 16), middle = (p + q) / 2.0f;
                batch.Add(MapShapes::Plate, {middle.x, -0.55f, middle.y}, {0.5f, 0.05f, glm::distance(p, q)},
                          MapGeo::L("#f4eee4", 204), std::atan2(q.x - p.x, q.y - p.y));
            }
        }
        return batch.ToMesh("map sea route");
    }();
    return mesh;
}

}  // namespace vantorel
