#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <memory>
#include <optional>
#include <tuple>
#include <utility>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/Shot.h"
#include "Runtime/Sim/Army/Unit.h"
#include "Runtime/Sim/Duel/DuelWork.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

namespace {

class DuelRun : public test::Player {
protected:
    DuelRun() { driver.emplace(test::GameDriver::Options{.graphics = false}); }
    ~DuelRun() override {
        driver.reset();
        Duel::LastRun.reset();
        Duel::LastPath.clear();
    }
    Sim& Begin(int seed, const RunRef& replay) {
        test::GameDriver& game = *driver;
        game.Frames(3);
        DuelLevel::LoadDuel(seed, nullptr, replay, false);
        game.Frames(2);
        game.Until([] { return Sim::I && Sim::I->G.state == GS::Play; });
        return *Sim::I;
    }

    test::GameHome home;
    std::optional<test::GameDriver> driver;
};

}  // namespace

// A minute of play is recorded, and watched it ends with the same score, kills and ruins.
TEST_F(DuelRun, IsRecordedAndPlaysAgain) {
    test::GameDriver& game = *driver;
    Sim& sim = Begin(Duel::DistrictFor(3), nullptr);
    EXPECT_EQ(sim.M.tier, 3);
    ASSERT_TRUE(sim.duel.duelRec);
    bool over = false;
    size_t sources = 0;
    sim.OnGameOver += [&] {
        over = true;
        sources = sim.powers.sources.size();
    };
    for (int frame = 0; !over && frame < 60 * 120; frame++) {
        sim.M.hp = std::max(sim.M.hp, 50.0f);
        if (frame % 15 == 0) sim.kaiju.QueueAct(frame % 150 ? Act::Smash : Act::Stomp);
        if (frame == 600 && !sim.powers.sources.empty()) sim.powers.Release(*sim.powers.sources.back());
        sim.input.touchX = std::sin(0.01f * static_cast<float>(frame));
        sim.input.touchY = -1;
        game.Frame();
    }
    const RunRef run = Duel::LastRun;
    ASSERT_TRUE(run);
    EXPECT_GT(run->keys.size(), 1500u);
    EXPECT_GT(run->score, 0);
    EXPECT_GT(run->chunks.size(), 0u);
    ASSERT_GT(run->releases.size(), 0u);
    EXPECT_LT(run->releases[0].id, Tiles::TILE_IDS);  // all versions of the game name the block within its tile

    Sim& again = Begin(run->seed, run);
    ASSERT_TRUE(again.duel.Replaying());
    EXPECT_LT(M3::Hypot(again.M.pos.x - run->keys[0].pos.x, again.M.pos.z - run->keys[0].pos.z), 1);
    float score = 0;
    int blocks = 0;
    again.OnGameOver += [&] {
        score = again.G.damage;
        blocks = again.duel.work->blocks.natural + again.duel.work->blocks.forced;
        EXPECT_EQ(again.powers.sources.size(), sources);
    };
    EXPECT_TRUE(game.Until([&] { return score > 0; }, 130));
    EXPECT_FLOAT_EQ(score, run->score);
    EXPECT_GT(blocks, static_cast<int>(run->chunks.size() * 9 / 10));
}

// A stranger's recording may claim any place and any length.
TEST_F(DuelRun, StaysInTheArenaAndEnds) {
    auto run = std::make_shared<DuelRec>(*Duel::Full(Duel::Bundled()[0]));
    run->keys[0].pos = Vec3(1e30f);
    run->end = std::numeric_limits<float>::infinity();
    Sim& sim = Begin(run->seed, run);
    EXPECT_LE(sim.M.pos.x, sim.city.bx1);
    EXPECT_LE(sim.M.pos.z, sim.city.bz1);
    sim.duel.duelTr = 299;
    EXPECT_TRUE(driver->Until([&] { return sim.G.state == GS::Over; }, 2));
}

// Once the result stands, the sky goes on, and what is hit there changes nothing any more.
TEST_F(DuelRun, SkyOutlivesTheResult) {
    Sim& sim = Begin(Duel::DistrictFor(3), nullptr);
    driver->Until([&] { return !sim.portal.Dropping(); });
    sim.army.SpawnUnit(UType::Heli);
    Unit& heli = *sim.army.units.back();
    const Vec3 at = heli.pos;
    sim.army.FireShot(ShotDef::BOMBER, sim.kaiju.Chest() + Vec3(0, 60, 0), {});
    sim.M.hp = 60;
    sim.duel.DuelEnd(false);
    const auto result = [&] {
        return std::tuple(sim.G.damage, sim.G.kills, sim.M.hp, sim.goals.runHelis, Duel::LastRun->kills.size());
    };
    const auto before = result();

    driver->Seconds(3);
    EXPECT_GT(glm::distance(heli.pos, at), 10);
    EXPECT_TRUE(sim.army.shots.empty());
    sim.army.DestroyUnit(heli);
    driver->Frame();
    EXPECT_FALSE(heli.alive);
    EXPECT_EQ(result(), before);
}

// Whoever pushes on at the wall hears it about once a second, and it holds.
TEST_F(DuelRun, WallHoldsAndHums) {
    Sim& sim = Begin(Duel::DistrictFor(3), nullptr);
    driver->Until([&] { return !sim.portal.Dropping(); });
    int hums = 0;
    SoundState::OnSound = [&](std::string_view name, float) { hums += name == "field"; };
    for (int frame = 0; frame < 180; frame++) {
        sim.M.pos.x = sim.city.bx1 + 1;
        driver->Frame();
        ASSERT_LE(sim.M.pos.x, sim.city.bx1);
    }
    SoundState::OnSound = nullptr;
    EXPECT_EQ(hums, 4);
}

// Recordings speak English, and leave what their player learned with the player.
TEST_F(DuelRun, IsToldInTheLanguageOfWhoWatches) {
    const RunRef run = Duel::Full(Duel::Bundled()[0]);
    Sim& sim = Begin(run->seed, run);
    L::Init("de");
    std::string heard;
    sim.OnCallout += [&](const std::string& text, const Vec3&, const std::string&) { heard = text; };
    sim.duel.replayVoice = true;
    const std::pair<const char*, std::string> told[] = {
        {"Leveled ×3 <em>+$401M</em>", "Zerstört ×3 <em>+$401M</em>"},
        {"Bazaar down <em>+$43.0M</em>", "Basar zerstört <em>+$43.0M</em>"},
        {"Snatched!", L::T("Snatched!")},
        {"A name of its own", "A name of its own"},
    };
    for (const auto& [said, meant] : told) {
        sim.Callout(said, Vec3(0), "");
        EXPECT_EQ(heard, meant);
    }
    L::Init("en");
    sim.duel.replayVoice = false;

    const UDef def{.label = ""};
    sim.BreathDowned(Unit(UType::Heli, def));
    EXPECT_EQ(Store::Int(Sim::BREATH_LEARNED), 0);
}
