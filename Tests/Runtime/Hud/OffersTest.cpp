// What the player is asked and offered, on a PC and where all services are there.
#include <gmock/gmock.h>

#include <map>
#include <regex>

#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/Services.h"

using namespace vantorel;
using testing::HasSubstr;

namespace {

class Offers : public testing::Test {
protected:
    Offers() { Hud::TitleSeen = true; }

    // Through everything that can be reached; all texts on each screen.
    std::map<std::string, std::string> Walk() {
        std::map<std::string, std::string> seen;
        auto look = [&](const char* screen) { Read(*Hud::live->root, seen[screen]); };
        auto lose = [&] {
            Sim::I->kaiju.Die();
            ASSERT_TRUE(game.Until([] { return Sim::I->G.state == GS::Over; }, 20));
            game.Skip(2);
        };
        game.Until([] { return Sim::I && Sim::I->warmFrames <= 0; });
        game.Skip(2);
        look("title");
        Hud::live->OpenSettings();
        game.Frames(2);
        look("settings");
        Hud::live->pause.ShowSettings(false);
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        Progress::Win(0, 1);
        Progress::Win(1, 1);
        Progress::Win(2, 1);
        Hud::live->Leave(Menu::Hub);
        Hud::live->map.Open();
        Hud::live->map.Tap(Progress::EndlessOf(0));
        game.Frames(3);
        look("map");
        Hud::live->map.Home();
        game.Frames(2);
        Sim::I->StartGame(false);
        game.Skip(5);
        Sim::I->SetPaused(true);
        game.Frames(2);
        look("pause");
        Sim::I->SetPaused(false);
        lose();
        look("lost");
        Level::LoadCity(Progress::EndlessOf(0), true, false);
        game.Skip(5);
        lose();
        look("daily");
        DuelWays::ToDuel();
        game.Skip(3);
        look("lobby");
        Hud::live->lobby.Go();
        game.Skip(70);
        look("duel");
        return seen;
    }
    static void Read(const Rect& rect, std::string& texts) {
        if (!rect.active) return;
        if (const Label* label = rect.Get<Label>()) texts += label->text + "\n";
        for (const auto& child : rect.Children()) Read(*child, texts);
    }

    test::GameHome home;
    test::GameDriver game{{.graphics = false, .utc = DateTime::Of(2026, 11, 3, 12)}};
};

}  // namespace

TEST_F(Offers, NothingThatCannotCome) {
    const std::regex promise(R"(\b(ads?|store|leaderboards?|boards?|remind\w*|privacy|free on)\b)", std::regex::icase);
    for (const auto& [screen, texts] : Walk()) {
        EXPECT_GT(texts.size(), 20u) << screen;
        EXPECT_FALSE(std::regex_search(texts, promise)) << screen << ": " << texts;
    }
    EXPECT_FALSE(Notify::ShouldAsk());
}

TEST_F(Offers, AdsBoardsAndPrivacyWhereTheyAreThere) {
    test::Services phone;
    phone.status = "obtained";
    phone.purposes = "1";
    phone.adsAllowed = phone.choices = phone.adReady = true;
    phone.page = {.players = 40, .rank = 3};
    phone.answer.Complete("");
    Level::LoadCity(0, false, false);
    game.Frames(3);
    std::map<std::string, std::string> seen = Walk();
    EXPECT_THAT(seen["settings"], HasSubstr("Privacy choices"));
    EXPECT_THAT(seen["map"], AllOf(HasSubstr("Leaderboard"), HasSubstr("#3 of 40 today · top 8%")));
    EXPECT_THAT(seen["daily"], HasSubstr("#3 of 40 today · top 8%"));
    EXPECT_THAT(seen["duel"], HasSubstr("Watch an ad"));

    const int before = Coins::Balance();
    DuelWays::Press(*Hud::live, DuelPress::Double);
    phone.ad.closed();
    game.Seconds(1.1f);
    EXPECT_EQ(Coins::Balance(), before);
    phone.adReady = true;
    DuelWays::Press(*Hud::live, DuelPress::Double);
    phone.ad.rewarded();
    phone.ad.closed();
    EXPECT_EQ(Coins::Balance(), before + Duel::LastOutcome.coins);
    EXPECT_EQ(phone.Sent("duel_end"), 1);
}
