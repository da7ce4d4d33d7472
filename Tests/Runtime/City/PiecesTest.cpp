// Villages, set pieces and the terrain rim: what a player would notice, and counts that recorded duels rely on.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <vector>

#include "Runtime/App/R.h"
#include "Runtime/City/City.h"

using namespace vantorel;

namespace {

std::unique_ptr<City> Make(const CityDef& def) {
    auto city = std::make_unique<City>(def);
    R::Seed(def.seed);
    city->Generate();
    return city;
}

// Traffic comes in at the ends of lanes and must get from there to the green.
std::set<int> ReachableFrom(const RoadNet& net, int start) {
    std::set<int> seen = {start};
    std::vector<int> open = {start};
    while (!open.empty()) {
        int node = open.back();
        open.pop_back();
        for (int next : net.links[node])
            if (seen.insert(next).second) open.push_back(next);
    }
    return seen;
}

}  // namespace

TEST(Village, HousesStandBesideTheLanesAndTrafficReachesTheGreen) {
    for (const CityDef& def : City::Cities()) {
        if (def.layout != Layout::Village) continue;
        SCOPED_TRACE(def.key);
        std::unique_ptr<City> city = Make(def);
        EXPECT_EQ(city->lanes[1].pts.back().z, 154) << "the first spoke ends on the waterfront";
        for (const Building* b : city->buildings)
            for (float sx : {-0.5f, 0.5f})
                for (float sz : {-0.5f, 0.5f})
                    EXPECT_GT(city->LaneGap(b->x + sx * b->w, b->z + sz * b->d), 0) << b->x << ", " << b->z;

        const RoadNet& net = *city->net;
        EXPECT_GE(std::ranges::count(net.rim, true), 2);
        if (!def.canals) EXPECT_EQ(std::ssize(ReachableFrom(net, 0)), net.Count());
    }
}

TEST(Village, ACanalVillageHasBoatsOnWaterAndHousesOnLand) {
    std::unique_ptr<City> city = Make(City::Cities()[20]);
    for (const City::Lane& lane : city->lanes)
        if (lane.canal) EXPECT_GT(city->water->Shore(lane.pts.back().x, lane.pts.back().z), 3);
    for (const Building* b : city->buildings) EXPECT_LT(city->water->Shore(b->x, b->z), -3) << b->x << ", " << b->z;
}

TEST(SetPieces, EachIsBuiltWhole) {
    struct Case {
        int city;
        const char* label;
        int buildings, chunks, decorations;
    };
    const Case cases[] = {
        {9, "Anchorage", 2, 36, 0},
        {9, "Bridge tower", 2, 68, 92},
        {9, "Bay Bridge", 1, 106, 94},
        {14, "Great Pyramid", 1, 286, 0},
        {14, "Pyramid", 2, 249, 0},
        {14, "Sphinx", 1, 17, 0},
        {14, "Fortress", 1, 27, 92},
        {14, "Citadel", 1, 24, 26},
        {16, "Town hall", 1, 24, 16},
        {19, "Castle", 1, 23, 56},
        {19, "Keep", 1, 20, 26},
        {20, "Leaning tower", 1, 7, 3},
        {21, "Lighthouse", 1, 5, 9},
        {22, "Clock tower", 1, 4, 6},
        {22, "Fish market", 1, 20, 1},
        {23, "Crane", 4, 40, 8},
        {24, "Great bell tower", 1, 12, 3},
        {24, "Globe column", 1, 6, 6},
        {24, "Lion column", 1, 6, 4},
        {24, "Exchange", 1, 14, 34},
        {24, "Ducal palace", 1, 30, 86},
        {24, "Customs house", 1, 8, 6},
        {24, "Merchants' bridge", 1, 29, 17},
        {24, "Arcades", 1, 24, 0},
        {24, "Library", 1, 6, 0},
        {26, "Footbridge", 3, 12, 84},
        {29, "Sky Tower", 1, 41, 1},
    };
    std::unique_ptr<City> city;
    int current = -1;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.label);
        if (c.city != current) city = Make(City::Cities()[current = c.city]);
        int buildings = 0, chunks = 0;
        for (const Building* b : city->buildings) {
            if (b->label != c.label) continue;
            buildings++;
            chunks += b->total;
        }
        EXPECT_EQ(buildings, c.buildings);
        EXPECT_EQ(chunks, c.chunks);
        EXPECT_EQ(std::ranges::count_if(city->dress, [&](const auto& rec) { return rec.host->bld->label == c.label; }),
                  c.decorations);
    }
}

TEST(SetPieces, TurnedDecorationsPointTheRightWay) {
    // The main cables run from anchorage to anchorage without a gap.
    std::unique_ptr<City> bay = Make(City::Cities()[9]);
    std::vector<Vec3> ends;
    for (const City::DressRec& rec : bay->dress) {
        if (rec.host->bld->label != "Bridge tower") continue;
        Vec3 middle(rec.m[3]), half = Vec3(rec.m[2]) * 0.5f;
        half -= glm::normalize(half) * 0.15f;  // each piece reaches into its neighbours
        if (!ends.empty() && ends.back().x == middle.x) EXPECT_LT(glm::distance(ends.back(), middle - half), 0.01f);
        ends.push_back(middle + half);
    }
    ASSERT_EQ(ends.size(), 92u);
    EXPECT_NEAR(ends.back().z, 552, 0.01f);
    EXPECT_NEAR(ends.back().y, 18.8f, 0.01f);

    // The dials of the clock face outward, and the hands lie on them.
    std::unique_ptr<City> pine = Make(City::Cities()[16]);
    int dials = 0;
    Vec3 out;
    for (const City::DressRec& rec : pine->dress) {
        if (rec.m[3].y < 32 || rec.m[3].y > 35) continue;
        if (rec.kind == DK::drum) {
            dials++;
            out = glm::normalize(Vec3(rec.m[3].x, 0, rec.m[3].z) - Vec3(rec.host->home.x, 0, rec.host->home.z));
            EXPECT_NEAR(glm::dot(glm::normalize(Vec3(rec.m[1])), out), 1, 1e-3);
        } else {
            EXPECT_NEAR(glm::dot(glm::normalize(Vec3(rec.m[1])), out), 0, 1e-3);
            EXPECT_NEAR(glm::dot(glm::normalize(Vec3(rec.m[2])), out), 1, 1e-3);
        }
    }
    EXPECT_EQ(dials, 4);
}

TEST(SetPieces, TheToolkitKeepsItsLimits) {
    City city(City::Cities()[0]);
    // Halves go to the even number of cells.
    EXPECT_EQ(city.GridBuilding("", Fam::Stone, 0, 0, 10, 14, 4, 4, false)->nx, 2);
    Building* b = city.buildings.back();
    EXPECT_EQ(b->nz, 4);
    EXPECT_EQ(b->baseLvl, 1);
    EXPECT_FALSE(b->plain || b->noSplit || b->custom || b->landmark);
    // Its cells are 5 m by 3.5 m. A footprint that reaches 0.3 m into a cell only touches it.
    EXPECT_EQ(City::TopsUnder(b, 4, 1.75f, 1.3f, 1).size(), 1u);
    std::vector<Chunk*> tops = City::TopsUnder(b, 4, 1.75f, 1.4f, 1);
    ASSERT_EQ(tops.size(), 2u);
    EXPECT_EQ(tops[0], b->At(0, 0, 3));
}

TEST(SetPieces, AShipFloats) {
    for (int i : {6, 8, 9, 23}) {
        std::unique_ptr<City> city = Make(City::Cities()[i]);
        const Building* ship = *std::ranges::find(city->landmarks, City::ShipLabel, &Building::label);
        if (city->water)
            EXPECT_TRUE(city->water->InWater(ship->x, ship->z)) << city->def.key;
        else
            EXPECT_GT(ship->z - ship->d / 2, W::SHORE) << city->def.key;
    }
}

TEST(Rim, RisesOnThreeSidesAndNowhereElse) {
    for (int i : {1, 9, 14, 19, 24, 29}) {
        std::unique_ptr<City> city = Make(City::Cities()[i]);
        SCOPED_TRACE(city->def.key);
        float highest = 0;
        for (float x = -640; x <= 640; x += 20) {
            for (float z = -640; z <= 640; z += 20) {
                float y = city->RimY(x, z);
                highest = std::max(highest, y);
                if (city->Beyond(x, z, false) < -18) EXPECT_EQ(y, 0) << x << ", " << z;
            }
        }
        if (city->RimStyle() == "lagoon") {
            EXPECT_LE(highest, 3.4f);
        } else {
            EXPECT_GT(highest, 40);
        }
        EXPECT_TRUE(std::ranges::any_of(city->trees, [&](const Tree& t) { return city->Beyond(t.x, t.z, false) > 0; }));
    }

    std::unique_ptr<City> harbour = Make(City::Cities()[1]);
    float open = harbour->RimY(500, City::VIA_Z);
    harbour->viaSpans.clear();
    EXPECT_NEAR(open, 0.08f * harbour->RimY(500, City::VIA_Z), 1e-3) << "the elevated road runs through a cutting";
    harbour->bx0 = -100, harbour->bx1 = 100, harbour->bz0 = -100;
    EXPECT_EQ(harbour->OutwardAt(100, -100), Vec3(1, 0, 0));
    EXPECT_EQ(harbour->OutwardAt(0, -200), Vec3(0, 0, -1));

    City endless(City::Endless(7, 1));
    EXPECT_EQ(endless.RimY(0, -2000), 0);
}
