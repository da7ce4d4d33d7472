// The world map in its scene, without a renderer.
#include "Runtime/Map/MapWorld.h"

#include <gtest/gtest.h>

#include "Engine/Clock.h"
#include "Engine/Scene.h"
#include "Engine/Store.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Shell/GameMain.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

struct Map : testing::Test {
    Camera& main = Node::Make("camera").Add<Camera>();
    std::unique_ptr<MapWorld> map = std::make_unique<MapWorld>(&main, &Node::Make("sun").Add<Light>());

    ~Map() override {
        map.reset();
        Scene::Unload();
        Store::Close();
    }

    // The height of the highest vertex of a part, where it shows.
    static float TopOf(const char* part) {
        const Node* node = Scene::Root().Find(part);
        const MeshRef mesh = node ? node->Get<MeshRenderer>()->mesh : nullptr;
        float top = -100;
        if (mesh)
            for (const Vec3& p : mesh->Positions()) top = std::max(top, p.y);
        return top;
    }
    static bool Seen(const std::string& node) {
        const Node* found = Scene::Root().Find(node);
        return found && found->Active();
    }
};

}  // namespace

TEST_F(Map, TakesTheScreenAndGivesItBack) {
    EXPECT_EQ(main.layers & map->cam->layers, 0u);
    EXPECT_FALSE(MapWorld::Covering());
    map->Show(true, 99);
    EXPECT_EQ(map->page, 5);
    EXPECT_TRUE(MapWorld::Covering() && map->cam->Live());
    EXPECT_FALSE(main.Live());
    map->SetPage(-3);
    EXPECT_EQ(map->page, 0);
    map->Show(false);
    EXPECT_FALSE(MapWorld::Covering() || map->cam->Live());
    EXPECT_TRUE(main.Live());

    map->Show(true);
    map.reset();  // as at the end of a level
    EXPECT_FALSE(MapWorld::Covering());
    EXPECT_TRUE(main.Live());
    EXPECT_FALSE(Scene::Root().Find("World map"));
}

TEST_F(Map, BuildsOnlyWhatHasChanged) {
    int none = 0, one = 1;
    EXPECT_FALSE(map->Refresh(1, &none));
    EXPECT_FALSE(map->Refresh(1, &one));
    EXPECT_EQ(one, 0);
    map->Show(true, 1);
    auto towns = [] {
        std::vector<const Node*> nodes;
        for (const MapSlot& slot : MapWorld::Isles()[1].slots)
            nodes.push_back(Scene::Root().Find("Town " + slot.def->key));
        return nodes;
    };
    const auto before = towns();
    Progress::Win(7, 3);
    map->SetPage(1);
    const auto after = towns();
    for (size_t k = 0; k < after.size(); k++) EXPECT_EQ(after[k] == before[k], k != 2) << k;
    EXPECT_EQ(MapWorld::TownFor(7, 2)->stars, 2);

    // While the camera rests, the others follow one by one.
    EXPECT_FALSE(Scene::Root().Find("Town glass"));
    for (int i = 0; i < 500; i++) {
        Clock::SetReal(10 + i);
        map->Update(0.5f);
    }
    Clock::Release();
    for (const CityDef& def : City::Cities()) EXPECT_TRUE(Scene::Root().Find("Town " + def.key)) << def.key;
}

TEST_F(Map, KnowsWhereThingsAre) {
    const MapIsle& first = MapWorld::Isles()[0];
    EXPECT_FLOAT_EQ(first.width, 141);
    EXPECT_FLOAT_EQ(MapWorld::Isles()[1].u0, 211);
    EXPECT_FLOAT_EQ(first.south, 32);
    const int daily = Progress::EndlessOf(2);
    for (int pick : {-1, daily}) {
        EXPECT_FALSE(MapWorld::SlotOf(pick));
        EXPECT_EQ(MapWorld::Gate(pick), Vec3(0));
        EXPECT_EQ(MapWorld::DiveDistance(pick, 1), 40);
    }
    EXPECT_FLOAT_EQ(MapWorld::Gate(0).x, 1.5f);
    for (int pick = 0; pick < 30; pick++) {
        const std::vector<Vec3> road = MapWorld::RoadTo(pick);
        if (pick % 5 == 4)
            EXPECT_TRUE(road.empty());
        else
            EXPECT_EQ(road.back(), MapWorld::Gate(pick + 1));
        EXPECT_GT(MapWorld::PinAt(pick).y, MapWorld::TownTop(pick) > 11 ? 12 : MapWorld::TownTop(pick));
    }
    EXPECT_FLOAT_EQ(MapWorld::DiveDistance(3, 0), MapWorld::DiveDistance(3, 16 / 9.0f));
    const float coast = first.slots[4].Quay() + 0.8f, x = first.slots[4].box.x;
    EXPECT_EQ(map->SeaDepth({x, 0, coast - 1}), 0);
    EXPECT_NEAR(map->SeaDepth({x, 0, coast + 1}), 0.6f, 0.001f);
    EXPECT_FLOAT_EQ(map->SeaDepth({x, 0, coast + 9}), 1.6f);

    const struct {
        bool won;
        int mask, stars;
    } cases[] = {{false, 7, 0}, {true, 0, 1}, {true, 5, 2}, {true, 7, 3}};
    for (const auto& c : cases) {
        Store::SetInt("vantorel.won.glass", c.won);
        Store::SetInt("vantorel.stars.glass", c.mask);
        EXPECT_EQ(MapWorld::StarsOf(4), c.stars);
    }
}

TEST_F(Map, ATownIsTornDownAndStaysWrecked) {
    Progress::Win(4, 7);
    map->Show(true, 0);
    EXPECT_FALSE(map->BeginWreck(4, 3, 3));
    EXPECT_FALSE(map->BeginWreck(Progress::EndlessOf(0), 0, 3));
    const auto town = map->BeginWreck(4, 0, 3);
    ASSERT_TRUE(town && map->IsWrecking());
    EXPECT_TRUE(Seen("Wrecking glass"));
    EXPECT_FALSE(Seen("Town glass"));
    map->driven = true;

    auto at = [&](float t) {
        map->ShowClock(t);
        map->Update(0);
    };
    at(-1);
    EXPECT_LT(TopOf("Dust"), 0);
    at(2);
    EXPECT_GT(TopOf("Dust"), 0.5f);
    at(5.2f);
    EXPECT_LT(TopOf("Dust"), 0);

    EXPECT_FALSE(map->BeginWreck(4, 2, 1));  // ends the one that runs
    EXPECT_FALSE(map->IsWrecking() || Seen("Wrecking glass"));
    EXPECT_TRUE(Seen("Town glass"));
}

TEST_F(Map, LightsLeadAlongTheRoad) {
    map->Show(true, 0);
    map->driven = true;
    const struct { float t, dots; } cases[] = {{0, 0}, {0.55f, 6}, {1.3f, 11}, {2.05f, 11}, {2.5f, 0}};
    map->Route({{0, 0, 0}, {5, 0, 0}, {5, 0, 5.5f}}, 0, 1);
    map->routeOff = 2;
    for (const auto& c : cases) {
        map->ShowClock(c.t);
        map->Update(0);
        const std::vector<Vec3>& points = Scene::Root().Find("Road lights")->Get<MeshRenderer>()->mesh->Positions();
        float lit = 0;
        for (size_t i = 0; i < points.size(); i += 12) lit += glm::distance(points[i], points[i + 3]) > 0.05f;
        EXPECT_EQ(lit, c.dots) << c.t;
    }
    map->Route({});
    EXPECT_FALSE(Scene::Root().Find("Road lights")->Get<MeshRenderer>()->mesh);
}

TEST_F(Map, TheKaijuWaitsLeapsAndRoars) {
    for (int pick = 0; pick < 3; pick++) Progress::Win(pick, 1);
    map->Show(true, 0);
    MapKaiju& kaiju = *map->kaiju;
    EXPECT_EQ(kaiju.skin, &Skins::Worn());
    EXPECT_EQ(kaiju.pos, MapWorld::Gate(3));

    int landings = 0;
    kaiju.onLand = [&](const Vec3&) { landings++; };
    const Vec3 to = MapWorld::Gate(4);
    kaiju.Leap(to, 1, 3, 0.5f, 1.2f);
    kaiju.Update(0.5f, 0);
    EXPECT_NEAR(kaiju.holder->Position().y, 3, 0.01f);
    kaiju.Update(0.5f, 0);
    EXPECT_FALSE(kaiju.Leaping());
    EXPECT_EQ(landings, 1);
    EXPECT_EQ(kaiju.pos, to);
    EXPECT_NEAR(kaiju.heading, 0.5f, 0.0001f);
    EXPECT_FLOAT_EQ(kaiju.wade, 1.2f);

    kaiju.Leap({}, 1, 3);
    kaiju.Roar();
    kaiju.Update(1.3f, 0);
    EXPECT_FALSE(kaiju.Leaping() || kaiju.Roaring());
    EXPECT_EQ(kaiju.pos, to);

    const SkinDef &glacier = *Skins::Find("glacier"), &classic = Skins::Classic();
    EXPECT_EQ(map->Rival(glacier).skin, &glacier);
    map->rival->Destroy();
    EXPECT_TRUE(map->Rival(classic).Alive());
    EXPECT_EQ(map->Rival(glacier).skin, &glacier);
    map->RivalOff();
    EXPECT_FALSE(map->rival);
}

// A look at the map in the middle of a run changes neither the run nor the next city.
TEST(MapInGame, LeavesTheRunAlone) {
    test::GameDriver game({.graphics = false});
    auto load = [&](int city) {
        GameMain::LoadCity(city, false, true);
        game.Frames(3);
        return Sim::I->Hash();
    };
    game.Frames(2);
    const uint64_t next = load(1);
    load(0);
    Sim::I->StartGame();
    game.Seconds(3);

    const auto state = [] { return std::tuple(Sim::I->Hash(), R::State(), W::Beach, W::Wet, City::SplitCap); };
    const auto before = state();
    {
        MapWorld map(Sim::I->camera.Get(), Sim::I->sun.Get());
        map.Show(true);
        for (int page = 1; page < 6; page++) map.SetPage(page);
        map.BeginWreck(4, 0, 3);
        map.Update(1);
        map.Show(false);
    }
    EXPECT_TRUE(state() == before);
    EXPECT_EQ(load(1), next);
    Store::Close();
}
