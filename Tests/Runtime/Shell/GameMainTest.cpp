// The real program from its start: levels, frames, pictures.
#include "Runtime/Shell/GameMain.h"

#include <gtest/gtest.h>

#include "Engine/App.h"
#include "Engine/RenderSettings.h"
#include "Runtime/City/City.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Render/GpuBuffers.h"
#include "Runtime/Render/Warmup.h"
#include "Runtime/Shell/Curtain.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/CountingGl.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

struct GameMains : testing::Test {
    static test::GameDriver::Options Blind() { return {.graphics = false}; }
    static const std::string& CityName() { return Sim::I->city.def.key; }
};

}  // namespace

TEST_F(GameMains, AHundredLevelsLeaveNothingBehind) {
    test::GameDriver game(Blind());
    game.Frames(3);
    const std::string first = CityName();
    const size_t buffers = GpuBuffers::Count(), rendered = App::Rendered.Count(), paused = App::Paused.Count();
    for (int i = 0; i < 100; i++) {
        GameMain::LoadCity(i % 2 == 0 ? 5 : 0, false, true);  // from the middle of a frame's work
        game.Frames(2);
        ASSERT_EQ(GameMain::CityIndex, i % 2 == 0 ? 5 : 0);
    }
    EXPECT_EQ(CityName(), first);
    EXPECT_EQ(GpuBuffers::Count(), buffers);
    EXPECT_EQ(App::Rendered.Count(), rendered);
    EXPECT_EQ(App::Paused.Count(), paused);
}

TEST_F(GameMains, WithoutMemoryForALevelTheGameEnds) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "memory comes from the sanitizer, and never fails";
#endif
    using test::CountingGl;
    int64_t whole = 0;  // allocations of a level's start
    for (int part = 0; part <= 8; part++) {
        test::GameDriver game(Blind());
        game.Frames(2);
        GameMain::LoadCity(5, false, true);
        const int64_t before = CountingGl::Allocations;
        if (part > 0) CountingGl::Fails = before + whole * part / 9;
        const bool goesOn = App::Frame() && App::Frame();
        EXPECT_EQ(goesOn, part == 0) << part;
        if (part == 0) whole = CountingGl::Allocations - before;
    }
}

TEST_F(GameMains, TheIntroFadesIntoAPictureTakenBehindIt) {
    test::GameDriver game({.width = 64, .height = 36});
    game.Frame();
    Curtain curtain(true);
    for (const auto& [scenery, ready] :
         {std::pair(Scenery::Hidden, false), {Scenery::Still, false}, {Scenery::Still, true}}) {
        Warmup::Ready = false;
        curtain.Frame(*Hud::live, *Sim::I->camera);
        EXPECT_EQ(RenderSettings::scenery, scenery);
        EXPECT_EQ(Warmup::Ready, ready);
    }
}

TEST_F(GameMains, ChoosesTheCity) {
    test::GameDriver game(Blind());
    game.Frames(2);
    EXPECT_EQ(GameMain::CityIndex, 0);
    GameMain::LoadCity(7, false, true);  // locked, but only looked at
    game.Frames(2);
    EXPECT_EQ(CityName(), City::Cities()[7].key);
    GameMain::LoadCity(7, true, false);
    game.Frames(2);
    EXPECT_EQ(GameMain::CityIndex, 0);
    for (int outside : {-4, 4000}) {
        GameMain::LoadCity(outside, false, true);
        game.Frames(2);
        EXPECT_EQ(GameMain::CityIndex, 0) << outside;
    }
    GameMain::LoadCity(Progress::EndlessOf(1), false, true);
    game.Frames(3);
    EXPECT_TRUE(Sim::I->city.def.endless);
    EXPECT_FALSE(Sim::I->city.buildings.empty());
}

// Else the menu would leave one of its cards over the run: here the league's ladder wants to be seen.
TEST_F(GameMains, ARunThatIsAskedForBeginsWithoutTheMenu) {
    test::GameDriver game(Blind());
    game.Frames(2);
    DevTools::OpenAll();
    bool menu = false;
    for (int city : {3, 4}) {  // the first one ends the title screen
        GameMain::LoadCity(city, true, false);
        game.Frames(2);
        EXPECT_TRUE(game.Until([&] {
            menu |= Hud::live->At(Menu::Hub) || Hud::live->At(Menu::Ladder);
            return Sim::I->G.t > 0.1f;
        }));
    }
    EXPECT_FALSE(menu);
}

TEST_F(GameMains, ARunIsOnTheDiskBeforeTheGameEnds) {
    test::GameHome home;
    {
        test::GameDriver game(Blind());
        game.Frames(2);
        auto run = std::make_shared<DuelRec>();
        run->keys.resize(50'000);  // takes a while to pack
        Duel::Save(run);
    }
    EXPECT_EQ(Duel::Own(-1).size(), 1u);
}

// A player's first duel, and whoever watches it, sees the city by night.
TEST_F(GameMains, DuelsAreHandedOver) {
    test::GameDriver game(Blind());
    game.Frames(2);
    auto hour = [&](int seed, const RunRef& replay, bool lobby) {
        GameMain::LoadDuel(seed, nullptr, replay, lobby);
        game.Frames(2);
        EXPECT_TRUE(Sim::I->city.def.duel);
        EXPECT_TRUE(Sim::TimeFreeCarve);
        return Sim::I->city.def.hour;
    };
    EXPECT_EQ(hour(60, nullptr, true), 20);
    EXPECT_TRUE(Duel::LobbyPending);

    auto run = std::make_shared<DuelRec>();
    run->seed = 60;
    run->version = DuelRec::VERSION;
    EXPECT_EQ(hour(-1, run, true), 20);
    EXPECT_FALSE(Duel::LobbyPending);
    EXPECT_EQ(Duel::Watching, run);
    run->seed = 61;
    EXPECT_EQ(hour(-1, run, false), Duel::HourOf(61));

    GameMain::LoadCity(0, false, false);
    game.Frames(2);
    EXPECT_FALSE(Sim::I->city.def.duel || Sim::TimeFreeCarve || Duel::Watching);
}
