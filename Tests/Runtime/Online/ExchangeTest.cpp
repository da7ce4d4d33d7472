// The exchange of runs as players live it: the real game, its own rivals, and somebody else who finds a run at home.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <thread>

#include "Engine/Cosmetic.h"
#include "Engine/Store.h"
#include "Engine/Task.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Online/Names.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Backend.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;
using testing::HasSubstr;

namespace {

class Exchange : public testing::Test {
protected:
    ~Exchange() override {
        Leave();
        Autopilot::How = {};
    }

    // Another player, at home in that league.
    void Enter(int league) {
        Leave();
        home.emplace();
        Autopilot::How = {.seekPortal = false, .pilotOnly = true, .chance = 1};
        game.emplace(test::GameDriver::Options{.graphics = false, .bot = true});
        Progress::Win(0, 7);
        Store::SetInt("vantorel.duel.played", 20);
        Store::SetInt("vantorel.up.armor", Duel::Cap(league));
        Duel::SetRP(Duel::LeagueRP(league));
        for (const char result : {'W', 'L', 'W'}) DuelMatch::Note(10.5f, result);  // nobody is too strong for him
        Hud::TitleSeen = true;
        OnlineDuels::Start(backend.Config());
        ASSERT_TRUE(game->Until([] { return Hud::live && Hud::live->At(Menu::Hub); }));
        Settle();
    }
    void Leave() {
        OnlineDuels::Stop();
        game.reset();
        home.reset();
        Duel::LastPath.clear();
    }

    // Frames go on until nothing is under way any more, and the screen knows.
    void Settle() {
        do {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            game->Frame();
        } while (backend.UnderWay() > 0 || Tasks::AtWork > 0);
        game->Frames(2);
    }

    // The whole minute, or only its beginning and an end that is won.
    void Fight(const RunRef& rival, bool whole) {
        DuelLevel::LoadDuel(rival->seed, rival, nullptr, false);
        game->Frames(2);
        ASSERT_TRUE(game->Until([] { return Sim::I && Sim::I->G.state == GS::Play; }));
        Sim& sim = *Sim::I;
        if (!whole) {
            game->Seconds(3);
            sim.G.t = Duel::LENGTH - 0.1f;
            sim.G.damage = 2 * rival->score;
        }
        ASSERT_TRUE(game->Until([&] { return sim.G.state == GS::Over; }, 150));
        Settle();
    }

    int Documents(const std::string& collection) const {
        int count = 0;
        for (const auto& [path, fields] : backend.Documents()) count += path.starts_with(collection + "/");
        return count;
    }

    test::Backend backend{[] { return DateTime::Of(2026, 11, 25, 16); }};
    std::optional<test::GameHome> home;
    std::optional<test::GameDriver> game;
};

}  // namespace

TEST_F(Exchange, OthersRaceADuelOfCityLeagueAndNeverSeeOneOfVillageLeague) {
    const auto shipped = [] {
        Cosmetic::Seed(1);
        return Duel::PickRival(Duel::Bundled());
    };
    Enter(2);
    const std::string ann = Names::Current();
    Fight(shipped(), true);
    EXPECT_EQ(Documents("runs"), 1);

    Enter(0);
    testing::internal::CaptureStdout();
    Fight(shipped(), false);
    EXPECT_THAT(testing::internal::GetCapturedStdout(),
                HasSubstr("stays on this computer: the military hit only x1.25"));
    EXPECT_EQ(Documents("runs"), 1);

    Enter(2);
    const RunRef rival = Hud::live->hub.rival;
    ASSERT_TRUE(rival);
    EXPECT_EQ(rival->name, ann);
    Fight(rival, false);
    EXPECT_EQ(Documents("beats"), 1) << "she hears of it";
    RunRef watched;
    OnlineDuels::WhenReplay(rival, [&](const RunRef& run) { watched = run; });
    Settle();
    EXPECT_TRUE(watched) << "all that her game recorded passes for plausible";
}
