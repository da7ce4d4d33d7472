// Every text of the menu stays in its place, in every language, with every player's fonts and whatever shape the window
// has: none is cut, leaves its room, its plate or the window, or covers another one.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <set>
#include <string>
#include <tuple>
#include <vector>

#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Home/BeatenCard.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Home/LossCard.h"
#include "Runtime/Hud/Home/ReminderCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/CrateSheet.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Rewards/SeasonCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Upgrades.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/Fonts.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

constexpr Vec2 SHAPES[] = {{1280, 720}, {2560, 1080}, {1024, 768}, {1000, 900}, {768, 1024}, {900, 1600}, {1080, 2400}};

struct Box {
    Vec2 low, high;

    static Box Of(const Rect& rect, const PixelRect& area) {
        const Affine to = rect.ToScreen();
        const Vec2 a = to({area.x, area.y}), b = to({area.x + area.width, area.y + area.height});
        return {glm::min(a, b), glm::max(a, b)};
    }
    // By how much this lies beyond it.
    float Beyond(const Box& o) const {
        return std::max({o.low.x - low.x, o.low.y - low.y, high.x - o.high.x, high.y - o.high.y});
    }
    // How deep the two lie in each other.
    float Into(const Box& o) const {
        return std::min({high.x - o.low.x, o.high.x - low.x, high.y - o.low.y, o.high.y - low.y});
    }
};

class TextPlaces : public testing::TestWithParam<std::tuple<const char*, std::filesystem::path>> {
protected:
    TextPlaces() {
        L::Pick(std::get<0>(GetParam()));
        Hud::TitleSeen = true;
        Store::SetInt(RivalShow::K_CHOSEN, 1);
        Store::SetInt(Calendar::K_LAST, Daily::Today());  // nothing pops up
        for (int pick = 0; pick < 12; ++pick) Progress::Win(pick, pick % 2 ? 7 : 3);
        Duel::SetRP(Duel::LeagueRP(2) + 40);
        Season::AddXP(17300, "test");
        Coins::Add(123456, "test");
        Gems::Add(12345, "test");
        Parts::Add(456, "test");
        AddOns::LevelUp(AddOn::Roar);
        for (int i = 0; i < 5; ++i) Chests::Put(static_cast<ChestKind>(i % Eco::CHEST_KINDS), 2, "test");
        Store::SetInt("vantorel.duel.played", 5);
        Store::SetInt("vantorel.duel.best", 5);
        Store::SetInt("vantorel.ladder.seen", 1);
        Menu();
    }
    ~TextPlaces() override {
        Duel::LastUnsaved = false;
        OnlineDuels::Inbox.clear();
        L::Pick("en");
        L::Init();
    }

    void Menu() {
        game.Until([] { return Sim::I && Hud::live->At(Menu::Hub) && !Hud::live->cover && !Hud::live->intro.rect; });
    }
    static Hud& Screen() { return *Hud::live; }

    // What is open now, in all shapes.
    void Look(const std::string& screen) {
        for (const Vec2& shape : SHAPES) {
            game.Resize(static_cast<int>(shape.x), static_cast<int>(shape.y));
            game.Frames(2);
            where =
                screen + ", " + ToText(static_cast<int>(shape.x)) + " x " + ToText(static_cast<int>(shape.y)) + ": ";
            for (const auto& card : Screen().root->Children()) {
                texts.clear();
                Read(*card, {{0, 0}, shape}, false);
            }
        }
    }

private:
    struct Text {
        const Label* label;
        Box ink;
        float unit;  // pixels
    };
    std::vector<Text> texts;  // of a card, from the back to the front
    std::string where;
    std::set<std::string> told;

    // `room`: the plate that it is on, or the window. What scrolls may go on beyond it.
    void Read(const Rect& rect, Box room, bool scrolls) {
        if (!rect.active || rect.alpha < 0.01f || &rect == Screen().map.pins.layer) return;
        if (rect.name == "veil") texts.clear();
        scrolls |= rect.clips;
        const auto* image = rect.Get<ImageGraphic>();
        const bool plate = image && image->kind == ImageGraphic::Kind::Sliced && image->color.a > 0.05f;
        if ((plate && rect.name != "shade") || rect.name == "badge") {
            room = Box::Of(rect, rect.Area());
            if (!scrolls)
                for (const Text& text : texts)
                    if (text.ink.Into(room) > 0.5f * text.unit) Tell(text, "is covered by \"" + rect.name + "\"");
        }
        const Label* label = rect.Get<Label>();
        if (label && label->Ink().width > 0 && label->color.a > 0.01f) {
            const Text text{label, Box::Of(rect, label->Ink()), rect.WorldScale().x};
            if (label->Cut()) Tell(text, "is cut");
            // Without a width it runs freely, and what is around it makes room.
            if (!label->wrap && rect.Size().x > 0 && label->Ink().width > rect.Size().x) Tell(text, "is too wide");
            if (!scrolls) Compare(text, room);
        }
        for (const auto& child : rect.Children()) Read(*child, room, scrolls);
    }
    void Compare(const Text& text, const Box& room) {
        if (text.ink.Beyond(room) > 0.5f * text.unit) Tell(text, "is too long");
        for (const Text& other : texts)
            if (text.ink.Into(other.ink) > 0.5f * text.unit) Tell(text, "lies in \"" + other.label->text + "\"");
        texts.push_back(text);
    }
    void Tell(const Text& text, const std::string& what) {
        const Rect& rect = text.label->rect;
        if (told.insert(rect.name + text.label->text + what).second)
            ADD_FAILURE() << where << rect.Parent()->name << "/" << rect.name << " \"" << text.label->text << "\" "
                          << what;
    }

protected:
    test::Fonts fonts{std::get<1>(GetParam())};
    test::GameHome home;
    test::GameDriver game{{.graphics = false, .utc = DateTime::Of(2026, 12, 24, 12)}};
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Menu, TextPlaces,
                         testing::Combine(testing::ValuesIn(L::CODES), testing::ValuesIn(test::FontFolders())),
                         [](const auto& test) {
                             std::string name = std::get<0>(test.param);
                             std::erase(name, '-');
                             return name + test::FontsName(std::get<1>(test.param));
                         });

TEST_P(TextPlaces, OfTheMenuAreWideEnough) {
    Level::LoadCity(0, false, false);  // in that language
    game.Frames(3);
    Menu();
    Hud& hud = Screen();
    Look("hub");
    hud.loss.Open();
    Look("damaged progress");
    hud.cards.Back();
    hud.calendar.Open();
    Look("calendar");
    hud.cards.Back();
    hud.quests.Open();
    Look("quests");
    hud.cards.Back();
    hud.pass.Open();
    Look("pass");
    hud.cards.Back();
    hud.gems.Open();
    Look("shop");
    hud.cards.Back();
    hud.crateSheet.Open(0);
    Look("crate");
    hud.crateSheet.Open(2);
    Look("later crate");
    hud.cards.Back();
    hud.reveal.Show({.kind = 1, .coins = 1200, .parts = 12}, L::F("Daily city streak · day {0}", 30));
    Look("reveal");
    hud.cards.Back();
    Season::Last = Season::Settled{.season = 2026 * 12 + 10,
                                   .peak = 4,
                                   .coins = 2000,
                                   .gems = 75,
                                   .rpBefore = 1300,
                                   .rpAfter = 800,
                                   .chest = true,
                                   .contents = {.kind = 2, .coins = 1200, .parts = 40}};
    hud.season.MaybeOpen();
    Look("season's end");
    hud.cards.Back();
    for (int i = 0; i < 4; ++i) OnlineDuels::Inbox.push_back({.name = "Emberclaw Colossus"});
    hud.beaten.MaybeOpen();
    Look("beaten runs");
    hud.cards.Back();
    hud.reminder.Ask(L::T("A reminder when crates open?"),
                     L::T("At most one a day, in the evening: a crate ready, the daily reward, today's city. Never at "
                          "night."));
    Look("reminders");
    hud.cards.Back();
    hud.ladder.Open();
    Look("leagues");
    hud.cards.Back();
    hud.OpenSettings();
    Look("settings");
    hud.pause.ShowSettings(false);

    hud.kaiju.Open();
    for (const Button* tab : hud.kaiju.tabs) {
        tab->onClick();
        Look("kaiju, " + tab->rect.name);
    }
    for (int i = 0; i < 21; ++i) {
        hud.kaiju.Step(1);
        Look("skin " + std::to_string(i));
    }
    hud.kaiju.Close();

    hud.Leave(Menu::Hub);
    hud.map.Open();
    for (int i = 0; i < Progress::Picks(); ++i) {
        hud.map.Step(1);
        Look("map, " + Progress::Name(hud.map.selected));
        if (Progress::IsEndless(hud.map.selected)) continue;
        hud.map.town.buttons[1].node->button->onClick();
        Look("goals, " + Progress::Name(hud.map.selected));
    }
    hud.Leave(Menu::Map);

    DuelWays::ToDuel();
    game.Frames(3);
    ASSERT_TRUE(game.Until([] { return Hud::live && Hud::live->At(Menu::Lobby); }, 10));
    Look("lobby");
    Screen().lobby.Pick(0);
    Look("lobby, add-ons");
}

TEST_P(TextPlaces, OnTheCardsOfARunAreWideEnough) {
    Level::LoadCity(4, true, false);
    game.Frames(3);
    ASSERT_TRUE(game.Until([] { return Hud::live && Sim::I->G.state == GS::Play && !Hud::live->cover; }, 10));
    game.Seconds(1);
    Duel::LastUnsaved = true;  // each card says so
    Sim::I->SetPaused(true);
    game.Frame();
    Look("pause");
    Sim::I->SetPaused(false);
    Sim::I->kaiju.Die();
    ASSERT_TRUE(game.Until([] { return Screen().end.card->active; }, 20));
    game.Seconds(2);
    Look("lost");
    Sim::I->StartGame(false);
    game.Seconds(1);
    Sim::I->G.state = GS::Won;
    Screen().win.Ended();
    game.Seconds(2);
    Look("won");

    DuelWays::ToDuel();
    game.Frames(3);
    ASSERT_TRUE(game.Until([] { return Hud::live && Hud::live->At(Menu::Lobby) && !Hud::live->cover; }, 10));
    Screen().lobby.Go();
    game.Seconds(1);
    Sim::I->G.t = Duel::LENGTH - 0.1f;
    ASSERT_TRUE(game.Until([] { return Screen().duelEnd.card->active; }, 20));
    game.Seconds(3);
    Duel::LastUnsaved = true;
    Look("duel's result");
}
