// The toy towns, without a scene.
#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Map/MapBatch.h"
#include "Runtime/Map/MapRng.h"
#include "Runtime/Map/MapWorld.h"

using namespace vantorel;

namespace {

int PickOf(std::string_view key) {
    const auto& cities = City::Cities();
    return static_cast<int>(std::ranges::find(cities, key, &CityDef::key) - cities.begin());
}

bool Same(const MeshRef& a, const MeshRef& b) {
    if (!a || !b) return a == b;
    return a->Positions() == b->Positions() && a->Colors() == b->Colors() && a->Uv1() == b->Uv1();
}

}  // namespace

TEST(MapKit, FacesStayOutwardHoweverAShapeIsPlaced) {
    const MapShape* shapes[] = {&MapShapes::Box,  &MapShapes::CBox,  &MapShapes::Cyl,   &MapShapes::Cone,
                                &MapShapes::Cyl6, &MapShapes::Cone6, &MapShapes::Cone4, &MapShapes::Ico,
                                &MapShapes::Puff, &MapShapes::Prism};
    for (const MapShape* shape : shapes)
        for (float mirror : {1.0f, -1.0f}) {
            MapBatch batch;
            batch.Add(*shape, {5, 2, 1}, {2 * mirror, 3, 1}, {}, 0.7f);
            const Vec3 inside = Bounds::Around(batch.v).center - Vec3(0, 0.2f, 0);
            for (size_t i = 0; i < batch.t.size(); i += 3) {
                const Vec3 &a = batch.v[batch.t[i]], &b = batch.v[batch.t[i + 1]], &c = batch.v[batch.t[i + 2]];
                EXPECT_GT(glm::dot(glm::cross(b - a, c - a), a - inside), 0) << i << " mirrored " << mirror;
            }
        }
}

TEST(MapKit, ChanceIsTheSameEverywhere) {
    MapRng rng(0);
    rng.Next();
    EXPECT_EQ(rng.s, 1831565813u);
    EXPECT_EQ(MapRng::Hash(""), 2166136261u);
    EXPECT_EQ(MapRng::H01(1.04f, -3, 5), MapRng::H01(0.96f, -3, 5));
    EXPECT_NE(MapRng::H01(1.04f, -3, 5), MapRng::H01(1.04f, -3, 6));
    EXPECT_EQ(MapGeo::B(2.5f / 255), 2);
    EXPECT_EQ(MapGeo::B(3.5f / 255), 4);
    EXPECT_EQ(MapGeo::B(-1), 0);
}

TEST(MapTown, StarsSayHowManyHousesFall) {
    const struct {
        const char* city;
        int stars;
        std::array<int, 4> damage;
    } cases[] = {{"harbour", 0, {67, 0, 0, 0}},
                 {"harbour", 1, {52, 2, 8, 5}},
                 {"brick", 2, {51, 9, 8, 12}},
                 {"glass", 3, {36, 15, 14, 26}}};
    for (const auto& c : cases) {
        const auto town = MapWorld::BuildTown(PickOf(c.city), c.stars, c.stars);
        EXPECT_EQ(town->dmg, c.damage) << c.city << " at " << c.stars;
        EXPECT_FALSE(town->wreck);
        EXPECT_TRUE(town->walk.empty());
        EXPECT_EQ(town->plumes.size(), c.stars * (c.stars + 1) / 2);
        EXPECT_EQ(town->scorch != nullptr, c.stars > 0);
    }
}

TEST(MapTown, IsTornDownWithinSeconds) {
    const int glass = PickOf("glass");
    R::Seed(99);
    const R::Words before = R::State();
    const auto town = MapWorld::BuildTown(glass, 0, 3), again = MapWorld::BuildTown(glass, 0, 3);
    EXPECT_EQ(R::State(), before);
    EXPECT_TRUE(Same(town->solid, again->solid) && Same(town->flat, again->flat) && Same(town->wreck, again->wreck));

    EXPECT_FLOAT_EQ(town->walkSecs, 3);
    EXPECT_NEAR(town->endSecs, 4.2f, 0.05f);
    EXPECT_EQ(town->walk.size(), 20u);
    EXPECT_EQ(town->plumeAt.size(), town->plumes.size());
    EXPECT_TRUE(town->plumesFrom.empty());
    for (const Vec4& piece : town->wreck->Uv1()) {
        ASSERT_TRUE(piece.w >= 1 && piece.w < 5);
        const float moves = piece.w < 2 ? 0.9f : 0.35f;
        ASSERT_TRUE(piece.x >= 0 && piece.x + moves <= town->endSecs + 0.001f) << piece.w;
    }
}

// What belongs to houses that the map leaves out, or that are gone, goes with them.
TEST(MapTown, NothingHovers) {
    for (const MapIsle& isle : MapWorld::Isles())
        for (const MapSlot& slot : isle.slots)
            for (int stars : {0, 3}) {
                const auto town = MapWorld::BuildTown(slot.pick, stars, stars);
                const std::vector<Vec3>& points = town->solid->Positions();
                ASSERT_GT(points.size(), 1000u);
                // Columns of 0.5 units: whatever is in the air has something below it, or right beside.
                std::map<std::pair<int, int>, float> lowest;
                auto cell = [](const Vec3& p) {
                    return std::pair(static_cast<int>(std::floor(p.x * 2)), static_cast<int>(std::floor(p.z * 2)));
                };
                for (const Vec3& p : points) {
                    auto [at, made] = lowest.emplace(cell(p), p.y);
                    at->second = std::min(at->second, p.y);
                }
                int hovering = 0;
                for (const auto& [at, y] : lowest) {
                    float near = y;
                    for (int dx = -3; dx <= 3; dx++)
                        for (int dz = -3; dz <= 3; dz++)
                            if (auto other = lowest.find({at.first + dx, at.second + dz}); other != lowest.end())
                                near = std::min(near, other->second);
                    hovering += near > 0.3f;
                }
                const bool bridge = slot.def->key == "bay";
                EXPECT_EQ(hovering > 0, bridge) << slot.def->key << " at " << stars;
            }
}
