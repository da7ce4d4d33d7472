/*
 * Checks the ground, its markings, the shore and the cordon by looking into the batches that the
 * renderer collects in statics. Town generates a campaign city and puts its beach and water into
 * the globals of W, which must happen before the renderer builds. Tests that need just a plain
 * grid use a default City instead. Batches are found by the name of their material and their
 * instances read straight from the matrices. One test also compares the random sequence that a
 * whole Build leaves behind with the draws it is allowed.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/FacadeAtlas.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"

namespace vantorel {
namespace {

// A generated city of the campaign with the ground under it.
struct Town {
    explicit Town(int index) : city(City::Cities()[index]), render(city) {
        R::Seed(city.def.seed);
        W::Beach = city.def.beach;
        // Generate runs without any water set, and the map it leaves in the city is put in place
        // afterwards.
        W::Wet = nullptr;
        city.Generate();
        W::Wet = city.water;
    }
    // These globals outlast the town, so the next test would otherwise build on this town's water
    // and beach.
    ~Town() {
        W::Wet = nullptr;
        W::Beach = false;
    }
    City city;
    CityRender render;
};

// Returns the first match, with or without the "ground:" prefix, or null. The pointer leads into
// the list and holds only until the list changes.
const BatchRef* Find(const BatchList& list, const std::string& material) {
    for (const BatchRef& batch : list)
        if (batch->material->name == material || batch->material->name == "ground:" + material) return &batch;
    return nullptr;
}

int Count(const BatchList& list, const std::string& material) {
    const BatchRef* batch = Find(list, material);
    return batch ? (*batch)->count : 0;
}

// One-sided materials hide what faces the wrong way, so each triangle must face as its normals say.
void ExpectFacesAsLit(const Mesh& mesh) {
    const auto& p = mesh.Positions();
    const auto& n = mesh.Normals();
    const auto& index = mesh.Submeshes()[0].indices;
    int wrong = 0;
    for (size_t t = 0; t + 2 < index.size(); t += 3) {
        // The order of the corners decides the front: (0,0,0), (0,0,1), (1,0,0) gives (0,1,0),
        // which faces up. Slivers with almost no area have no clear direction and are passed over.
        Vec3 face = glm::cross(p[index[t + 1]] - p[index[t]], p[index[t + 2]] - p[index[t]]);
        // Smoothed normals of cliffs may lean beyond their own triangle, but those still face up.
        wrong += glm::length(face) > 1e-4f && glm::dot(face, n[index[t]]) <= 0 && face.y <= 1e-4f;
    }
    EXPECT_EQ(wrong, 0) << mesh.name << " of " << index.size() / 3;
}

TEST(Ground, MeshesFaceAsTheyAreLit) {
    for (int index : {0, 12, 20, 22, 24}) {  // a beach, dunes, lagoon towns with round and square islands
        SCOPED_TRACE(City::Cities()[index].key);
        Town town(index);
        town.render.BuildGround();
        if (index != 20) town.render.BuildRim();
        for (const BatchRef& batch : town.render.statics) ExpectFacesAsLit(*batch->mesh);
    }
}

TEST(Ground, FieldsEndAtTheQuays) {
    Town town(24);  // its canal cuts several
    town.render.FarmGround();
    int corners = 0;
    for (const BatchRef& batch : town.render.statics) {
        if (batch->mesh->name != "field") continue;
        // Zero would be right on the shore, so each corner must lie on land, not merely touch the
        // water.
        for (const Vec3& p : batch->mesh->Positions()) EXPECT_LT(town.city.water->Shore(p.x, p.z), 0);
        corners += int(batch->mesh->Positions().size());
    }
    // Guards against passing because no mesh is called "field" or the fields are empty.
    EXPECT_GT(corners, 100);
}

TEST(Ground, StreetsOfAGridCityAreMarked) {
    City city;
    CityRender render(city);
    render.Markings(Vec3(0), 7);
    EXPECT_EQ(Count(render.statics, "paint-yellow"), 168);
    EXPECT_EQ(Count(render.statics, "paint-white"), 2016);
    EXPECT_EQ(Count(render.statics, "manhole"), 168);
    // Nothing is painted onto the crossings or beside the roads.
    for (const BatchRef& batch : render.statics) {
        for (int i = 0; i < batch->count; i++) {
            float x = batch->data[i].r0.w, z = batch->data[i].r2.w;
            auto toRoad = [](float v) { return std::abs(v - 46 * std::nearbyint(v / 46)); };
            // Roads lie at multiples of 46. A mark at x = 50, z = 20 is 4 from one road and 20
            // from the nearest crossing road, so it is on the asphalt and clear of the crossing.
            EXPECT_LT(std::min(toRoad(x), toRoad(z)), 6);
            EXPECT_GT(std::max(toRoad(x), toRoad(z)), 6);
        }
    }
}

TEST(Ground, TopOfABoxIsItsUpperFace) {
    Geo top = CityRender::TopOf(Shapes::Box(1, 1, 1));
    // Two triangles that share no corners make six vertices.
    EXPECT_EQ(top.V(), 6);
    for (const Vec3& p : top.pos) EXPECT_EQ(p.y, 0.5f);
}

TEST(Ground, ShoreSegmentsJoinIntoStraightRuns) {
    using S = CityRender::Segment;
    // Each case gives the number of runs and the first of them. A run starts where no segment
    // leads in, even if that one isn't first in the list; a closed ring has no such place and
    // starts with its first segment. In the slow bend the slope grows from 0 to 0.01, which still
    // joins, then to 0.03, which starts a new run.
    const struct {
        const char* name;
        std::vector<S> segments;
        size_t runs;
        S first;
    } cases[] = {
        {"in line, out of order", {{{2, 0}, {4, 0}}, {{0, 0}, {2, 0}}, {{4, 0}, {6, 0}}}, 1, {{0, 0}, {6, 0}}},
        {"around a corner", {{{0, 0}, {2, 0}}, {{2, 0}, {2, 2}}}, 2, {{0, 0}, {2, 0}}},
        {"closed", {{{0, 0}, {2, 0}}, {{2, 0}, {2, 2}}, {{2, 2}, {0, 2}}, {{0, 2}, {0, 0}}}, 4, {{0, 0}, {2, 0}}},
        {"apart", {{{0, 0}, {2, 0}}, {{3, 0}, {5, 0}}}, 2, {{0, 0}, {2, 0}}},
        {"a slow bend", {{{0, 0}, {10, 0}}, {{10, 0}, {20, 0.1f}}, {{20, 0.1f}, {30, 0.4f}}}, 2, {{0, 0}, {20, 0.1f}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        std::vector<S> runs = CityRender::MergeRuns(c.segments);
        // Must stop here on a mismatch, since an empty result has no runs[0].
        ASSERT_EQ(runs.size(), c.runs);
        EXPECT_EQ(runs[0].a, c.first.a);
        EXPECT_EQ(runs[0].b, c.first.b);
    }
}

// The simulation goes on where the renderer leaves chance: after the walls, a value for each tree, and the cordon.
TEST(CityRender, DrawsForNothingElseFromChance) {
    const struct { int index, cordon; } cases[] = {{3, 80 + 97 + 80}, {24, 0}};  // an island has no cordon
    for (const auto& c : cases) {
        SCOPED_TRACE(City::Cities()[c.index].key);
        Town town(c.index);
        // Seeded again after the town is generated, so that both passes start from the same state.
        R::Seed(1);
        town.render.Build();
        const R::Words built = R::State();
        R::Seed(1);
        FacadeAtlas atlas(town.city.AtlasFams);
        // The atlas has to be painted first, as the number of its draws depends on the values it
        // gets. After that just the count matters, one value for each tree and each step of the
        // cordon.
        for (int i = 0; i < int(town.city.trees.size()) + c.cordon; i++) R::Value();
        EXPECT_EQ(R::State(), built);
    }
}

TEST(Ground, CordonStandsAlongTheLandSides) {
    City city;
    CityRender render(city);
    render.BuildCordon();
    // A step places one piece of cordon, one of sandbags or three traps, hence the division.
    int steps =
        Count(render.statics, "cordon") + Count(render.statics, "sandbags") + Count(render.statics, "traps") / 3;
    EXPECT_EQ(steps, 80 + 86 + 80);
    for (const BatchRef& batch : render.statics) {
        for (int i = 0; i < batch->count; i++) {
            float x = batch->data[i].r0.w, y = batch->data[i].r1.w, z = batch->data[i].r2.w;
            // Three sides are closed; nothing may stand beyond bz1, where the shore is.
            EXPECT_TRUE(x < city.bx0 || x > city.bx1 || z < city.bz0);
            // Allows from 0.2 below the ground to 2.2 above it, as the pieces differ in height.
            EXPECT_NEAR(y, city.RimY(x, z) + W::GroundY(x, z) + 1, 1.2f);
        }
    }
}

}  // namespace
}  // namespace vantorel
