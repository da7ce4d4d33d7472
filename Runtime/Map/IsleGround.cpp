// The land of an isle: hills, coast, trees and the road through its towns.
#include <cmath>
#include <map>

#include "Runtime/App/Noise.h"
#include "Runtime/City/City.h"
#include "Runtime/Map/MapBatch.h"
#include "Runtime/Map/MapIsle.h"
#include "Runtime/Map/MapLook.h"
#include "Runtime/Map/MapRng.h"

namespace vantorel {

namespace {

constexpr float CELL = 0.9f;
constexpr float DEEP = 8.9f;  // ground below is never seen

class IsleBuilder {
public:
    explicit IsleBuilder(const MapIsle& isle)
        : isle(isle),
          theme(isle.slots[0].def->theme ? *isle.slots[0].def->theme : plain),
          x0(MapIsle::X(isle.u0 + isle.width) - 12),
          z0(isle.north - 8),
          width(isle.width + 24),
          depth(isle.south + 6 - z0) {}

    MapLook::IsleMeshes Build() {
        const std::string& key = City::Regions()[isle.r].key;
        return {.terrain = Terrain().ToMesh("map terrain " + key, true),
                .solid = Trees().ToMesh("map hills " + key),
                .flat = Roads().ToMesh("map roads " + key)};
    }

private:
    struct Place {
        float sea;   // units out to sea, negative on land
        float town;  // units to the nearest town
    };

    Place At(float x, float z) const {
        Place place{isle.coast.Land(x, z), 1e9f};
        for (const MapSlot& slot : isle.slots) place.town = std::min(place.town, MapGeo::SdBox(x, z, slot.box, 1.2f));
        return place;
    }

    // Flat around the towns and along the coast.
    float Hill(float x, float z, const Place& at) const {
        const float height = theme.snow ? 13 : theme.domes ? 3.5f : theme.neon ? 5 : 6;
        const auto r = static_cast<float>(isle.r);
        const float rolling = 0.5f + 0.35f * (std::sin(0.11f * x + r) * std::cos(0.13f * z - 2 * r) +
                                              0.5f * std::sin(0.23f * x + 0.19f * z + 3 * r));
        return height * M3::SmoothStep(1.5f, 9, at.town) * M3::SmoothStep(0, 3, -at.sea) * rolling;
    }

    bool Beach(float x, float z) const {
        for (const MapSlot& slot : isle.slots)
            if (slot.def->beach && std::abs(x - slot.box.x) < slot.box.z + 1.5f && z > slot.Quay() - 7 * MapSlot::S)
                return true;
        return false;
    }

    MapBatch Terrain() const {
        const Color land = Col::Hex(theme.land);
        const Color high = theme.snow ? Col::Hex("#f3f6f9") : theme.domes ? Col::Hex("#e2c992") : Col::Mul(land, 0.9f);
        const Color mid = Col::Lerp(high, land, 0.3f), stone = Col::Hex("#8f8a86");
        const MapColor quayC = MapGeo::S(theme.quay), sandC = MapGeo::S(theme.snow    ? "#b9b6b0"
                                                                        : theme.domes ? "#e6d3a0"
                                                                                      : "#d9cba0");
        const MapColor rockC[] = {MapGeo::S("#9a9285"), MapGeo::S("#857d72"), MapGeo::S("#a49c8f"),
                                  MapGeo::S("#746d64")};

        MapBatch ground;
        const int columns = static_cast<int>(std::ceil(width / CELL)) + 1;
        const int rows = static_cast<int>(std::ceil(depth / CELL)) + 1;
        for (int row = 0; row < rows; row++)
            for (int column = 0; column < columns; column++) {
                const float x = x0 + CELL * static_cast<float>(column), z = z0 + CELL * static_cast<float>(row);
                const Place at = At(x, z);
                const bool beach = Beach(x, z);
                float y;
                MapColor color;
                if (at.sea > 0) {
                    const float down = std::min(at.sea * (beach ? 1.6f : 6), 9.0f);
                    y = -down;
                    color = beach && down < 2.5f ? sandC
                            : at.town < 1.2f     ? quayC
                                                 : rockC[static_cast<int>(down / 1.4f) % 4];
                } else {
                    y = Hill(x, z, at);
                    const bool shore = at.sea > -1.3f && (at.town > 0.6f || beach);
                    const float wild = 0.6f * Noise::Perlin(0.17f * x + 40, 0.17f * z) +
                                       0.4f * Noise::Perlin(0.55f * x, 0.55f * z + 40);
                    Color ground = y <= 0.4f ? land : theme.snow && y > 4 ? high : mid;
                    // Woods and hollows; in the Alps rock shows where the slopes begin.
                    ground = Col::Mul(ground, 1.08f - (theme.snow ? 0.22f : 0.4f) * M3::SmoothStep(0.44f, 0.58f, wild));
                    const float up = y + 3 * (wild - 0.5f);
                    if (theme.snow)
                        ground = Col::Lerp(ground, stone, M3::SmoothStep(2, 3, up) * (1 - M3::SmoothStep(3.7f, 5, up)));
                    color = shore ? sandC : MapGeo::S(ground);
                }
                ground.v.push_back({x, y, z});
                ground.c.push_back(color);
            }

        for (int row = 0; row + 1 < rows; row++)
            for (int column = 0; column + 1 < columns; column++) {
                const auto a = static_cast<uint32_t>(row * columns + column), b = a + 1,
                           c = a + static_cast<uint32_t>(columns), d = c + 1;
                const float top = std::max({ground.v[a].y, ground.v[b].y, ground.v[c].y, ground.v[d].y});
                if (top >= -DEEP) ground.t.insert(ground.t.end(), {a, c, b, b, c, d});
            }
        return ground;
    }

    MapBatch Trees() const {
        MapBatch trees;
        MapRng rng(static_cast<uint32_t>(isle.r * 101 + 3));
        for (int i = 0; i < 260; i++) {
            const float x = x0 + width * rng.Next();
            const float z = z0 + depth * rng.Next();
            const Place at = At(x, z);
            if (at.sea > -1.5f || at.town < 1.5f) continue;
            const float h = Hill(x, z, at);
            if (theme.snow && h > 3) continue;
            const MapColor crown = MapGeo::S(
                theme.crowns.empty() ? "#4f7a3a" : theme.crowns[static_cast<size_t>(i) % theme.crowns.size()]);
            const float s = 0.9f + 0.5f * rng.Next();
            switch (theme.trees) {
                case TreeStyle::Palm:
                    trees.Add(MapShapes::Cyl6, {x, h, z}, {0.05f, 0.7f * s, 0.05f}, MapGeo::S("#8a6a44"));
                    trees.Add(MapShapes::Ico, {x, h + 0.62f * s, z}, {0.5f * s, 0.22f, 0.5f * s}, crown);
                    break;
                case TreeStyle::Pine:
                    trees.Add(MapShapes::Cone6, {x, h, z}, {0.55f * s, s, 0.55f * s}, crown);
                    break;
                case TreeStyle::Round:
                case TreeStyle::Blossom:
                    trees.Add(MapShapes::Ico, {x, h, z}, {0.6f * s, 0.55f * s, 0.6f * s}, crown);
                    break;
            }
        }
        return trees;
    }

    // From town to town, with a bend in every gap.
    MapBatch Roads() const {
        MapBatch roads;
        const MapColor asphalt = MapGeo::S(theme.asphalt);
        auto road = [&](const Vec2& from, const Vec2& to) {  // u and z
            const Vec2 way = to - from, middle = (from + to) / 2.0f;
            roads.Add(MapShapes::Plate, {MapIsle::X(middle.x), 0.04f, middle.y}, {0.9f, 0.02f, glm::length(way) + 0.9f},
                      asphalt, std::atan2(-way.x, way.y));
        };
        const MapSlot &first = isle.slots.front(), &last = isle.slots.back();
        road({first.a - 0.8f, first.oz}, {first.StreetsA(), first.oz});
        for (size_t k = 1; k < isle.slots.size(); k++) {
            const MapSlot &from = isle.slots[k - 1], &to = isle.slots[k];
            const float gap = (from.b + to.a) / 2;
            road({from.StreetsB(), from.oz}, {gap, from.oz});
            road({gap, from.oz}, {gap, to.oz});
            road({gap, to.oz}, {to.StreetsA(), to.oz});
        }
        road({last.StreetsB(), last.oz}, {last.b + 0.8f, last.oz});
        return roads;
    }

    const MapIsle& isle;
    const CityTheme plain;
    const CityTheme& theme;
    const float x0, z0, width, depth;
};

}  // namespace

const MapLook::IsleMeshes& MapLook::IsleGround(const MapIsle& isle) {
    static std::map<int, IsleMeshes> made;
    auto found = made.find(isle.r);
    if (found == made.end()) found = made.emplace(isle.r, IsleBuilder(isle).Build()).first;
    return found->second;
}

}  // namespace vantorel
