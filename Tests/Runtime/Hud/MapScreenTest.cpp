#include "Runtime/Hud/Map/MapScreen.h"

#include <gtest/gtest.h>

#include <set>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Store.h"
#include "Runtime/App/Level.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

// The map, opened by a player who won the first cities.
class CampaignMap : public testing::Test {
protected:
    CampaignMap() {
        Hud::HomeIsMap = Hud::TitleSeen = true;
        game.Until([] { return Sim::I && Sim::I->warmFrames <= 0 && !Hud::live->cover && !Hud::live->intro.rect; });
        hud = Hud::live;
        map = &hud->map;
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        Open(0);
    }

    void Open(int won) {
        for (int pick = 0; pick < won; ++pick) Progress::Win(pick, 7);
        hud->Leave(Menu::Map);
        hud->choice.pick = std::max(Progress::Frontier(), 0);
        game.Frames(2);  // the shell opens it again
    }
    bool Click(const Button& button) { return game.Click(button.rect); }
    const std::string& Play() const { return map->town.buttons[0].label->text; }

    test::GameHome home;
    test::GameDriver game{{.graphics = false, .utc = DateTime::Of(2026, 12, 23, 16)}};
    Hud* hud;
    MapScreen* map;
};

}  // namespace

TEST_F(CampaignMap, TellsHowFarThePlayerCame) {
    const struct {
        int won, page, selected, next;
        const char *region, *stars, *daily;
    } cases[] = {
        {0, 0, 0, 0, "Five towns, village to capital", "0/90", "Beat Millbrook to open"},
        {3, 0, 3, 3, "3 of 5 beaten · 9 of 15 stars", "9/90", "Today's city · 14h 59m left"},
        {3, 1, 5, -1, "Beat Glass Crown to open", "9/90", "Opens with the region"},
        {7, 1, 7, 7, "2 of 5 beaten · 6 of 15 stars", "21/90", "Beat Fogbay to open"},
        {30, 5, 29, -1, "5 of 5 beaten · 15 of 15 stars", "90/90", "Today's city · 14h 59m left"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.won << " won, page " << c.page);
        Open(c.won);
        while (map->page != c.page) hud->map.TurnPage(c.page > map->page ? 1 : -1);
        EXPECT_EQ(map->selected, c.selected);
        EXPECT_EQ(map->tRegionSub->text, c.region);
        EXPECT_EQ(map->tStars->text, c.stars);
        EXPECT_EQ(map->daily.tLine->text, c.daily);
        for (const MapPin& pin : map->pins.all) {
            if (!pin.rect->active) continue;
            EXPECT_EQ(pin.pulse->rect.active, pin.pick == c.next);
            EXPECT_NE(pin.lockIcon->active, Progress::IsUnlocked(pin.pick));
            EXPECT_EQ(pin.starsRect->active, Progress::Beaten(pin.pick));
        }
    }
}

TEST_F(CampaignMap, EveryButtonLeadsWhereItSays) {
    Open(5);
    EXPECT_TRUE(Click(*map->pagePrev));
    EXPECT_TRUE(map->page == 0 && map->selected == 4 && !map->pagePrev->rect.active);
    game.Seconds(3);  // the camera glides
    EXPECT_TRUE(game.Click(*map->pins.Of(2)->badge));
    EXPECT_EQ(map->town.tName->text, "Brick Hollow");
    EXPECT_TRUE(game.Click(*map->town.buttons[1].node) && map->town.goalBox->active && !map->duelB->rect.active);
    EXPECT_TRUE(game.Click(*map->daily.rect) && !map->town.goalsOn);
    EXPECT_EQ(map->town.tName->text, "Daily rampage");
    EXPECT_FALSE(map->town.buttons[2].node->active);  // there are no boards on a PC

    EXPECT_TRUE(game.Click(*map->safe->Child("btn Kaiju")) && hud->At(Menu::Kaiju) && !hud->At(Menu::Map));
    hud->kaiju.Close();
    game.Frames(2);
    EXPECT_TRUE(hud->At(Menu::Map) && Progress::IsEndless(map->selected));
    EXPECT_TRUE(game.Click(*map->safe->Child("btn Shop")) && hud->gems.IsOpen());
    hud->gems.Close();

    EXPECT_TRUE(Click(*map->pageNext));
    EXPECT_TRUE(game.Click(*map->safe->Child("btn ")));
    EXPECT_TRUE(hud->pause.mapSettings && hud->At(Menu::Map) && !map->card->Visible());
    auto back = [&] {
        game.Seconds(0.3f);
        Input::FeedBack();
        game.Frames(2);
    };
    back();
    EXPECT_TRUE(!hud->pause.mapSettings && map->card->Visible());
    hud->choice.pick = Level::CityIndex;  // home is in this scene
    back();
    EXPECT_TRUE(!hud->At(Menu::Map) && !Hud::HomeIsMap && !MapWorld::Covering());
    hud->Leave(Menu::Hub);
    hud->map.Open();
    game.Seconds(1);
    EXPECT_TRUE(game.Click(*map->safe->Child("btn Home")) && !hud->At(Menu::Map));
}

TEST_F(CampaignMap, StepsThroughAllTownsAndDailyCities) {
    Open(3);
    std::vector<int> seen;
    for (int i = 0; i < Progress::Picks(); ++i) {
        EXPECT_EQ(map->page, Progress::RegionOf(map->selected));
        EXPECT_EQ(Play(), Progress::IsUnlocked(map->selected) ? "Play" : "Locked");
        seen.push_back(map->selected);
        hud->map.Step(1);
    }
    EXPECT_EQ(map->selected, 3);
    EXPECT_EQ((std::vector<int>(seen.begin(), seen.begin() + 4)), (std::vector<int>{3, 4, Progress::EndlessOf(0), 5}));
    EXPECT_EQ(std::set<int>(seen.begin(), seen.end()).size(), seen.size());
}

TEST_F(CampaignMap, ALostTownSaysWhatItAsks) {
    Open(2);
    hud->choice.retryPick = 2;
    Progress::Attempt(2, -1);
    Open(0);
    EXPECT_TRUE(Play() == "Try again" && map->town.goalsOn);
    EXPECT_EQ(map->town.tBest->text, "Not beaten yet");
    hud->map.Step(1);
    EXPECT_TRUE(Play() == "Locked" && !map->town.goalsOn);
}

TEST_F(CampaignMap, AfterAWinWithoutNewStarsTheNextTownIsChosenAndAReviewAskedFor) {
    Open(4);
    Store::SetInt("vantorel.review.wins", Review::MIN_WINS);
    Review::Played(Review::MIN_PLAYED);
    Review::Won(false);
    int asked = 0;
    Review::Sheet = [&] { ++asked; };
    MapShow::Celebrate = Celebration{.pick = 1, .next = 2};
    Open(0);
    EXPECT_EQ(map->selected, 2);
    game.Seconds(1.3f);
    EXPECT_EQ(asked, 0);
    game.Seconds(0.3f);
    EXPECT_EQ(asked, 1);
    Review::Sheet = nullptr;
    Review::ResetStatics();
}

TEST_F(CampaignMap, RunsBehindWhatAShowHasYetToTell) {
    Open(5);
    hud->map.TurnPage(-1);
    map->told = {.pick = 4, .mask = 1, .unlanded = 2, .shut = {5, Progress::EndlessOf(0)}};
    hud->map.Refresh();
    EXPECT_EQ(map->tStars->text, "13/90");
    EXPECT_EQ(map->tRegionSub->text, "5 of 5 beaten · 13 of 15 stars");
    EXPECT_EQ(map->pins.Of(4)->stars[1]->sprite, HudKit::starOff);
    EXPECT_EQ(map->daily.tLine->text, "Beat Millbrook to open");
    hud->map.TurnPage(1);
    EXPECT_TRUE(map->pins.Of(5)->lockIcon->active);
    EXPECT_EQ(map->tRegionSub->text, "Five towns, village to capital");
}

TEST_F(CampaignMap, TheDaysClockGoesOn) {
    Open(1);
    hud->map.Tap(Progress::EndlessOf(0));
    Clock::SetUtc(DateTime::Of(2026, 12, 24, 6, 57));
    game.Frame();
    EXPECT_EQ(map->daily.tLine->text, "Today's city · 2m left");
    EXPECT_TRUE(map->town.tInfo->text.ends_with("Not played yet · 2m left"));
    const int day = Daily::Today();
    Clock::SetUtc(DateTime::Of(2026, 12, 24, 7));
    game.Frame();
    EXPECT_EQ(map->daily.tName->text, "Daily #" + std::to_string(Daily::Number(day + 1)));
}

// The scene still has yesterday's city.
TEST_F(CampaignMap, PlayLeadsIntoTheDaysOwnCity) {
    const int daily = Progress::EndlessOf(0);
    Open(1);
    Level::LoadCity(daily, false, false);
    game.Frames(2);
    game.Until([] { return Hud::live && Sim::I->warmFrames <= 0 && Hud::live->At(Menu::Map); });
    const int day = Sim::I->city.def.day;
    Clock::SetUtc(DateTime::Of(2026, 12, 24, 7));
    Hud::live->map.Tap(daily);
    game.Press(KeyCode::Enter);
    ASSERT_TRUE(game.Until([] { return Hud::live && Sim::I->G.state == GS::Play; }, 10));
    EXPECT_EQ(Sim::I->city.def.day, day + 1);
}

// Behind the map the town stands already. The finger waits on the picture that dissolves into it.
TEST_F(CampaignMap, AFingerThatIsDownBeforeTheRunHasItsRoleFromTheStart) {
    const Vec2 free(640, 400);
    ASSERT_TRUE(game.Click(*map->town.buttons[0].node));
    Input::FeedTouch(1, TouchPhase::Down, free);
    ASSERT_TRUE(game.Until([&] { return Sim::I->G.state == GS::Play && hud->frozen.stage == 0; }, 5));
    game.Frames(2);
    const float yaw = Sim::I->cam.yaw;
    Input::FeedTouch(1, TouchPhase::Move, free + Vec2(100, 0));
    game.Frame();
    EXPECT_NE(Sim::I->cam.yaw, yaw);
}

// Whatever shape the window has, nothing lies outside it or above something else.
TEST_F(CampaignMap, KeepsToAnyWindow) {
    Open(30);
    hud->map.TurnPage(-1);  // both arrows are there
    for (Vec2 size : {Vec2(1280, 720), {2400, 1080}, {1024, 768}, {1080, 2400}, {768, 1024}}) {
        SCOPED_TRACE(testing::Message() << size.x << " x " << size.y);
        game.Resize(static_cast<int>(size.x), static_cast<int>(size.y));
        game.Frames(2);
        std::vector<const Rect*> parts = {map->daily.rect, map->town.card, &map->pagePrev->rect, &map->pageNext->rect};
        for (const auto& child : map->safe->Children())
            if (child->button) parts.push_back(child.get());
        EXPECT_EQ(parts.size(), 9u);
        for (const Rect* part : parts) {
            const auto a = part->Corners();
            EXPECT_TRUE(a[0].x >= 0 && a[0].y >= 0 && a[2].x <= size.x && a[2].y <= size.y) << part->name;
            for (const Rect* other : parts) {
                const auto b = other->Corners();
                const bool apart = a[2].x <= b[0].x || b[2].x <= a[0].x || a[2].y <= b[0].y || b[2].y <= a[0].y;
                EXPECT_TRUE(part == other || apart) << part->name << " and " << other->name;
            }
        }
    }
}
