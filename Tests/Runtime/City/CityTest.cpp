// Whole cities: what every list promises, and that a seed gives the same city for good.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "Runtime/App/R.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"

using namespace vantorel;

namespace {

std::unique_ptr<City> Make(const CityDef& def) {
    auto city = std::make_unique<City>(def);
    R::Seed(def.seed);
    city->Generate();
    return city;
}

// A city's buildings and chunks, or a tile's, keep what the records promise. Numbers must follow the list's order.
void CheckBuildings(const std::vector<Building*>& buildings, const std::vector<Chunk*>& chunks, float maxR) {
    std::set<const Chunk*> listed(chunks.begin(), chunks.end());
    ASSERT_EQ(listed.size(), chunks.size());
    std::size_t total = 0;
    for (std::size_t i = 0; i < chunks.size(); ++i) {
        ASSERT_EQ(chunks[i]->idx, static_cast<int>(i));
        ASSERT_LE(chunks[i]->r, maxR);
        ASSERT_TRUE(!chunks[i]->support || listed.contains(chunks[i]->support));
    }
    for (const Building* b : buildings) {
        SCOPED_TRACE(b->label + " of family " + std::string(Families::Of(b->fam).name) + " at " + std::to_string(b->x) +
                     ", " + std::to_string(b->z));
        double value = 0;
        int base = 0;
        std::map<const Chunk*, float> shares;  // by the first piece of each parent
        for (const Chunk* c : b->chunks) {
            ASSERT_TRUE(listed.contains(c));
            ASSERT_EQ(c->bld, b);
            value += c->value;
            base += c->lvl <= b->baseLvl;
            ASSERT_TRUE(b->custom || b->At(c->ix, c->iz, c->lvl) == c);
            if (!b->custom && !b->via) {
                ASSERT_EQ(c->home.y, 6 * c->lvl + 3);
                ASSERT_EQ(c->hy, 3);
            }
            if (!c->sibs.empty()) {
                shares[c->sibs[0]] += (c->fMax.x - c->fMin.x) * (c->fMax.z - c->fMin.z);
                ASSERT_FLOAT_EQ(c->share * static_cast<float>(c->sibs.size()), 1);
            }
        }
        for (const auto& [first, area] : shares) ASSERT_NEAR(area, 1, 1e-4);
        ASSERT_NEAR(b->value, value, value * 1e-4);
        ASSERT_EQ(b->total, std::ssize(b->chunks));
        ASSERT_EQ(b->baseTotal, base);
        auto empty = std::ranges::count_if(b->grid, [](const Chunk* c) { return !c; });
        ASSERT_TRUE(b->custom || std::ssize(b->grid) - empty == b->total);
        total += b->chunks.size();
    }
    ASSERT_EQ(total, chunks.size());
}

// No list names a chunk or a building that is gone.
void CheckLists(const auto& place) {
    std::set<const Chunk*> chunks(place.chunks.begin(), place.chunks.end());
    std::set<const Building*> buildings(place.buildings.begin(), place.buildings.end());
    for (const RoofPlan& plan : place.roofPlan) ASSERT_TRUE(chunks.contains(plan.chunk));
    for (const City::DressRec& rec : place.dress) {
        ASSERT_TRUE(chunks.contains(rec.host));
        for (const Chunk* c : rec.span) ASSERT_TRUE(chunks.contains(c));
    }
    for (const Building* b : place.landmarks) ASSERT_TRUE(buildings.contains(b));
    for (const Building* b : place.bazaars) ASSERT_TRUE(buildings.contains(b));
}

// Everything that a recorded run relies on, in one list of numbers.
std::vector<float> Print(const std::vector<Chunk*>& chunks, const std::vector<Tree>& trees) {
    std::vector<float> print;
    for (const Chunk* c : chunks)
        for (float f :
             {c->home.x, c->home.y, c->home.z, c->hx, c->hz, c->value, c->Paint().g, static_cast<float>(c->cell)})
            print.push_back(f);
    for (const Tree& t : trees)
        for (float f : {t.x, t.y, t.z, t.s, t.rot}) print.push_back(f);
    return print;
}

}  // namespace

TEST(City, KeepsItsPromises) {
    for (const CityDef& def : City::Cities()) {
        SCOPED_TRACE(def.name);
        auto city = Make(def);
        CheckBuildings(city->buildings, city->chunks, city->MaxR);
        CheckLists(*city);
        ASSERT_GT(city->net->Count(), 0);
        for (const Vec3& green : city->greens) ASSERT_FALSE(city->water && city->water->InWater(green.x, green.y));
        for (const Slab& slab : city->slabs)  // none bars a canal
            ASSERT_FALSE(city->water && city->water->Near(slab.cx - slab.w / 2 + 4, slab.cz - slab.d / 2 + 4,
                                                          slab.cx + slab.w / 2 - 4, slab.cz + slab.d / 2 - 4, 0));
        for (const Chunk* c : city->chunks)
            if (c->lvl == 0 && !c->bld->via)
                for (const Tree& tree : city->trees)
                    ASSERT_FALSE(std::abs(tree.x - c->home.x) < c->hx - 0.2f &&
                                 std::abs(tree.z - c->home.z) < c->hz - 0.2f)
                        << "a tree in the house at " << tree.x << ", " << tree.z;
        city->SplitChunks(City::SPLIT_DEFAULT);
        CheckBuildings(city->buildings, city->chunks, city->MaxR);
        if (HasFatalFailure()) return;
    }
}

// Who levels everything must get past the target. Blocks in a row keep the multiplier near its limit of 3; between the
// houses of a village it keeps lapsing.
TEST(City, IsWorthItsTarget) {
    for (const CityDef& def : City::Cities()) {
        auto city = Make(def);
        double worth = 0;
        for (const Building* b : city->buildings) worth += b->value * (b->landmark ? 1.6 : 1.25);
        EXPECT_GT(Score::VantorelOf(worth * (def.layout == Layout::Village ? 1.2 : 2.8)), def.target) << def.name;
    }
}

// Recorded runs name chunks by their number, so none of these may ever change.
TEST(City, IsTheSameForGood) {
    struct Row {
        std::size_t buildings, chunks, columns;
        int draws;
        bool operator==(const Row&) const = default;
    };
    // clang-format off
    static const Row rows[] = {
        { 93,  358,  605, 18643},  // Millbrook
        {119, 1502, 4246, 19679},  // Harbour Point
        { 80, 1981, 7620, 21429},  // Brick Hollow
        {112, 1002, 1790, 20121},  // Rail Yards
        {135, 2516, 8288, 22211},  // Glass Crown
        {113,  345,  646, 17521},  // Cove End
        { 58, 1121, 3478, 18341},  // Pier Hill
        { 84, 1655, 6230, 20837},  // Cable Heights
        { 84,  637, 1142, 19091},  // Dockside
        { 79, 2119, 6443, 21792},  // Fogbay
        { 80,  335,  528, 13595},  // Palm Well
        {109,  573, 2124, 13878},  // Oasis Gate
        {104,  976, 3808, 14376},  // Souk Quarter
        { 72,  565, 1334, 14590},  // Depot Flats
        {115, 1285, 3235, 15411},  // Dune Delta
        {100,  409,  735, 18834},  // Larchmoor
        { 75,  543, 1809, 19587},  // Pine Hollow
        { 64,  838, 2932, 20750},  // Glacier Pass
        { 68,  599, 1558, 20613},  // Sawmill Valley
        { 65, 1051, 3343, 21284},  // Frostvale
        { 66,  231,  407, 16197},  // Lace Isle
        {162,  593, 2336, 16232},  // Furnace Isle
        {151,  842, 3272, 17693},  // Bellwater
        {112, 1070, 1991, 17678},  // Causeway Docks
        {139,  696, 2565, 16855},  // Lionmark
        { 72,  274,  444, 17724},  // Paddyfield
        { 98, 1349, 4704, 18656},  // Lantern Row
        {116, 2191, 7052, 20047},  // Circuit Yard
        {102,  983, 1844, 19370},  // Freight Terminal
        {120, 2407, 7929, 20728},  // Neon Ward
    };
    // clang-format on
    Row made;
    for (std::size_t i = 0; i < City::Cities().size(); ++i) {
        const CityDef& def = City::Cities()[i];
        made.draws = 0;
        R::Trace = [&](float) { ++made.draws; };
        auto city = Make(def);
        R::Trace = nullptr;
        made.buildings = city->buildings.size();
        made.chunks = city->chunks.size();
        city->SplitChunks(City::SPLIT_DEFAULT);
        made.columns = city->chunks.size();
        EXPECT_TRUE(made == rows[i]) << def.name << ": {" << made.buildings << ", " << made.chunks << ", "
                                     << made.columns << ", " << made.draws << "}";
    }
}

TEST(City, DependsOnItsSeedAlone) {
    std::vector<std::vector<float>> prints;
    for (const CityDef& def : City::Cities()) {
        auto city = Make(def);
        prints.push_back(Print(city->chunks, city->trees));
    }
    auto neighbour = Make(City::Cities()[0]);
    for (std::size_t i = prints.size(); i-- > 0;) {
        auto city = Make(City::Cities()[i]);
        EXPECT_TRUE(Print(city->chunks, city->trees) == prints[i]) << city->def.name;
    }
    EXPECT_TRUE(Print(neighbour->chunks, neighbour->trees) == prints[0]);
}

TEST(EndlessCity, MakesEachTileFromItsPlaceAlone) {
    for (int region = 0; region < 6; ++region) {
        City city(City::Endless(7, region));
        city.Generate();
        SCOPED_TRACE(city.def.key);
        R::Seed(1);
        R::Words before = R::State();
        std::vector<std::vector<float>> prints;
        std::vector<std::shared_ptr<CityTile>> tiles;
        for (auto [tx, tz] : {std::pair(0, 0), std::pair(1, -1), std::pair(4000, -3000), std::pair(0, 0)}) {
            auto tile = city.MakeTile(tx, tz);
            CheckLists(*tile);
            prints.push_back(Print(tile->chunks, tile->trees));
            std::vector<Chunk*> columns;
            City::ColumnMap parents;
            City::SplitBuildings(tile->buildings, City::SPLIT_DEFAULT, parents, columns);
            for (std::size_t i = 0; i < columns.size(); ++i) columns[i]->idx = static_cast<int>(i);
            CheckBuildings(tile->buildings, columns, 1000);
            for (const Building* b : tile->buildings) ASSERT_TRUE(tile->Contains(b->x, b->z));
            tiles.push_back(tile);
        }
        EXPECT_TRUE(prints[0] == prints[3]);
        EXPECT_EQ(R::State(), before);

        city.AddTile(tiles[0]);
        city.AddTile(tiles[1]);
        EXPECT_EQ(city.buildings.size(), tiles[0]->buildings.size() + tiles[1]->buildings.size());
        EXPECT_GT(city.net->Count(), 0);
        Ref<Chunk> kept = tiles[0]->chunks[0];
        EXPECT_TRUE(kept);
        city.RemoveTile(tiles[0]);
        city.RemoveTile(tiles[1]);
        tiles.clear();
        EXPECT_FALSE(kept);
        EXPECT_EQ(city.buildings.size() + city.slabs.size() + city.lotSurfaces.size() + city.landmarks.size(), 0);
    }
}

// The numbers of a tile are as binding as a city's: duels are fought on them.
TEST(EndlessCity, IsTheSameForGood) {
    City city(City::Endless(7, 0));
    city.Generate();
    EXPECT_EQ(city.TileSeed(0, 0), 1401181143);
    EXPECT_FLOAT_EQ(City::H01(7, 1, 2, 1), 0.0218139291f);
    int draws = 0;
    R::Trace = [&](float) { ++draws; };
    auto tile = city.MakeTile(0, 0);
    R::Trace = nullptr;
    EXPECT_EQ(tile->buildings.size(), 86);
    EXPECT_EQ(tile->chunks.size(), 1745);
    EXPECT_EQ(draws, 3946 + 86);  // the last ones are facades
}

TEST(EndlessCity, BoundsAnArena) {
    CityDef def = City::Endless(7, 0);
    def.arena = 3;
    City city(def);
    city.Generate();
    EXPECT_EQ(city.ArenaTx0(), -1);
    EXPECT_EQ(city.ArenaMidX(), 0);
    EXPECT_EQ(Vec4(city.bx0, city.bx1, city.bz0, city.bz1), Vec4(-408, 408, -132, 230));
}

TEST(City, FindsTheColumnUnderAPoint) {
    City city;
    Building* b = city.MakeBuilding(0, 0, 20, 8, 1, Fam::Shop, false);  // cells of 10 × 8 m
    Chunk* parent = b->chunks[1];
    City::ColumnMap parents = city.SplitChunks(6);
    ASSERT_EQ(city.chunks.size(), 8);
    auto at = [&](float x, float z) {
        const Vec3& home = City::ColumnAt(*parent, parents[parent], x, z)->home;
        return Vec2(home.x, home.z);
    };
    EXPECT_EQ(at(-4, -3), Vec2(12.5f, 2));
    EXPECT_EQ(at(0, 0), Vec2(17.5f, 6));
    EXPECT_EQ(at(99, -99), Vec2(17.5f, 2));
}

TEST(City, FindsTheDeckOfTheElevatedRoad) {
    City city;
    city.LayVia();
    ASSERT_EQ(city.viaSpans.size(), 44);
    EXPECT_EQ(city.DeckAt(-528, -180)->home, Vec3(-525, 13.1f, -178));
    EXPECT_EQ(city.DeckAt(527, -170)->home, Vec3(525, 13.1f, -170));
    EXPECT_EQ(city.DeckAt(528, -174), nullptr);
    EXPECT_EQ(city.DeckAt(-529, -174), nullptr);
}

TEST(City, ReadsItsGoals) {
    EXPECT_EQ(Goal::Leveled(60).Text(), "Level 60 buildings");
    EXPECT_EQ(Goal::Vantorel(9.3f).Text(), "Escape at M 9.3 or more");
    EXPECT_EQ(Goal::Vantorel(10).Text(), "Escape at M 10.0 or more");
    EXPECT_EQ(Goal::Within(90).Text(), "Escape inside 1:30");
    EXPECT_EQ(City::Cities()[9].challenge.Text(), "Bring down a bridge tower");
}
