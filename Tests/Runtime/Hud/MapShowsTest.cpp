#include <gtest/gtest.h>

#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapFx.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class MapShows : public testing::Test {
protected:
    MapShows() {
        Hud::HomeIsMap = Hud::TitleSeen = true;
        game.Until([] { return Sim::I && Sim::I->warmFrames <= 0 && !Hud::live->cover && !Hud::live->intro.rect; });
        hud = Hud::live;
        map = &hud->map;
        hud->Leave(Menu::Map);
    }

    // The run before the map opens won that town, after all before it.
    void Win(int pick, int before, int now, const SkinDef* skin = nullptr) {
        for (int p = 0; p < pick; ++p) Progress::Win(p, 7);
        if (before) Progress::Win(pick, before);
        const int opened = Progress::Win(pick, before | now);
        MapShow::Celebrate = Celebration{.pick = pick,
                                         .from = Progress::Count(before),
                                         .to = Progress::Count(before | now),
                                         .newMask = now & ~before,
                                         .opened = opened,
                                         .next = opened,
                                         .skin = skin};
        game.Frame();
    }
    void ExpectMapAtRest(int town) {
        const MapWorld& world = *map->world;
        EXPECT_FALSE(hud->mapShow.on || hud->rivalShow.on || world.hold || world.driven || world.IsWrecking());
        EXPECT_EQ(world.rival, nullptr);
        EXPECT_EQ(map->pins.layer->alpha, 1);
        EXPECT_EQ(map->safe->alpha, 1);
        EXPECT_TRUE(map->town.on && map->town.card->active);
        EXPECT_EQ(map->selected, town);
        EXPECT_EQ(map->page, Progress::RegionOf(town));
        EXPECT_EQ(map->world->page, map->page);
        EXPECT_TRUE(map->told.shut.empty() && hud->mapFx.all.empty());
        EXPECT_EQ(map->told.pick, -1);
    }

    test::GameHome home;
    test::GameDriver game{{.graphics = false, .utc = DateTime::Of(2026, 12, 23, 16)}};
    Hud* hud;
    MapScreen* map;
};

}  // namespace

TEST(ShowTimes, FollowEachOther) {
    const ShowTimes next({.walk = 2, .stars = 2, .next = true});
    EXPECT_NEAR(next.walkEnd, 2.55f, 1e-4f);
    EXPECT_NEAR(next.star0, 3.45f, 1e-4f);
    EXPECT_NEAR(next.starsEnd, 4.33f, 1e-4f);
    EXPECT_NEAR(next.land, 5.93f, 1e-4f);
    EXPECT_NEAR(next.end, 6.53f, 1e-4f);

    const ShowTimes last({.stars = 1, .conquered = true}), region({.stars = 1, .conquered = true, .nextRegion = true});
    EXPECT_NEAR(last.end, last.region0 + 2.6f, 1e-4f);
    EXPECT_NEAR(region.end, region.region0 + 1.3f + 0.75f + 1.7f + 1.15f + 0.6f, 1e-4f);
    EXPECT_NEAR(ShowTimes(ShowTimes::Story{}).end, 0.85f, 1e-4f);
}

TEST_F(MapShows, CelebrationTellsTheVictoryAndGivesTheMapBack) {
    Store::SetInt(RivalShow::K_CHOSEN, 1);
    const struct {
        const char* what;
        int pick, before, now, opens;
        bool conquers, skin;
        int town;  // shown at the end
    } cases[] = {
        {"the next town opens", 0, 0, 5, 1, false, false, 1},
        {"more stars in an old one", 0, 5, 2, -1, false, false, 1},
        {"only a skin", 1, 7, 0, -1, false, true, 2},
        {"a capital opens the next region", 4, 0, 7, 5, true, false, 5},
        {"a capital again", 4, 3, 4, -1, false, false, 4},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        hud->Leave(Menu::Map);
        Progress::ResetPick(c.pick);
        Win(c.pick, c.before, c.now, c.skin ? Skins::ForRegion(0) : nullptr);
        ASSERT_TRUE(hud->mapShow.on);
        const MapShow& s = hud->mapShow;
        EXPECT_EQ(s.conquered, c.conquers);
        EXPECT_EQ(hud->map.told.Shut(c.opens), c.opens >= 0);
        EXPECT_EQ(hud->map.told.StarMask(c.pick), c.before);
        EXPECT_TRUE(game.Until([&] { return s.t > s.at.starsEnd || !hud->mapShow.on; }, 20));
        EXPECT_EQ(hud->map.told.StarMask(c.pick), c.before | c.now);
        EXPECT_TRUE(game.Until([&] { return !hud->mapShow.on; }, 20));
        ExpectMapAtRest(c.town);
        EXPECT_EQ(hud->mapFx.toast && hud->mapFx.toast->active, c.skin);
    }
}

TEST_F(MapShows, AVictoryWaitsBehindTheLastFrameAndATapSkipsIt) {
    Store::SetInt(RivalShow::K_CHOSEN, 1);
    hud->frozen.Show(Texture::White());
    hud->frozen.stage = 3;
    Win(0, 0, 7);
    game.Frames(20);
    EXPECT_EQ(hud->mapShow.t, 0);
    hud->frozen.stage = 2;
    game.Seconds(1);
    EXPECT_GT(hud->mapShow.t, 0.5f);
    game.Tap({640, 360});
    ExpectMapAtRest(1);
}

TEST_F(MapShows, KeepTheirTimeWhereAllFramesAreSlowButWaitWhileOneHangs) {
    Store::SetInt(RivalShow::K_CHOSEN, 1);
    game.Frames(20, 0.08f);
    hud->Leave(Menu::Map);
    Win(0, 0, 7);
    const float begun = hud->mapShow.t;
    game.Frames(25, 0.08f);
    EXPECT_NEAR(hud->mapShow.t, begun + 2, 0.01f);
    game.Frame(1);
    EXPECT_LT(hud->mapShow.t, begun + 2.2f);
}

TEST_F(MapShows, AfterTheFirstVictoryARivalComesUntilThePlayerChooses) {
    Win(0, 0, 7);
    EXPECT_TRUE(hud->mapShow.on && !hud->rivalShow.on);
    Input::FeedBack();
    game.Frame();
    ASSERT_TRUE(!hud->mapShow.on && hud->rivalShow.on);
    hud->Leave(Menu::Map);
    game.Frames(2);  // the shell opens it again
    ASSERT_TRUE(hud->rivalShow.on);

    const RivalShow& s = hud->rivalShow;
    game.Tap({640, 200});
    EXPECT_EQ(s.speed, 3);
    EXPECT_FALSE(s.card);
    game.Tap({640, 200});
    game.Frame();
    EXPECT_TRUE(s.card && map->world->rival->pos == s.land);
    game.Tap({640, 200});
    game.Seconds(2);
    EXPECT_TRUE(hud->rivalShow.on && RivalShow::Pending());
    Input::FeedBack();
    game.Seconds(1);
    ExpectMapAtRest(0);
    EXPECT_FALSE(RivalShow::Pending());
}

TEST_F(MapShows, TheRivalsCardLeadsIntoADuel) {
    Win(0, 0, 7);
    hud->mapShow.End();
    ASSERT_TRUE(game.Until([&] { return hud->rivalShow.card; }, 8));
    game.Press(KeyCode::Enter);
    EXPECT_FALSE(RivalShow::Pending());
    EXPECT_TRUE(game.Until([] { return Sim::I && Sim::I->duel.InDuel(); }, 20));
    EXPECT_EQ(Level::CityIndex, 1);  // it leads back to the next town, not to the won one
}
